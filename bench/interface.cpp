// How long the interface takes to follow a change, with the HUD and an open list of 200 cards, against laying out and
// building all of it. Nothing is drawn. Prints shares of that.

#include <cstdio>
#include <functional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "timing.h"

using namespace engine;

namespace {

/// The middle one of many times, as others use this machine, too.
double Microseconds(int times, const std::function<void(int)>& change) {
    std::vector<double> all;
    for (int i = 0; i < times; ++i)
        all.push_back(1000 * Milliseconds([&] {
                          change(i);
                          Canvases::The().Refresh();
                      }));
    return Middle(all);
}

void Refit(SceneObject& object) {
    object.Visit(Include::Active, [](SceneObject& each) {
        if (Rect* rect = each.GetRect()) rect->Refit();
        return false;
    });
}

} // namespace

int main() {
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    Label& money = *Create("ui/hud", screen).Find("TopBar/MoneyWidget/Label")->Get<Label>();

    SceneObject& menu = screen.AddChild("menu");
    menu.Add<Canvas>().SetSorting("UI", 100);
    SceneObject& window = menu.AddChild("window");
    window.Add<Rect>().SetBox(Tie::All, {16, 300, 16, 0});
    window.Add<Mask>();
    SceneObject& content = window.AddChild("content");
    content.Add<Rect>().SetBox(Tie::TopEdge, {0, 0, 0, 0});
    content.Add<Layout>().kind = Layout::Kind::Column;
    for (int i = 0; i < 200; ++i) {
        SceneObject& card = Create("ui/parts/settings_row", content);
        Create("ui/parts/icon_button", card);
        Create("ui/parts/caught_count", card);
        for (Label* label : card.AllBelow<Label>()) label->SetText("Front desk " + std::to_string(i));
    }
    ScrollView& list = window.Add<ScrollView>();
    list.SetEnabled(false);
    list.content = content.GetRect();
    list.SetEnabled(true);
    Label& title = *content.Children()[3]->Find("Label")->Get<Label>();

    Canvases::The().Refresh(); // makes the letters and pictures, which takes longer than all that follows
    const double all = Microseconds(500, [&](int) { Refit(screen); });
    const std::pair<const char*, std::function<void(int)>> changes[] = {
        {"nothing", [](int) {}},
        {"the money", [&](int i) { money.SetText(std::to_string(i * 1237)); }},
        {"the list moves", [&](int i) { list.SetOffset({0, static_cast<float>(i * 7)}); }},
        {"a card's title", [&](int i) { title.SetText("Front " + std::to_string(i)); }},
        {"a card goes or comes", [&](int i) { content.Children()[2]->SetActive(i % 2); }},
        {"a finger comes down", [&](int i) { Canvases::The().ObjectAt({300, i % 1000}); }},
    };
    std::printf("all of it: %.0f microseconds\n", all);
    for (const auto& [name, change] : changes) {
        Microseconds(50, change); // makes the letters
        std::printf("%-22s %6.2f %%\n", name, 100 * Microseconds(500, change) / all);
    }
    std::fflush(stdout);
    std::_Exit(0);
}
