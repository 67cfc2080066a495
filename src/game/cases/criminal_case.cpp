#include "game/cases/criminal_case.h"

#include <algorithm>

#include "engine/base/log.h"
#include "game/cases/case_views.h"
#include "game/save/city_records.h"
#include "game/station/zone_controller.h"

namespace game {

CriminalCaseType ToCriminalCaseType(std::string_view text) {
    if (const auto type = engine::EnumValue<CriminalCaseType>(text)) return *type;
    engine::log::Error("Failed to convert {} to criminal case type.", text);
    return CriminalCaseType::Unknown;
}

std::vector<CriminalCaseType> ToCriminalCaseTypes(const std::vector<std::string>& texts) {
    std::vector<CriminalCaseType> types;
    std::ranges::transform(texts, std::back_inserter(types), ToCriminalCaseType);
    return types;
}

CriminalCaseModel::CriminalCaseModel(int id, const CriminalCaseStaticModel& staticModel)
    : id(id), staticModel(staticModel), type(ToCriminalCaseType(staticModel.type)) {}

bool CriminalCaseModel::IsProcessedBy(std::string_view zoneId) const {
    for (const auto& [level, processedBy] : processedLevelsByZones)
        if (processedBy == zoneId) return true;
    return false;
}

void CriminalCaseStorageSubController::Store(SlotController& slot) {
    GiveUpPlace();
    _slotStoredIn = slot;
    _takenFrom = nullptr;
    slot.Associate(criminalCase.model.id);
    PutBack();
}

void CriminalCaseStorageSubController::Free() {
    if (!_slotStoredIn) return;
    _takenFrom = &_slotStoredIn->ownerZone;
    _slotStoredIn->Free();
    _slotStoredIn = nullptr;
}

void CriminalCaseStorageSubController::KeepPlace(SlotController& slot) {
    GiveUpPlace();
    slot.Associate(criminalCase.model.id);
    _slotKept = slot;
}

void CriminalCaseStorageSubController::GiveUpPlace() {
    if (_slotKept && _slotKept->PersonId() == criminalCase.model.id) _slotKept->Free();
    _slotKept = nullptr;
}

bool CriminalCaseStorageSubController::IsAvailableToTransport() const {
    return !_slotStoredIn || _slotStoredIn->IsPersonInSlot();
}

void CriminalCaseStorageSubController::Reserve() {
    if (_slotStoredIn) _slotStoredIn->OnPersonLeavesSlot();
}

void CriminalCaseStorageSubController::PutBack() {
    if (_slotStoredIn) _slotStoredIn->OnPersonReachesSlot();
    ShowInSlot();
}

void CriminalCaseStorageSubController::ShowInSlot() {
    if (!_slotStoredIn) return;
    if (!_slotStoredIn->view) return criminalCase.DespawnFromWorld();
    if (CriminalCaseView* view = criminalCase.SpawnInWorld()) view->PutInto(*_slotStoredIn->view);
}

CriminalCaseView* CriminalCaseController::SpawnInWorld() {
    if (!_view) _view = _viewsPool->Spawn(model.type);
    return _view.Get();
}

void CriminalCaseController::DespawnFromWorld() {
    if (_view) _viewsPool->Free(*_view);
    _view = nullptr;
}

void CriminalCaseController::TakeAway() {
    if (SlotController* slot = Storage.SlotStoredIn()) slot->ownerZone.criminalCases.RemoveCriminalCase(*this);
    DespawnFromWorld();
}

CriminalCaseSaveModel CriminalCaseController::Save() const {
    return {std::string(engine::EnumName(model.type)), model.processedLevelsByZones};
}

void CriminalCaseController::Load(const CriminalCaseSaveModel& saved) {
    for (const auto& [level, zoneId] : saved.processedLevelsByZones)
        if (!model.processedLevelsByZones.Has(level)) model.processedLevelsByZones.Set(level, zoneId);
}

void CriminalCaseController::Dispose() {
    TakeAway();
    Storage.GiveUpPlace();
}

} // namespace game
