#include "game/quests/gameplay_statistics.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "framework/text/words.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events.h"
#include "game/quests/goals.h"
#include "game/quests/statistics.h"
#include "game/station/zones_system.h"

namespace game {
namespace StatisticNames {

std::string GenerateCriminalCasesFinished(CriminalCaseType type) {
    return ToUpper("CRIMINAL_CASES_FINISHED_" + std::string(engine::EnumName(type)));
}
std::string GenerateInterrogation(CriminalCaseType type) {
    return ToUpper("INTERROGATIONS_" + std::string(engine::EnumName(type)));
}
std::string GenerateConfession(CriminalCaseType type) {
    return ToUpper("CONFESSIONS_" + std::string(engine::EnumName(type)));
}
std::string GenerateZoneLevel(std::string_view zoneType) {
    return ToUpper(fmt::format("ZONE_LEVEL_{}", zoneType));
}
std::string GenerateZoneLevel(std::string_view parentZoneType, std::string_view zoneType) {
    return ToUpper(fmt::format("ZONE_LEVEL_{}_{}", parentZoneType, zoneType));
}
std::string GenerateZoneQuantity(std::string_view parentZoneType, std::string_view zoneType) {
    return ToUpper(fmt::format("ZONE_QUANTITY_{}_{}", parentZoneType, zoneType));
}
std::string GenerateZoneQuantityOfLevel(std::string_view parentZoneType, std::string_view zoneType, int level) {
    return ToUpper(fmt::format("ZONE_QUANTITY_LVL_{}_{}_{}", level, parentZoneType, zoneType));
}
std::string GenerateDistrictLevel(int districtNumber) {
    return fmt::format("CITY_DISTRICT_{:02}_LEVEL", districtNumber);
}

} // namespace StatisticNames

int GameplayStatisticsService::GetStatisticValue(std::string_view id) const {
    return _statistics->GetInt(id);
}

void GameplayStatisticsService::OnCityReady(CityController& city, const CitySaveModel* saved) {
    if (saved) return;
    _goals->Reach(fmt::format("CITY_{}_UNLOCKED", city.model.level));
    for (const ZoneQuillanController* zone : city.zones.Zones())
        if (zone->IsBuilt()) OnZoneLevelUp(*zone);
    for (const auto& district : city.districts.Districts())
        if (district->model.IsUnlocked()) OnCityDistrictLevelUp(*district);
}

// Crimes

void GameplayStatisticsService::Count(CrimeCounter counter, CriminalCaseType type, int amount) {
    for (const CriminalCaseType counted : {type, CriminalCaseType::Any}) _statistics->AddInt(counter(counted), amount);
}

int GameplayStatisticsService::AmountOfDeed() const {
    const CityController* city = _citySystem->CurrentCity();
    return city && _rotatingEvents->KeyWorksIn(*city) ? 2 : 1;
}

void GameplayStatisticsService::OnCriminalCaseFinished(CriminalCaseType type, int count) {
    Count(StatisticNames::GenerateCriminalCasesFinished, type, count * AmountOfDeed());
}
void GameplayStatisticsService::OnInterrogationFinished(CriminalCaseType type, int count) {
    Count(StatisticNames::GenerateInterrogation, type, count * AmountOfDeed());
}
void GameplayStatisticsService::OnConfession(CriminalCaseType type) {
    Count(StatisticNames::GenerateConfession, type, 1);
}

// Zones

void GameplayStatisticsService::OnZoneLevelUp(const ZoneQuillanController& zone) {
    if (zone.IsDepartment())
        OnDepartmentLevelUp(zone);
    else if (const ZoneQuillanController* parent = zone.hierarchy.ParentZone())
        OnFurnitureLevelUp(zone, *parent);
    else
        engine::log::Error("Zone {} has no parent zone. Ignoring statistic update for furniture.", zone.model.id);
}

void GameplayStatisticsService::OnDepartmentLevelUp(const ZoneQuillanController& zone) {
    _statistics->SetInt(StatisticNames::GenerateZoneLevel(zone.ZoneType()), BestLevel(zone, nullptr));
}

void GameplayStatisticsService::OnFurnitureLevelUp(const ZoneQuillanController& zone,
                                                   const ZoneQuillanController& parent) {
    const std::string &type = zone.ZoneType(), &parentType = parent.ZoneType();
    _statistics->SetInt(StatisticNames::GenerateZoneLevel(parentType, type), BestLevel(zone, &parent));
    const auto count = [&](int level) {
        return static_cast<int>(std::ranges::count_if(parent.hierarchy.Children(), [&](const auto* child) {
            return child->IsBuilt() && child->ZoneType() == type && child->model.level >= level;
        }));
    };
    for (int level = zone.model.level; level > 0; --level)
        _statistics->SetInt(StatisticNames::GenerateZoneQuantityOfLevel(parentType, type, level), count(level));
    _statistics->SetInt(StatisticNames::GenerateZoneQuantity(parentType, type), count(0));
}

int GameplayStatisticsService::BestLevel(const ZoneQuillanController& like, const ZoneQuillanController* parent) const {
    int best = 0;
    for (const auto& [id, zone] : _zonesSystem->All()) {
        const ZoneQuillanController* itsParent = zone->hierarchy.ParentZone();
        const bool isAlike = zone->ZoneType() == like.ZoneType() &&
                             (!parent || (itsParent && itsParent->ZoneType() == parent->ZoneType()));
        if (isAlike && zone->IsBuilt()) best = std::max(best, zone->model.level);
    }
    return best;
}

// Districts

void GameplayStatisticsService::OnCityDistrictLevelUp(const CityDistrictController& district) {
    CityController* city = _citySystem->CurrentCity();
    const int number = city ? city->districts.FindCityDistrictNumber(district) : 0;
    if (number <= 0) return;
    const CityDistrictModel& model = district.model;
    _statistics->SetInt(StatisticNames::GenerateDistrictLevel(number), model.level);
    if (model.IsAtMaxLevel()) {
        _goals->Reach(model.id + "_MAX_PROGRESS");
    } else if (model.level == 1) {
        city->UnlockDistrictCriminalCaseTypes(district);
        _goals->Reach(model.id + "_UNLOCKED");
    }
}

// What the player is told of it

ZoneQuillanController* GameplayStatisticsService::FindPlace(std::string_view id) const {
    const bool isByTalking = id.starts_with("CONFESSIONS_") || id.starts_with("INTERROGATIONS_");
    const auto isMeant = [&](const ZoneQuillanController& zone) {
        const ZoneQuillanController* parent = zone.hierarchy.ParentZone();
        const auto isCounted = [id](CriminalCaseType type) {
            return id == StatisticNames::GenerateCriminalCasesFinished(type);
        };
        if (parent) return id.ends_with(ToUpper(fmt::format("_{}_{}", parent->ZoneType(), zone.ZoneType())));
        if (isByTalking) return zone.IsFor(Purpose::Interrogation);
        return zone.IsFor(Purpose::Arrest) && std::ranges::any_of(zone.model.criminalCasesTypesProcessed, isCounted);
    };
    const auto places = _zonesSystem->FindAll(isMeant);
    if (places.empty()) return nullptr;
    // Best first, or worst first if many are wanted. Finished furniture comes last, a finished department doesn't.
    const auto level = [isMany = id.starts_with("ZONE_QUANTITY_")](const ZoneQuillanController* zone) {
        const bool isDone = zone->IsAtMaxLevel() && !zone->IsDepartment();
        return std::pair(isDone, isMany ? zone->model.level : -zone->model.level);
    };
    return *std::ranges::min_element(places, {}, level);
}

std::string GameplayStatisticsService::GenerateStatisticRelatedGoalDescription(std::string_view id,
                                                                               int targetAmount) const {
    std::string_view rest;
    const auto begins = [&](std::string_view prefix) {
        rest = id.substr(std::min(prefix.size(), id.size()));
        return id.starts_with(prefix);
    };
    const auto fill = [targetAmount](std::string_view key, const auto&... arguments) {
        return engine::FillText(engine::Text(key, "QUESTS"), targetAmount, arguments...);
    };

    // An amount of crimes, of one type or of any

    const auto crimes = [&](std::string_view key) { return fill(key, engine::Text(rest, "CRIMINALCASES")); };
    if (id == "INTERROGATIONS_ANY") return fill("QU_CRIMINAL_CASE_INTERROGATION_ANY");
    if (id == "CONFESSIONS_ANY") return fill("QU_CRIMINAL_CASE_CONFESSIONS_ANY");
    if (begins("CRIMINAL_CASES_FINISHED_")) return crimes("QU_CRIMINAL_CASE_GOAL");
    if (begins("INTERROGATIONS_")) return crimes("QU_CRIMINAL_CASE_INTERROGATION");
    if (begins("CONFESSIONS_")) return crimes("QU_CRIMINAL_CASE_CONFESSIONS");

    // What stands in a department: DEPARTMENT_FURNITURE

    const auto zones = [&](std::string_view key, const auto&... more) {
        const size_t split = rest.rfind('_');
        const auto name = [](std::string_view type) { return engine::Text(std::string(type) + "_NAME", "ZONES"); };
        return fill(key, name(rest.substr(split + 1)), name(rest.substr(0, split)), more...);
    };
    if (begins("ZONE_QUANTITY_LVL_")) {
        const std::string_view level = rest.substr(0, rest.find('_'));
        rest.remove_prefix(std::min(level.size() + 1, rest.size()));
        return zones("QU_ZONE_QUANTITY_LEVEL", level);
    }
    if (begins("ZONE_QUANTITY_")) return zones("QU_ZONE_QUANTITY");
    if (begins("ZONE_LEVEL_") && rest.find('_') != rest.npos) return zones("QU_ZONE_LEVEL");

    if (const CityDistrictController* district = FindDistrict(id))
        return engine::FillText(engine::Text("QU_DISTRICT_LEVEL", "QUESTS"),
                                engine::Text(district->NameKey(), "DISTRICTS"), targetAmount);
    return fill(std::string(id) + "_DESCRIPTION");
}

const CityDistrictController* GameplayStatisticsService::FindDistrict(std::string_view id) const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return nullptr;
    for (const auto& district : city->districts.Districts())
        if (id == StatisticNames::GenerateDistrictLevel(district->model.number)) return district.get();
    return nullptr;
}

const CityDistrictController* GameplayStatisticsService::FindOrigin(std::string_view id) const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return nullptr;
    const auto reportedPerDay = [id](const auto& district) {
        const CityDistrictModel& model = district->model;
        const auto& types = model.criminalCaseTypes;
        float share = 0;
        for (size_t i = 0; i < std::min(types.size(), model.staticModel.probabilities.size()); ++i)
            if (id == StatisticNames::GenerateCriminalCasesFinished(types[i]))
                share = model.staticModel.probabilities[i];
        return share * model.GetCitizensPerDay(model.level);
    };
    const auto& districts = city->districts.Districts();
    const auto origin = std::ranges::max_element(districts, {}, reportedPerDay);
    return origin != districts.end() && reportedPerDay(*origin) > 0 ? origin->get() : nullptr;
}

} // namespace game
