#pragma once

#include "game/city/city_progress.h"
#include "game/city/city_zones.h"
#include "game/city/districts.h"
#include "game/gamedata/records.h"
#include "game/save/saved_features.h"

namespace game {

class CityController;
class CityView;
class StatisticsSystem;
struct IMoneyService;
struct ITimeService;

/// What the player has made of a city, apart from what stands in it.
struct CityModel {
    int level;
    const CityStaticModel& staticModel;
    bool isUnlocked = false; ///< by the player or by a visit
    bool isVisited = false;
    bool isCompleted = false;
    engine::OrderedMap<std::string, int> criminalCasesUnlocked; ///< since when, by crime; seconds since 1970
};

/// The city's scene. Its root carries a CityView.
class CitySceneSubController final : public engine::Object {
public:
    explicit CitySceneSubController(CityController& city);

    bool IsLoaded() const { return _isLoaded; }
    /// Loads the scene and binds its view. False if there is nothing to play in it; then it is gone again.
    engine::Flow<bool> Load();
    /// Ends what lives in the city, and then the scene.
    engine::Flow<> Unload();

private:
    CityController& city;
    bool _isLoaded = false;
};

/// The city's record in the saved game.
class CityPersistentDataSubController {
public:
    explicit CityPersistentDataSubController(CityController& city) : city(city) {}

    /// What is known of a city before it is entered: its flags, and which crimes there are.
    void Load(const CitySaveModel& saveModel);
    std::shared_ptr<CitySaveModel> Save();

    /// As the city was entered; saved again as it is. None in a city that is played for the first time.
    std::optional<QuestSaveModels> questSaveData;
    /// What the statistics were saved to last, and are loaded from.
    StatisticsSaveModel statisticsSaveModel;

private:
    CityController& city;
    engine::Injected<IMoneyService> moneyService;
    engine::Injected<ITimeService> timeService;
};

class CityMoneySubController {
public:
    explicit CityMoneySubController(CityController& city) : city(city) {}

    /// With this a new city begins.
    double CalculateInitialMoney() const;
    /// A game hour, without what the zones earn.
    double CalculateBaseIncome() const;

private:
    CityController& city;
};

/// One numbered city with its station. Only the current one has a scene, zones and districts.
class CityController final : public engine::Object, public ISavedCity {
public:
    CityController(int level, const CityStaticModel& staticModel) : model{level, staticModel} {}

    CityModel model;
    CityPersistentDataSubController persistendData{*this};
    CitySceneSubController scene{*this};
    CityZonesSubController zones{*this};
    CityDistrictsSubController districts{*this};
    CityProgressSubController progress{*this};
    CityMoneySubController money{*this};

    /// Null while its scene isn't there.
    CityView* View() const { return _view.Get(); }
    bool IsEventCity() const { return model.level == EVENT_CITY_LEVEL; }

    void Tick(float deltaTime);

    /// Fills a city that the player enters for the first time.
    void PrepareNewCity();
    /// Fills one as it was saved.
    void PrepareOldCity(const CitySaveModel& saveModel);
    void BindView(CityView& view);
    void UnbindView();
    /// From now on these crimes happen in the city; a district came to its first level.
    void UnlockDistrictCriminalCaseTypes(const CityDistrictController& district);

    int Level() const override { return model.level; }
    bool IsVisited() const override { return progress.IsVisited(); }
    bool IsUnlocked() const override { return progress.IsUnlocked(); }
    bool IsCompleted() const override { return progress.IsCompleted(); }
    std::shared_ptr<CitySaveModel> Save() override { return persistendData.Save(); }

private:
    engine::Ref<CityView> _view;
    engine::Injected<ITimeService> timeService;
};

} // namespace game
