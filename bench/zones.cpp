// What 200 built zones cost a frame, against the same frame without them: the game with its people, cars and HUD, and the
// stations of all other cities beside the first one. No picture is drawn. Prints the ratio.

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/start/app.h"
#include "game/city/city_view.h"
#include "game/station/zones_system.h"

using namespace engine;
using namespace game;

namespace {

struct Ticker final : Component {
    std::vector<ZoneQuillanController*> zones;
    void OnUpdate() override {
        for (ZoneQuillanController* zone : zones) zone->Tick(1.0f / 60);
    }
};

/// The middle one of so many frames, in milliseconds.
double Frame(size_t frames = 1000) {
    std::vector<double> times;
    while (times.size() < frames) {
        const auto before = std::chrono::steady_clock::now();
        FrameLoop::The().Step(1.0 / 60);
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - before).count());
    }
    std::ranges::nth_element(times, times.begin() + static_cast<long>(frames / 2));
    return times[frames / 2];
}

} // namespace

int main() {
    log::SetStreamLevel(LogLevel::Error);
    App app;
    const auto* city = static_cast<CityView*>(nullptr);
    for (int i = 0; i < 3000; ++i) {
        FrameLoop::The().Step(1.0 / 60);
        city = Scenes::The().Root().GetBelow<CityView>();
    }
    if (!city) return std::puts("the game has no city"), 1;

    Container& container = city->Host().Home();
    auto& ticker = Scenes::The().Make("More zones", container).AddChild("Zones").Add<Ticker>();
    for (const char* name : {"city_02", "city_03", "city_04", "city_9999"}) {
        auto& model = ticker.Host().AddChild(name).Add<ModelView>();
        model.Show(std::string("cities/") + name);
        std::vector<ZoneSetup> setups;
        for (const Model::Part& part : model.Shape().parts)
            if (part.name.starts_with('C') && std::isdigit(part.name[1])) setups.push_back({.name = part.name});
        for (ZoneView* view : AddZoneViews(model, setups)) {
            ZoneQuillanController* zone = container.Get<ZonesSystem>().Create(view->id, view->templateId);
            if (!zone || ticker.zones.size() == 200) continue;
            zone->BindView(*view);
            ticker.zones.push_back(zone);
        }
    }
    auto zones = std::exchange(ticker.zones, {});
    const double without = Frame();
    for (ZoneQuillanController* zone : zones) {
        zone->model.level = zone->MaxLevel();
        zone->BindView(*zone->View());
    }
    ticker.zones = std::move(zones);
    const double with = Frame();
    std::printf("%zu built zones: %.3f ms a frame, %.3f ms without; ratio %.2f\n", ticker.zones.size(), with, without,
                with / without);
}
