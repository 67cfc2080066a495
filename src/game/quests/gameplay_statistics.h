#pragma once

#include "game/cases/criminal_case_type.h"
#include "game/city/city_events.h"

/// What is counted of the game. Quests, lessons and live events compare it with their goals.
namespace game {

class CityDistrictController;
class CitySystem;
class GoalSystem;
class StatisticsSystem;
class ZoneQuillanController;
class ZonesSystem;
struct IRotatingEventsService;

/// The counters' names, as saves, quests and the server use them. Crimes include Any.
namespace StatisticNames {
std::string GenerateCriminalCasesFinished(CriminalCaseType type);
std::string GenerateInterrogation(CriminalCaseType type);
std::string GenerateConfession(CriminalCaseType type);
std::string GenerateZoneLevel(std::string_view zoneType);
std::string GenerateZoneLevel(std::string_view parentZoneType, std::string_view zoneType);
std::string GenerateZoneQuantity(std::string_view parentZoneType, std::string_view zoneType);
std::string GenerateZoneQuantityOfLevel(std::string_view parentZoneType, std::string_view zoneType, int level);
std::string GenerateDistrictLevel(int districtNumber);
} // namespace StatisticNames

class GameplayStatisticsService final : public engine::Object, public CityPart<GameplayStatisticsService> {
public:
    /// Counts what a new city begins with.
    void OnCityReady(CityController& city, const CitySaveModel* saved) override;
    int GetStatisticValue(std::string_view id) const;
    /// "Arrest 5 thieves", in the player's language.
    std::string GenerateStatisticRelatedGoalDescription(std::string_view id, int targetAmount) const;

    /// Where the player makes progress with it: a department, or what has to be built or improved there. Null if there
    /// is no such place in this city, and for a department's own level.
    ZoneQuillanController* FindPlace(std::string_view id) const;
    /// The district of this city whose level it is, if any.
    const CityDistrictController* FindDistrict(std::string_view id) const;
    /// The district where most of the culprits that it counts come from, if it counts any.
    const CityDistrictController* FindOrigin(std::string_view id) const;

    /// A criminal was put into a cell.
    void OnCriminalCaseFinished(CriminalCaseType type, int count = 1);
    void OnInterrogationFinished(CriminalCaseType type, int count = 1);
    /// The player has won one.
    void OnConfession(CriminalCaseType type);
    /// It has reached its level, or a new city begins with it. The same for districts.
    void OnZoneLevelUp(const ZoneQuillanController& zone);
    void OnCityDistrictLevelUp(const CityDistrictController& district);

private:
    using CrimeCounter = std::string (*)(CriminalCaseType);
    /// Of this type, and of any.
    void Count(CrimeCounter counter, CriminalCaseType type, int amount);
    /// In the live event's city its key doubles what officers do.
    int AmountOfDeed() const;
    void OnDepartmentLevelUp(const ZoneQuillanController& zone);
    void OnFurnitureLevelUp(const ZoneQuillanController& zone, const ZoneQuillanController& parent);
    /// Of all built zones of its type; with a parent, of those that stand in a department of that one's type.
    int BestLevel(const ZoneQuillanController& like, const ZoneQuillanController* parent) const;

    engine::Injected<StatisticsSystem> _statistics;
    engine::Injected<GoalSystem> _goals;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

} // namespace game
