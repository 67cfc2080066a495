#include "engine/navigation/navigation.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/frame.h"
#include "engine/navigation/avoidance.h"
#include "engine/scene/placement.h"
#include "engine/scene/scenes.h"
#include "engine/world/model_view.h"

namespace engine {
namespace {

class NavigationTest : public testing::Test {
protected:
    NavigationTest() { Scenes::The().Clear(); }
    ~NavigationTest() override { Scenes::The().Clear(); }

    SceneObject& City(const std::string& name) {
        SceneObject& city = Scenes::The().Make("City", *container).AddChild("City");
        city.Add<ModelView>().Show("cities/" + name);
        Navigation::The().SetGround(city, {-30, -30}, {30, 30});
        Navigation::The().BuildNow();
        return city;
    }

    Owned<Container> container = MakeOwned<Container>();
};

/// Where a way passes a line across x or z (0 or 2), seen along the other of the two.
float Crossing(const Route& route, int axis, float line) {
    for (size_t i = 1; i < route.points.size(); ++i) {
        const glm::vec3 &from = route.points[i - 1], &to = route.points[i];
        if ((from[axis] < line) != (to[axis] < line))
            return glm::mix(from, to, (line - from[axis]) / (to[axis] - from[axis]))[2 - axis];
    }
    return 1000;
}

TEST_F(NavigationTest, WaysAreThoseThatPeopleWouldTake) {
    City("city_01");
    const Route overTheRoad = Navigation::The().Find({-5, 0, 10.4f}, {-5, 0, 15.2f});
    for (const float line : {11.5f, 12.5f, 13.5f}) EXPECT_NEAR(Crossing(overTheRoad, 2, line), 8.7f, 0.8f) << "stripes";
    const Route outside = Navigation::The().Find({5, 0, -1.7f}, {8, 0, -3});
    EXPECT_NEAR(Crossing(outside, 0, 6.5f), -1, 0.2f) << "the middle of a door";
}

/// A tram sets out beside them, at the edge of the pavement.
TEST_F(NavigationTest, WhoeverWalksAlongWithATramWalksOn) {
    SceneObject& city = City("city_01");
    auto& tram = city.AddChild("tram").Add<Collider>();
    tram.size = {8.4f, 1.5f, 1.3f};
    auto& walker = city.AddChild("walker").Add<Collider>();
    walker.size = glm::vec3(0.3f);
    tram.isSolid = walker.isSolid = true;
    Avoidance avoidance;
    glm::vec3 place(10, 0, 14.9f);
    int held = 0;
    for (int frame = 0; frame < 150; ++frame) {
        tram.Host().SetPosition({10 - static_cast<float>(frame) / 30, 0, 13.9f});
        walker.Host().SetPosition(place + avoidance.Aside());
        FrameLoop::The().Step(1 / 30.0);
        avoidance.Step(walker, place, {-1, 0, 0}, 1.1f);
        place.x -= 1.1f / 30 * avoidance.Pace();
        held += static_cast<int>(avoidance.Pace() == 0);
    }
    EXPECT_EQ(held, 0) << "frames";
}

TEST_F(NavigationTest, SeesWhatWasBuiltAndRemoved) {
    SceneObject& city = City("city_01");
    const glm::vec3 office(-3, 0, -1.6f), corridor(0, 0, -1);
    const auto isOpen = [&] { return Navigation::The().Find(corridor, office).isFound; };
    EXPECT_TRUE(isOpen());
    SceneObject& wall = city.AddChild("wall");
    wall.SetPosition({-0.6f, 0, -3.6f});
    wall.SetRotation(TurnedBy(-90));
    auto& view = wall.Add<ModelView>();
    view.length = 3.6f;
    view.Show("building/wall_high");
    Navigation::The().Refresh({-1, -4}, {0, 0});
    Navigation::The().BuildNow();
    EXPECT_FALSE(isOpen());
    wall.Destroy();
    Navigation::The().Refresh({-1, -4}, {0, 0});
    Navigation::The().BuildNow();
    EXPECT_TRUE(isOpen());
}

struct Walker : Object {
    Wayfinder finder;
    int answers = 0;
    bool isFound = false, isRestless = false;
    Walker() { finder.answered.Add(On<&Walker::Hear>(*this)); }
    void Hear(const Route& route) {
        ++answers;
        isFound = route.isFound;
        if (isRestless) Ask();
    }
    void Ask() { finder.Ask({-3, 0, 9.5f}, {0, 0, -5}); }
};

TEST_F(NavigationTest, AnswersLaterAndWaitsForTheGround) {
    SceneObject& city = City("city_01");
    Navigation::The().SetGround(city, {-30, -30}, {30, 30});
    EXPECT_FALSE(Navigation::The().IsReady());
    Walker walker, cancelled;
    walker.Ask();
    cancelled.Ask();
    cancelled.finder.Cancel();
    while (!Navigation::The().IsReady()) {
        EXPECT_EQ(walker.answers, 0);
        FrameLoop::The().Step(0.1);
    }
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 1);
    EXPECT_TRUE(walker.isFound);
    EXPECT_EQ(cancelled.answers, 0);

    Navigation::The().Rescan();
    walker.Ask();
    walker.isRestless = true;
    while (!Navigation::The().IsReady()) {
        EXPECT_EQ(walker.answers, 1);
        FrameLoop::The().Step(0.1);
    }
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 2);
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 3);
}

TEST_F(NavigationTest, WhoBuildsQuicklyKeepsNobodyWaiting) {
    City("city_01");
    Walker walker;
    walker.Ask();
    for (int frame = 0; frame < 60; ++frame) {
        if (frame % 6 == 0) Navigation::The().Refresh({-1, -1}, {1, 1}); // where four tiles meet
        FrameLoop::The().Step(1 / 30.0);
    }
    EXPECT_EQ(walker.answers, 1);
}

TEST_F(NavigationTest, AnswersAsManyASecondWhateverTheFramesTake) {
    City("city_01");
    std::vector<std::unique_ptr<Walker>> walkers;
    for (int i = 0; i < 250; ++i) walkers.push_back(std::make_unique<Walker>());
    // Who is gone or has given up takes nobody's turn.
    for (int i = 0; i < 5; ++i)
        for (const auto& walker : walkers) {
            walker->Ask();
            if (i < 4) walker->finder.Cancel();
        }
    for (int i = 0; i < 50; ++i) walkers[static_cast<size_t>(i)].reset();
    FrameLoop::The().Step(0.1);
    FrameLoop::The().Step(0.1);
    for (size_t i = 50; i < walkers.size(); ++i) EXPECT_EQ(walkers[i]->answers, 1) << i;
}

TEST_F(NavigationTest, GivesNoWaysOverACityThatIsGone) {
    City("city_01").Destroy();
    Walker walker;
    walker.Ask();
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 0);
    EXPECT_FALSE(Navigation::The().Find({-3, 0, 9.5f}, {0, 0, -5}).isFound);
    City("city_01");
    FrameLoop::The().Step(0.1);
    EXPECT_TRUE(walker.isFound) << "the question has waited for the next city";
}

} // namespace
} // namespace engine
