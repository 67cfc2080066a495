#include "people/vehicles/driving.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/navigation/navigation.h"
#include "people/walking/unit_walk.h"

namespace game {
namespace {

using engine::Collider;
using glm::vec3;

constexpr double attention = 0.05;             // seconds from look to look
constexpr float accelerating = 4, braking = 8; // units a second, each second
constexpr float distance = 0.9f;               // units that stay free before the nose
constexpr float beside = 0.15f;                // and on both sides
constexpr float foresight = 1;                 // seconds: who comes later isn't minded yet
constexpr float standing = 0.3f;               // units a second, below which somebody waits
constexpr float patience = 15;                 // seconds that it waits for others, who may all wait for it in a circle,
constexpr float rush = 4;                      // before it drives on for so long, whoever crosses its way
constexpr float tram = 5;                      // units: what is so long stops for no car

/// What lies before a vehicle: the next places of its way, the first at its nose.
struct Ahead {
    static constexpr float step = 0.5f; // units from place to place
    std::array<vec3, 16> places;
    vec3 forward;
    float speed; // with which it comes there
    float width; // its own
};

bool IsVehicle(const Collider& other) {
    return other.shape == Collider::Shape::Box;
}

/// Of two whose ways meet there the nearer one drives, else the one who comes from the right.
bool HasToWait(const Ahead& ahead, size_t meeting, const Collider& other) {
    if (other.size.z > tram) return true;
    const float later = static_cast<float>(meeting) * Ahead::step - other.DistanceTo(ahead.places[meeting]);
    const vec3 right = glm::cross(ahead.forward, vec3(0, 1, 0));
    return std::abs(later) > 0.5f ? later > 0 : glm::dot(other.Velocity(), right) < 0;
}

/// How many places are free until one that somebody takes, or will have taken when the vehicle comes there.
size_t CountFree(const Ahead& ahead, const Collider& other, bool isPatient) {
    const vec3& velocity = other.Velocity();
    const float speed = glm::length(velocity);
    const bool isVehicle = IsVehicle(other);
    const bool hasOneWay = isVehicle && glm::dot(other.Host().Rotation() * vec3(0, 0, 1), ahead.forward) > 0.7f;
    if (isVehicle && !hasOneWay && !isPatient) return ahead.places.size();
    const float reach = ahead.width / 2 + (isVehicle ? beside : -beside); // people stand close to the kerb
    for (size_t i = 0; i < ahead.places.size(); ++i) {
        if (other.DistanceTo(ahead.places[i]) < reach) return i;
        const float seconds = static_cast<float>(i) * Ahead::step / ahead.speed;
        if (hasOneWay || speed < standing || seconds > foresight) continue;
        const bool isTaken = other.DistanceTo(ahead.places[i] - velocity * seconds) < reach;
        if (isTaken && (!isVehicle || HasToWait(ahead, i, other))) return i;
    }
    return ahead.places.size();
}

/// If it had to stop on a crossing for people, only the places before that are free.
size_t BeforeCrossing(const Ahead& ahead, size_t free, float length) {
    const float nose = static_cast<float>(free) * Ahead::step - distance, tail = nose - length;
    size_t first = free;
    for (size_t i = 0; static_cast<float>(i) * Ahead::step < nose; ++i) {
        if (!engine::Navigation::The().IsFree(ahead.places[i])) continue;
        if (i == 0) return free; // it is there already
        first = std::min(first, i);
        if (static_cast<float>(i) * Ahead::step > tail) return first;
    }
    return free;
}

} // namespace

void Driving::Begin(float speed) {
    *this = {};
    _speed = speed;
}

void Driving::Drive(const Collider& self, UnitWalkController& way) {
    const double now = engine::Clock::The().Now();
    const float seconds = engine::Clock::The().Delta();
    if (_looked < 0 || now - _looked >= attention) {
        _looked = now;
        _room = FindRoom(self, way);
    }
    const float wanted = std::min(way.Speed(), std::sqrt(2 * braking * std::max(0.0f, _room - distance)));
    _speed = std::max(0.0f, _speed + std::clamp(wanted - _speed, -2 * braking * seconds, accelerating * seconds));
    _room -= _speed * seconds;
    _waited = _waited >= 0 && _speed > standing ? 0 : _waited + seconds;
    if (_waited > patience) _waited = -rush;

    const float step = std::max(0.01f, _speed * seconds);
    const float hurry = glm::distance(way.PointAhead(step), way.Place()) / step; // as timetables do in curves
    way.Hold(seconds - _speed * seconds / (way.Speed() * std::max(0.5f, hurry)));
}

/// Units before its nose.
float Driving::FindRoom(const Collider& self, const UnitWalkController& way) const {
    Ahead ahead;
    for (size_t i = 0; i < ahead.places.size(); ++i)
        ahead.places[i] = way.PointAhead(self.size.z / 2 + static_cast<float>(i) * Ahead::step);
    ahead.forward = self.Host().Rotation() * vec3(0, 0, 1);
    ahead.speed = std::max(_speed, way.Speed() / 3);
    ahead.width = self.size.x;

    size_t free = ahead.places.size();
    bool isQueue = false;
    const float sight = static_cast<float>(free) * Ahead::step / 2 + way.Speed() * foresight;
    Collider::Near(ahead.places[free / 2], sight, [&](const Collider& other) {
        if (!other.isSolid || &other == &self) return;
        const size_t count = CountFree(ahead, other, _waited >= 0);
        if (count >= free) return;
        free = count;
        isQueue = IsVehicle(other) && glm::length(other.Velocity()) < way.Speed() / 2;
    });
    if (isQueue && _waited >= 0) free = BeforeCrossing(ahead, free, self.size.z);
    return static_cast<float>(free) * Ahead::step;
}

} // namespace game
