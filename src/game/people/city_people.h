#pragma once

#include <optional>

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"

namespace game {

class CitizenController;
class CityController;
class CityDistrictController;
class CriminalController;
class PeopleQuillanController;
class PeopleSystem;
class QuillanGameStaticModel;
struct CityDistrictModel;
struct ITimeService;
struct PeopleQuillanStaticModel;

/// Those who come to a city and leave it again, by PeopleSystem::Remove. PeopleSystem updates them, too, so their
/// machines run twice a frame.
class CityPeopleSubController {
public:
    explicit CityPeopleSubController(CityController& city) : city(city) {}

    /// Stands in the world already. Null if the game data has no citizens for this city.
    CitizenController* SpawnCitizen();
    /// Null if the game data has no such criminals for this city.
    const PeopleQuillanStaticModel* FindCriminalRecord(CriminalCaseType type) const;
    /// Not in the world yet. Null as above.
    CriminalController* CreateCriminal(CriminalCaseType type);

    void Tick(float deltaTime);
    /// Everybody who came is gone.
    void Dispose();

private:
    std::string IdOf(std::string_view name) const;
    template <class Person>
    Person* Create(std::string_view name);

    CityController& city;
    std::vector<engine::Ref<PeopleQuillanController>> peopleInCity;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
};

/// Lets citizens come, from each unlocked district at its own rate and with crimes of its own.
class CityCitizensAutoSpawnSubController {
public:
    explicit CityCitizensAutoSpawnSubController(CityController& city) : city(city) {}

    bool IsSpawnEnabled = false;
    void Tick();
    /// The first one from a new district: they come at once, with what stands first among its crimes.
    void SpawnFirstCitizen(CityDistrictController& district) { SpawnCitizen(district, 0); }

    /// Of the game's clock, hour × 100 + minute; none if nobody comes from there.
    static std::optional<int> CalculateGameTimeBetweenSpawns(const CityDistrictModel& district);
    /// The crime in whose share of the probabilities the chance falls, 0 to 1; else the last one.
    static CriminalCaseType SelectRandomCriminalCaseType(const std::vector<float>& probabilities,
                                                         const std::vector<CriminalCaseType>& crimes, float chance);

private:
    void SpawnCitizen(CityDistrictController& district, float chance);

    CityController& city;
    engine::Injected<ITimeService> _timeService;
};

} // namespace game
