#include "framework/debug.h"

#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"

namespace game {
namespace {

TEST(Debug, CutsTextsBetweenLetters) {
    EXPECT_EQ(Debug::Chop("0123456789", 4), (std::vector<std::string>{"0123", "4567", "89"}));
    EXPECT_EQ(Debug::Chop("añadió", 5), (std::vector<std::string>{"añadi", "ó"}));
    EXPECT_TRUE(Debug::Chop("", 3).empty());
}

TEST(Debug, LinesShowForOneFrame) {
    engine::Container container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Test", container);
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
    engine::Scenes::The().Clear();
}

} // namespace
} // namespace game
