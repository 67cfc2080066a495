#include "framework/math_extra.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "engine/scene/scenes.h"
#include "engine/world/camera.h"

namespace game::MathExtra {
namespace {

TEST(MathExtra, FindsPoints) {
    EXPECT_EQ(GetPointInPlane({{1, 10, 2}, {0.6f, -0.8f, 0}}, {}), glm::vec3(8.5f, 0, 2));
    EXPECT_EQ(Parabola({0, 0, 0}, {2, 0, 0}, 3, 0.5f), glm::vec3(1, 3, 0));
    EXPECT_EQ(SemiParabola({0, 0, 0}, {2, 0, 0}, 4, 0.5f), glm::vec3(1, 1, 0));
    EXPECT_EQ(PuntoCercanoEnLinea({0, 0, 0}, {4, 0, 0}, {3, 5, 0}), glm::vec3(3, 0, 0));
    EXPECT_EQ(PuntoCercanoEnLinea({1, 1, 1}, {1, 1, 1}, {3, 5, 0}), glm::vec3(1, 1, 1));
    glm::vec3 crossing;
    EXPECT_TRUE(LineToLineIntersection({0, 0, 0}, {1, 0, 0}, {2, 0, -3}, {0, 0, 1}, crossing));
    EXPECT_EQ(crossing, glm::vec3(2, 0, 0));
    EXPECT_FALSE(LineToLineIntersection({0, 0, 0}, {1, 0, 0}, {2, 1, -3}, {0, 0, 1}, crossing));
}

TEST(MathExtra, LooksThroughCameras) {
    engine::Container container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Test", container);
    auto& world = scene.AddChild("World").Add<engine::Camera>();
    auto& flat = scene.AddChild("Flat").Add<engine::Camera>();
    world.LookAt({3, 0, 4}, 50);
    flat.isOrthographic = true;
    flat.orthographicSize = 5;
    const auto isNear = [](const glm::vec3& a, const glm::vec3& b) { return glm::distance(a, b) < 0.001f; };
    EXPECT_TRUE(isNear(GetPointInPlane(world, {360, 640}, {}), {3, 0, 4}));
    EXPECT_TRUE(isNear(CameraPos2Camera(world, {3, 0, 4}, flat), {0, 0, 0}));
    const glm::vec3 place = CameraPos2Camera(world, {2, 1, 4}, flat);
    EXPECT_LT(glm::distance(*world.ScreenPoint({2, 1, 4}), *flat.ScreenPoint(place)), 0.01f);
    flat.LookAt({0, 0, 0}, 10, 0, 0);
    EXPECT_NEAR(Angle2D(flat.Right()), 0, 0.1f) << "the main camera is the last one";
    engine::Scenes::The().Clear();
}

TEST(MathExtra, KnowsPolygonsInBothDirections) {
    const glm::vec2 clockwise[] = {{0, 0}, {0, 2}, {4, 2}, {4, 0}};
    const glm::vec2 counterClockwise[] = {{0, 0}, {4, 0}, {4, 2}, {0, 2}};
    EXPECT_EQ(GetCentroid(clockwise), glm::vec2(2, 1));
    EXPECT_EQ(GetCentroid(counterClockwise), glm::vec2(2, 1));
    EXPECT_EQ(GetCentroid({}), glm::vec2(0));
    EXPECT_TRUE(PolyContainsPoint(clockwise, {1, 1}));
    EXPECT_FALSE(PolyContainsPoint(clockwise, {5, 1}));
}

TEST(MathExtra, CalculatesNumbers) {
    EXPECT_FLOAT_EQ(Angle2D({0, -2, 0}), -90);
    EXPECT_EQ(Angle2D({1, 2, 3}, {1, 2, 3}), 0) << "already there";
    EXPECT_EQ(AnguloMasCercano(350, 10), 370);
    EXPECT_EQ(AnguloMasCercano(10, 350), -10);
    EXPECT_EQ(AnguloMasCercano(0, 180), 180) << "a tie keeps the angle";
    EXPECT_EQ(EloCalculator(1000, 1000), (std::array{10, 10}));
    EXPECT_EQ(EloCalculator(1200, 1000), (std::array{5, 15}));
    EXPECT_EQ(NumbersFromCenterToEdge(0, 5), (std::vector{2, 1, 3, 0, 4, 5}));
    EXPECT_EQ(getSortingOrder(-1.239f), 10123);
    const engine::DateTime day{};
    using std::chrono::hours;
    EXPECT_EQ(GetTimeLeftPercentage(day, day + hours(4), day + hours(1)), 0.75f);
    EXPECT_EQ(GetTimeLapsedPercentage(day, day + hours(4), day + hours(9)), 1);
    EXPECT_EQ(GetTimeLapsedPercentage(day, day, day), 1);
    EXPECT_EQ(BallisticPath({0, 0, 0}, {1000, 0, 0}, 1), 0) << "out of reach";
}

} // namespace
} // namespace game::MathExtra
