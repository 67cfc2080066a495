// The longest frame while a menu of the game opens and closes over the running city, against the longest before, in
// microseconds. Drawing is done but not counted: only what a camera sees moves, and drawing leaves the memory cold.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/start/app.h"
#include "game/hud/quillan_ui_system.h"

using game::QuillanUISystem;

namespace {

/// The longest frame of a quarter of a second, in microseconds.
double Longest() {
    double longest = 0;
    for (int i = 0; i < 15; ++i) {
        const auto start = std::chrono::steady_clock::now();
        engine::FrameLoop::The().Step(1.0 / 60);
        engine::Canvases::The().Refresh();
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, time.count());
        engine::Window::The().Shot();
    }
    return longest;
}

struct Times {
    double around, opening, closing;
};

Times OpenAndClose(QuillanUISystem& ui, void (*open)(QuillanUISystem&)) {
    Times times{};
    times.around = Longest();
    open(ui);
    times.opening = Longest();
    if (!ui.IsAnyMenuVisible()) std::printf("it doesn't open:\n");
    ui.HideTopMostMenu();
    times.closing = Longest();
    return times;
}

/// The middle one of many times, since people in the city have their moments, too.
Times OpenAndCloseOften(QuillanUISystem& ui, void (*open)(QuillanUISystem&)) {
    std::vector<Times> all(9);
    for (Times& times : all) times = OpenAndClose(ui, open);
    const auto middle = [&all](double Times::* which) {
        std::ranges::sort(all, {}, which);
        return all[all.size() / 2].*which;
    };
    return {middle(&Times::around), middle(&Times::opening), middle(&Times::closing)};
}

constexpr struct {
    const char* name;
    void (*open)(QuillanUISystem&);
} menus[] = {
    {"question", [](QuillanUISystem&) { engine::Input::The().Press(engine::Key::Escape); }},
    {"settings", [](QuillanUISystem& ui) { ui.ShowSettingsMenu(); }},
    {"income bonus", [](QuillanUISystem& ui) { ui.ShowIncreaseIncomeMenu(); }},
    {"department", [](QuillanUISystem& ui) { ui.ShowZoneMenu("Reception"); }},
    {"station", [](QuillanUISystem& ui) { ui.ShowManagementMenu(); }},
};

} // namespace

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Warning);
    engine::Window::The().SetSize({180, 320}); // fewer pixels, but as many things
    game::App app;
    for (int i = 0; i < 20; ++i) Longest();
    auto& ui = *engine::Scenes::The().Find("Quillan - Game")->GetBelow<QuillanUISystem>();
    for (const auto& [name, open] : menus) {
        const auto print = [name](const char* when, const Times& times) {
            std::printf("%-12s %-9s around %5.0f   opening %5.0f   closing %5.0f\n", name, when, times.around,
                        times.opening, times.closing);
        };
        print("at first", OpenAndClose(ui, open));
        print("later", OpenAndCloseOften(ui, open));
    }
    std::fflush(stdout);
    std::_Exit(0);
}
