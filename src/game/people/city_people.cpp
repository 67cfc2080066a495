#include "game/people/city_people.h"

#include <fmt/format.h>

#include "engine/base/random.h"
#include "engine/record/enum_names.h"
#include "engine/scene/collider.h"
#include "framework/text/words.h"
#include "game/city/city_controller.h"
#include "game/clock/time_service.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/citizen.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"

namespace game {
namespace {

std::string NameOfCriminal(CriminalCaseType type) {
    return "CRIMINAL_" + ToUpper(engine::EnumName(type));
}

} // namespace

// Who comes and goes

std::string CityPeopleSubController::IdOf(std::string_view name) const {
    return fmt::format("C{:02}_{}", city.model.level, name);
}

template <class Person>
Person* CityPeopleSubController::Create(std::string_view name) {
    auto* person = _peopleSystem->Create(IdOf(name));
    if (person) peopleInCity.emplace_back(person);
    return dynamic_cast<Person*>(person);
}

CitizenController* CityPeopleSubController::SpawnCitizen() {
    auto* citizen = Create<CitizenController>("CITIZEN");
    if (citizen) citizen->SpawnInWorld();
    return citizen;
}

const PeopleQuillanStaticModel* CityPeopleSubController::FindCriminalRecord(CriminalCaseType type) const {
    return _gameStaticModel->people.Find(IdOf(NameOfCriminal(type)));
}

CriminalController* CityPeopleSubController::CreateCriminal(CriminalCaseType type) {
    auto* criminal = Create<CriminalController>(NameOfCriminal(type));
    if (criminal) criminal->criminalType = type;
    return criminal;
}

void CityPeopleSubController::Tick(float deltaTime) {
    for (size_t i = 0; i < peopleInCity.size(); ++i)
        if (PeopleQuillanController* person = peopleInCity[i].Get()) person->Tick(deltaTime);
    std::erase_if(peopleInCity, [](const auto& person) { return !person; });
}

void CityPeopleSubController::Dispose() {
    for (const auto& person : std::exchange(peopleInCity, {}))
        if (person) _peopleSystem->Remove(person->model.id);
}

// The stream of citizens

void CityCitizensAutoSpawnSubController::Tick() {
    if (!IsSpawnEnabled) return;
    const int now = _timeService->GameTime();
    for (const auto& district : city.districts.Districts()) {
        const auto interval = CalculateGameTimeBetweenSpawns(district->model);
        const int gap = TimeService::CalculateDuration(district->model.lastCitizenSpawnGameTime, now);
        if (interval && gap >= *interval) SpawnCitizen(*district, engine::Random::The().Float());
    }
}

std::optional<int> CityCitizensAutoSpawnSubController::CalculateGameTimeBetweenSpawns(
    const CityDistrictModel& district) {
    if (!district.IsUnlocked()) return {};
    return TimeService::CalculateInterval(district.GetCitizensPerDay(district.level));
}

void CityCitizensAutoSpawnSubController::SpawnCitizen(CityDistrictController& district, float chance) {
    const auto crimes = city.districts.GetUnlockedCriminalCaseTypesFromDistrict(district.model.number);
    const auto& places = city.View()->CitizensSpawnPoints();
    if (crimes.empty() || places.empty()) return;
    CitizenController* citizen = city.people.SpawnCitizen();
    if (!citizen) return;
    citizen->SetCriminalCaseType(
        SelectRandomCriminalCaseType(district.model.staticModel.probabilities, crimes, chance));
    district.model.lastCitizenSpawnGameTime = _timeService->GameTime();
    // Some come at the same moment: not all from one spot.
    const auto isTaken = [](const auto& place) {
        return std::ranges::any_of(engine::Collider::Touching(place.position, 0.5f), &engine::Collider::isSolid);
    };
    auto place = engine::Random::The().Any(places);
    for (size_t tried = 1; tried < places.size() && isTaken(*place); ++tried)
        if (++place == places.end()) place = places.begin();
    citizen->Navigation.Teleport(place->position, place->rotation);
}

CriminalCaseType CityCitizensAutoSpawnSubController::SelectRandomCriminalCaseType(
    const std::vector<float>& probabilities, const std::vector<CriminalCaseType>& crimes, float chance) {
    float sum = 0;
    for (size_t i = 0; i < probabilities.size(); ++i)
        if (chance < (sum += probabilities[i])) return crimes[std::min(i, crimes.size() - 1)];
    return crimes.back();
}

} // namespace game
