#pragma once

#include <functional>
#include <vector>

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"

namespace game {

class CriminalCaseController;
class CriminalCasesSystem;
class ZoneQuillanController;
struct CriminalCaseSaveModel;

/// The cases that lie in a zone, each in a slot for one. They belong to CriminalCasesSystem.
class ZoneCriminalCaseSubController {
public:
    using Filter = std::function<bool(const CriminalCaseController&)>;

    explicit ZoneCriminalCaseSubController(ZoneQuillanController& zone);
    ~ZoneCriminalCaseSubController();

    engine::Event<> OnCaseCountChanged;

    /// In the order in which they came.
    const std::vector<CriminalCaseController*>& StoredCriminalCases() const { return _storedCriminalCases; }
    int Capacity() const;
    /// What is on its way here has its room already. May be below 0.
    int CapacityLeft() const;
    bool IsFull() const { return std::ssize(_storedCriminalCases) >= Capacity(); }
    /// The zone deals with such cases.
    bool CanStoreCriminalCaseType(CriminalCaseType type) const;

    /// The first free one, for StoreCriminalCase; -1 if none.
    int FindSlotIndexToStoreCriminalCase() const;
    void StoreCriminalCase(CriminalCaseController& criminalCase, int slotIndex);
    void RemoveCriminalCase(CriminalCaseController& criminalCase);
    /// Keeps room for a case that is on its way.
    void ReserveSlot(CriminalCaseController& criminalCase);
    void UnreserveSlot(const CriminalCaseController& criminalCase);

    /// Null if none has this id.
    CriminalCaseController* Find(int criminalCaseId) const;
    std::vector<CriminalCaseController*> Find(const Filter& filter) const;

    /// To be called when the places look different.
    void RepositionCriminalCases();
    /// Cases that don't fit in any more wait until there is room, and are saved as they were.
    void Load(const std::vector<CriminalCaseSaveModel>& saved);
    /// Also those that somebody has taken from here and that are nowhere else yet.
    std::vector<CriminalCaseSaveModel> Save() const;
    void Tick();
    void Dispose();

private:
    void PullDrawer() const;

    ZoneQuillanController& zone;
    std::vector<CriminalCaseController*> _storedCriminalCases;
    std::vector<engine::Ref<CriminalCaseController>> _reservedCriminalCases;
    std::vector<CriminalCaseSaveModel> _savedWithoutRoom;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
};

} // namespace game
