#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/input/input.h"
#include "engine/sound/sound.h"
#include "framework/start/app.h"
#include "framework/ui/covers/second_window.h"

namespace {

/// The game as the desktop sees it: frames while it is shown, none while it is minimised, an end when it is closed.
class Desktop : public engine::Object {
public:
    Desktop() {
        auto& app = engine::AppEvents::The();
        app.paused.Add(engine::On<&Desktop::Pause>(*this));
        app.quitting.Add(engine::On<&Desktop::Quit>(*this));
    }

    void Run() {
        using engine::Clock;
        engine::FrameLoop& loop = engine::FrameLoop::The();
        double last = Clock::The().RealNow(), next = last; // when the next frame may begin
        while (!_hasQuit) {
            if (_isPaused) {
                Sleep(0.05);
                engine::Input::The().Listen(); // hears of the end of the pause
                last = Clock::The().RealNow();
                continue;
            }
            const double now = Clock::The().RealNow();
            // A long stop, in a terminal or behind another user's screen, ends like a sleep: the player comes back.
            if (HasSlept() || now - last > 60) {
                engine::Window::The().graphicsLost.Raise();
                engine::AppEvents::The().paused.Raise(false);
            }
            // After a hitch the world goes on, it doesn't leap. But while the screen is off, many desktops take only a
            // picture a second: the station earns on behind it.
            constexpr double longest = 0.15;
            const double passed = now - std::exchange(last, now);
            const bool isUnseen = std::min(passed, std::exchange(_passed, passed)) > 0.5;
            double left = std::min(passed, isUnseen ? 2 : longest);
            for (; left > 0 && !_isPaused && !_hasQuit; left -= longest)
                loop.Step(std::min(left, longest), left <= longest);
            // Where the driver doesn't wait for the screen. Some screens are half a percent faster than they say: to
            // hold them back would cost a frame every few seconds.
            next = std::max(next + 0.995 / loop.targetRate, now);
            Sleep(next - Clock::The().RealNow());
        }
    }

private:
    /// Since the last time, for more than a moment. No system tells a game that its device was put to sleep.
    bool HasSlept() {
        const double sleep = engine::Clock::The().RealPassed() - engine::Clock::The().RealNow();
        return sleep - std::exchange(_sleep, sleep) > 1;
    }
    static void Sleep(double seconds) {
        if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    }
    void Pause(bool paused) { _isPaused = paused; }
    void Quit() { _hasQuit = true; }

    double _sleep = 0;  // seconds, since the start
    double _passed = 0; // seconds, between the last two frames
    bool _isPaused = false;
    bool _hasQuit = false;
};

/// Where the game keeps what it saves: the place that desktops have for that.
std::filesystem::path DefaultSaveFolder() {
    const auto variable = [](const char* name) { return std::string(std::getenv(name) ? std::getenv(name) : ""); };
    std::filesystem::path data = variable("XDG_DATA_HOME"), home = variable("HOME");
    if (const passwd* player = home.empty() ? getpwuid(getuid()) : nullptr) home = player->pw_dir;
    if (!data.is_absolute()) data = home / ".local/share"; // else each folder that it is started in has its own game
    return data / "good-morning-chief";
}

} // namespace

int main(int argc, char** argv) {
    engine::SetSaveFolder(DefaultSaveFolder());
    std::vector<void (*)()> starts;
    for (int i = 1; i < argc; ++i) {
        const std::string option = argv[i];
        if (option == "--save" && i + 1 < argc) {
            engine::SetSaveFolder(argv[++i]);
        } else if (option == "--data" && i + 1 < argc) {
            engine::SetDataFolder(argv[++i]);
        } else if (const auto known = game::App::options.find(option); known != game::App::options.end()) {
            starts.push_back(known->second);
        } else {
            std::fprintf(stderr, "usage: %s [--save FOLDER] [--data FOLDER]", argv[0]);
            for (const auto& [name, start] : game::App::options) std::fprintf(stderr, " [%s]", name.c_str());
            std::fprintf(stderr, "\n");
            return 2;
        }
    }
    for (const auto start : starts) start(); // now that the save folder is known
    engine::Clock::The().FollowSystem();
    engine::Random::The().Seed(static_cast<uint64_t>(std::time(nullptr)));
    try {
        engine::Window::The().SetSize({540, 960});
        engine::Window::The().Open("Good morning, chief!");
        engine::Guarded("the window's icon", [] {
            engine::Window::The().SetIcon(engine::Picture::Read("sprites/icons/badge.svg", {128, 128}));
        });
        // Its terminal was closed: the game is saved as at any end, unless it was started to outlive that.
        if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
        // Else the game would end unsaved when nobody reads its log any more. The browser would inherit SIG_IGN.
        std::signal(SIGPIPE, [](int) {});
        // Else Debian 12's OpenAL stays at the output that it began with, whichever the player chooses later.
        setenv("ALSOFT_CONF", (engine::DataFolder() / "sounds/openal.conf").c_str(), 0);
        engine::Mixer::The().OpenDevice();
        Desktop desktop; // hears before the game that the window is closed
        if (engine::LockSaveFolder()) {
            game::App app;
            desktop.Run();
        } else {
            game::SecondWindow message;
            desktop.Run();
        }
        engine::Mixer::The().CloseDevice();
    } catch (const std::exception& error) {
        engine::log::Error("{}", error.what());
        return 1;
    }
    return 0;
}
