#include "game/station/zone_cases.h"

#include <algorithm>

#include "engine/base/log.h"
#include "game/cases/case_views.h"
#include "game/cases/criminal_cases_system.h"
#include "game/save/city_records.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

bool IsForCase(const SlotController& slot) {
    return slot.Type() == SlotType::CriminalCase;
}

} // namespace

ZoneCriminalCaseSubController::ZoneCriminalCaseSubController(ZoneQuillanController& zone) : zone(zone) {}
ZoneCriminalCaseSubController::~ZoneCriminalCaseSubController() = default;

int ZoneCriminalCaseSubController::Capacity() const {
    const auto isForCase = [](const auto& slot) { return IsForCase(*slot); };
    return static_cast<int>(std::ranges::count_if(zone.slots.Slots(), isForCase));
}

int ZoneCriminalCaseSubController::CapacityLeft() const {
    const auto isAlive = [](const auto& reserved) { return static_cast<bool>(reserved); };
    const auto taken = std::ssize(_storedCriminalCases) + std::ranges::count_if(_reservedCriminalCases, isAlive);
    return Capacity() - static_cast<int>(taken);
}

bool ZoneCriminalCaseSubController::CanStoreCriminalCaseType(CriminalCaseType type) const {
    return std::ranges::find(zone.model.criminalCasesTypesProcessed, type) !=
           zone.model.criminalCasesTypesProcessed.end();
}

int ZoneCriminalCaseSubController::FindSlotIndexToStoreCriminalCase() const {
    const auto isFree = [](const auto& slot) { return slot->IsFree() && IsForCase(*slot); };
    const auto found = std::ranges::find_if(zone.slots.Slots(), isFree);
    return found == zone.slots.Slots().end() ? SlotController::NO_SLOT_ID : (*found)->id;
}

void ZoneCriminalCaseSubController::StoreCriminalCase(CriminalCaseController& criminalCase, int slotIndex) {
    if (Find(criminalCase.model.id)) return;
    SlotController* slot = zone.slots.FindSlot(slotIndex);
    if (!slot) {
        engine::log::Error("Failed to store criminal case in zone {}. No slot {} found", zone.model.id, slotIndex);
        return;
    }
    UnreserveSlot(criminalCase);
    if (const SlotController* before = criminalCase.Storage.SlotStoredIn())
        before->ownerZone.criminalCases.RemoveCriminalCase(criminalCase);
    criminalCase.Storage.Store(*slot);
    _storedCriminalCases.push_back(&criminalCase);
    PullDrawer();
    OnCaseCountChanged.Raise();
}

void ZoneCriminalCaseSubController::RemoveCriminalCase(CriminalCaseController& criminalCase) {
    std::erase(_storedCriminalCases, &criminalCase);
    criminalCase.Storage.Free();
    PullDrawer();
    OnCaseCountChanged.Raise();
}

void ZoneCriminalCaseSubController::PullDrawer() const {
    constexpr const char* drawers[] = {"drawer_1", "drawer_2", "drawer_3", "drawer_4"};
    if (const ZoneView* view = zone.View()) view->PlayOnce(drawers[_storedCriminalCases.size() % std::size(drawers)]);
}

void ZoneCriminalCaseSubController::ReserveSlot(CriminalCaseController& criminalCase) {
    std::erase_if(_reservedCriminalCases, [](const auto& reserved) { return !reserved; });
    _reservedCriminalCases.emplace_back(criminalCase);
}

void ZoneCriminalCaseSubController::UnreserveSlot(const CriminalCaseController& criminalCase) {
    const auto isMeant = [&](const auto& reserved) { return reserved.Get() == &criminalCase; };
    const auto found = std::ranges::find_if(_reservedCriminalCases, isMeant);
    if (found != _reservedCriminalCases.end()) _reservedCriminalCases.erase(found);
}

CriminalCaseController* ZoneCriminalCaseSubController::Find(int criminalCaseId) const {
    const auto hasId = [criminalCaseId](const auto* stored) { return stored->model.id == criminalCaseId; };
    const auto found = std::ranges::find_if(_storedCriminalCases, hasId);
    return found == _storedCriminalCases.end() ? nullptr : *found;
}

std::vector<CriminalCaseController*> ZoneCriminalCaseSubController::Find(const Filter& filter) const {
    std::vector<CriminalCaseController*> found;
    std::ranges::copy_if(_storedCriminalCases, std::back_inserter(found), [&](const auto* c) { return filter(*c); });
    return found;
}

void ZoneCriminalCaseSubController::RepositionCriminalCases() {
    for (CriminalCaseController* stored : _storedCriminalCases)
        if (!stored->View() || !stored->View()->IsCarried()) stored->Storage.ShowInSlot();
}

void ZoneCriminalCaseSubController::Load(const std::vector<CriminalCaseSaveModel>& saved) {
    for (const CriminalCaseSaveModel& record : saved) {
        const int slotIndex = FindSlotIndexToStoreCriminalCase();
        if (slotIndex == SlotController::NO_SLOT_ID) {
            engine::log::Info("Failed to find a slot to store criminal case during load.");
            _savedWithoutRoom.push_back(record);
            continue;
        }
        CriminalCaseController* criminalCase = _criminalCasesSystem->Create(ToCriminalCaseType(record.type));
        if (!criminalCase) continue;
        criminalCase->Load(record);
        StoreCriminalCase(*criminalCase, slotIndex);
    }
}

std::vector<CriminalCaseSaveModel> ZoneCriminalCaseSubController::Save() const {
    std::vector<CriminalCaseSaveModel> saved;
    for (const CriminalCaseController* stored : _storedCriminalCases) saved.push_back(stored->Save());
    const auto isOut = [this](const auto& criminalCase) { return criminalCase.Storage.TakenFrom() == &zone; };
    for (const CriminalCaseController* taken : _criminalCasesSystem->FindAll(isOut)) saved.push_back(taken->Save());
    saved.insert(saved.end(), _savedWithoutRoom.begin(), _savedWithoutRoom.end());
    return saved;
}

void ZoneCriminalCaseSubController::Tick() {
    if (!_savedWithoutRoom.empty() && FindSlotIndexToStoreCriminalCase() != SlotController::NO_SLOT_ID)
        Load(std::exchange(_savedWithoutRoom, {}));
}

void ZoneCriminalCaseSubController::Dispose() {
    while (!_storedCriminalCases.empty()) RemoveCriminalCase(*_storedCriminalCases.back());
    _reservedCriminalCases.clear();
}

} // namespace game
