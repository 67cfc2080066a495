#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "kit/base/colours.h"
#include "kit/base/scene_helpers.h"
#include "kit/base/tools.h"

namespace game::kit {
namespace {

TEST(Colours, AreNamedWrittenAndCompared) {
    using namespace Tools;
    ColorLibrary library;
    library.colors = {{"red", {1, 0, 0}}, {"red", {0, 0, 1}}};
    EXPECT_EQ(ColorToHex(library.GetAssociatedColor("red")), "FF0000");
    EXPECT_EQ(library.GetAssociatedColor("green"), engine::Colour());
    EXPECT_EQ(ColorToHex(HexToRGB("12ab9Fxx")), "12AB9F");
    EXPECT_EQ(Distance({1, 0, 0.5f}, {0, 0, 0.5f}), 255);
    EXPECT_EQ(Distance(HexToRGB("010000"), HexToRGB("030000")), 2) << "whole steps, which no float holds exactly";
    EXPECT_EQ(ColorDistance({1, 0, 0}, {1, 0, 0}), 0);
    EXPECT_NEAR(ColorDistance({1, 1, 1}, {0, 0, 0}), 100, 0.1f);
}

struct SceneHelpers : testing::Test {
    ~SceneHelpers() override { engine::Scenes::The().Clear(); }
    engine::Container container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Test", container);
};

TEST_F(SceneHelpers, SnapshotsAreTakenOnDemand) {
    engine::SceneObject& object = scene.AddChild("Camera");
    auto& camera = object.Add<engine::Camera>();
    object.SetActive(false);
    auto& snapshot = object.Add<SnapshotCamera>();
    snapshot.resolutionDownsampling = 16;
    snapshot.exposureTime = 0.25f;
    object.SetActive(true);
    engine::Window::The().Shot();
    EXPECT_EQ(snapshot.TargetTexture(), nullptr);
    snapshot.TakeSnapshot();
    engine::Window::The().Shot();
    EXPECT_EQ(snapshot.TargetTexture()->Size(), glm::ivec2(45, 80));
    for (int i = 0; i < 3; ++i) engine::FrameLoop::The().Step(0.125);
    EXPECT_FALSE(camera.IsEnabled());
}

TEST_F(SceneHelpers, ADragTurnsTheTarget) {
    auto& wheel = scene.AddChild("Wheel").Add<RotateTargetByTouch>();
    wheel.target = scene.AddChild("Target");
    engine::Pointer pointer;
    pointer.delta = {90, 7};
    wheel.OnDrag(pointer);
    EXPECT_LT(glm::distance(wheel.target->Rotation() * glm::vec3(0, 0, -1), glm::vec3(-1, 0, 0)), 0.001f)
        << "to the right, as seen along +z";
}

TEST_F(SceneHelpers, CopiesStandWhereTheyShould) {
    engine::SceneObject& parent = scene.AddChild("Parent");
    parent.SetPosition({1, 0, 0});
    parent.SetScale({2, 2, 2});
    const engine::TemplateName prefab{"world_camera"};
    const glm::quat upright(1, 0, 0, 0);
    const auto* camera = Tools::Instantiate<engine::Camera>(prefab, parent, glm::vec3(5, 0, 0), upright);
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera->Host().Position(), glm::vec3(2, 0, 0));
    EXPECT_EQ(Tools::Instantiate(prefab, parent, {5, 0, 0}, upright, false).WorldPosition(), glm::vec3(11, 0, 0));
    EXPECT_EQ(Tools::Instantiate(prefab).WorldPosition(), glm::vec3(0));
}

} // namespace
} // namespace game::kit
