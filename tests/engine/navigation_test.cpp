#include "engine/navigation/navigation.h"

#include <gtest/gtest.h>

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

/// How far from a point somebody who wants to use it may have to stand.
float Distance(const Route& route, const glm::vec3& target) {
    return route.isFound
               ? glm::distance(glm::vec2(route.points.back().x, route.points.back().z), glm::vec2(target.x, target.z))
               : 1000;
}

TEST_F(NavigationTest, EveryPlaceOfTheFirstCityCanBeReachedFromTheStreet) {
    SceneObject& city = City("city_01");
    const glm::vec3 street(-3, 0, 9.5f);
    int places = 0;
    for (const ModelView* view : city.AllBelow<ModelView>()) {
        if (!view->ModelName().starts_with("zones/")) continue;
        for (const Model::Point& point : view->Shape().points) {
            if (point.name == "CriminalCase") continue; // a file lies there, nobody stands
            const glm::vec3 target(view->PointWorld(point)[3]);
            ++places;
            EXPECT_LT(Distance(Navigation::The().Find(street, target), target), 0.75f)
                << view->Host().Name() << " " << point.name << " " << target.x << " " << target.z;
        }
    }
    EXPECT_GT(places, 40);
    EXPECT_FALSE(Navigation::The().Find(street, {-100, 0, 0}).isFound);
}

struct Walker : Object {
    Wayfinder finder;
    int answers = 0;
    bool isFound = false;
    Walker() { finder.answered.Add(On<&Walker::Hear>(*this)); }
    void Hear(const Route& route) {
        ++answers;
        isFound = route.isFound;
    }
};

TEST_F(NavigationTest, AnswersLaterAndWaitsForTheGround) {
    SceneObject& city = City("city_01");
    Navigation::The().SetGround(city, {-30, -30}, {30, 30});
    Walker walker, cancelled;
    walker.finder.Ask({-3, 0, 9.5f}, {0, 0, -5});
    cancelled.finder.Ask({-3, 0, 9.5f}, {0, 0, -5});
    cancelled.finder.Cancel();
    EXPECT_FALSE(Navigation::The().IsReady());
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 0);
    for (int i = 0; i < 10; ++i) FrameLoop::The().Step(0.1);
    EXPECT_EQ(walker.answers, 1);
    EXPECT_TRUE(walker.isFound);
    EXPECT_EQ(cancelled.answers, 0);
}

} // namespace
} // namespace engine
