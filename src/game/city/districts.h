#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"
#include "game/gamedata/records.h"

/// The parts of a city. The player unlocks them with money; then people come from there, with crimes of their own.
namespace game {

class CityController;
class GameplayStatisticsService;
class QuillanGameStaticModel;
struct CityDistrictSaveModel;
struct ICardsSystem;
struct IRotatingEventsService;

/// Lists by level begin with level 1; level 0 reads that entry, too.
struct CityDistrictModel {
    explicit CityDistrictModel(const CityDistrictStaticModel& staticModel);

    std::string id;
    int number = 0; ///< from 1 on; 0 if its id has none
    const CityDistrictStaticModel& staticModel;
    std::vector<CriminalCaseType> criminalCaseTypes; ///< of its record; at a live event those of one of its criminals
    int level = 0;
    int lastCitizenSpawnGameTime = 0; ///< a time of day
    int LastCallGameTime = 900;       ///< a time of day

    int Index() const { return number - 1; }
    bool IsUnlocked() const { return level > 0; }
    int MaxLevel() const { return static_cast<int>(staticModel.unlockCost.size()); }
    bool IsAtMaxLevel() const { return level >= MaxLevel(); }
    double GetUnlockCost(int ofLevel) const;
    float GetCitizensPerDay(int atLevel) const;
    float GetCitizensPerHour(int atLevel) const { return GetCitizensPerDay(atLevel) / 24; }
    float GetCallsPerDay() const;
};

class CityDistrictController final : public engine::Object {
public:
    explicit CityDistrictController(const CityDistrictStaticModel& staticModel) : model(staticModel) {}

    CityDistrictModel model;

    std::string NameKey() const { return model.id + "_NAME"; }               ///< in the sheet of the districts
    std::string DescriptionKey() const { return model.id + "_DESCRIPTION"; } ///< the same
    bool IsEventDistrict() const;

    /// A level that the game data doesn't have any more counts as its last one, and is saved as it was.
    void Load(const CityDistrictSaveModel& saveModel);
    CityDistrictSaveModel Save() const;

    /// Nothing happens at the highest level. Whoever calls it has taken the money.
    void LevelUp();
    /// What it costs to get to this level from the one below: `GetLevelUpCost(model.level + 1)`.
    double GetLevelUpCost(int level) const;
    /// It is locked, and costs less than there is.
    bool CanBeUnlockedFor(double money) const { return !model.IsUnlocked() && GetLevelUpCost(1) < money; }

private:
    int _savedLevel = 0;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<ICardsSystem> _cardsSystem;
};

/// The districts of the city that is played.
class CityDistrictsSubController {
public:
    explicit CityDistrictsSubController(CityController& city);
    ~CityDistrictsSubController();

    /// In the order of the game data.
    const std::vector<engine::Owned<CityDistrictController>>& Districts() const { return districts; }
    /// Null if the city has none such.
    CityDistrictController* FindCityDistrict(std::string_view id) const;
    CityDistrictController* FindCityDistrict(int districtNumber) const;
    /// Its place among the city's districts, from 1 on; -1 if it isn't one of them.
    int FindCityDistrictNumber(const CityDistrictController& district) const;

    void CreateDistricts();
    void DestroyDistricts();
    /// A record of a district that isn't there is saved again as it is.
    void LoadPersistentData(const std::vector<CityDistrictSaveModel>& saveModels);
    std::vector<CityDistrictSaveModel> Save() const;

    /// The crimes that come from the unlocked districts, each once.
    std::vector<CriminalCaseType> GetUnlockedCriminalCaseTypes() const;
    /// Their records. One that comes from two districts is there twice.
    std::vector<const CriminalCaseStaticModel*> GetUnlockedCriminalCases(
        const std::function<bool(const CriminalCaseStaticModel&)>& filter = {}) const;
    /// Of one district, unlocked or not; empty if there is none of that number.
    std::vector<CriminalCaseType> GetUnlockedCriminalCaseTypesFromDistrict(int districtNumber) const;
    std::vector<const CriminalCaseStaticModel*> GetUnlockedCriminalCasesFromDistrict(int districtNumber) const;

private:
    std::vector<const CriminalCaseStaticModel*> CasesOf(const CityDistrictController& district) const;

    CityController& city;
    std::vector<engine::Owned<CityDistrictController>> districts;
    std::vector<CityDistrictSaveModel> _recordsOfOthers;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<engine::Container> _container;
};

} // namespace game
