#include "game/station/zone_kinds.h"

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "engine/scene/template.h"
#include "game/cases/citizen_reports.h"
#include "game/money/money_service.h"
#include "game/people/criminal.h"
#include "game/save/city_records.h"
#include "game/squads/people_group.h"
#include "game/station/zone_cells.h"

namespace game {
namespace {

using Maker = engine::Owned<ZoneQuillanController> (*)(engine::Container&, const std::string&,
                                                       const ZoneQuillanStaticModel&);

template <class Zone>
engine::Owned<ZoneQuillanController> Make(engine::Container& container, const std::string& id,
                                          const ZoneQuillanStaticModel& staticModel) {
    return container.Make<Zone>(id, staticModel);
}

/// By `zoneType`; all others but parkings are plain.
constexpr std::pair<std::string_view, Maker> kinds[] = {
    {"CitizenReportsDesk", Make<ZoneCitizenReportsDeskController>},
    {"InterrogationRoom", Make<ZoneInterrogationRoomController>},
    {"Locker", Make<ZoneLockerController>},
    {"Car", Make<ZoneParkingSlotController>},
    {"Van", Make<ZoneParkingSlotController>},
    {"Helicopter", Make<ZoneParkingSlotController>},
    {"Boat", Make<ZoneParkingSlotController>},
    {"CellLow", Make<ZoneCellController>},
    {"CellMid", Make<ZoneCellController>},
    {"CellHigh", Make<ZoneCellController>},
    {"CellSpecial", Make<ZoneCellController>},
};

} // namespace

engine::Owned<ZoneQuillanController> MakeZone(engine::Container& container, const std::string& id,
                                              const ZoneQuillanStaticModel& staticModel) {
    if (DepartmentType::Of(staticModel.zoneType).purpose == Purpose::Parking)
        return Make<ZoneParkingController>(container, id, staticModel);
    const auto kind = std::ranges::find(kinds, staticModel.zoneType, &std::pair<std::string_view, Maker>::first);
    return (kind == std::end(kinds) ? Make<ZoneQuillanController> : kind->second)(container, id, staticModel);
}

// Desks

void ZoneCitizenReportsDeskController::AssociateCitizenReport(CitizenReport& report) {
    if (!IsAvailable()) return engine::log::Error("Trying to replace a report. Not allowed.");
    _currentReport = report;
    ShowSigns();
}

void ZoneCitizenReportsDeskController::StartProcessing() {
    if (_currentReport) _currentReport->IsProcessing = true;
    ShowSigns();
}

void ZoneCitizenReportsDeskController::StopProcessing() {
    if (_currentReport) {
        _currentReport->IsProcessing = false;
        _currentReport->IsProcessed = true;
    }
    ShowSigns();
}

void ZoneCitizenReportsDeskController::ShowSigns() const {
    const CitizenReport* report = CurrentReport();
    if (View()) View()->SetSwitch("", "isVisible", report && !report->IsProcessing && !report->IsProcessed);
}

// Groups

SlotController* ZonePeopleGroupSubController::FindSlotForGroupMember(int peopleId) const {
    if (!_group) return nullptr;
    const auto& people = _group->People();
    const auto member = std::ranges::find(people, peopleId, [](const auto* person) { return person->model.id; });
    return member == people.end() ? nullptr : zone.slots.FindSlot(static_cast<int>(member - people.begin()));
}

// Interrogation rooms

void ZoneInterrogationRoomController::ShowConfessionPending() {
    _hasConfession = true;
    RefreshView();
    _messageBus->Notify(ConfessionBusEvent());
}

void ZoneInterrogationRoomController::RemoveConfessionPending() {
    _hasConfession = false;
    Show(false, false);
    _messageBus->Notify(ConfessionBusEvent());
}

void ZoneInterrogationRoomController::AddGeneratedMoney(double money) {
    _accumulatedMoney += money;
    RefreshView();
}

double ZoneInterrogationRoomController::PayAccumulatedMoney() {
    const double money = std::exchange(_accumulatedMoney, 0);
    engine::log::Info("Paying {} to the user", money);
    _moneyService->AddMoney(money, "Confession accumulated");
    RefreshView();
    return money;
}

void ZoneInterrogationRoomController::RefreshView() const {
    Show(_hasConfession, !_hasConfession && _accumulatedMoney > 0);
}

void ZoneInterrogationRoomController::Show(bool confession, bool money) const {
    if (!View()) return;
    ShowSign("Confession", "world/confession", confession);
    ShowSign("Money", "world/interrogation_money", money);
}

void ZoneInterrogationRoomController::ShowSign(const char* name, const char* look, bool isVisible) const {
    constexpr glm::vec3 overLamp{0, 2.1f, 0};
    engine::SceneObject* sign = View()->Host().Find(name, engine::Include::Inactive);
    if (!sign && isVisible) {
        sign = &engine::Create(look, View()->Host());
        sign->SetPosition(overLamp);
    }
    if (sign) sign->SetActive(isVisible);
}

std::unique_ptr<ZoneQuillanSaveModel> ZoneInterrogationRoomController::CreateSaveModel() const {
    auto record = std::make_unique<ZoneInterrogationSaveModel>();
    const CriminalController* waiting =
        _hasConfession && group.Group() ? group.Group()->Interrogation.Prisoner() : nullptr;
    if (waiting) record->crime = engine::EnumName(waiting->criminalType);
    const double underWay = _hasConfession ? 0 : CalculateMoneyUnderWay(); // whoever confesses pays nothing
    record->generatedMoney = _accumulatedMoney + underWay;
    return record;
}

/// A questioning isn't saved, and whoever left their cell for it is in no cell's record.
double ZoneInterrogationRoomController::CalculateMoneyUnderWay() const {
    double money = 0;
    if (const PeopleGroupController* party = group.Group())
        for (const PeopleQuillanController* person : party->People())
            if (const auto* criminal = dynamic_cast<const CriminalController*>(person);
                criminal && !criminal->sentence.Cell())
                money += criminal->CalculateMoneyLeft();
    return money;
}

void ZoneInterrogationRoomController::LoadInternal(const ZoneQuillanSaveModel& saved) {
    const auto* room = dynamic_cast<const ZoneInterrogationSaveModel*>(&saved);
    if (!room) return;
    _crimeWhenLeft = engine::EnumValue<CriminalCaseType>(room->crime).value_or(CriminalCaseType::Unknown);
    AddGeneratedMoney(room->generatedMoney);
}

// Lockers

void ZoneLockerController::SetOpen(bool isOpen) {
    _isOpen.fill(isOpen);
    ShowSigns();
}

void ZoneLockerController::CloseDoor(int slot) {
    if (slot >= 0 && slot < std::ssize(_isOpen)) _isOpen[static_cast<size_t>(slot)] = false;
    ShowSigns();
}

void ZoneLockerController::ShowSigns() const {
    if (!View()) return;
    const auto [first, second] = _isOpen;
    View()->SetSwitch("", "isOpen", first && second);
    View()->SetSwitch("", "isOpen_1", first && !second);
    View()->SetSwitch("", "isOpen_2", second && !first);
}

// Parkings

RoadView ZoneParkingController::SelectParkingToEnter(VehicleType vehicle) const {
    return Road(vehicle == VehicleType::Van ? "Road_Van_in" : "Road_Car_in");
}

RoadView ZoneParkingController::SelectRoadToExit(VehicleType vehicle) const {
    return Road(vehicle == VehicleType::Van   ? "Road_Van_out"
                : vehicle == VehicleType::Car ? "Road_Car_out"
                                              : "Road_Car_in");
}

RoadView ZoneParkingController::Road(std::string_view name) const {
    const auto* city = View() ? View()->Host().Parent()->GetAbove<engine::ModelView>() : nullptr;
    return city ? RoadView(*city, name) : RoadView();
}

VehicleType ZoneParkingSlotController::Vehicle() const {
    return engine::EnumValue<VehicleType>(ZoneType()).value_or(VehicleType::Unknown);
}

ZoneParkingController* ZoneParkingSlotController::Parking() const {
    return dynamic_cast<ZoneParkingController*>(hierarchy.ParentZone());
}

} // namespace game
