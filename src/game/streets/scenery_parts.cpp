#include <cmath>

#include "engine/base/clock.h"
#include "engine/scene/scene_object.h"
#include "engine/world/light.h"

/// Small things for the scenes of cities, which files put there by their names.
namespace game {
namespace {

using engine::Clock;
using engine::GlobalValues;

/// A day of its own length in place of the game's.
class SetDayCycleTime final : public engine::Component {
    bool isAnimated = true;
    float secondsPerDay = 10;
    double timeElapsed = 0;

    void List(engine::Fields& f) override { f("isAnimated", isAnimated)("secondsPerDay", secondsPerDay); }
    void OnUpdate() override {
        if (!isAnimated || secondsPerDay <= 0) return;
        timeElapsed += double{Clock::The().Delta()};
        const double dayProgress = std::fmod(timeElapsed / double{secondsPerDay}, 1.0);
        GlobalValues::The().Set("_CyclePosition", static_cast<float>(dayProgress));
    }
};

/// Turns about its own axis, by so many degrees a second for each unit of it.
class Rotate final : public engine::Component {
    float RotationSpeed = 0;
    glm::vec3 Axis{0, 1, 0};

    void List(engine::Fields& f) override { f("RotationSpeed", RotationSpeed)("Axis", Axis); }
    void OnUpdate() override {
        const glm::vec3 turn = glm::radians(Axis * RotationSpeed * Clock::The().Delta());
        Host().SetRotation(glm::normalize(Host().Rotation() * glm::quat(turn)));
    }
};

const auto setDayCycleTime = engine::ComponentType::Of<SetDayCycleTime>("SetDayCycleTime");
const auto rotate = engine::ComponentType::Of<Rotate>("Rotate");

} // namespace
} // namespace game
