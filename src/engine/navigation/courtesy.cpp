#include "engine/navigation/courtesy.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/navigation/navigation.h"

namespace engine {
namespace {

constexpr float sight = 2.5f;     // units
constexpr float lane = 0.27f;     // to the right of the way, where there is room: so most never meet
constexpr float room = 0.5f;      // between the middles of two who pass
constexpr float closest = 0.45f;  // if there was no time to step aside
constexpr float farthest = 0.8f;  // beside the way
constexpr float horizon = 1.2f;   // seconds: who is met later is no matter yet
constexpr float sidestep = 1.4f;  // units a second
constexpr float shove = 3;        // the same when somebody is too near
constexpr float large = 1;        // what is longer isn't passed but waited for
constexpr float braking = 0.4f;   // seconds that a car needs to stop
constexpr float patience = 4;     // seconds, with a car that itself waits for others

/// Somebody in the way, seen from the walker.
struct Meeting {
    float ahead; ///< where they meet
    float right; ///< how far the other one is to the right then
};

bool ReachesSoon(const Collider& car, const glm::vec3& place) {
    for (const float seconds : {0.0f, braking / 2, braking})
        if (car.DistanceTo(place - car.Velocity() * seconds) < 0.25f) return true;
    return false;
}

/// How far to one's right somebody this near pushes one: half of what two who walk need, so that they share it.
float Push(const glm::vec3& between, const glm::vec3& right) {
    const float beside = glm::dot(between, right);
    const float square = closest * closest - glm::dot(between, between) + beside * beside;
    if (square <= beside * beside) return 0;
    return (std::sqrt(square) - std::abs(beside)) * (beside >= 0 ? 0.5f : -0.5f);
}

} // namespace

void Courtesy::Look(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    const glm::vec3 right = glm::cross(forward, glm::vec3(0, 1, 0));
    const glm::vec3 body = self.Place();
    std::array<Meeting, 8> met;
    size_t count = 0;
    float pace = 1, push = 0;
    bool isBeforeCar = false;
    Collider::Near(body, sight, [&](const Collider& other) {
        if (!other.isSolid || &other == &self) return;
        if (other.size.z > large) {
            isBeforeCar |= ReachesSoon(other, body + forward * 0.6f) && other.DistanceTo(body) > 0;
            return;
        }
        push += Push(body - other.Place(), right);
        const glm::vec3 between = other.Place() - place;
        const float ahead = glm::dot(between, forward), along = glm::dot(other.Velocity(), forward);
        if (ahead < -0.2f) return;
        const float closing = speed - along;
        const float beside = glm::dot(between, right);
        // Behind somebody who goes the same way, nobody overtakes.
        if (along > 0.5f && along > 0.6f * glm::length(other.Velocity())) {
            if (std::abs(beside) < room * 0.8f && ahead < room * 1.6f && ahead > 0.1f)
                pace = std::min(pace, along / speed * (ahead < room ? 0.7f : 1.0f));
            return;
        }
        const float seconds = std::max(0.0f, ahead) / std::max(closing, 0.1f);
        if (seconds > horizon) return;
        const float across = glm::dot(other.Velocity(), right);
        const float then = beside + across * seconds;
        if (std::abs(then) > room + farthest) return;
        // Who comes from the right goes first.
        if (across < -0.8f && beside > 0.2f && std::abs(then) < room) pace = std::min(pace, 0.35f);
        if (ahead < 1 && std::abs(glm::dot(other.Place() - body, right)) < closest) pace = std::min(pace, 0.4f);
        if (count < met.size()) met[count++] = {ahead, then};
    });

    // The nearest gap: on the lane, or just beside somebody; rather where it already goes.
    const float now = glm::dot(_aside, right);
    const auto isFree = [&](float aside) {
        const glm::vec3 there = place + right * aside;
        return Navigation::The().IsFreeBeside(place, there);
    };
    float best = 0, least = 1e9f;
    const auto weigh = [&](float aside) {
        if (std::abs(aside) > farthest) return;
        float cost = std::abs(aside - lane) + 0.4f * std::abs(aside - now);
        for (size_t i = 0; i < count; ++i) cost += 6 * std::max(0.0f, room - 0.01f - std::abs(met[i].right - aside));
        if (cost >= least) return;
        if (aside != 0 && !isFree(aside)) return;
        least = cost;
        best = aside;
    };
    for (const float aside : {lane, lane / 2, 0.0f}) weigh(aside);
    for (size_t i = 0; i < count; ++i)
        for (const float side : {room, -room, room / 2, -room / 2}) weigh(met[i].right + side);

    const float seconds = Clock::The().Delta();
    const glm::vec3 step = right * best - _aside;
    const float length = glm::length(step);
    if (length > 0) _aside += step * std::min(1.0f, sidestep * seconds / length);
    push = std::clamp(push, -shove * seconds, shove * seconds);
    if (push != 0 && isFree(now + push)) _aside += right * push;
    _pace += (pace - _pace) * (1 - std::exp(-8 * seconds));
    _waited = isBeforeCar ? _waited + seconds : 0;
    if (_waited > 0 && _waited < patience) _pace = 0;
}

} // namespace engine
