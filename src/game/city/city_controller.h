#pragma once

#include "engine/flow/flow.h"
#include "game/city/city_progress.h"
#include "game/city/city_view.h"
#include "game/city/city_zones.h"
#include "game/city/districts.h"
#include "game/people/city_people.h"
#include "game/save/saved_features.h"

namespace game {

class AwayService;
class CityController;
class CityEventsListener;
class MoneyMultiplierService;
class MoneyService;
class QuestSystem;
class SpecialCriminalSystem;
class StatisticsSystem;
struct ITimeService;

/// What the player has made of a city, apart from what stands in it.
struct CityModel {
    int level;
    const CityStaticModel& staticModel;
    bool isUnlocked = false; ///< by the player or by a visit
    bool isVisited = false;
    bool isCompleted = false;
    engine::OrderedMap<std::string, int64_t> criminalCasesUnlocked; ///< since when, by crime; seconds since 1970
};

/// The city's scene. One object in it carries a CityView and the tag of that name.
class CitySceneSubController final : public engine::Object {
public:
    explicit CitySceneSubController(CityController& city);

    bool IsLoaded() const { return _isLoaded; }
    /// Loads the scene and binds its view. False if there is no city in it; then the scene is gone again.
    engine::Flow<bool> Load();
    /// Ends what lives in the city, and then the scene.
    void Unload();

private:
    CityController& city;
    bool _isLoaded = false;
    engine::Injected<CityEventsListener> _listener;
    engine::Injected<engine::Container> _container;
};

/// The city's record in the saved game.
class CityPersistentDataSubController {
public:
    explicit CityPersistentDataSubController(CityController& city) : city(city) {}

    /// What is known of a city before it is entered: its flags, and which crimes there are.
    void Load(const CitySaveModel& saveModel);
    /// What was counted in the city, and what is only handed on.
    void Enter(const CitySaveModel& saveModel);
    std::shared_ptr<CitySaveModel> Save() const;

    // As the city was entered; saved again as they are

    std::optional<QuestSaveModels> questSaveData; ///< always none: GameSaveModel has them

private:
    CityController& city;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<StatisticsSystem> _statisticsSystem;
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<AwayService> _awayService;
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
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
};

/// One numbered city with its station. Only the one that is played has a scene, zones and districts.
class CityController final : public engine::Object, public ISavedCity {
public:
    CityController(int level, const CityStaticModel& staticModel) : model{level, staticModel} {}

    CityModel model;
    CityPersistentDataSubController persistendData{*this};
    CitySceneSubController scene{*this};
    CityZonesSubController zones{*this};
    CityPeopleSubController people{*this};
    CityCitizensAutoSpawnSubController citizensAutoSpawn{*this};
    CityDistrictsSubController districts{*this};
    CityProgressSubController progress{*this};
    CityMoneySubController money{*this};

    /// Null while its scene isn't there.
    CityView* View() const { return _view.Get(); }
    void BindView(CityView& view);
    void UnbindView();
    bool IsEventCity() const { return model.level == EVENT_CITY_LEVEL; }

    /// Fills a city that the player enters for the first time.
    void PrepareNewCity();
    /// Fills one as it was saved.
    void PrepareOldCity(const CitySaveModel& saveModel);
    void Tick(float deltaTime);
    /// A district has come to its first level: from now on its crimes happen in the city.
    void UnlockDistrictCriminalCaseTypes(const CityDistrictController& district);

    int Level() const override { return model.level; }
    bool IsVisited() const override { return progress.IsVisited(); }
    bool IsUnlocked() const override { return progress.IsUnlocked(); }
    bool IsCompleted() const override { return progress.IsCompleted(); }
    std::shared_ptr<CitySaveModel> Save() override { return persistendData.Save(); }

private:
    engine::Ref<CityView> _view;
    engine::Injected<CityEventsListener> _listener;
    engine::Injected<ITimeService> _timeService;
};

} // namespace game
