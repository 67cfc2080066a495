#include "engine/canvas/motion.h"

#include <cmath>
#include <glm/gtc/constants.hpp>

#include "engine/base/clock.h"

namespace engine {
namespace {

const auto motion = ComponentType::Of<Motion>("Motion");

constexpr float largest = 1.06f; // while it breathes
constexpr float highest = 12;    // while it bobs

/// How far it has got in its present round, as an angle.
float Angle(float seconds) {
    const double rounds = Clock::The().Now() / static_cast<double>(seconds);
    return static_cast<float>(rounds - std::floor(rounds)) * glm::two_pi<float>();
}

/// From 0 over 1 back to 0.
float Swing(float seconds) {
    return (1 - std::cos(Angle(seconds))) / 2;
}

} // namespace

void Motion::OnUpdate() {
    if (_turn > 0) Host().SetRotation(glm::angleAxis(-Angle(_turn), glm::vec3(0, 0, 1)));
    if (_breathe > 0) Host().SetScale(glm::vec3(glm::mix(1.0f, largest, Swing(_breathe))));
    if (_bob > 0) GetRect().SetPosition({GetRect().Position().x, highest * Swing(_bob)});
}

} // namespace engine
