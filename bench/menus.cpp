// The longest frame while a menu opens and closes over the running city, against the longest before, in microseconds.
// Nothing is drawn; "seen" adds the work of the canvases: places, texts and, for the first time, letters.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "kernel/start/app.h"
#include "ui/menu/menu.h"
#include "ui/menu/ui_animations.h"

using namespace engine;

namespace {

/// A list of 200 cards that rises while it fades in, as large menus do.
struct ListMenu : game::Menu {
    Tween ShowInternal() override { return game::UIAnimations::AppearVertical(Group(), -500, 0, 0.2f); }
    Tween HideInternal() override { return game::UIAnimations::DisappearVertical(Group(), 0, -500, 0.2f); }
};

ListMenu& MakeMenu(SceneObject& screen) {
    SceneObject& object = screen.AddChild("ListMenu");
    object.SetActive(false);
    object.Add<Canvas>().SetSorting("UI", 100);
    object.Add<CanvasGroup>();
    SceneObject& window = object.AddChild("Window");
    window.Add<Rect>().SetBox(Tie::All, {16, 300, 16, 0});
    window.Add<Mask>();
    SceneObject& content = window.AddChild("Content");
    content.Add<Rect>().SetBox(Tie::TopEdge, {0, 0, 0, 0});
    content.Add<Layout>().kind = Layout::Kind::Column;
    for (int i = 0; i < 200; ++i) {
        SceneObject& card = Create("ui/parts/settings_row", content);
        Create("ui/parts/icon_button", card);
        Create("ui/parts/caught_count", card);
        for (Label* label : card.AllBelow<Label>(Include::Inactive)) label->SetText("Front desk " + std::to_string(i));
    }
    window.Add<ScrollView>().content = content.GetRect();
    ListMenu& menu = object.Add<ListMenu>();
    menu.Initialize();
    return menu;
}

/// The longest frame of 0.4 seconds, in microseconds.
double Longest(bool withPictures) {
    double longest = 0;
    for (int i = 0; i < 24; ++i) {
        const auto start = std::chrono::steady_clock::now();
        FrameLoop::The().Step(1.0 / 60);
        if (withPictures) Canvases::The().Refresh();
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, time.count());
    }
    return longest;
}

struct Times {
    double around, opening, closing;
};
Times OpenAndClose(game::Menu& menu, bool isSeen) {
    Times times{};
    for (int i = 0; i < 5; ++i) times.around = Longest(isSeen);
    menu.Show();
    times.opening = Longest(isSeen);
    menu.Hide();
    times.closing = Longest(isSeen);
    return times;
}

/// The middle one of many times, since people in the city have their moments, too.
Times OpenAndCloseOften(game::Menu& menu, bool isSeen) {
    std::vector<Times> all(25);
    for (Times& times : all) times = OpenAndClose(menu, isSeen);
    const auto middle = [&all](double Times::* which) {
        std::ranges::sort(all, {}, which);
        return all[all.size() / 2].*which;
    };
    return {middle(&Times::around), middle(&Times::opening), middle(&Times::closing)};
}

} // namespace

int main() {
    log::SetStreamLevel(LogLevel::Warning);
    game::App app;
    for (int i = 0; i < 12; ++i) Longest(false);
    SceneObject& screen = Scenes::The().Find("Quillan - Game")->AddChild("Screen");
    screen.Add<Canvas>();
    game::Menu& popup = *Create("ui/login_error_popup", screen).Get<game::Menu>();
    popup.Initialize();
    popup.HideInstantly();
    const std::pair<const char*, game::Menu*> menus[] = {{"popup", &popup}, {"200 cards", &MakeMenu(screen)}};
    for (const auto& [name, menu] : menus) {
        for (const bool isSeen : {false, true}) {
            const auto print = [&, name = name](const char* when, const Times& times) {
                std::printf("%-10s %-7s %-9s around %4.0f   opening %5.0f   closing %5.0f\n", name,
                            isSeen ? "seen" : "unseen", when, times.around, times.opening, times.closing);
            };
            print("at first", OpenAndClose(*menu, isSeen));
            print("later", OpenAndCloseOften(*menu, isSeen));
        }
    }
    std::fflush(stdout);
    std::_Exit(0);
}
