// What 200 built zones cost a frame, against the same frame without them: the game with its people, cars and HUD, and
// the stations of all other cities beside the first one. No picture is drawn. Prints the ratio.

#include "engine/base/log.h"
#include "game/city/city_view.h"
#include "game/station/zones_system.h"
#include "running_game.h"
#include "timing.h"

using namespace engine;
using namespace game;

namespace {

struct Ticker final : Component {
    std::vector<ZoneQuillanController*> zones;
    void OnUpdate() override {
        for (ZoneQuillanController* zone : zones) zone->Tick(1.0f / 60);
    }
};

} // namespace

int main() {
    log::SetStreamLevel(LogLevel::Error);
    const RunningGame game;
    auto& ticker = Scenes::The().Make("More zones", game.Home()).AddChild("Zones").Add<Ticker>();
    for (const char* name : {"city_02", "city_03", "city_04", "city_9999"}) {
        auto& model = ticker.Host().AddChild(name).Add<ModelView>();
        model.Show(std::string("cities/") + name);
        std::vector<ZoneSetup> setups;
        for (const Model::Part& part : model.Shape().parts)
            if (part.name.starts_with('C') && std::isdigit(part.name[1])) setups.push_back({.name = part.name});
        for (ZoneView* view : AddZoneViews(model, setups)) {
            ZoneQuillanController* zone = game.Get<ZonesSystem>().Create(view->id, view->templateId);
            if (!zone || ticker.zones.size() == 200) continue;
            zone->model.level = zone->MaxLevel();
            zone->BindView(*view);
            ticker.zones.push_back(zone);
        }
    }

    std::vector<double> with, without; // in turn, as more and more people come to the station
    for (int i = 0; i < 20; ++i) {
        auto& times = i % 2 ? with : without;
        ticker.Host().SetActive(i % 2);
        PlayFrame(); // they appear or vanish
        for (int frame = 0; frame < 100; ++frame) times.push_back(Milliseconds([] { PlayFrame(); }));
    }
    std::printf("%zu built zones: %.3f ms a frame, %.3f ms without; ratio %.2f\n", ticker.zones.size(), Middle(with),
                Middle(without), Middle(with) / Middle(without));
}
