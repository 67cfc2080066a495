#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "framework/server/server_time.h"
#include "game/clock/time_service.h"
#include "game/money/money_service.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/quests/quests.h"
#include "game/save/save_service.h"

/// What the game clock needs of the game, and what the game does as it passes.
namespace game {
namespace {

using engine::Injected;

class ServerTimeService final : public engine::Object, public IServerTimeService {
public:
    int64_t ServerTimeStamp() const override { return _timeController->GetServerTimestamp(); }

private:
    Injected<ServerTimeController> _timeController;
};

class TimeEventsListener final : public engine::Object, public ITimeEventsListener {
public:
    void OnGameMinuteElapsed(int unifiedTime) override {
        Trace("minute", unifiedTime);
        PassMinuteOfSentences(*_peopleSystem);
        _messageBus->Notify(GameMinuteEvent{.unifiedTime = unifiedTime});
    }
    /// The game is saved as it was before the hour's money.
    void OnGameHourElapsed(int unifiedTime) override {
        Trace("hour", unifiedTime);
        _saveService->Save();
        _moneyService->PayHourlyBalance();
        if (_questSystem->IsInitialized())
            _questSystem->RefreshAllGroups(); // else a goal is only noticed when a menu closes
    }
    void OnGameDayElapsed(int unifiedTime) override { Trace("day", unifiedTime); }

private:
    static void Trace(const char* what, int unifiedTime) {
        if (engine::log::IsTraced("clock")) engine::log::Traced("#Clock# {} {:04}", what, unifiedTime);
    }

    Injected<PeopleSystem> _peopleSystem;
    Injected<ISaveService> _saveService;
    Injected<MoneyService> _moneyService;
    Injected<QuestSystem> _questSystem;
    Injected<IMessageBus> _messageBus;
};

const engine::Installer installer("ClockGameInstaller", [](engine::Container& container) {
    container.Bind<ITimeService, TimeService>().To<TimeService>();
    container.Bind<TimeService::Settings>().To<TimeService::Settings>();
    container.Bind<IServerTimeService>().To<ServerTimeService>();
    container.Bind<ITimeEventsListener>().To<TimeEventsListener>();
});

} // namespace
} // namespace game
