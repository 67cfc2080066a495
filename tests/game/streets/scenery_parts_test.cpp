#include "game/streets/scenery_parts.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/world/light.h"
#include "support/folder.h"

namespace game {
namespace {

TEST(SceneryParts, TurnAndHaveDaysOfTheirOwn) {
    const TestData data;
    std::filesystem::create_directory(data.path / "templates");
    std::ofstream(data.path / "templates/vane.txt")
        << "object Vane\n    Rotate RotationSpeed 90 Axis 0 1 0\n    SetDayCycleTime secondsPerDay 10\n";
    engine::Container nothing;
    engine::SceneObject& roof = engine::Scenes::The().Make("roof", nothing);
    const engine::SceneObject& vane = engine::Create("vane", roof);
    for (int i = 0; i < 125; ++i) engine::FrameLoop::The().Step(0.1);
    EXPECT_NEAR(engine::GlobalValues::The().Get("_CyclePosition").x, 0.25f, 0.02f);
    const glm::vec3 front = vane.Rotation() * glm::vec3(0, 0, 1); // three rounds and 45 degrees
    EXPECT_NEAR(front.x, front.z, 0.3f);
    EXPECT_GT(front.x, 0.5f);

    auto& day = vane.Need<SetDayCycleTime>();
    day.isAnimated = false;
    day.OnDayProgressChanged(0.75f);
    engine::FrameLoop::The().Step(1);
    EXPECT_EQ(engine::GlobalValues::The().Get("_CyclePosition").x, 0.75f) << "it stays evening";
    engine::Scenes::The().Clear();
    engine::GlobalValues::The().Set("_CyclePosition", 0.5f);
}

} // namespace
} // namespace game
