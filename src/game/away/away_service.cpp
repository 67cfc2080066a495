#include "game/away/away_service.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "engine/record/enum_names.h"
#include "framework/start/restart_manager.h"
#include "game/away/away_interrogations.h"
#include "game/away/away_simulator.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/clock/time_service.h"
#include "game/events/rotating_events.h"
#include "game/lessons/tutorial.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

constexpr int BASE_HOURS = 2;
constexpr int SECONDS_IN_HOUR = 3600;
constexpr int minSecondsToTell = 120; // of shorter absences nobody has to read
constexpr int longestDialog = 600;    // seconds in other programs, added up; after more than that the game starts anew

const engine::Installer installer("AwayModuleInstaller", [](engine::Container& container) {
    container.Bind<AwayService>().To<AwayService>();
    container.Bind<AwaySimulatorService>().To<AwaySimulatorService>();
    container.Bind<AwayInterrogations>().To<AwayInterrogations>();
});

} // namespace

const CitySaveModel* AwayService::SavedCity() const {
    const CityController* city = _citySystem->CurrentCity();
    return city ? _saveService->SaveModel().GetCitySaveModel(city->Level()) : nullptr;
}

int64_t AwayService::CalculateRealTimeAway() const {
    if (_tutorialService->FindTutorialToStart() == EQuillanTutorial::Initial) return 0;
    const CitySaveModel* saved = SavedCity();
    return saved ? _timeService->RealTime() - saved->timeLastPlay : 0;
}

int64_t AwayService::CalculateLimitedTimeAway() const {
    return std::min<int64_t>(CalculateRealTimeAway(), CalculateTimeAwayLimit());
}

/// A menu may still open while the city is left.
int AwayService::CalculateTimeAwayLimit() const {
    const CityController* city = _citySystem->CurrentCity();
    return city ? CalculateTimeAwayLimit(*city) : BASE_HOURS * SECONDS_IN_HOUR;
}

int AwayService::CalculateTimeAwayLimit(const CityController& city) const {
    if (_rotatingEvents->KeyWorksIn(city)) return UNLIMITED;
    int hours = BASE_HOURS;
    for (const SpecialWorkerModel& worker : _specialWorkers->SpecialWorkers())
        if (worker.WorksIn(city)) hours += worker.offlineHours;
    return hours * SECONDS_IN_HOUR;
}

int64_t AwayService::CalculateTimeLeft(const CityController& city) const {
    const int64_t limit = CalculateTimeAwayLimit(city);
    const CitySaveModel* saved = _saveService->SaveModel().GetCitySaveModel(city.Level());
    const bool isLeft = saved && &city != _citySystem->CurrentCity();
    return isLeft ? saved->timeLastPlay + limit - _timeService->RealTime() : limit;
}

void AwayService::OnMade() {
    _messageBus->Subscribe(engine::On<&AwayService::OnReturnWhileBusy>(*this));
}

void AwayService::OnReturnWhileBusy(const ReturnWhileBusyEvent& event) {
    _secondsOwed += event.SecondsAway;
    if (!_goingOn.IsRunning()) _goingOn = GoOn();
}

/// Goes on once the purchase, the video or the pack of cards that held the player up is over.
engine::Flow<> AwayService::GoOn() {
    co_await engine::Until([this] { return !_travelService->IsHeldUp(); });
    const bool isHere = _citySystem->CurrentCity(); // else on a journey, with nothing to be paid for yet
    const bool isOffered = isHere && _restartManager->isOfferOpen && !_rotatingEvents->IsTooLateHere();
    if (isOffered && _secondsOwed < _secondsTold) { // the summary of a new start would offer less
        ProcessTimeAtSummary();
        BeginSummary();
    } else if (_secondsOwed > longestDialog) { // as for everybody who comes back
        _saveService->Save();
        _restartManager->Restart();
    }
}

void AwayService::ProcessTimeAway() {
    _result.reset();
    _paid = _secondsOwed = 0;
    const int64_t real = CalculateRealTimeAway(), limited = CalculateLimitedTimeAway();
    _secondsTold = static_cast<double>(limited);
    if (limited < 1) return _interrogations->SeatConfessions(0); // also where the clock was set back
    // The same absence has the same outcome, however often somebody looks at it.
    engine::Random::The().Seed(static_cast<uint64_t>(SavedCity()->timeLastPlay));
    const SimulationResult result = Simulate(limited);
    for (const auto& [crime, count] : result.CriminalsReleased)
        engine::log::Info("#Simulation# Detected delta for {} of {}", engine::EnumName(crime), count);
    BuildOn(static_cast<float>(real - limited));
    // Shorter ones pay nothing here: at each start and most arrivals the clock strikes, which pays an hour's balance.
    if (static_cast<double>(limited) >= _timeService->ConvertUnifiedDurationToRealSeconds(TimeService::UNIFIED_HOUR)) {
        _result = result;
        PayResult();
    }
    if (limited <= minSecondsToTell) _result.reset();
    _saveService->Save(); // not left to the clock: after a quick journey it may show the same hour, and not strike
    _timeService->Tick(static_cast<double>(limited));
}

void AwayService::BeginSummary() {
    _summaryBegan = engine::Clock::The().Now();
    _restartManager->isOfferOpen = true;
}

int64_t AwayService::SecondsOwed() const {
    return static_cast<int64_t>(_secondsOwed + (_summaryBegan ? engine::Clock::The().Now() - *_summaryBegan : 0));
}

/// Nobody reads for that long: they left the device.
void AwayService::ProcessTimeAtSummary() {
    const int64_t seconds = SecondsOwed();
    _summaryBegan.reset();
    _restartManager->isOfferOpen = false;
    const bool hasLeft = std::exchange(_secondsOwed, 0) > 0;
    if (!hasLeft && seconds <= minSecondsToTell) return;
    const int64_t limited = std::min<int64_t>(seconds, CalculateTimeAwayLimit());
    Pay(Simulate(limited).MoneyBalance());
    BuildOn(static_cast<float>(seconds - limited));
    _saveService->Save();
}

/// The income bonus runs on only while the whole game is closed: in another city it has run already. The rest of it is
/// kept.
SimulationResult AwayService::Simulate(int64_t seconds) const {
    const int64_t closed = _timeService->RealTime() - _saveService->SaveModel().LastPlayedAt();
    const float bonus = _incomeBonus->BonusSecondsRemaining();
    const float used = std::min(bonus, static_cast<float>(std::clamp<int64_t>(closed, 0, seconds)));
    _incomeBonus->LoadRemainingTime(used);
    const SimulationResult result = _simulator->SimulateGame(seconds);
    _incomeBonus->LoadRemainingTime(bonus - used + _incomeBonus->BonusSecondsRemaining());
    return result;
}

/// Beyond the limit of an absence only departments are built on, for as long as it takes.
void AwayService::BuildOn(float seconds) const {
    if (seconds < 1) return;
    for (ZoneQuillanController* zone : _citySystem->CurrentCity()->zones.Zones())
        if (zone->build.IsBuilding() && zone->IsDepartment()) zone->build.Tick(seconds);
}

void AwayService::PayResult() {
    _restartManager->isOfferOpen = false; // if there was one, it was taken
    _paid += Pay(_result->MoneyBalance() - _paid);
}

/// Nobody loses more than they have.
double AwayService::Pay(double balance) const {
    constexpr const char* reason = "Simulation";
    const double before = _moneyService->Money();
    if (balance < 0)
        _moneyService->SpendMoney(-balance, reason);
    else
        _moneyService->AddMoney(balance, reason);
    return _moneyService->Money() - before;
}

} // namespace game
