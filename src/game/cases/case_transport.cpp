#include "game/cases/case_transport.h"

#include "game/cases/criminal_case.h"
#include "game/station/zone_controller.h"

namespace game {

CriminalCasesTransportOperation::CriminalCasesTransportOperation(ZoneQuillanController& sourceZone,
                                                                 ZoneQuillanController& targetZone)
    : sourceZone(sourceZone), targetZone(targetZone) {}

auto CriminalCasesTransportOperation::CalculateCriminalCasesToTransport(CriminalCaseType type, SlotType slotType,
                                                                        int maxAmount) -> const std::vector<Load>& {
    const auto places = targetZone->slots.FindSlots(
        [slotType](const SlotController& slot) { return slot.IsFree() && slot.Type() == slotType; });
    auto place = places.begin();
    if (!_isPrepared) _loads.clear(); // what is reserved already stays
    for (CriminalCaseController* criminalCase : sourceZone->criminalCases.StoredCriminalCases()) {
        if (place == places.end() || std::ssize(_loads) >= maxAmount) break;
        if (criminalCase->model.type == type && criminalCase->Storage.IsAvailableToTransport())
            _loads.push_back({criminalCase, *place++});
    }
    return _loads;
}

void CriminalCasesTransportOperation::PrepareTransport() {
    if (_isPrepared) return;
    for (const Load& load : _loads) {
        load.criminalCase->Storage.KeepPlace(*load.slotToPlace);
        load.criminalCase->Storage.Reserve();
        targetZone->criminalCases.ReserveSlot(*load.criminalCase);
    }
    _isPrepared = true;
}

void CriminalCasesTransportOperation::StartTransport() {
    for (const Load& load : _loads) {
        const SlotController* place = load.criminalCase ? load.criminalCase->Storage.SlotStoredIn() : nullptr;
        if (place) place->ownerZone.criminalCases.RemoveCriminalCase(*load.criminalCase); // it may have been moved
    }
    _hasStarted = true;
}

void CriminalCasesTransportOperation::FinishTransport() {
    for (const Load& load : _loads)
        if (load.criminalCase && load.slotToPlace && targetZone)
            targetZone->criminalCases.StoreCriminalCase(*load.criminalCase, load.slotToPlace->id);
    _hasStarted = false;
}

void CriminalCasesTransportOperation::UnprepareTransport() {
    for (const Load& load : _loads) {
        if (!load.criminalCase) continue;
        load.criminalCase->Storage.GiveUpPlace();
        load.criminalCase->Storage.PutBack();
        if (targetZone) targetZone->criminalCases.UnreserveSlot(*load.criminalCase);
    }
    _loads.clear();
    _isPrepared = false;
}

} // namespace game
