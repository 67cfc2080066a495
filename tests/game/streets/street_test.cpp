#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/navigation/navigation.h"
#include "engine/sound/sound.h"
#include "engine/world/camera.h"
#include "framework/ui/camera/camera_service.h"
#include "game/city/city_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/vehicles/vehicle_view.h"
#include "support/folder.h"
#include "support/played_game.h"

namespace game {
namespace {

using engine::Scenes;
using glm::vec3;

/// Traffic and passers-by of the first city.
struct Street : testing::Test {
    PlayedGame game;
    std::vector<PeopleView*> people;
    std::vector<VehicleView*> cars;

    Street() {
        PlayedGame::Advance(0.1);
        for (const auto* person : game.Get<PeopleSystem>().FindAll(
                 [](const auto& person) { return person.model.type.name == "DecoCitizen"; }))
            people.push_back(person->View());
        for (VehicleView* car : Scenes::The().Root().AllBelow<VehicleView>())
            if (car->type == VehicleType::DecoCar) cars.push_back(car);
    }
    static bool Touch(const VehicleView& car, const vec3& place, float width, float length) {
        const vec3 seen = glm::inverse(car.Rotation()) * (place - car.Position());
        return std::abs(seen.x) < width / 2 && std::abs(seen.z) < length / 2;
    }
};

TEST_F(Street, IsFullOfLifeFromTheFirstFrameOn) {
    ASSERT_GE(people.size(), 20u);
    ASSERT_GE(cars.size(), 12u);
    std::vector<vec3> lanes;
    for (const RoadView& road : game.Get<CitySystem>().CurrentCity()->View()->DecorationRoads())
        for (int i = 1; i <= road.EndNodeIndex(); ++i)
            for (float share = 0; share < 1; share += 0.005f)
                lanes.push_back(glm::mix(road.GetPosition(i - 1), road.GetPosition(i), share));
    for (const VehicleView* car : cars) {
        const auto isOn = [car](const vec3& place) { return glm::distance(place, car->Position()) < 1.5f; };
        EXPECT_TRUE(std::ranges::any_of(lanes, isOn)) << car->Position().x << " " << car->Position().z;
        for (const VehicleView* other : cars) EXPECT_TRUE(car == other || !Touch(*car, other->Position(), 1.5f, 3));
    }
    for (const PeopleView* person : people) EXPECT_LT(glm::length(person->Position()), 60);
}

/// A quarter of a day, as the player first sees it; and whoever comes or goes does so where the camera never gets.
TEST_F(Street, TrafficIsWhereThePlayerLooks) {
    const engine::Camera& eye = *engine::Camera::Main();
    const auto& camera = game.Get<ICameraService>();
    std::map<const VehicleView*, vec3> before;
    int seen = 0, frames = 0;
    for (; frames < 90 * 10; ++frames) {
        PlayedGame::Advance(0.1, 0.1);
        if (frames == 300) // as if all had waited for long to come onto their roads
            for (VehicleView* car : cars) car->Fsm().SendEvent("LATE");
        for (const VehicleView* car : cars) {
            const auto place = eye.ScreenPoint(car->Position());
            seen += place && *place == glm::clamp(*place, glm::vec2(0), engine::Screen::The().Size());
            const vec3 last = std::exchange(before[car], car->Position());
            if (frames == 0 || glm::distance(last, car->Position()) < 2) continue;
            EXPECT_FALSE(camera.CanShow(last)) << "vanishes at " << last.x << " " << last.z;
            EXPECT_FALSE(camera.CanShow(car->Position()))
                << "appears at " << car->Position().x << " " << car->Position().z;
        }
    }
    EXPECT_GE(seen, 3 * frames);
}

/// Two game days.
TEST_F(Street, LeavesNobodyStuck) {
    std::map<const PeopleView*, float> walked;
    std::map<const VehicleView*, std::pair<vec3, int>> stands;
    int longest = 0; // in tenths of a second
    for (int i = 0; i < 720 * 10; ++i) {
        std::map<const PeopleView*, vec3> before;
        for (const PeopleView* person : people) before[person] = person->Position();
        PlayedGame::Advance(0.1);
        for (const PeopleView* person : people) {
            const float step = glm::distance(before[person], person->Position());
            EXPECT_LT(step, 1) << "a walk that found no way in time";
            walked[person] += step;
        }
        for (const VehicleView* car : cars) {
            auto& [place, since] = stands[car];
            if (glm::distance(place, car->Position()) > 0.01f) place = car->Position(), since = i;
            longest = std::max(longest, i - since);
        }
    }
    for (const PeopleView* person : people) EXPECT_GT(walked[person], 200) << person->Host().Name();
    EXPECT_LT(longest, 600);
}

/// Half a day on the road.
TEST_F(Street, NobodyIsRunOverOrWalkedThrough) {
    int runOver = 0, met = 0, onCrossing = 0, crashes = 0, jumps = 0;
    std::set<std::pair<const PeopleView*, const PeopleView*>> close;
    for (int i = 0; i < 180 * 20; ++i) {
        std::map<const VehicleView*, std::pair<vec3, glm::quat>> before;
        for (const VehicleView* car : cars) before[car] = {car->Position(), car->Rotation()};
        PlayedGame::Advance(0.05, 0.05);
        for (const VehicleView* car : cars) {
            const auto& [place, rotation] = before[car];
            const bool isNew = glm::distance(place, car->Position()) > 0.7f;
            jumps += !isNew && std::abs(glm::dot(rotation, car->Rotation())) < std::cos(glm::radians(20.0f) / 2);
            onCrossing += place == car->Position() && engine::Navigation::The().IsFree(place);
            for (const VehicleView* other : cars)
                for (const float nose : {-1.1f, 0.0f, 1.1f})
                    crashes += other != car &&
                               Touch(*car, other->Position() + other->Rotation() * vec3(0, 0, nose), 1.1f, 2.4f);
        }
        for (const PeopleView* person : people) {
            for (const PeopleView* other : people) {
                if (other >= person || !(other->IsMoving() || person->IsMoving())) continue;
                const float distance = glm::distance(other->Position(), person->Position());
                if (distance < 0.35f) met += close.emplace(person, other).second;
                if (distance > 0.6f) close.erase({person, other});
            }
            for (const VehicleView* car : cars) runOver += Touch(*car, person->Position(), 0.8f, 2.2f);
        }
    }
    EXPECT_LT(runOver, 90) << "frames; somebody may lose patience with a car that stands";
    EXPECT_LT(met, 45) << "times in three minutes that people walk through each other";
    EXPECT_LT(onCrossing, 300) << "frames in which a car stands where people cross";
    EXPECT_LT(crashes, 20) << "frames in which two cars touch";
    EXPECT_EQ(jumps, 0) << "turns of more than 20 degrees in a twentieth of a second";
}

TEST(Streets, LiveOnWithBrokenLooks) {
    const std::filesystem::path real = engine::DataFolder();
    const TestData data;
    std::filesystem::copy(real, data.path, std::filesystem::copy_options::recursive);
    const std::vector<std::string> broken = {"people/citizen_02", "vehicles/civil_01", "building/door"};
    for (const std::string& model : broken) {
        const auto path = data.path / "models" / (model + ".txt");
        std::ofstream(path) << "# nothing";
    }
    std::vector<std::string> errors;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view line) {
        if (level == engine::LogLevel::Error) errors.emplace_back(line);
    });
    engine::Model::ForgetAll();
    {
        const PlayedGame game;
        PlayedGame::Advance(30);
        EXPECT_TRUE(Scenes::The().IsLoaded("City_01"));
    }
    engine::log::Listen(before);
    engine::Model::ForgetAll();
    engine::ForgetContentErrors();
    EXPECT_EQ(errors.size(), broken.size()) << testing::PrintToString(errors);
}

TEST(Streets, SoundOfBirdsByDayAndOfCricketsByNight) {
    const PlayedGame game;
    const auto isHeard = [](const char* name) {
        return Scenes::The()
            .Find("City_01")
            ->Find(name, engine::Include::Inactive)
            ->Get<engine::AudioSource>()
            ->IsPlaying();
    };
    for (const bool isDay : {true, false, true}) {
        EXPECT_EQ(isHeard("Birds"), isDay);
        EXPECT_EQ(isHeard("Crickets"), !isDay);
        PlayedGame::Advance(180, 0.2); // half a day
    }
}

} // namespace
} // namespace game
