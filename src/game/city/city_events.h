#pragma once

#include "engine/inject/container.h"
#include "game/save/city_records.h"

namespace game {

class CityController;
class DecorationService;
class EnergyService;
class GameplayStatisticsService;
class GoalSystem;
class MoneyBalanceCalculatorService;
class MoneyService;
class PeopleGroupsSystem;
class ProgressService;
class QuestSystem;
class QuillanMainMenu;
class SpecialCriminalSystem;
class SpecialWorkersSystem;
class StatisticsSystem;
class TechService;
class VehiclesSystem;
struct ICameraService;

/// What the rest of the game does when a city comes, changes and goes.
class CityEventsListener final : public engine::Object {
public:
    void OnCitySceneLoaded(CityController& city);
    void OnNewCityPrepared(CityController& city);
    void OnOldCityPrepared(CityController& city, const CitySaveModel& saveModel);
    void OnCityProgressChanged(CityController& city);
    void OnCityReadyToUnload(CityController& city);

private:
    void CountLevels(const CityController& city);
    /// What both kinds of cities need when all is in its place.
    void Show(CityController& city, const std::vector<SpecialCriminalSaveModel>& specialCriminals);

    engine::Injected<ICameraService> cameraService;
    engine::Injected<MoneyService> moneyService;
    engine::Injected<MoneyBalanceCalculatorService> moneyBalanceService;
    engine::Injected<DecorationService> decorationService;
    engine::Injected<EnergyService> energyService;
    engine::Injected<TechService> techService;
    engine::Injected<StatisticsSystem> statisticsSystem;
    engine::Injected<GameplayStatisticsService> statisticsService;
    engine::Injected<GoalSystem> goalSystem;
    engine::Injected<QuestSystem> questSystem;
    engine::Injected<SpecialCriminalSystem> specialCriminalSystem;
    engine::Injected<ProgressService> progressService;
    engine::Injected<PeopleGroupsSystem> peopleGroupsSystem;
    engine::Injected<SpecialWorkersSystem> specialWorkersSystem;
    engine::Injected<VehiclesSystem> vehiclesSystem;
    engine::MaybeInjected<QuillanMainMenu> mainMenu;
};

} // namespace game
