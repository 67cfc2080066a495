#include <gtest/gtest.h>

#include <algorithm>

#include "engine/navigation/navigation.h"
#include "engine/scene/collider.h"
#include "engine/text/content.h"
#include "framework/ui/camera/camera_service.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_controller.h"
#include "game/station/zone_view.h"
#include "game/station/zones_system.h"
#include "support/played_game.h"

/// What holds for each city, as it is played.
namespace game {
namespace {

using engine::Model;
using engine::ModelView;
using engine::Navigation;

const CityController& Enter(const PlayedGame& game, int level) {
    auto& cities = game.Get<CitySystem>();
    const auto travel = cities.GoToCity(level);
    while (travel.IsRunning() || !Navigation::The().IsReady()) game.Advance(0.1);
    return *cities.CurrentCity();
}

/// Roads and cameras have points, too, and files lie in racks.
bool IsForPeople(const Model::Point& point) {
    if (point.name == "CriminalCase") return !point.clip.empty();
    return point.name.find("oad") == std::string::npos && !point.name.starts_with("Camera") && point.name != "Zoom";
}

/// How far from a place its user may have to stand: people slide onto chairs and jump into boats.
/// Passers-by only stand there.
float Slide(const ModelView& view, const Model::Point& point) {
    if (point.name == "Deco_people") return 0.2f;
    return view.ModelName().starts_with("zones/parking_boat") ? 1.4f : 0.75f;
}

/// What lies about in a department that isn't built yet may stand where somebody waits later.
bool IsUnbuilt(const CityController& city, const std::string& department) {
    const auto& zones = city.zones.Zones();
    const auto zone = std::ranges::find_if(zones, [&](const auto* one) { return one->model.id == department; });
    return zone != zones.end() && !(*zone)->IsBuilt();
}

void ExpectAllPlacesToBeReached(const CityController& city) {
    const glm::vec3 street = city.View()->CitizensSpawnPoints().front().position;
    int places = 0;
    for (const ModelView* view : city.View()->Host().AllBelow<ModelView>()) {
        if (!view->ModelName().starts_with("zones/") && !view->ModelName().starts_with("cities/")) continue;
        const auto isSteppedTo = [&](const std::string& name) { // from the place beside it
            return std::ranges::count(view->Shape().points, name, &Model::Point::at) > 0;
        };
        for (const Model::Point& point : view->Shape().points) {
            if (isSteppedTo(point.name)) continue;
            const std::string& part = view->Shape().parts[static_cast<size_t>(point.part)].name;
            if (!IsForPeople(point) || IsUnbuilt(city, part)) continue;
            const glm::vec3 target(view->PointWorld(point)[3]);
            ++places;
            const engine::Route route = Navigation::The().Find(street, target);
            ASSERT_TRUE(route.isFound) << view->Host().Name() << " " << point.name << ": " << route.error;
            const glm::vec3 end = route.points.back();
            EXPECT_LT(std::hypot(end.x - target.x, end.z - target.z), Slide(*view, point))
                << view->Host().Name() << " " << point.name << " " << target.x << " " << target.z;
        }
    }
    EXPECT_GT(places, 70);
}

/// As it is in the end, when all takes most room.
void ShowBestLooks(const CityController& city) {
    for (ZoneQuillanController* zone : city.zones.Zones()) {
        zone->model.level = zone->MaxLevel();
        zone->View()->Show();
        zone->View()->ShowLevel(zone->MaxLevel());
    }
    Navigation::The().Rescan();
    Navigation::The().BuildNow();
}

/// Cells are crowded, and vehicles have their places one in another.
void ExpectElbowRoom(const CityController& city) {
    std::vector<const SlotController*> places;
    for (ZoneQuillanController* zone : city.zones.Zones()) {
        const bool isCell = zone->model.id.find("DUNGEON") != std::string::npos;
        const bool isTight = isCell || zone->ZoneType().starts_with("Parking");
        zone->slots.RefreshSlots();
        for (const auto& slot : zone->slots.Slots())
            if (!isTight && slot->Type() != SlotType::CriminalCase) places.push_back(slot.get());
    }
    for (size_t i = 0; i < places.size(); ++i)
        for (size_t k = i + 1; k < places.size(); ++k)
            EXPECT_GT(glm::distance(places[i]->view->Position(), places[k]->view->Position()), 0.5f)
                << places[i]->ownerZone.model.id << " " << places[k]->ownerZone.model.id;
}

/// People would walk on a road if pavement lay close under it. Cars are a unit wide.
void ExpectRoadsToBelongToCars(const CityController& city) {
    int places = 0, free = 0;
    for (const RoadView& road : city.View()->DecorationRoads())
        for (int i = 1; i <= road.EndNodeIndex(); ++i) {
            const glm::vec3 from = road.GetPosition(i - 1), way = road.GetPosition(i) - from;
            const glm::vec3 side = glm::normalize(glm::vec3(-way.z, 0, way.x)) * 0.5f;
            for (float share = 0; share < 1; share += 0.01f)
                for (const float offset : {-1.0f, 0.0f, 1.0f}) {
                    ++places;
                    free += Navigation::The().IsFree(from + way * share + side * offset);
                }
        }
    EXPECT_LT(free, places / 40) << "of " << places;
}

TEST(Cities, HaveWaysToAllTheirPlaces) {
    const PlayedGame game;
    for (const int level : {2, 3, 4, 9999, 1}) {
        SCOPED_TRACE(level);
        const CityController& city = Enter(game, level);
        ASSERT_EQ(city.Level(), level);
        ExpectAllPlacesToBeReached(city);
        ExpectRoadsToBelongToCars(city);
        ShowBestLooks(city);
        ExpectAllPlacesToBeReached(city);
        ExpectElbowRoom(city);
    }
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

TEST(Cities, HaveNoWaysThroughWhatHasGrown) {
    const PlayedGame game;
    const auto ground = [] {
        std::vector<bool> isFree;
        for (float x = -12; x < 12; x += 0.2f)
            for (float z = -12; z < 12; z += 0.2f) isFree.push_back(Navigation::The().IsFree({x, 0, z}));
        return isFree;
    };
    const auto before = ground();
    for (ZoneQuillanController* zone : game.Get<CitySystem>().CurrentCity()->zones.Zones())
        while (!zone->IsAtMaxLevel()) zone->build.LevelUpInstantly();
    while (Navigation::The().IsBuilding()) game.Advance(0.1);
    const auto known = ground();
    EXPECT_TRUE(known != before);
    Navigation::The().Rescan();
    Navigation::The().BuildNow();
    EXPECT_TRUE(ground() == known);
}

/// Also for those whom the best jailer squeezes in.
TEST(Cities, HaveAPlaceForEverybodyWhomTheirCellsHold) {
    const PlayedGame game;
    for (const int city : {1, 2, 3, 4, 9999}) {
        Enter(game, city);
        game.Get<QuillanGameDynamicModel>().cards["EVENT_JAILER_01"].level = 5;
        game.Get<CardsSystem>().Refresh();
        for (const auto* cell : game.Get<ZonesSystem>().FindAll<ZoneCellController>())
            for (int level = 1; level <= cell->MaxLevel(); ++level) {
                cell->View()->ShowLevel(level);
                const auto isPlace = [](const auto& slot) { return slot->type == SlotType::Vesk; };
                EXPECT_GE(std::ranges::count_if(cell->View()->Slots(), isPlace), cell->Capacity(level))
                    << cell->model.id << " " << level;
            }
    }
}

/// More energy only counts until there is enough for everything. Cabinets are skipped: their looks say what they hold.
TEST(Cities, SellNoLevelThatBringsNothing) {
    const PlayedGame game;
    for (const int city : {1, 2, 3, 4, 9999}) {
        const auto& zones = Enter(game, city).zones.Zones();
        const auto energy = [&zones](int (ZoneQuillanModel::*of)(int) const, int level) {
            int sum = 0;
            for (const auto* zone : zones) sum += (zone->model.*of)(level);
            return sum;
        };
        const int needed = energy(&ZoneQuillanModel::GetEnergyConsumed, INT_MAX);
        for (const auto* zone : zones) {
            const ZoneQuillanModel& model = zone->model;
            for (int level = 2; level <= zone->MaxLevel() && zone->ZoneType() != "FileCabinet"; ++level) {
                const auto more = [&](auto of) { return (model.*of)(level) - (model.*of)(level - 1); };
                const int added = more(&ZoneQuillanModel::GetEnergyGenerated);
                const bool isNeeded = energy(&ZoneQuillanModel::GetEnergyGenerated, level) - added < needed;
                EXPECT_TRUE((added > 0 && isNeeded) || more(&ZoneQuillanModel::GetWorkerSpeedBonus) > 0 ||
                            more(&ZoneQuillanModel::GetWorkersCapacity) > 0 ||
                            more(&ZoneQuillanModel::GetMoneyGenerated) > more(&ZoneQuillanModel::GetMoneyConsumed))
                    << model.id << " " << level;
            }
        }
    }
}

/// A tap may also reach the department, which then looks for what is under the finger.
TEST(Cities, LetEverythingAnswerATap) {
    constexpr glm::vec3 aboveWalls{0, 0.5f, 0}; // they may hide its foot
    const PlayedGame game;
    const glm::vec3 ahead =
        game.Get<ICameraService>().Camera().RayThrough(engine::Screen::The().Size() / 2.0f).direction;
    for (const int city : {1, 2, 3, 4, 9999}) {
        for (const auto* zone : Enter(game, city).zones.Zones()) {
            const ZoneQuillanController* department = zone->hierarchy.ParentZone();
            if (!department) continue;
            const glm::vec3 middle = zone->View()->Host().WorldPosition() + aboveWalls;
            const auto hit = engine::Collider::Cast({middle - ahead * 40.0f, ahead}, "Gameplay");
            const auto* answers = hit ? hit->collider->Host().GetAbove<ZoneView>() : nullptr;
            EXPECT_TRUE(answers == zone->View() || answers == department->View())
                << (answers ? answers->id : "nothing") << " answers for " << zone->model.id;
        }
    }
}

} // namespace
} // namespace game
