#include "engine/navigation/courtesy.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <limits>

#include "engine/base/clock.h"
#include "engine/navigation/navigation.h"

namespace engine {
namespace {

constexpr float sight = 1.4f;      // units, round a place that lies 1 unit ahead
constexpr double attention = 0.04; // seconds from look to look: every third frame of 60 a second
constexpr float lane = 0.27f;      // to the right of the way, where there is room: so most never meet
constexpr float room = 0.5f;       // between the middles of two who pass
constexpr float closest = 0.45f;   // if there was no time to step aside
constexpr float farthest = 0.8f;   // beside the way
constexpr float horizon = 1.2f;    // seconds: who is met later is no matter yet
constexpr float sidestep = 1.4f;   // units a second
constexpr float shove = 3;         // the same when somebody is too near
constexpr float large = 1;         // what is longer isn't passed but waited for
constexpr float braking = 0.4f;    // seconds that a car needs to stop
constexpr float patience = 4;      // seconds, with a car that itself waits for others

bool ReachesSoon(const Collider& car, const glm::vec3& place) {
    for (const float seconds : {0.0f, braking / 2, braking})
        if (car.DistanceTo(place - car.Velocity() * seconds) < 0.1f) return true;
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

void Courtesy::Step(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    const double now = Clock::The().Now();
    if (_looked < 0 || now - _looked >= attention) {
        _looked = now;
        LookRound(self, place, forward, speed);
    }
    const float seconds = Clock::The().Delta();
    const glm::vec3 step = _wantedAside - _aside;
    const float length = glm::length(step), longest = (_isPushed ? shove : sidestep) * seconds;
    _aside += length > longest ? step * (longest / length) : step;
    _pace += (_wantedPace - _pace) * (1 - std::exp(-8 * seconds));
    _waited = _isBeforeCar ? _waited + seconds : 0;
    if (_waited > 0 && _waited < patience) _pace = 0;
}

void Courtesy::LookRound(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    const glm::vec3 right = glm::cross(forward, glm::vec3(0, 1, 0));
    const glm::vec3 body = self.Place();
    std::array<float, 8> met; // how far to the right of the way others are when they are reached
    size_t count = 0;
    float push = 0;
    _wantedPace = 1;
    _isBeforeCar = false;
    Collider::Near(body + forward, sight, [&](const Collider& other) {
        if (!other.isSolid || &other == &self) return;
        if (other.size.z > large) {
            _isBeforeCar |= ReachesSoon(other, body + forward * 0.6f) && other.DistanceTo(body) > 0;
            return;
        }
        const glm::vec3 between = other.Place() - place;
        const float ahead = glm::dot(between, forward), beside = glm::dot(between, right);
        const float along = glm::dot(other.Velocity(), forward), across = glm::dot(other.Velocity(), right);
        push += Push(body - other.Place(), right);
        if (ahead < -0.2f) return;
        if (along > 0.5f && along > std::abs(across)) { // goes the same way: nobody overtakes
            if (std::abs(beside) < room * 0.8f && ahead < room * 1.6f && ahead > 0.1f)
                _wantedPace = std::min(_wantedPace, along / speed * (ahead < room ? 0.7f : 1.0f));
            return;
        }
        const float seconds = std::max(0.0f, ahead) / std::max(speed - along, 0.1f);
        const float then = beside + across * seconds;
        if (seconds > horizon || std::abs(then) > room + farthest) return;
        const bool comesFromRight = across < -0.8f && beside > 0.2f; // and goes first
        const bool isFaced = ahead < 1 && std::abs(glm::dot(other.Place() - body, right)) < closest;
        if ((comesFromRight && std::abs(then) < room) || isFaced) _wantedPace = std::min(_wantedPace, 0.4f);
        if (count < met.size()) met[count++] = then;
    });

    const float now = glm::dot(_aside, right);
    const auto isFree = [&](float aside) { return Navigation::The().IsFree(place + right * aside); };
    _isPushed = push != 0 && isFree(now + push);
    if (_isPushed) {
        _wantedAside = right * (now + push);
        return;
    }
    // The nearest gap: on the lane, or just beside somebody; rather where it already goes.
    float best = 0, least = std::numeric_limits<float>::max();
    const auto weigh = [&](float aside) {
        if (std::abs(aside) > farthest) return;
        float cost = std::abs(aside - lane) + 0.4f * std::abs(aside - now);
        for (size_t i = 0; i < count && cost < least; ++i)
            cost += 6 * std::max(0.0f, room - 0.01f - std::abs(met[i] - aside));
        if (cost >= least || (aside != 0 && !isFree(aside))) return;
        least = cost;
        best = aside;
    };
    for (const float aside : {lane, lane / 2, 0.0f}) weigh(aside);
    for (size_t i = 0; i < count; ++i)
        for (const float side : {room, -room, room / 2, -room / 2}) weigh(met[i] + side);
    _wantedAside = right * best;
}

} // namespace engine
