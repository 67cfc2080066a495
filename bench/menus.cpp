// The longest frame while a menu of the game opens over the running city with a full station, at first and later, in
// microseconds, on a small screen and on large ones. Beside it the longest while it closes, and while no menu is there.
// Nothing is drawn, but the rest of it is done between frames: whoever a camera sees moves, and the memory gets cold.
// It ends with an error when a first opening on a large screen takes more than four times as long as on the small one.

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/window.h"
#include "engine/world/camera.h"
#include "engine/world/scenery.h"
#include "game/hud/quillan_ui_system.h"
#include "running_game.h"
#include "timing.h"

using game::QuillanUISystem;

namespace {

/// Stands in for drawing. Without a graphics card real drawing would take minutes, or a window so small that pictures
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
                                        engine::Canvases::The().Send();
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
    engine::Window::The().Prepare();
    const FullSaves saves;   // whose lists are long
    constexpr int games = 3; // as each opens a menu for the first time only once
    double small[std::size(menus)], worst = 0;
    for (const glm::ivec2 size : {glm::ivec2(720, 1280), glm::ivec2(1080, 2400), glm::ivec2(1440, 3200)}) {
        engine::Window::The().SetSize(size);
        std::printf("%d x %d\n", size.x, size.y);
        std::vector<double> first[std::size(menus)];
        Times later[std::size(menus)];
        for (int turn = 0; turn < games; ++turn) {
            const game::PlayedGame game;
            for (int i = 0; i < 60; ++i) Longest(); // until what is hidden is ready, too
            auto& ui = game.Get<QuillanUISystem>();
            for (size_t i = 0; i < std::size(menus); ++i) {
                first[i].push_back(OpenAndClose(ui, menus[i].open).opening);
                later[i] = OpenAndCloseOften(ui, menus[i].open);
            }
        }
        for (size_t i = 0; i < std::size(menus); ++i) {
            const double opening = Middle(first[i]);
            if (size.x == 720) small[i] = opening;
            worst = std::max(worst, opening / small[i]);
            std::printf(
                "%-12s opens in %5.0f at first, %.1f times the small screen's, %5.0f later; "
                "closes in %5.0f, around it %5.0f\n",
                menus[i].name, opening, opening / small[i], later[i].opening, later[i].closing, later[i].around);
        }
    }
    std::printf("at worst %.1f times the small screen's (at most 4)\n", worst);
    return worst <= 4 ? 0 : 1;
}
