// How many frames a second a full station has where no graphics card helps, and what each costs the processors: by day,
// at night, from near, while the camera moves, and while the game stands still behind a question. Others use this
// machine, too: compare two builds in turn, in the same minute.

#include <cstdlib>
#include <ctime>

#include "engine/base/log.h"
#include "engine/draw/window.h"
#include "engine/world/camera.h"
#include "engine/world/light.h"
#include "game/game_system.h"
#include "running_game.h"
#include "timing.h"

using namespace engine;

namespace {

/// Looks at the station whatever the game does with its camera, at an hour of its own.
struct Eye : Object {
    void Look() {
        GlobalValues::The().Set("_CyclePosition", day);
        at += way;
        Camera::Main()->LookAt(at, distance);
    }
    float day = 0.5f, distance = 80;
    glm::vec3 at{0.2f, 0, -2.5f}, way{0};
};

void Time(const char* name) {
    constexpr int frames = 60;
    const auto draw = [](int count) {
        for (int i = 0; i < count; ++i) FrameLoop::The().Step(1.0 / 60);
        glFinish();
    };
    draw(4);
    double passed = 0;
    const double worked = Worked([&] { passed = Milliseconds([&] { draw(frames); }); });
    std::printf("%-8s %5.1f frames a second, %5.1f ms of all processors each\n", name, 1000 * frames / passed,
                worked / frames);
}

} // namespace

int main() {
    log::SetStreamLevel(LogLevel::Warning);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const FullSaves saves;
    const game::PlayedGame game;
    game::PlayedGame::Advance(60);
    Window::The().SetSize({540, 960});
    Window::The().Open("drawing");
    Eye eye;
    FrameLoop::The().Add(Phase::Free, On<&Eye::Look>(eye));
    Time("day");
    eye.day = 0;
    Time("night");
    eye.day = 0.5f;
    eye.distance = 20;
    Time("near");
    eye.distance = 80;
    eye.way = {0.03f, 0, 0.05f};
    Time("moving");
    eye.way = glm::vec3(0);
    game.Get<game::GameSystem>().Pause();
    Time("question");
    std::fflush(stdout);
    std::_Exit(0); // the driver's own memory is its own affair
}
