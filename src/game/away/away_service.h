#pragma once

#include <limits>
#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"

namespace game {

class AwayInterrogations;
class AwaySimulatorService;
class CityController;
class CitySystem;
class IMessageBus;
class IncomeBonusService;
class MoneyService;
class RestartManager;
class TravelService;
struct ReturnWhileBusyEvent;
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
    bool HasUnlimitedTime() const { return CalculateTimeAwayLimit() == UNLIMITED; }

    // The same of any city: staff and the event's key don't help everywhere

    static constexpr int UNLIMITED = std::numeric_limits<int>::max();
    int CalculateTimeAwayLimit(const CityController& city) const;
    /// How much longer it earns without the player; below 0 once it has stopped. For the city that is played: if they
    /// left it now.
    int64_t CalculateTimeLeft(const CityController& city) const;

    /// To be called once when a city was entered, before it is played. What it earned is credited before anything is
    /// saved, so nothing can take it away again.
    void ProcessTimeAway();
    /// The game stands still from now on, until its summary is closed.
    void BeginSummary();
    /// Makes up for the time in which the summary was open, too, but tells nothing of it: Result() stays as it is.
    void ProcessTimeAtSummary();
    /// What the player should hear of; null after a short absence. The balance may still be made better.
    SimulationResult* Result() { return _result ? &*_result : nullptr; }
    /// Credits, or takes, what the balance has changed by since the last time.
    void PayResult();
    /// Seconds in the background or at the summary for which the city that is played is still owed what it earned.
    int64_t SecondsOwed() const;

private:
    void OnMade() override;
    void OnReturnWhileBusy(const ReturnWhileBusyEvent& event);
    engine::Flow<> GoOn();
    const CitySaveModel* SavedCity() const;
    SimulationResult Simulate(int64_t seconds) const;
    void BuildOn(float seconds) const;
    double Pay(double balance) const;

    std::optional<SimulationResult> _result;
    double _paid = 0;        // of its balance
    double _secondsTold = 0; // how long the absence was that it tells of
    double _secondsOwed = 0;
    std::optional<double> _summaryBegan; // while it is open
    engine::Flow<> _goingOn;

    engine::Injected<AwaySimulatorService> _simulator;
    engine::Injected<AwayInterrogations> _interrogations;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IncomeBonusService> _incomeBonus;
    engine::Injected<TravelService> _travelService;
    engine::Injected<RestartManager> _restartManager;
    engine::Injected<IMessageBus> _messageBus;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<ISpecialWorkersSystem> _specialWorkers;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

} // namespace game
