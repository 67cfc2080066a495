#include "game/vehicles/driving.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/navigation/navigation.h"
#include "game/people/walking/unit_walk.h"
#include "game/streets/road_view.h"

namespace game {

using engine::Collider;
using glm::vec3;

namespace {

constexpr double attention = 0.05;             // seconds from look to look
constexpr float accelerating = 4, braking = 8; // units a second, each second
constexpr float agility = 2.2f;                // radians a second, in a bend
constexpr float distance = 0.9f;               // units that stay free before the nose
constexpr float beside = 0.15f;                // and on both sides
constexpr float foresight = 1;                 // seconds: whoever gets there later is ignored for now
constexpr float standing = 0.3f;               // units a second, below which somebody waits
constexpr size_t toReverse = 6;                // places that stay free behind a vehicle that may want to reverse

// Vehicles may wait for each other in a circle. So one waits for a while, then rushes for a while round those who stand
// in its way, and so on; the third time it ignores vehicles altogether.
constexpr float patience = 10, rush = 4, lastRush = 3 * patience + 2 * rush;

constexpr float half = 1.4f;                  // of a crossing of two lanes
constexpr double green = 6, untilEmptied = 1; // seconds

const vec3 front(0, 0, 1);

/// Of a crossing: 0 along x, 1 along z.
size_t RoadAlong(const vec3& direction) {
    return std::abs(direction.x) > std::abs(direction.z) ? 0 : 1;
}

bool IsVehicle(const Collider& other) {
    return other.shape == Collider::Shape::Box;
}

/// Units a second, by how much the way turns where the vehicle is.
float FastestRoundBend(const UnitWalkController& way) {
    constexpr float leg = 1.2f; // units
    const vec3 middle = way.PointAhead(leg / 2);
    const vec3 in = middle - way.PointAhead(-leg / 2), out = way.PointAhead(leg * 1.5f) - middle;
    const float lengths = glm::length(in) * glm::length(out);
    if (lengths < 0.01f) return way.Speed(); // at an end of the way
    const float turn = std::acos(std::clamp(glm::dot(in, out) / lengths, -1.0f, 1.0f));
    return agility * leg / std::max(turn, 0.01f);
}

} // namespace

// Crossroads

void Crossroads::Find(std::span<const RoadView> roads) {
    struct Leg {
        const RoadView* road;
        vec3 from, to;
    };
    std::vector<Leg> legs;
    for (const RoadView& road : roads)
        for (int i = 1; i <= road.EndNodeIndex(); ++i)
            legs.push_back({&road, road.GetPosition(i - 1), road.GetPosition(i)});
    const auto cross = [](const vec3& a, const vec3& b) { return a.x * b.z - a.z * b.x; };
    _crossings.clear();
    for (const auto& [road, a, aEnd] : legs)
        for (const auto& [other, b, bEnd] : legs) {
            if (road == other) continue; // a corner
            const vec3 along = aEnd - a, across = bEnd - b;
            const float angle = cross(along, across);
            if (std::abs(angle) < 0.5f * glm::length(along) * glm::length(across)) continue;
            const float onA = cross(b - a, across) / angle, onB = cross(b - a, along) / angle;
            const auto isOn = [](float share, const vec3& leg) { // a road may also end at another one, or begin there
                return std::abs(share - 0.5f) * glm::length(leg) < 0.5f * glm::length(leg) + 0.3f;
            };
            if (!isOn(onA, along) || !isOn(onB, across)) continue;
            const vec3 middle = a + along * onA;
            Crossing all{.from = middle - half, .to = middle + half};
            std::erase_if(_crossings, [&all](const Crossing& other) { // lanes side by side are one crossing
                if (other.from.x > all.to.x + half || other.to.x < all.from.x - half) return false;
                if (other.from.z > all.to.z + half || other.to.z < all.from.z - half) return false;
                all = {glm::min(all.from, other.from), glm::max(all.to, other.to)};
                return true;
            });
            _crossings.push_back(all);
        }
}

bool Crossroads::IsOn(const vec3& place, float distance) const {
    return std::ranges::any_of(_crossings, [&](const Crossing& crossing) { return crossing.Has(place, distance); });
}

bool Crossroads::LetsIn(const vec3& place, const vec3& direction) {
    const auto crossing = std::ranges::find_if(_crossings, [&place](const Crossing& one) { return one.Has(place); });
    if (crossing == _crossings.end()) return true;
    const double now = engine::Clock::The().Played();
    const size_t own = RoadAlong(direction);
    const Road& other = crossing->roads[1 - own];
    crossing->roads[own].lastComing = now;
    const bool isOtherNeeded = now < other.lastComing + untilEmptied;
    if (crossing->turn != own && (!isOtherNeeded || now > crossing->since + green)) {
        crossing->turn = own;
        crossing->since = isOtherNeeded ? now + untilEmptied : now;
    }
    return crossing->turn == own && now >= crossing->since && now > other.lastOn + 3 * attention;
}

void Crossroads::Clear(const vec3& place, const vec3& direction) {
    const double now = engine::Clock::The().Played();
    const size_t own = RoadAlong(direction);
    for (Crossing& crossing : _crossings) {
        if (!crossing.Has(place)) continue;
        crossing.roads[own].lastComing = now;
        if (std::exchange(crossing.turn, own) != own) crossing.since = now - green + untilEmptied; // soon theirs again
    }
}

void Crossroads::Take(const vec3& place, const vec3& direction) {
    for (Crossing& crossing : _crossings)
        if (crossing.Has(place)) crossing.roads[RoadAlong(direction)].lastOn = engine::Clock::The().Played();
}

// A vehicle

void Driving::Begin(float speed) {
    _speed = speed;
    _waited = 0;
    _looked = -1;
    _drove = engine::Clock::The().Played();
}

void Driving::Drive(UnitWalkController& way) {
    const double now = engine::Clock::The().Now();
    const float seconds = engine::Clock::The().Delta();
    const double last = std::exchange(_drove, engine::Clock::The().Played());
    way.Hold(std::max(0.0f, static_cast<float>(_drove - last) - seconds)); // the game began later than its way
    if (_looked < 0 || now - _looked >= attention) {
        _looked = now;
        _room = FindRoom(way);
    }
    const float wanted =
        std::min({way.Speed(), FastestRoundBend(way), std::sqrt(2 * braking * std::max(0.0f, _room - distance))});
    _speed = std::max(0.0f, _speed + std::clamp(wanted - _speed, -2 * braking * seconds, accelerating * seconds));
    _room -= _speed * seconds;
    _waited = _speed > standing && !IsRushing() ? 0 : _waited + seconds;

    const float length = std::max(0.01f, _speed * seconds), before = -way.Speed() * seconds;
    const float hurry = glm::distance(way.PointAhead(before), way.PointAhead(before + length)) / length; // in curves
    way.Hold(seconds - _speed * seconds / (way.Speed() * std::max(0.5f, hurry)));
}

bool Driving::IsRushing() const {
    return std::fmod(_waited, patience + rush) > patience;
}

float Driving::FindRoom(const UnitWalkController& way) {
    if (!_body) _body = Host().Need<Collider>();
    const float nose = _body->size.z / 2 - way.Speed() * engine::Clock::The().Delta(); // the clock has moved on already
    for (size_t i = 0; i < _ahead.size(); ++i) _ahead[i] = way.PointAhead(nose + static_cast<float>(i) * step);

    if (isOnDuty) ClearCrossings(way);
    size_t free = CountBeforeCrossing();
    const vec3 forward = Host().Rotation() * front;
    float lead = 0; // units that the one ahead still needs to stop
    const auto crossing =
        std::ranges::find_if(_ahead, [](const vec3& place) { return engine::Navigation::The().IsFree(place); });
    bool isNeeded = false; // people are on it
    Collider::Near(_ahead[_ahead.size() / 2], static_cast<float>(_ahead.size()) * step, [&](const Collider& other) {
        if (!other.isSolid || &other == _body.Get()) return;
        if (crossing != _ahead.end() && Crosses(other, *crossing)) isNeeded = true;
        const size_t count = CountFree(other);
        if (count >= free) return;
        free = count;
        const float away = std::max(0.0f, glm::dot(other.Velocity(), forward)); // who crosses stays in the way
        lead = IsVehicle(other) ? away * away / (2 * braking) : 0;
    });
    const float toCrossing = static_cast<float>(crossing - _ahead.begin()) * step;
    if (isNeeded && toCrossing > 0 && toCrossing + distance > _speed * _speed / (2 * braking))
        free = std::min(free, static_cast<size_t>(crossing - _ahead.begin()));
    const size_t furthest = std::min(free + static_cast<size_t>(lead / step), _ahead.size());
    const size_t clear = furthest < _ahead.size() && _waited < lastRush ? KeepClear(furthest) : furthest;
    return static_cast<float>(std::min(free, clear)) * step;
}

/// Somebody on foot walks there, and isn't past this lane yet.
bool Driving::Crosses(const Collider& other, const vec3& crossing) const {
    constexpr float lane = 0.8f, length = 1.8f; // units: half of the one, all of the stripes
    if (IsVehicle(other)) return false;
    const vec3 forward = Host().Rotation() * front, right = glm::cross(forward, vec3(0, 1, 0));
    const vec3 between = other.Place() - crossing;
    const float ahead = glm::dot(between, forward), aside = glm::dot(between, right);
    if (ahead < -0.3f || ahead > length || aside > lane || aside < -3 * lane) return false;
    return aside > -lane || glm::dot(other.Velocity(), right) > standing;
}

/// How many places are free before the first that the other takes, or will have taken by then.
size_t Driving::CountFree(const Collider& other) const {
    const vec3 forward = Host().Rotation() * front, right = glm::cross(forward, vec3(0, 1, 0));
    const vec3& velocity = other.Velocity();
    const bool isVehicle = IsVehicle(other), isMoving = glm::length(velocity) > standing;
    const Driving* driving = isVehicle ? other.Host().Get<Driving>() : nullptr;
    const vec3 between = other.Place() - _body->Place(), itsForward = other.Host().Rotation() * front;
    const bool hasOneWay = driving && glm::dot(itsForward, forward) > 0.6f;
    // Behind along the mean of both directions: along one alone, two that turn side by side would wait for each other.
    // For those that leave the station's bays, the way ahead counts instead.
    const bool areLeaving = driving && isOnDuty && driving->isOnDuty;
    const vec3 course = areLeaving ? Heading() + driving->Heading() : forward + itsForward;
    const bool isBehind = glm::dot(between, course) < 0;
    if (hasOneWay && isBehind) return _ahead.size();
    // The other waits with its nose at this one's side until this one is gone. Else both would stand there.
    const auto isBeside = [](const Collider& side, const vec3& nose) {
        return side.DistanceTo(nose) < side.size.x / 2;
    };
    if (driving && !isMoving && isBeside(*_body, driving->_ahead[0]) && (isBehind || !isBeside(other, _ahead[0])))
        return _ahead.size();
    if (driving && IsRushing() && (_waited > lastRush || (!hasOneWay && !isMoving))) return _ahead.size();

    const bool isFromRight = !hasOneWay && glm::dot(velocity, right) < -standing;
    const bool goesFirst = !driving || (isFromRight && !isOnDuty && !_crossroads->IsOn(_ahead[0])) ||
                           (isOnDuty && driving->isOnDuty && !hasOneWay && driving->_speed > _speed);
    const size_t behind = hasOneWay && driving->isOnDuty ? toReverse : 0;
    const float speed = std::max(_speed, 2.0f);
    const float reach = _body->size.x / 2 + (isVehicle ? beside : -beside); // people stand close to the kerb
    for (size_t i = 0; i < _ahead.size(); ++i) {
        if (other.DistanceTo(_ahead[i]) < reach) return i - std::min(i, behind);
        if (driving && i > 2 && YieldsTo(*driving, _ahead[i])) return i;
        const float seconds = static_cast<float>(i) * step / speed;
        if (!isMoving || !goesFirst || seconds > foresight) continue;
        if (other.DistanceTo(_ahead[i] - velocity * seconds) < reach) return i;
    }
    return _ahead.size();
}

/// Of length 1: to where its next places lead.
vec3 Driving::Heading() const {
    const vec3 way = _ahead.back() - _ahead.front();
    return way / std::max(glm::length(way), 0.01f);
}

/// One of the station is about to come there, and this one isn't in its way yet.
bool Driving::YieldsTo(const Driving& other, const vec3& place) const {
    if (isOnDuty || !other.isOnDuty) return false;
    const std::span way(other._ahead.begin(), 8);
    const auto isNear = [&](const vec3& its) { return glm::distance(its, place) < _body->size.x + beside; };
    const auto isHere = [&](const vec3& its) { return _body->DistanceTo(its) < _body->size.x / 2; };
    return std::ranges::any_of(way, isNear) && std::ranges::none_of(way, isHere);
}

/// So that those who queue there drive on before it comes.
void Driving::ClearCrossings(const UnitWalkController& way) {
    constexpr float farthest = 15; // units
    for (float distance = 0; distance < farthest; distance += half) {
        const vec3 place = way.PointAhead(distance), direction = way.PointAhead(distance + step) - place;
        if (direction == vec3(0)) return; // the way ends there
        _crossroads->Clear(place, direction);
    }
}

/// Until where it has to wait for its turn, if it can still stop there.
size_t Driving::CountBeforeCrossing() {
    const vec3 forward = Host().Rotation() * front;
    const vec3 body[] = {Host().Position() + forward * (_body->size.z / 2), Host().Position(),
                         Host().Position() - forward * (_body->size.z / 2)};
    if (std::ranges::none_of(body, [this](const vec3& place) { return _crossroads->IsOn(place); })) _course = forward;
    for (const vec3& place : body) _crossroads->Take(place, _course);
    if (isOnDuty || _crossroads->IsOn(_ahead[0])) return _ahead.size();
    const auto first = std::ranges::find_if(_ahead, [this](const vec3& place) { return _crossroads->IsOn(place); });
    if (first == _ahead.end() || _crossroads->LetsIn(*first, forward)) return _ahead.size();
    const auto count = static_cast<size_t>(first - _ahead.begin());
    const bool canStop = static_cast<float>(count) * step >= _speed * _speed / (4 * braking);
    return canStop ? count : _ahead.size();
}

/// Fewer places if it would have to stop where others cross, people or vehicles: only those before that.
size_t Driving::KeepClear(size_t free) const {
    const float nose = static_cast<float>(free) * step - distance, tail = nose - _body->size.z;
    size_t first = free;
    for (size_t i = 0; i < free && static_cast<float>(i) * step < nose; ++i) {
        if (!_crossroads->IsOn(_ahead[i]) && !engine::Navigation::The().IsFree(_ahead[i])) continue;
        // It is there already, and moves on if that clears the way.
        if (i == 0 && (_speed > standing || nose > _body->size.z || _crossroads->IsOn(_ahead[0]))) return free;
        first = std::min(first, i);
        if (static_cast<float>(i) * step > tail) return first;
    }
    return free;
}

} // namespace game
