#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "kernel/time_service.h"
#include "server/server_time.h"

/// What the game clock needs of the game.
namespace game {
namespace {

using engine::Injected;

class ServerTimeService final : public engine::Object, public IServerTimeService {
public:
    int ServerTimeStamp() const override { return timeController->GetServerTimestamp(); }

private:
    Injected<ServerTimeController> timeController;
};

class TimeEventsListener final : public engine::Object, public ITimeEventsListener {
public:
    void OnGameMinuteElapsed(int unifiedTime) override { Tell("minute", unifiedTime); }
    void OnGameHourElapsed(int unifiedTime) override { Tell("hour", unifiedTime); }
    void OnGameDayElapsed(int unifiedTime) override { Tell("day", unifiedTime); }

private:
    static void Tell(const char* what, int unifiedTime) {
        if (engine::log::IsTraced("clock")) engine::log::Info("#Clock# {} {:04}", what, unifiedTime);
    }
};

/// Lets the clock run while the game does. It begins at noon.
class PlayingTime final : public engine::Object, public engine::Initializable, public engine::Tickable {
public:
    void Initialize() override { _time->SetGameTime(1200); }
    void Tick() override { _time->Tick(engine::Clock::The().Delta()); }

private:
    Injected<ITimeService> _time;
};

const engine::Installer installer("ClockGameInstaller", [](engine::Container& container) {
    container.Bind<ITimeService, TimeService>().To<TimeService>();
    container.Bind<TimeService::Settings>().To<TimeService::Settings>();
    container.Bind<IServerTimeService>().To<ServerTimeService>();
    container.Bind<ITimeEventsListener>().To<TimeEventsListener>();
    container.Bind<PlayingTime>().To<PlayingTime>();
});

} // namespace
} // namespace game
