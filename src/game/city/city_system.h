#pragma once

#include "engine/record/json.h"
#include "game/city/city_controller.h"

namespace game {

struct ISaveService;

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
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
};

/// All cities, and the one that is played.
class CitySystem final : public engine::Object, public ISavedCities {
public:
    /// In the order of the game data.
    const std::vector<engine::Owned<CityController>>& Cities() const { return cities; }
    /// Null if there is none of that level.
    CityController* FindCity(int cityLevel) const override;
    std::vector<ISavedCity*> AllCities() const override;
    /// Null until one is entered.
    CityController* CurrentCity() const override { return _currentCity; }
    bool IsInEventCity() const { return _currentCity && _currentCity->IsEventCity(); }
    /// The one that was left last. After a start it is the one that was played before the current one; 1 without any.
    int PreviousCityLevel() const { return _previousCityLevel.value_or(1); }
    /// Nobody collects there any more: it is completed, or full and left. Only the way home from a live event leads
    /// back to a full one.
    bool IsLeftForGood(const CityController& city) const;
    /// Where the next travel or the next start leads; null until it is said.
    CityController* CityToLoad() const override { return _cityToLoad; }
    void SetCityToLoad(int cityLevel);

    /// Makes the cities that it doesn't have yet, with what is saved of them.
    void Initialize();
    /// Leaves the current city. All stay, to be entered again.
    void Dispose();
    void Tick(float deltaTime);
    /// Leaves the current city and enters another one. Gives null if there is none, or nothing to play in it. Players
    /// travel by TravelService: this loses all that they have done in the city since they came.
    engine::Flow<CityController*> GoToCity(int cityLevel);

private:
    void OnMade() override;
    void Leave();
    void ReportCity(engine::Json& report);
    void ReportZones(engine::Json& report);
    void ReportWorkers(engine::Json& report);
    void ReportDistricts(engine::Json& report);

    std::vector<engine::Owned<CityController>> cities;
    CityController* _currentCity = nullptr;
    CityController* _cityToLoad = nullptr;
    std::optional<int> _previousCityLevel;
    engine::Injected<CityStaticModelsService> _cityStaticModelsService;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<engine::Container> _container;
};

} // namespace game
