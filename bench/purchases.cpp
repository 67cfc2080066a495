// The longest frame in the two seconds after a purchase, while people find their ways round what was built, against the
// longest of two usual seconds. No picture is drawn. Prints the ratio of the middle one of many purchases, and of the
// worst: the first, which also makes pictures.

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/world/camera.h"
#include "engine/world/scenery.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/money_service.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zones_system.h"
#include "running_game.h"
#include "timing.h"

using namespace game;

namespace {

/// Milliseconds that a frame takes in which this happens.
template <class Event>
double Frame(Event&& event) {
    return Worked([&event] {
        event();
        PlayFrame();
        engine::Canvases::The().Refresh();
        engine::Scenery::The().Collect(engine::Camera::Main()->Planes());
    });
}

std::vector<double> Frames(int count) {
    std::vector<double> times;
    for (int i = 0; i < count; ++i) times.push_back(Frame([] {}));
    return times;
}

} // namespace

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Error);
    const RunningGame game;
    FillStation(game);
    game.Get<MoneyService>().AddMoney(1e12, "bench");

    std::vector<double> usual, longest;
    const auto isOffered = [](const auto& zone) { return zone.hierarchy.ParentZone() && zone.build.CanLevelUp(); };
    for (ZoneQuillanController* zone : game.Get<ZonesSystem>().FindAll(isOffered)) {
        auto& menu = game.Get<ZoneMenuController>();
        menu.ShowMenu(*zone->hierarchy.ParentZone());
        Frames(60);
        usual.push_back(std::ranges::max(Frames(120)));
        const double first = Frame([&] { menu.OnZoneElementUpgradeButtonClicked(*zone); });
        longest.push_back(std::max(first, std::ranges::max(Frames(120))));
        game.Get<QuillanUISystem>().HideTopMostMenu();
        Frames(30);
    }
    const double frame = Middle(usual), ratio = Middle(longest) / frame;
    std::printf(
        "%zu purchases: the longest usual frame %.2f ms, after one %.2f ms; ratio %.1f (at most 5), %.1f at worst\n",
        longest.size(), frame, Middle(longest), ratio, std::ranges::max(longest) / frame);
    return ratio <= 5 ? 0 : 1;
}
