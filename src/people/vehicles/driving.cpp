#include "people/vehicles/driving.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/navigation/navigation.h"
#include "people/walking/unit_walk.h"

namespace game {

using engine::Collider;
using glm::vec3;

namespace {

constexpr double attention = 0.05;             // seconds from look to look
constexpr float accelerating = 4, braking = 8; // units a second, each second
constexpr float distance = 0.9f;               // units that stay free before the nose
constexpr float aLane = 1.6f;                  // more where somebody crosses: the next may come on the nearer lane
constexpr float beside = 0.15f;                // and on both sides
constexpr float foresight = 1;                 // seconds: who comes later isn't minded yet
constexpr float standing = 0.3f;               // units a second, below which somebody waits
constexpr float patience = 15;                 // seconds that it waits for others, who may all wait for it in a circle,
constexpr float rush = 4;                      // before it drives on for so long, whoever crosses its way
constexpr float room = 4;                      // from the middle of a vehicle to others where it comes onto the road

const vec3 front(0, 0, 1);

bool IsVehicle(const Collider& other) {
    return other.shape == Collider::Shape::Box;
}

} // namespace

void Driving::Begin(float speed) {
    _speed = speed;
    _waited = 0;
    _looked = -1;
    _open = 0;
    _turn = 0;
}

bool Driving::HasRoom(const Collider& self, const vec3& place) {
    bool isFree = true;
    Collider::Near(place, room, [&](const Collider& other) { isFree &= !other.isSolid || &other == &self; });
    return isFree;
}

void Driving::Drive(UnitWalkController& way) {
    const double now = engine::Clock::The().Now();
    const float seconds = engine::Clock::The().Delta();
    if (_looked < 0 || now - _looked >= attention) {
        _looked = now;
        LookRound(way);
    }
    const float wanted = std::min(way.Speed(), std::sqrt(2 * braking * std::max(0.0f, _room - distance)));
    _speed = std::max(0.0f, _speed + std::clamp(wanted - _speed, -2 * braking * seconds, accelerating * seconds));
    _room -= _speed * seconds;
    _waited = _waited >= 0 && _speed > standing ? 0 : _waited + seconds;
    if (_waited > patience) _waited = -rush;

    const float length = std::max(0.01f, _speed * seconds), before = -way.Speed() * seconds;
    const float hurry = glm::distance(way.PointAhead(before), way.PointAhead(before + length)) / length; // in curves
    way.Hold(seconds - _speed * seconds / (way.Speed() * std::max(0.5f, hurry)));
}

void Driving::LookRound(const UnitWalkController& way) {
    if (!_body) _body = Host().Need<Collider>();
    for (size_t i = 0; i < _ahead.size(); ++i)
        _ahead[i] = way.PointAhead(_body->size.z / 2 + static_cast<float>(i) * step);

    std::array<const Driving*, 12> others;
    size_t count = 0;
    bool isQueue = false, isCrossed = false;
    _open = _ahead.size();
    Collider::Near(_ahead[_ahead.size() / 2], static_cast<float>(_ahead.size()) * step, [&](const Collider& other) {
        if (!other.isSolid || &other == _body.Get()) return;
        const Driving* driving = IsVehicle(other) ? other.Host().Get<Driving>() : nullptr;
        if (driving && count < others.size()) others[count++] = driving;
        const size_t free = CountFree(other, driving);
        if (free >= _open) return;
        _open = free;
        const bool hasOneWay = driving && glm::dot(driving->Host().Rotation() * front, Host().Rotation() * front) > 0.7f;
        isQueue = hasOneWay && driving->_speed < way.Speed() / 2;
        isCrossed = !hasOneWay;
    });
    size_t free = CountBeforeMeeting({others.data(), count});
    if (_waited < 0)
        free = _open;
    else if (isQueue || free < _open)
        free = KeepClear(free);
    _room = static_cast<float>(free) * step;
    if (isCrossed) _room = std::min(_room, static_cast<float>(_open) * step - aLane);
}

/// Until a place that somebody takes, or will have taken when it comes there.
size_t Driving::CountFree(const Collider& other, bool drives) const {
    if (drives) {
        const vec3 forward = Host().Rotation() * front;
        const bool hasOneWay = glm::dot(other.Host().Rotation() * front, forward) > 0.7f;
        const bool isBehind = glm::dot(other.Place() - _body->Place(), forward) < 0;
        if (hasOneWay ? isBehind : _waited < 0 && glm::length(other.Velocity()) < standing) return _ahead.size();
    }
    const vec3& velocity = other.Velocity();
    const bool isMoving = !drives && glm::length(velocity) > standing;
    const float speed = std::max(_speed, 2.0f);
    const float reach = _body->size.x / 2 + (IsVehicle(other) ? beside : -beside); // people stand close to the kerb
    for (size_t i = 0; i < _ahead.size(); ++i) {
        if (other.DistanceTo(_ahead[i]) < reach) return i;
        const float seconds = static_cast<float>(i) * step / speed;
        if (isMoving && seconds < foresight && other.DistanceTo(_ahead[i] - velocity * seconds) < reach) return i;
    }
    return _ahead.size();
}

/// Until where its way meets that of somebody who drives first. Each draws a number when it comes to such a place, and
/// the lowest goes first. Who is there already turns it into one below 0.
size_t Driving::CountBeforeMeeting(std::span<const Driving* const> others) {
    const float width = _body->size.x + beside;
    const auto meets = [&](const Driving& other, const vec3& place) {
        const auto isNear = [&](const vec3& its) { return glm::distance(its, place) < width; };
        return std::any_of(other._ahead.begin(), other._ahead.begin() + static_cast<std::ptrdiff_t>(other._open), isNear);
    };
    size_t free = _open;
    bool isAlone = true;
    for (size_t i = 0; i < _open; ++i) {
        _isShared[i] = engine::Navigation::The().IsFree(_ahead[i]);
        for (const Driving* other : others) {
            if (!meets(*other, _ahead[i])) continue;
            _isShared[i] = true;
            isAlone = false;
            if (other->_turn != 0 && (_turn == 0 || other->_turn < _turn)) free = std::min(free, i);
        }
    }
    static int last = 0;
    if (isAlone)
        _turn = 0;
    else if (_turn == 0)
        _turn = ++last;
    if (_isShared[0]) _turn = -std::abs(_turn);
    return free;
}

/// If it had to stop where others cross, people or vehicles, until there.
size_t Driving::KeepClear(size_t free) const {
    if (_isShared[0]) return free; // it is there already
    const float nose = static_cast<float>(free) * step - distance, tail = nose - _body->size.z;
    size_t first = free;
    for (size_t i = 0; i < free && static_cast<float>(i) * step < nose; ++i) {
        if (!_isShared[i]) continue;
        first = std::min(first, i);
        if (static_cast<float>(i) * step > tail) return first;
    }
    return free;
}

} // namespace game
