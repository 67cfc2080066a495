#include "engine/navigation/navigation.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/frame.h"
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

/// Roads and cameras have points, too, and files lie in racks.
bool IsForPeople(const Model::Point& point) {
    if (point.name == "CriminalCase") return !point.clip.empty();
    return point.name.find("oad") == std::string::npos && !point.name.starts_with("Camera") && point.name != "Zoom";
}

/// How far from a place somebody may have to stand who wants to use it: people slide onto chairs and jump into boats.
float Slide(const ModelView& view) {
    return view.ModelName().starts_with("zones/parking_boat") ? 1.4f : 0.75f;
}

void ExpectAllPlacesToBeReached(const SceneObject& city, const glm::vec3& street) {
    int places = 0;
    for (const ModelView* view : city.AllBelow<ModelView>()) {
        if (!view->ModelName().starts_with("zones/") && !view->ModelName().starts_with("cities/")) continue;
        for (const Model::Point& point : view->Shape().points) {
            if (!IsForPeople(point)) continue;
            const glm::vec3 target(view->PointWorld(point)[3]);
            ++places;
            const Route route = Navigation::The().Find(street, target);
            ASSERT_TRUE(route.isFound) << view->Host().Name() << " " << point.name << ": " << route.error;
            const glm::vec3 end = route.points.back();
            EXPECT_LT(std::hypot(end.x - target.x, end.z - target.z), Slide(*view))
                << view->Host().Name() << " " << point.name << " " << target.x << " " << target.z;
        }
    }
    EXPECT_GT(places, 90);
}

/// Shows every element of a city as it looks in the end, when it takes most room.
void ShowBestLooks(const SceneObject& city) {
    for (ModelView* view : city.AllBelow<ModelView>()) {
        const std::string kind = view->ModelName().substr(0, view->ModelName().rfind('/') + 1);
        if (!kind.starts_with("zones/") || kind.starts_with("zones/city_")) continue;
        int look = 1;
        while (Model::Exists(kind + std::to_string(look + 1))) ++look;
        view->Show(kind + std::to_string(look));
    }
}

TEST_F(NavigationTest, EveryPlaceOfEveryCityCanBeReached) {
    const std::pair<const char*, glm::vec3> cities[] = {{"city_01", {-3, 0, 10}},
                                                        {"city_02", {14, 0, 6}},
                                                        {"city_03", {-12, 0, 10}},
                                                        {"city_04", {-20, 0, 12}},
                                                        {"city_9999", {14, 0, 13.4f}}};
    for (const auto& [name, street] : cities) {
        SCOPED_TRACE(name);
        Scenes::The().Clear();
        const SceneObject& city = City(name);
        ExpectAllPlacesToBeReached(city, street);
        ShowBestLooks(city);
        Navigation::The().Rescan();
        Navigation::The().BuildNow();
        ExpectAllPlacesToBeReached(city, street);
        EXPECT_FALSE(Navigation::The().Find(street, {-100, 0, 0}).isFound);
    }
}

TEST_F(NavigationTest, WaysAreThoseThatPeopleWouldTake) {
    City("city_01");
    const Route overTheRoad = Navigation::The().Find({-5, 0, 10.4f}, {-5, 0, 15.2f});
    for (const float line : {11.5f, 12.5f, 13.5f}) EXPECT_NEAR(Crossing(overTheRoad, 2, line), 0, 0.8f) << "stripes";
    const Route outside = Navigation::The().Find({5, 0, -1.7f}, {8, 0, -3});
    EXPECT_NEAR(Crossing(outside, 0, 6.5f), -1, 0.2f) << "the middle of a door";
}

TEST_F(NavigationTest, SeesWhatWasBuiltAndRemoved) {
    SceneObject& city = City("city_01");
    const glm::vec3 office(-3, 0, -1.6f), corridor(0, 0, -1);
    const auto isOpen = [&] { return Navigation::The().Find(corridor, office).isFound; };
    EXPECT_TRUE(isOpen());
    SceneObject& wall = city.AddChild("wall");
    wall.SetPosition({-0.6f, 0, -3.6f});
    wall.SetTurn(-90);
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
    EXPECT_EQ(walker.answers, 2);
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 3);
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
