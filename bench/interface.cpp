// How long the interface takes to follow a change, with the HUD and an open list of 200 cards, against laying out and
// building all of it. Nothing is drawn. Prints shares of that.

#include <chrono>
#include <cstdio>
#include <functional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"

using namespace engine;

namespace {

double Microseconds(int times, const std::function<void(int)>& change) {
    double all = 0;
    for (int i = 0; i < times; ++i) {
        const auto start = std::chrono::steady_clock::now();
        change(i);
        Canvases::The().Refresh();
        all += std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
    }
    return all / times;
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

    Refit(screen);
    const double all = Microseconds(50, [&](int) { Refit(screen); });
    const std::pair<const char*, std::function<void(int)>> changes[] = {
        {"nothing", [](int) {}},
        {"the money", [&](int i) { money.SetText(std::to_string(i * 1237)); }},
        {"the list moves", [&](int i) { list.SetOffset({0, static_cast<float>(i * 7)}); }},
        {"a card's title", [&](int i) { title.SetText("Front " + std::to_string(i)); }},
        {"a card goes or comes", [&](int i) { content.Children()[2]->SetActive(i % 2); }},
        {"a finger comes down", [&](int i) { Canvases::The().ObjectAt({300, i % 1000}); }},
    };
    for (const auto& [name, change] : changes) {
        Microseconds(50, change); // makes the letters
        std::printf("%-22s %6.2f %%\n", name, 100 * Microseconds(500, change) / all);
    }
    std::fflush(stdout);
    std::_Exit(0);
}
