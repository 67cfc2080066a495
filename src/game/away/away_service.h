#pragma once

#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"

namespace game {

class AwaySimulatorService;
class CitySystem;
class IncomeBonusService;
class IMessageBus;
class MoneyService;
struct CitySaveModel;
struct IRotatingEventsService;
struct ISaveService;
struct ISpecialWorkersSystem;
struct ITimeService;
struct ITutorialService;

/// What a station did without the player.
struct SimulationResult {
    double MoneyGenerated = 0, MoneySpent = 0;
    double MoneyBalance() const { return MoneyGenerated - MoneySpent; }
    engine::OrderedMap<CriminalCaseType, int> CriminalsCaptured; ///< in the order in which the first of each came
    engine::OrderedMap<CriminalCaseType, int> CriminalsReleased;
};

/// Lets a city make up for the time in which nobody played it. That counts from its last save, so it is the same
/// whether the game was closed, killed, or left for another city.
class AwayService final : public engine::Object {
public:
    // In real seconds

    /// Below 0 if the clock was set back. None before the first lesson is learned.
    int64_t CalculateRealTimeAway() const;
    /// So much of it counts.
    int64_t CalculateLimitedTimeAway() const;
    int CalculateTimeAwayLimit() const;
    bool HasUnlimitedTime() const;

    /// To be called once when a city was entered, before it is played. What it earned is credited before anything is
    /// saved, so nothing can take it away again.
    void ProcessTimeAway();
    /// What the player should hear of; null after a short absence. The balance may still be made better.
    SimulationResult* Result() { return _result ? &*_result : nullptr; }
    /// Credits, or takes, what the balance has changed by since the last time.
    void PayResult();

private:
    const CitySaveModel* SavedCity() const;
    SimulationResult Simulate(int64_t seconds) const;
    void BuildOn(float seconds) const;

    std::optional<SimulationResult> _result;
    double _paid = 0; // of its balance

    engine::Injected<AwaySimulatorService> _simulator;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IncomeBonusService> _incomeBonus;
    engine::MaybeInjected<ITutorialService> _tutorialService;
    engine::MaybeInjected<ISpecialWorkersSystem> _specialWorkers;
    engine::MaybeInjected<IRotatingEventsService> _rotatingEvents;
};

} // namespace game
