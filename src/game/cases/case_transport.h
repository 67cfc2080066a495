#pragma once

#include <vector>

#include "game/cases/criminal_case_type.h"
#include "game/station/zone_slots.h"

namespace game {

class CriminalCaseController;

/// Somebody carries files of one type from one zone to another:
///
///     operation.CalculateCriminalCasesToTransport(type, SlotType::CriminalCase, hands);
///     operation.PrepareTransport();  // files and places are kept for it
///     operation.StartTransport();    // the files leave the source
///     operation.FinishTransport();   // and lie in the target
class CriminalCasesTransportOperation final : public engine::Object {
public:
    struct Load {
        engine::Ref<CriminalCaseController> criminalCase;
        engine::Ref<SlotController> slotToPlace;
    };

    CriminalCasesTransportOperation(ZoneQuillanController& sourceZone, ZoneQuillanController& targetZone);

    /// As many as there are, may be carried and have room. Empty if none.
    const std::vector<Load>& CalculateCriminalCasesToTransport(CriminalCaseType type, SlotType slotType, int maxAmount);
    const std::vector<Load>& Loads() const { return _loads; }

    void PrepareTransport();
    void StartTransport();
    void FinishTransport();
    /// For a trip that is given up before it has started.
    void UnprepareTransport();

    bool IsPrepared() const { return _isPrepared; }
    bool HasStarted() const { return _hasStarted; }
    bool IsFinished() const { return !_hasStarted; } ///< also before it starts

private:
    engine::Ref<ZoneQuillanController> sourceZone, targetZone;
    std::vector<Load> _loads;
    bool _isPrepared = false;
    bool _hasStarted = false;
};

} // namespace game
