#include "game/streets/scenery_parts.h"

#include <cmath>

#include "engine/base/clock.h"
#include "engine/world/light.h"

/// Small things for the scenes of cities, which files put there by their names.
namespace game {

using engine::Clock;

void SetDayCycleTime::List(engine::Fields& f) {
    f("isAnimated", isAnimated)("secondsPerDay", secondsPerDay)("dayProgress", dayProgress);
}

void SetDayCycleTime::SetDayCycle(float progress) {
    dayProgress = progress;
    engine::GlobalValues::The().Set("_CyclePosition", progress);
}

void SetDayCycleTime::OnUpdate() {
    if (!isAnimated || secondsPerDay <= 0) return;
    _timeElapsed += double{Clock::The().Delta()};
    SetDayCycle(static_cast<float>(std::fmod(_timeElapsed / double{secondsPerDay}, 1.0)));
}

namespace {

/// Turns about Axis, by RotationSpeed degrees a second for each unit of it.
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
