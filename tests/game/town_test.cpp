#include "game/town/town.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"
#include "engine/world/material.h"
#include "engine/world/palette.h"
#include "game/town/resident.h"
#include "kernel/start/app.h"
#include "support/folder.h"

namespace game {
namespace {

using engine::FrameLoop;
using engine::Scenes;

/// Two game days in the first city.
TEST(Town, LeavesNobodyStuck) {
    int late = 0;
    const auto before = engine::log::Listen([&late](engine::LogLevel, std::string_view line) {
        if (line.find("LATE") != std::string_view::npos) ++late;
    });
    engine::log::SetStreamLevel(engine::LogLevel::Warning);
    engine::log::Trace("town", true);
    engine::log::Trace("steps", true);
    App app;
    for (int i = 0; i < 30 && !Scenes::The().IsLoaded("City_01"); ++i) FrameLoop::The().Step(0.1);
    const auto* town = Scenes::The().Root().GetBelow<Town>();
    ASSERT_GE(town->People().size(), 15u);

    std::map<const Resident*, float> walked;
    std::map<const Resident*, glm::vec3> last;
    for (int i = 0; i < 720 * 10; ++i) {
        FrameLoop::The().Step(0.1);
        for (const Resident* person : town->People()) {
            const glm::vec3 place = person->Host().Position();
            const float step = glm::distance(place, std::exchange(last[person], place));
            if (step < 0.5f) walked[person] += step; // or somebody begins a new day elsewhere
        }
    }
    for (const Resident* person : town->People()) EXPECT_GT(walked[person], 30) << person->Host().Name();
    EXPECT_EQ(late, 0) << "walks that found no way in time";
    EXPECT_EQ(engine::ReportedContentErrors(), 0);

    engine::log::Trace("town", false);
    engine::log::Trace("steps", false);
    engine::log::SetStreamLevel(engine::LogLevel::Info);
    engine::log::Listen(before);
}

TEST(Town, LivesOnWithBrokenLooks) {
    const auto data = engine::DataFolder();
    const TestFolder folder;
    std::filesystem::copy(data, folder.path / "data", std::filesystem::copy_options::recursive);
    const std::vector<std::string> broken = {"people/citizen_02", "vehicles/civil_01", "building/door"};
    for (const std::string& model : broken) {
        const auto path = folder.path / "data/models" / (model + ".txt");
        std::ofstream(path) << "# nothing";
    }
    std::vector<std::string> errors;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view line) {
        if (level == engine::LogLevel::Error) errors.emplace_back(line);
    });
    engine::SetDataFolder(folder.path / "data");
    engine::Model::ForgetAll();
    {
        App app;
        for (int i = 0; i < 300; ++i) FrameLoop::The().Step(0.1);
        EXPECT_TRUE(Scenes::The().IsLoaded("City_01"));
    }
    engine::log::Listen(before);
    engine::SetDataFolder(data);
    engine::Model::ForgetAll();
    engine::ForgetContentErrors();
    EXPECT_EQ(errors.size(), broken.size()) << testing::PrintToString(errors);
}

/// Half a day on the road.
TEST(Town, NobodyIsRunOverOrWalkedThrough) {
    App app;
    for (int i = 0; i < 30 && !Scenes::The().IsLoaded("City_01"); ++i) FrameLoop::The().Step(0.1);
    const auto* town = Scenes::The().Root().GetBelow<Town>();
    const auto isRunOver = [town](const glm::vec3& place) {
        return std::ranges::any_of(town->cars, [&place](const engine::SceneObject* car) {
            const glm::vec3 seen = glm::inverse(car->Rotation()) * (place - car->Position());
            return std::abs(seen.x) < 0.4f && std::abs(seen.z) < 1.1f;
        });
    };
    int runOver = 0, met = 0, onCrossing = 0;
    std::set<std::pair<const Resident*, const Resident*>> close;
    std::map<const engine::SceneObject*, glm::vec3> stood;
    for (int i = 0; i < 180 * 20; ++i) {
        FrameLoop::The().Step(0.05);
        for (const engine::SceneObject* car : town->cars) {
            const glm::vec3 place = car->Position();
            onCrossing += std::exchange(stood[car], place) == place && engine::Navigation::The().IsFree(place);
        }
        for (const Resident* person : town->People()) {
            for (const Resident* other : town->People()) {
                if (other >= person || !(other->IsWalking() || person->IsWalking())) continue;
                const float distance = glm::distance(other->Host().Position(), person->Host().Position());
                if (distance < 0.35f) met += close.emplace(person, other).second;
                if (distance > 0.6f) close.erase({person, other});
            }
            runOver += isRunOver(person->Host().Position());
        }
    }
    EXPECT_LT(runOver, 60) << "frames; somebody may lose patience with a car that stands";
    EXPECT_LT(met, 30) << "times in three minutes that people walk through each other";
    EXPECT_LT(onCrossing, 300) << "frames in which a car stands where people cross";
    EXPECT_GE(town->cars.size(), 10u);
}

/// Four roads where each car may have to wait for the next, round in a circle.
TEST(Town, CarsNeverWaitForEachOtherForEver) {
    const auto data = engine::DataFolder();
    const TestFolder folder;
    const auto write = [&folder](const char* file, const char* text) {
        std::filesystem::create_directories((folder.path / file).parent_path());
        std::ofstream(folder.path / file) << text;
    };
    write("models/car.txt", "box red 0 0 0 1 1 2.4\n");
    write("models/vehicles/car.txt", "use car\n");
    write("models/vehicles/headlights.txt", "use car\n");
    write("models/crossing.txt",
          "point A -20 0 .8\npoint A 20 0 .8\npoint B .8 0 20\npoint B .8 0 -20\n"
          "point C 20 0 -.8\npoint C -20 0 -.8\npoint D -.8 0 -20\npoint D -.8 0 20\n");
    write("scenes/Crossing.txt",
          "object City\n    ModelView model crossing\n    Town\n"
          "    Traffic roads A B C D vehicles car count 20\n");
    engine::Palette::The(); // read from the game's data
    engine::Material::Get("plain");
    engine::SetDataFolder(folder.path);
    engine::Container container;
    const auto* town = Scenes::The().Load("Crossing", Scenes::Mode::Replace, container).GetBelow<Town>();
    std::map<const engine::SceneObject*, std::pair<glm::vec3, int>> stands;
    int longest = 0; // in tenths of a second
    for (int i = 0; i < 6000; ++i) {
        FrameLoop::The().Step(0.1);
        for (const engine::SceneObject* car : town->cars) {
            auto& [place, since] = stands[car];
            if (std::exchange(place, car->Position()) != car->Position()) since = i;
            longest = std::max(longest, i - since);
        }
    }
    EXPECT_LT(longest, 1200);
    Scenes::The().Clear();
    engine::SetDataFolder(data);
    engine::Model::ForgetAll();
}

TEST(Town, SoundsOfBirdsByDayAndOfCricketsByNight) {
    App app;
    for (int i = 0; i < 30 && !Scenes::The().IsLoaded("City_01"); ++i) FrameLoop::The().Step(0.1);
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
        for (int i = 0; i < 12 * 15 * 5; ++i) FrameLoop::The().Step(0.2); // half a day
    }
}

} // namespace
} // namespace game
