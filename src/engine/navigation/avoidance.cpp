#include "engine/navigation/avoidance.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <limits>

#include "engine/base/clock.h"
#include "engine/base/four.h"
#include "engine/base/smoothing.h"
#include "engine/navigation/navigation.h"

namespace engine {
namespace {

constexpr float sight = 1.4f;          // units, round a place that lies 1 unit ahead
constexpr double attention = 1 / 15.0; // seconds from look to look
constexpr float room = 0.5f;           // between the middles of two who pass
constexpr float squeezing = 0.32f;     // the same, if there is no other way
constexpr float foresight = 2;         // seconds: who is met later is no reason yet to step aside
constexpr float horizon = 0.6f;        // seconds: nor to slow down
constexpr float sidestep = 1.4f;       // units a second
constexpr float shoulder = 0.15f;      // units
constexpr float returning = 1.5f;      // units a second, from where nobody may walk; if much faster, they tremble
constexpr float running = 2.5f;        // units a second: whoever is faster looks further ahead for room
constexpr float catchingUp = 0.4f;     // shares of the own speed
constexpr float large = 1;             // what is longer isn't passed but waited for
constexpr float braking = 0.75f;       // seconds that a car needs to stop
constexpr float patience = 8;          // seconds, with a car that itself waits for others

/// How far to the right of the way somebody may go, the favourite first: if all keep to the right, most never meet.
constexpr float lines[16] = {.3f, .2f, .4f, .1f, .5f, 0, .6f, -.1f, .7f, -.2f, .8f, -.3f, -.4f, -.5f, -.6f, -.7f};

bool ReachesSoon(const Collider& car, const glm::vec3& place, float within = 0.1f) {
    for (const float seconds : {0.0f, braking / 3, braking * 2 / 3, braking})
        if (car.DistanceTo(place - car.Velocity() * seconds) < within) return true;
    return false;
}

/// The direction in which a small step is enough to let a car pass; 0 if there is none.
glm::vec3 StepOffRoad(const Collider& car, const glm::vec3& place) {
    const glm::vec3 course = glm::normalize(car.Velocity()), between = place - car.Place();
    const glm::vec3 away = between - course * glm::dot(between, course);
    const glm::vec3 step = glm::vec3(away.x, 0, away.z) / std::max(glm::length(away), 1e-3f);
    return ReachesSoon(car, place + step * 0.3f) ? glm::vec3(0) : step;
}

/// A list of as many as somebody can mind at a time; any more are left out. It never allocates memory.
template <class T, size_t most>
class Few {
public:
    void Add(const T& item) {
        if (_count < most) _items[_count++] = item;
    }
    bool IsEmpty() const { return _count == 0; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.begin() + _count; }

private:
    std::array<T, most> _items;
    size_t _count = 0;
};

/// Somebody else, as seen by who walks: x to the right, y ahead.
struct Other {
    glm::vec2 place, velocity;
};

/// How far to the right of the way somebody is when they are reached, and how much that matters.
struct Meeting {
    float beside, weight;
    bool isNow; ///< they are at its side
};
Meeting MeetingWith(const Other& other, float aside, float speed) {
    const float ahead = std::max(0.0f, other.place.y - 0.3f), nearing = speed - other.velocity.y;
    const float seconds = ahead > 0 ? ahead / std::max(nearing, 0.1f) : 0;
    const float weight = other.place.y > -0.3f ? 4 * std::max(0.0f, 1 - seconds / foresight) : 0;
    return {aside + other.place.x + other.velocity.x * seconds, weight, ahead <= 0};
}

/// How bad it is to near somebody at any of these speeds, the first number to the right and the other ahead: the sooner
/// they touch, and the less they miss each other by, the worse.
Four Trouble(const glm::vec2& other, const Four& aside, const Four& ahead) {
    const float distance = glm::dot(other, other);
    const float apart = std::min(room, 0.9f * std::sqrt(distance)); // who stands in a crowd squeezes past
    const Four nearing = other.x * aside + other.y * ahead, square = aside * aside + ahead * ahead + 1e-9f;
    const Four until = nearing / square; // seconds to where they are nearest
    const Four missed = __builtin_elementwise_max(distance - nearing * until, Four{});
    const Four touching = __builtin_elementwise_max((apart * apart - missed) / square, Four{});
    const Four seconds = __builtin_elementwise_max(until - __builtin_elementwise_sqrt(touching), Four{});
    const Four soon = __builtin_elementwise_max(1 - seconds * (1 / horizon), Four{});
    const Four trouble = (1 - __builtin_elementwise_sqrt(missed) * (1 / apart)) * soon;
    return nearing > 0 && square > 1e-4f && missed < apart * apart ? trouble : Four{};
}

} // namespace

struct Avoidance::Surroundings {
    glm::vec3 place, body; // how far the walker has come on its way, and where it really is
    glm::vec3 forward, right{glm::cross(forward, glm::vec3(0, 1, 0))};
    Few<Other, 8> others{};
    Few<const Collider*, 4> parked{}; // cars

    glm::vec2 See(const glm::vec3& way) const { return {glm::dot(way, right), glm::dot(way, forward)}; }
};

void Avoidance::Step(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    const double now = Clock::The().Now();
    const float asBefore = std::max(0.0f, glm::dot(forward, std::exchange(_forward, forward)));
    _sideways *= asBefore; // who steps aside before a corner doesn't go on with that round it
    _wantedSideways *= asBefore;
    if (now >= _looksAgain) {
        // Not all look in the same frame, even after a long one: the moment depends on where somebody began.
        const double since =
            _looksAgain > 0 ? now - _looksAgain : double{glm::fract(place.x * 3.1416f + place.z * 2.7183f)};
        _looksAgain = now + attention - std::fmod(since, attention);
        LookRound(self, place, forward, speed);
    }
    static Smoothing smoothing(1 / 12.0f);
    const float seconds = Clock::The().Delta(), swing = smoothing.Share(seconds);
    _pace += std::clamp(_wantedPace - _pace, -6 * seconds, 6 * seconds);
    _sideways += (_wantedSideways - _sideways) * swing;
    const glm::vec3 right = glm::cross(forward, glm::vec3(0, 1, 0));
    // After a corner, a step aside has become one ahead or behind: that is made up for little by little.
    const float most = catchingUp * speed * seconds;
    if (_offRoad != glm::vec3(0))
        _aside += _offRoad * (sidestep * seconds);
    else if (glm::dot(right, _fromCar) * _sideways >= 0) // else it would be off and on the road by turns
        _aside += right * (_sideways * seconds) - forward * std::clamp(glm::dot(_aside, forward) * swing, -most, most);
    if (const float away = glm::length(_aside), back = returning * seconds; _isOffGround && away > back)
        _aside *= 1 - back / away;
    const float impatience = _isRoadTaken ? 0 : 3; // those before it wait for a car, too
    _held = std::max(0.0f, _held + (_pace < 0.5f ? impatience : -2) * seconds);
    _waited = _isBeforeCar ? _waited + seconds : 0;
    if (_isBeforeCar && (_isCarMoving || _waited < patience)) _pace = 0;
}

void Avoidance::LookRound(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    Surroundings seen{place, self.Place(), forward};
    const glm::vec3& body = seen.body;
    _isBeforeCar = _isCarMoving = _isRoadTaken = false;
    _offRoad = _fromCar = glm::vec3(0);
    Collider::Near(body + forward, sight, [&](const Collider::Standing& other) {
        if (!other.isSolid || other.collider == &self) return;
        if (other.length <= large) return seen.others.Add({seen.See(other.place - body), seen.See(other.velocity)});
        const Collider& car = *other.collider;
        const bool isMoving = glm::length(other.velocity) > 0.3f;
        if (!isMoving) seen.parked.Add(&car);
        for (const float ahead : {1.1f, 1.6f}) _isRoadTaken |= isMoving && ReachesSoon(car, body + forward * ahead);
        // Whoever walks along beside a car isn't in its way, but would be with one more step aside.
        if (isMoving && !ReachesSoon(car, body) && ReachesSoon(car, body, 0.2f)) _fromCar = StepOffRoad(car, body);
        if (!ReachesSoon(car, body + forward * 0.6f) || car.DistanceTo(body) <= 0) return;
        _isBeforeCar = true;
        _isCarMoving |= isMoving;
        if (isMoving) (ReachesSoon(car, body) ? _offRoad : _fromCar) = StepOffRoad(car, body);
    });
    ChooseStep(seen, ChooseLine(seen, speed), speed);
    const float away = glm::length(_aside); // a shoulder may brush a wall or a parked car
    _isOffGround = away > shoulder && !Navigation::The().IsFree(place + _aside * (1 - shoulder / away)) &&
                   Navigation::The().IsFree(place);
}

/// The line beside the way that leads past everybody, by how far it is to the right.
float Avoidance::ChooseLine(const Surroundings& seen, float speed) const {
    const float now = glm::dot(_aside, seen.right);
    Few<Meeting, 8> meetings;
    for (const Other& other : seen.others) meetings.Add(MeetingWith(other, now, speed));
    const auto isFree = [&](const glm::vec3& spot) {
        return Navigation::The().IsFree(spot + seen.forward * 0.2f) &&
               Navigation::The().IsFree(spot + seen.forward * 0.6f);
    };
    const auto isBlocked = [&](float aside) { // by a car that stands: there is room round its bonnet, mostly
        const glm::vec3 here = seen.body + seen.right * (aside - now), next = here + seen.forward * 0.6f;
        return std::ranges::any_of(seen.parked, [&](const Collider* car) {
            return std::min(car->DistanceTo(here), car->DistanceTo(next)) < 0.2f;
        });
    };
    float costs[16];
    for (int i = 0; i < 16; ++i) costs[i] = std::abs(lines[i] - lines[0]) + 0.4f * std::abs(lines[i] - now);
    for (const Meeting& meeting : meetings) {
        for (int i = 0; i < 16; ++i)
            costs[i] += meeting.weight * std::max(0.0f, room - std::abs(meeting.beside - lines[i]));
        if (!meeting.isNow) continue;
        for (int i = 0; i < 16; ++i) // two who walk side by side move apart, instead of both keeping to the right
            costs[i] += (meeting.beside > now) != (meeting.beside > lines[i]) ? meeting.weight / 4 : 0;
    }
    if (!seen.parked.IsEmpty())
        for (int i = 0; i < 16; ++i) costs[i] += isBlocked(lines[i]) ? 4 : 0;
    if (const glm::vec3 soon = seen.place + seen.forward * (speed / 4); speed > running)
        for (int i = 0; i < 16; ++i) costs[i] += Navigation::The().IsFree(soon + seen.right * lines[i]) ? 0 : 1;
    for (int i = 0; i < 16; ++i) {
        float& least = *std::ranges::min_element(costs);
        const float line = lines[&least - costs];
        if (line == 0 || isFree(seen.place + seen.right * line)) return line;
        least = std::numeric_limits<float>::max();
    }
    return 0;
}

/// How fast to go ahead, and aside to that line, without touching anybody. Who was held up long enough pushes through.
void Avoidance::ChooseStep(const Surroundings& seen, float line, float speed) {
    constexpr Four paces{1, 0.6f, 0.25f, 0};
    const float towards = std::clamp((line - glm::dot(_aside, seen.right)) * 4, -sidestep, sidestep);
    const auto isTouched = [speed](const Other& other) {
        return glm::length(other.place) < squeezing && other.velocity.y < speed / 4;
    };
    const bool isInCrowd = std::ranges::any_of(seen.others, isTouched);
    float least = std::numeric_limits<float>::max();
    for (const float sideways : {towards, towards / 2, 0.0f}) {
        const float detour = 0.25f * std::abs(sideways - towards);
        if (detour >= least) break;
        Four cost = (0.25f + _held) * (1 - paces) + detour;
        for (const Other& other : seen.others) {
            const float apart = glm::length(other.place), pace = glm::length(other.velocity);
            const bool walks = pace > 0.2f;
            // Whoever touches somebody already isn't slowed by them, nor by others who stand there: nobody stops in the
            // middle of somebody else.
            if (isTouched(other) || (isInCrowd && !walks)) continue;
            // Those in front go first. Where two ways meet, both have to agree on who that is.
            const float before = other.place.y + (walks ? glm::dot(other.place, other.velocity) / pace : 0);
            if (apart < room && before > 0) cost += 4 * (room - apart) * paces;
            Four aside = sideways + Four{}, ahead = paces * speed;
            if (walks) { // and gives way, too: half of it is enough
                aside = aside * 2 - _sideways;
                ahead = ahead * 2 - _pace * speed;
            }
            cost += 5 * Trouble(other.place, aside - other.velocity.x, ahead - other.velocity.y);
        }
        for (int i = 0; i < 4; ++i) {
            if (cost[i] >= least) continue;
            least = cost[i];
            _wantedSideways = sideways;
            _wantedPace = paces[i];
        }
    }
}

} // namespace engine
