#pragma once

#include "engine/flow/flow.h"
#include "game/city/city_controller.h"
#include "ui/start/city_levels.h"

namespace game {

struct IRotatingEventsService;

/// The cities' records in the game data.
class CityStaticModelsService final : public engine::Object {
public:
    /// In the order of the game data.
    std::vector<int> CityLevels() const;
    /// Null, with an error in the log, if there is none.
    const CityStaticModel* FindCityStaticModel(int cityLevel) const;
    /// 7 is CITY_07, 9999 is CITY_9999.
    static std::string GenerateStaticModelId(int cityLevel);

private:
    engine::Injected<QuillanGameStaticModel> gameStaticModel;
};

/// All cities, and the one that is played.
class CitySystem final : public engine::Object, public ISavedCities, public ICityLevels {
public:
    const std::vector<engine::Owned<CityController>>& Cities() const { return cities; }
    /// Null if there is none of that level.
    CityController* FindCity(int cityLevel) const override;
    /// Null until one is entered, and while the player travels.
    CityController* CurrentCity() const override { return _currentCity.Get(); }
    /// The one that was left last; 1 at first.
    int PreviousCityLevel() const { return _previousCityLevel; }
    /// Where the next travel, or the next start, leads; null until it is said.
    CityController* CityToLoad() const override { return _cityToLoad.Get(); }
    void SetCityToLoad(int cityLevel);

    /// Makes the cities of the game data that it doesn't have yet, with what is saved of them.
    void Initialize();
    /// Over when the current city is unloaded. All cities stay, to be entered again.
    engine::Flow<> Dispose();
    void Tick(float deltaTime);
    /// Leaves the current city and enters another one. Gives null if there is nothing to enter.
    engine::Flow<CityController*> GoToCity(int cityLevel);

    bool HasCity(int level) const override { return FindCity(level) != nullptr; }

private:
    engine::Owned<CityController> CreateCity(int cityLevel) const;

    std::vector<engine::Owned<CityController>> cities;
    engine::Ref<CityController> _currentCity, _cityToLoad;
    int _previousCityLevel = 1;
    engine::Injected<CityStaticModelsService> cityStaticModelsService;
    engine::Injected<ISaveService> saveService;
    engine::Injected<engine::Container> container;
};

} // namespace game
