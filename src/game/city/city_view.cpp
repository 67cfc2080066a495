#include "game/city/city_view.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "engine/navigation/navigation.h"
#include "engine/scene/template.h"
#include "game/clock/time_scheduled.h"
#include "game/streets/door_view.h"

namespace game {

const auto cityView = engine::ComponentType::Of<CityView>("CityView");

const ExteriorElement::SetupEntry* ExteriorElement::FindSetupForProgress(float progress) const {
    if (setups.empty()) return nullptr;
    const auto isReached = [progress](const SetupEntry& setup) { return setup.min < progress; };
    const auto last = std::ranges::find_if(setups | std::views::reverse, isReached);
    return last == setups.rend() ? &setups.front() : &*last;
}

void CityView::List(engine::Fields& f) {
    f("zoom", _zoom)("groundFrom", _groundFrom)("groundTo", _groundTo);
    f("zones", _zoneSetups)("exterior", exteriorElements);
}

void CityView::Initialize() {
    zones = AddZoneViews(City(), _zoneSetups);
    for (engine::ModelView* view : Host().AllBelow<engine::ModelView>(engine::Include::Inactive)) {
        const std::string& model = view->ModelName();
        if (model.starts_with("building/door")) view->Host().Add<DoorView>();
        if (model.starts_with("zones/cell") && !model.starts_with("zones/cell_special"))
            view->Host().Add<DoorView>().SetDoorway({-0.8f, 0.6f, 1.25f}, 0.5f);
    }
    exitRoad = RoadView(City(), "Exit_road");
    enterRoad = RoadView(City(), "Enter_road");
    decorationRoads.clear();
    for (int i = 1;; ++i) {
        RoadView road(City(), fmt::format("Deco_road_{}", i));
        if (road.EndNodeIndex() < 0) break;
        decorationRoads.push_back(std::move(road));
    }
    citizensSpawnPoints = Points("Citizen_spawn");
    quillanOutOfMapPoints = Points("Out_of_map");
    decoPeoplePoints = Points("Deco_people");
    decoPeopleRandomNumbers.emplace(0, static_cast<int>(decoPeoplePoints.size()) - 1);
}

engine::SceneObject& CityView::Point(std::string_view name) const {
    if (engine::SceneObject* found = City().At(name)) return *found;
    throw std::runtime_error(fmt::format("the model {} has no point {}", City().ModelName(), name));
}

std::vector<ScenePoint> CityView::Points(std::string_view name) const {
    std::vector<ScenePoint> found;
    for (const auto& point : City().Shape().points) {
        if (point.name != name) continue;
        const glm::mat4 place = City().PointWorld(point);
        found.push_back({place[3], glm::quat_cast(glm::mat3(place))});
    }
    return found;
}

std::optional<ScenePoint> CityView::SelectRandomDecoPeoplePoint() {
    if (decoPeoplePoints.empty()) return std::nullopt;
    return decoPeoplePoints[static_cast<size_t>(decoPeopleRandomNumbers->PopRandomNumber())];
}

std::vector<TimeScheduled*> CityView::TimeScheduledElements() const {
    auto all = Host().Parent()->AllBelow<TimeScheduled>(engine::Include::Inactive);
    std::erase_if(all, [](const TimeScheduled* element) { return element->Host().GetAbove<ZoneView>(); });
    return all;
}

void CityView::RefreshExterior(float progress) {
    for (const ExteriorElement& element : exteriorElements) {
        const auto* setup = element.FindSetupForProgress(progress);
        const engine::SceneObject* object = Host().Find(element.name, engine::Include::Inactive);
        if (setup && object)
            object->Need<engine::ModelView>().Show(setup->model);
        else
            engine::log::Error("Exterior element {} failed to refresh its leveling.", element.name);
    }
}

void CityView::OpenGround() const {
    engine::Navigation::The().SetGround(Host(), _groundFrom, _groundTo);
}

} // namespace game
