// The longest frame while a menu of the game opens over the running city with a full station, at first and later, in
// microseconds. Beside it the longest while it closes, and while no menu is there. Nothing is drawn, but the rest of it
// is done between frames: whoever a camera sees moves, and the memory gets cold.

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/world/camera.h"
#include "engine/world/scenery.h"
#include "game/hud/quillan_ui_system.h"
#include "running_game.h"
#include "timing.h"

using game::QuillanUISystem;

namespace {

/// What drawing does besides. Without a graphics card drawing itself takes minutes, or a window so small that pictures
/// are made in no time.
void LookRound() {
    static std::vector<char> pixels(16 << 20);
    engine::Scenery::The().Collect(engine::Camera::Main()->Planes());
    for (char& pixel : pixels) ++pixel;
}

/// The longest frame of a quarter of a second, in microseconds. The first one begins with what the player does.
template <class Do>
double Longest(Do&& begin) {
    double longest = 0;
    for (int i = 0; i < 15; ++i) {
        longest = std::max(longest, 1000 * Worked([&] {
                                        if (i == 0) begin();
                                        PlayFrame();
                                        engine::Canvases::The().Refresh();
                                    }));
        LookRound();
    }
    return longest;
}
double Longest() {
    return Longest([] {});
}

struct Times {
    double around, opening, closing;
};

Times OpenAndClose(QuillanUISystem& ui, void (*open)(QuillanUISystem&)) {
    Times times{};
    times.around = Longest();
    times.opening = Longest([&] { open(ui); });
    if (!ui.IsAnyMenuVisible()) std::printf("it doesn't open:\n");
    times.closing = Longest([&] { ui.HideTopMostMenu(); });
    return times;
}

/// The middle one of many times, since people in the city have their moments, too.
Times OpenAndCloseOften(QuillanUISystem& ui, void (*open)(QuillanUISystem&)) {
    std::vector<Times> all(9);
    for (Times& times : all) times = OpenAndClose(ui, open);
    const auto middle = [&all](double Times::*which) {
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
    {"settings", [](QuillanUISystem& ui) { ui.Open("SettingsMenu"); }},
    {"income bonus", [](QuillanUISystem& ui) { ui.Open("IncreaseIncomeMenu"); }},
    {"cities", [](QuillanUISystem& ui) { ui.Open("CitiesMenu"); }},
    {"map", [](QuillanUISystem& ui) { ui.Open("MapMenu"); }},
    {"wanted", [](QuillanUISystem& ui) { ui.Open("SpecialCriminalMenu"); }},
    {"live event", [](QuillanUISystem& ui) { ui.Open("GoToEventMenu"); }},
    {"station", [](QuillanUISystem& ui) { ui.Open("ManagementMenu"); }},
    {"collection", [](QuillanUISystem& ui) { ui.Open("CollectionMenu"); }},
    {"shop", [](QuillanUISystem& ui) { ui.Open("ShopMenu"); }},
};

} // namespace

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Warning);
    const FullSaves saves; // whose lists are long
    const game::PlayedGame game;
    for (int i = 0; i < 60; ++i) Longest(); // until what is hidden is ready, too
    auto& ui = game.Get<QuillanUISystem>();
    for (const auto& [name, open] : menus) {
        const Times first = OpenAndClose(ui, open), later = OpenAndCloseOften(ui, open);
        std::printf("%-12s opens in %5.0f at first, %5.0f later: ratio %.1f; closes in %5.0f, around it %5.0f\n", name,
                    first.opening, later.opening, first.opening / later.opening, later.closing, later.around);
    }
    return 0;
}
