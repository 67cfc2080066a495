// The longest frame while a menu opens and closes over the running city, against the frames around it, in microseconds.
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
#include "kernel/app.h"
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

/// The frames of so many seconds, in microseconds.
std::vector<double> Frames(double seconds, bool withPictures) {
    std::vector<double> all;
    for (double left = seconds; left > 0; left -= 1.0 / 60) {
        const auto start = std::chrono::steady_clock::now();
        FrameLoop::The().Step(1.0 / 60);
        if (withPictures) Canvases::The().Refresh();
        all.push_back(std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
    }
    return all;
}

double Middle(std::vector<double> values) {
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}

} // namespace

int main() {
    log::SetStreamLevel(LogLevel::Warning);
    game::App app;
    Frames(5, false);
    SceneObject& screen = Scenes::The().Find("Quillan - Game")->AddChild("Screen");
    screen.Add<Canvas>();
    game::Menu& popup = *Create("ui/login_error_popup", screen).Get<game::Menu>();
    popup.Initialize();
    popup.HideInstantly();
    const std::pair<const char*, game::Menu*> menus[] = {{"popup", &popup}, {"200 cards", &MakeMenu(screen)}};
    const auto longest = [](const std::vector<double>& frames) {
        return *std::max_element(frames.begin(), frames.end());
    };
    for (const auto& [name, menu] : menus) {
        for (const char* how : {"unseen", "seen at first", "seen again"}) {
            const bool isSeen = how != std::string_view("unseen");
            const double around = Middle(Frames(2, isSeen));
            menu->Show();
            const double opening = longest(Frames(0.4, isSeen));
            menu->Hide();
            const double closing = longest(Frames(0.4, isSeen));
            std::printf("%-10s %-14s around %4.0f   opening %5.0f   closing %5.0f\n", name, how, around, opening,
                        closing);
        }
    }
    std::fflush(stdout);
    std::_Exit(0);
}
