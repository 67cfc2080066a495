#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/assertion_system.h"
#include "framework/debug.h"
#include "kit/base/colours.h"
#include "kit/base/scene_helpers.h"
#include "kit/base/tools.h"

namespace game::kit {
namespace {

struct Analytics final : engine::Object, IAnalyticsProvider {
    std::vector<std::string> expectations;
    bool SendEvent(const IEvent& event) override {
        const std::string& message = dynamic_cast<const ErrorEvent&>(event).Message;
        expectations.push_back(message.substr(0, message.find("\nStack: ")));
        return true;
    }
};

TEST(AssertionSystem, ReportsWhatShouldNotBe) {
    using enum EErrorMode;
    Analytics analytics;
    engine::Container container;
    container.Bind<IAnalyticsProvider>().To(analytics);
    container.Bind<AssertionSystemSettings>().To<AssertionSystemSettings>();
    container.Bind<IAssertionSystem>().To<AssertionSystem>();
    auto& assertion = container.Get<IAssertionSystem>();

    EXPECT_TRUE(assertion.IsEqual(0, 0, "a"));
    EXPECT_FALSE(assertion.IsEqual(0, 4, "b"));
    EXPECT_TRUE(assertion.IsEqual(0.3f, 0.1f + 0.2f, "c", OnTrue));
    EXPECT_FALSE(assertion.IsNotEqual<std::string>("x", "x", "d"));
    EXPECT_TRUE(assertion.IsTrue(true, "e", OnTrue));
    EXPECT_FALSE(assertion.IsFalse(true, "f"));
    const int* none = nullptr;
    EXPECT_FALSE(assertion.IsNotEqual(none, nullptr, "g"));
    EXPECT_EQ(analytics.expectations, (std::vector<std::string>{
                                          "b\nExpected: 0 Received: 4",
                                          "c\nExpected: Not 0.3 Received: 0.3",
                                          "d\nExpected: Not x Received: x",
                                          "e\nExpected: false Received: true",
                                          "f\nExpected: false Received: true",
                                          "g\nExpected: Not null Received: null",
                                      }));
    container.Get<AssertionSystemSettings>().SendAnalyticOnError = false;
    analytics.expectations.clear();
    EXPECT_FALSE(assertion.IsEqual(0, 4, "h"));
    EXPECT_TRUE(analytics.expectations.empty());
}

TEST(AssertionSystem, AnswersThoughNobodyWantsReports) {
    engine::Container container;
    container.Bind<AssertionSystemSettings>().To<AssertionSystemSettings>();
    container.Bind<IAssertionSystem>().To<AssertionSystem>();
    EXPECT_FALSE(container.Get<IAssertionSystem>().IsTrue(false, "a"));
}

TEST(Colours, AreNamedWrittenAndCompared) {
    using namespace Tools;
    ColorLibrary library;
    library.colors = {{"red", {1, 0, 0}}, {"red", {0, 0, 1}}};
    EXPECT_EQ(ColorToHex(library.GetAssociatedColor("red")), "FF0000");
    EXPECT_EQ(library.GetAssociatedColor("green"), engine::Colour());
    EXPECT_EQ(ColorToHex(HexToRGB("12ab9Fxx")), "12AB9F");
    EXPECT_EQ(Distance({1, 0, 0.5f}, {0, 0, 0.5f}), 255);
    EXPECT_EQ(ColorDistance({1, 0, 0}, {1, 0, 0}), 0);
    EXPECT_NEAR(ColorDistance({1, 1, 1}, {0, 0, 0}), 100, 0.1f);
}

TEST(Debug, CutsTextsBetweenLetters) {
    EXPECT_EQ(Debug::Chop("0123456789", 4), (std::vector<std::string>{"0123", "4567", "89"}));
    EXPECT_EQ(Debug::Chop("añadió", 5), (std::vector<std::string>{"añadi", "ó"}));
    EXPECT_TRUE(Debug::Chop("", 3).empty());
}

struct SceneHelpers : testing::Test {
    ~SceneHelpers() override { engine::Scenes::The().Clear(); }
    engine::Container container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Test", container);
};

TEST_F(SceneHelpers, LinesShowForOneFrame) {
    auto& camera = scene.AddChild("Camera").Add<engine::Camera>();
    camera.LookAt({0, 0, 0}, 10);
    const auto countRed = [] {
        const engine::Picture shot = engine::Window::The().Shot();
        int count = 0;
        for (int y = 0; y < shot.size.y; ++y) count += shot.At(360, y)[0] > shot.At(360, y)[2] + 50;
        return count;
    };
    Debug::DrawLine({-1, 0, 0}, {1, 0, 0}, {1, 0, 0});
    EXPECT_GE(countRed(), 1);
    engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(countRed(), 0);
}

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
