// How long it takes until the first city is seen, its ways on foot included, against what reading its files and making
// the graphics context take alone. The game itself isn't there. Prints the ratio; the time of a later frame tells how
// much of it is the drawing itself.

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"

using namespace engine;

namespace {

/// Milliseconds since the last call.
double Passed() {
    static auto last = std::chrono::steady_clock::now();
    const auto now = std::chrono::steady_clock::now();
    return std::chrono::duration<double, std::milli>(now - std::exchange(last, now)).count();
}

} // namespace

int main() {
    const std::string city = "city_01";
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Passed();
    Window::The().Open("city");
    const double context = Passed();
    Model::Get("cities/" + city);
    const double reading = Passed();

    Container nothing;
    SceneObject& scene = Scenes::The().Make(city, nothing);
    SceneObject& ground = scene.AddChild("city");
    ground.Add<ModelView>().Show("cities/" + city);
    scene.AddChild("camera").Add<Camera>().LookAt({0, 0, -3}, 80);
    const auto frame = [] {
        FrameLoop::The().Step(1.0 / 60);
        glFinish();
        return Passed();
    };
    Navigation::The().SetGround(ground, {-26, -24}, {26, 18});
    Navigation::The().BuildNow();
    const double ways = Passed();
    const double first = ways + frame();
    frame();
    const double later = frame();
    std::printf(
        "context %.0f ms, reading %.0f ms, ways on foot %.0f ms, first frame %.0f ms, later ones %.0f ms; "
        "ratio %.1f, without drawing %.1f\n",
        context, reading, ways, first - ways, later, (context + reading + first) / (context + reading),
        (context + reading + first - later) / (context + reading));
    std::fflush(stdout);
    std::_Exit(0); // the driver's own memory is its own affair
}
