#include "game/lessons/lessons.h"

#include <algorithm>

#include "engine/record/enum_names.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/money_service.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/statistics.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicle_view.h"
#include "game/vehicles/vehicles_system.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

constexpr int firstDistrictToBuy = 2, secondCity = 2;

void SetObject(engine::Machine& machine, std::string_view name, engine::SceneObject* object) {
    if (object) machine.Set<std::any>(name, engine::Ref<engine::SceneObject>(*object));
}

bool IsWaiting(const SpecialCriminalController& criminal) {
    return criminal.IsDetected() && !criminal.IsRevealed();
}

} // namespace

struct Lessons::Lesson {
    EQuillanTutorial id;
    bool isForFirstCity;
    bool (Lessons::*shouldStart)() const; ///< null: always
    bool (Lessons::*isDone)() const;
    void (Lessons::*setVariables)(engine::Machine&) const; ///< null: there are none
};

const Lessons::Lesson& Lessons::Find(EQuillanTutorial id) {
    using enum EQuillanTutorial;
    using L = Lessons;
    static const Lesson lessons[] = {
        {Initial, true, {}, &L::HasClerkOrFile, &L::ShowReception},
        {HireDetective, true, {}, &L::HasDetective, &L::ShowDetectives},
        {HireIntern, true, {}, &L::HasIntern, &L::ShowInterns},
        {ProcessCase, true, {}, &L::HasFinishedCase, &L::ShowStudy},
        {HireQuillan, true, {}, &L::HasOfficer, &L::ShowOfficers},
        {Arrest, true, {}, &L::HasFinishedCase, &L::ShowArrest},
        {UnlockDistrict, true, &L::CanBuyDistrict, &L::HasDistrict, {}},
        {SpecialCriminal, false, &L::CanReveal, &L::HasRevealed, &L::ShowPrice},
        {Prestige, false, &L::CanUnlockCity, &L::HasVisitedCity, &L::ShowCity},
    };
    constexpr auto next = static_cast<EQuillanTutorial>(std::size(lessons) + 1);
    static_assert(engine::EnumName(next).empty(), "each lesson needs its row");
    return *std::ranges::find(lessons, id, &Lesson::id);
}

bool Lessons::ShouldStart(EQuillanTutorial id) const {
    const auto shouldStart = Find(id).shouldStart;
    return !shouldStart || (this->*shouldStart)();
}

bool Lessons::ShouldBeCompleted(EQuillanTutorial id) const {
    if (id == EQuillanTutorial::Unknown) return true; // after a lesson that names no next one
    const Lesson& lesson = Find(id);
    const CityController* city = _citySystem->CurrentCity();
    return (lesson.isForFirstCity && city && city->Level() > 1) || (this->*lesson.isDone)();
}

void Lessons::SetVariables(EQuillanTutorial id, engine::Machine& machine) const {
    const Lesson& lesson = Find(id);
    if (lesson.setVariables) (this->*lesson.setVariables)(machine);
}

// Goals

bool Lessons::HasStaff(std::string_view zoneId) const {
    const ZoneQuillanController* zone = _zonesSystem->Find(zoneId);
    return zone && zone->workers.WorkerGroupsHired() > 0;
}

bool Lessons::HasClerkOrFile() const {
    const ZoneQuillanController* cabinet = _zonesSystem->Find("C01_RECEPTION_FILECABINET");
    return cabinet && (HasStaff("C01_RECEPTION") || !cabinet->criminalCases.StoredCriminalCases().empty());
}

bool Lessons::HasFinishedCase() const {
    return _statisticsSystem->GetInt(StatisticNames::GenerateCriminalCasesFinished(CriminalCaseType::Traffic)) > 0;
}

const CityDistrictController* Lessons::FindDistrict() const {
    const CityController* city = _citySystem->CurrentCity();
    return city ? city->districts.FindCityDistrict(firstDistrictToBuy) : nullptr;
}

bool Lessons::CanBuyDistrict() const {
    const CityDistrictController* district = FindDistrict();
    return district && !_uiSystem->IsAnyMenuVisible() &&
           _moneyService->Money() >= district->GetLevelUpCost(district->model.level + 1);
}

bool Lessons::HasDistrict() const {
    const CityDistrictController* district = FindDistrict();
    return district && district->model.IsUnlocked();
}

bool Lessons::CanReveal() const {
    return _specialCriminalMenu->IsVisible() && !_specialCriminals->FindAll(IsWaiting).empty();
}

bool Lessons::HasRevealed() const {
    const auto isFound = [](const auto& criminal) { return criminal.IsRevealed() || criminal.IsArrested(); };
    return !_specialCriminals->FindAll(isFound).empty();
}

bool Lessons::CanUnlockCity() const {
    return _progressService->CanBeUnlocked(secondCity);
}

bool Lessons::HasVisitedCity() const {
    const CityController* city = _citySystem->FindCity(secondCity);
    if (!city) engine::log::Error("City with the number {} could not be found.", secondCity);
    return city && city->IsVisited();
}

// What machines have to know

void Lessons::ShowReception(engine::Machine& machine) const {
    SetZone(machine, "C01_RECEPTION");
}

void Lessons::ShowDetectives(engine::Machine& machine) const {
    SetZone(machine, "C01_DETECTIVES");
    SetBuilt(machine, "BUILT_DESK", "C01_DETECTIVES", "C01_DETECTIVES_DESK");
}

void Lessons::ShowInterns(engine::Machine& machine) const {
    EnsureCriminalCaseExistsInZone("C01_RECEPTION_FILECABINET");
    SetZone(machine, "C01_RECEPTION_FILECABINET");
    SetZone(machine, "C01_INTERNS");
    SetBuilt(machine, "BUILT_LOCKER", "C01_INTERNS", "C01_INTERNS_LOCKER");
}

void Lessons::ShowStudy(engine::Machine& machine) const {
    EnsureCriminalCaseExistsInZone("C01_RECEPTION_FILECABINET");
    SetFirstWorker(machine, "Intern", "C01_INTERNS");
    SetFirstWorker(machine, "Detective", "C01_DETECTIVES");
}

void Lessons::ShowOfficers(engine::Machine& machine) const {
    SetZone(machine, "C01_URBAN_SECURITY");
    SetBuilt(machine, "BUILT_LOCKER", "C01_URBAN_SECURITY", "C01_URBAN_SECURITY_LOCKER");
}

void Lessons::ShowArrest(engine::Machine& machine) const {
    EnsureCriminalCaseExistsInZone("C01_URBAN_SECURITY_FILECABINET");
    SetZone(machine, "C01_URBAN_SECURITY_FILECABINET");
    SetZone(machine, "C01_URBAN_SECURITY_LOCKER_01");
    SetFirstWorker(machine, "Officer", "C01_URBAN_SECURITY");
    for (const auto& [id, vehicle] : _vehiclesSystem->All())
        if (vehicle->type == VehicleType::Car && vehicle->View())
            return SetObject(machine, "QuillanCar", &vehicle->View()->Host());
}

void Lessons::ShowPrice(engine::Machine& machine) const {
    double highest = 0;
    for (const SpecialCriminalController* criminal : _specialCriminals->FindAll(IsWaiting))
        highest = std::max(highest, criminal->StaticModel().revealMoneyCost);
    machine.Set("REVEAL_PRICE", static_cast<float>(highest));
}

void Lessons::ShowCity(engine::Machine& machine) const {
    machine.Set("UNLOCKED", _progressService->IsUnlocked(secondCity));
}

void Lessons::SetZone(engine::Machine& machine, const std::string& zoneId) const {
    const ZoneQuillanController* zone = _zonesSystem->Find(zoneId);
    if (zone && zone->View()) SetObject(machine, zoneId, &zone->View()->Host());
}

void Lessons::SetFirstWorker(engine::Machine& machine, std::string_view name, std::string_view zoneId) const {
    const ZoneQuillanController* zone = _zonesSystem->Find(zoneId);
    const WorkerController* worker = zone ? zone->workers.GetWorkerByIndex(0) : nullptr;
    if (worker && worker->View()) SetObject(machine, name, &worker->View()->Host());
}

void Lessons::SetBuilt(engine::Machine& machine, std::string_view name, std::string_view zoneId,
                       std::string_view templateId) const {
    const ZoneQuillanController* zone = _zonesSystem->Find(zoneId);
    const auto isBuilt = [templateId](const ZoneQuillanController* element) {
        return element->model.quillanStaticModel.id == templateId && element->IsBuilt();
    };
    machine.Set(name, zone && std::ranges::any_of(zone->GetAllSubControllersExceptCabinet(), isBuilt));
}

void Lessons::EnsureCriminalCaseExistsInZone(std::string_view zoneId) const {
    ZoneQuillanController* zone = _zonesSystem->Find(zoneId);
    if (!zone || !zone->criminalCases.StoredCriminalCases().empty()) return;
    const int slot = zone->criminalCases.FindSlotIndexToStoreCriminalCase();
    if (slot == SlotController::NO_SLOT_ID) return;
    if (CriminalCaseController* made = _criminalCasesSystem->Create(CriminalCaseType::Traffic))
        zone->criminalCases.StoreCriminalCase(*made, slot);
}

} // namespace game
