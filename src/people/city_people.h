#pragma once

#include "crime/criminal_case_type.h"
#include "engine/base/ordered_map.h"
#include "engine/inject/container.h"

namespace game {

class CitizenController;
class CityController;
class CityDistrictController;
class CriminalController;
class PeopleQuillanController;
class PeopleSystem;
struct ITimeService;

/// Those who come to a city and leave it again. They are updated by it, too, so their machines go on twice a frame.
class CityPeopleSubController {
public:
    explicit CityPeopleSubController(CityController& city) : city(city) {}

    /// Stands in the world already. Null if the game data has no citizens for this city.
    CitizenController* SpawnCitizen();
    /// Not in the world yet. Null if the game data has no such criminals for this city.
    CriminalController* CreateCriminal(CriminalCaseType type);
    /// A citizen or a criminal.
    void Remove(PeopleQuillanController& person);

    void Tick(float deltaTime);
    /// Everybody who came is gone.
    void Dispose();

private:
    template <class Person>
    Person* Create(const std::string& templateId);

    CityController& city;
    engine::OrderedMap<int, PeopleQuillanController*> peopleInCity;
    engine::Injected<PeopleSystem> peopleSystem;
};

/// Lets citizens come, from each unlocked district at its own rate and with crimes of its own.
class CityCitizensAutoSpawnSubController {
public:
    explicit CityCitizensAutoSpawnSubController(CityController& city) : city(city) {}

    bool IsSpawnEnabled = false;
    void Tick();

    /// Of the game's clock, hour × 100 + minute; none if nobody comes from there.
    static std::optional<int> CalculateGameTimeBetweenSpawns(const CityDistrictController& district);

private:
    void SpawnCitizen(CityDistrictController& district);
    static CriminalCaseType SelectRandomCriminalCaseType(const CityDistrictController& district,
                                                         const std::vector<CriminalCaseType>& unlocked);

    CityController& city;
    engine::Injected<ITimeService> timeService;
};

} // namespace game
