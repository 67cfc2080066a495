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
constexpr float room = 0.5f;       // between the middles of two who pass
constexpr float foresight = 2;     // seconds: who is met later is no reason yet to step aside
constexpr float horizon = 0.6f;    // seconds: nor to slow down
constexpr float sidestep = 1.4f;   // units a second
constexpr float catchingUp = 0.4f; // shares of the own speed
constexpr float large = 1;         // what is longer isn't passed but waited for
constexpr float braking = 0.4f;    // seconds that a car needs to stop
constexpr float patience = 8;      // seconds, with a car that itself waits for others

/// How far to the right of the way somebody may go, the favourite first: if all keep to the right, most never meet.
constexpr float lines[] = {.3f, .2f, .4f, .1f, .5f, 0, .6f, -.1f, .7f, -.2f, .8f, -.3f, -.4f, -.5f, -.6f, -.7f, -.8f};

bool ReachesSoon(const Collider& car, const glm::vec3& place) {
    for (const float seconds : {0.0f, braking / 2, braking})
        if (car.DistanceTo(place - car.Velocity() * seconds) < 0.1f) return true;
    return false;
}

/// A list for all whom somebody can mind at a time. It asks for no memory; whoever comes later is left out.
template <class T, size_t most>
class Few {
public:
    void Add(const T& item) {
        if (_count < most) _items[_count++] = item;
    }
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
};
Meeting MeetingWith(const Other& other, float aside, float speed) {
    const float ahead = std::max(0.0f, other.place.y - 0.3f), nearing = speed - other.velocity.y;
    const float seconds = ahead > 0 ? ahead / std::max(nearing, 0.1f) : 0;
    const float weight = other.place.y > -0.3f ? 4 * std::max(0.0f, 1 - seconds / foresight) : 0;
    return {aside + other.place.x + other.velocity.x * seconds, weight};
}

/// How bad it is to near somebody like this: the sooner they touch, and the less they miss each other by, the worse.
float Trouble(const glm::vec2& other, const glm::vec2& velocity) {
    const float nearing = glm::dot(other, velocity), square = glm::dot(velocity, velocity);
    if (nearing <= 0 || square < 1e-4f) return 0;
    const float missed = std::max(0.0f, glm::dot(other, other) - nearing * nearing / square);
    const float apart = std::min(room, 0.9f * glm::length(other)); // who stands in a crowd squeezes past
    if (missed >= apart * apart) return 0;
    const float seconds = (nearing - std::sqrt((apart * apart - missed) * square)) / square;
    return (1 - std::sqrt(missed) / apart) * std::clamp(1 - seconds / horizon, 0.0f, 1.0f);
}

} // namespace

struct Courtesy::Surroundings {
    glm::vec3 place, body; // where the way is by now, and who walks it
    glm::vec3 forward, right{glm::cross(forward, glm::vec3(0, 1, 0))};
    Few<Other, 8> others{};
    Few<const Collider*, 4> parked{}; // cars

    glm::vec2 See(const glm::vec3& way) const { return {glm::dot(way, right), glm::dot(way, forward)}; }
};

void Courtesy::Step(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    const double now = Clock::The().Now();
    if (_looked < 0 || now - _looked >= attention) {
        _looked = now;
        LookRound(self, place, forward, speed);
    }
    const float seconds = Clock::The().Delta(), swing = 1 - std::exp(-12 * seconds);
    _pace += std::clamp(_wantedPace - _pace, -6 * seconds, 6 * seconds);
    _sideways += (_wantedSideways - _sideways) * swing;
    const glm::vec3 right = glm::cross(forward, glm::vec3(0, 1, 0));
    // After a corner, what was beside the way lies before or behind: that is caught up with at a walk.
    const float most = catchingUp * speed * seconds;
    _aside += right * (_sideways * seconds) - forward * std::clamp(glm::dot(_aside, forward) * swing, -most, most);
    _held = std::max(0.0f, _held + (_pace < 0.5f ? seconds : -2 * seconds));
    _waited = _isBeforeCar ? _waited + seconds : 0;
    if (_isBeforeCar && (_isCarMoving || _waited < patience)) _pace = 0;
}

void Courtesy::LookRound(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed) {
    Surroundings seen{place, self.Place(), forward};
    const glm::vec3& body = seen.body;
    _isBeforeCar = _isCarMoving = false;
    Collider::Near(body + forward, sight, [&](const Collider& other) {
        if (!other.isSolid || &other == &self) return;
        if (other.size.z <= large) return seen.others.Add({seen.See(other.Place() - body), seen.See(other.Velocity())});
        const bool isMoving = glm::length(other.Velocity()) > 0.3f;
        if (!isMoving) seen.parked.Add(&other);
        if (!ReachesSoon(other, body + forward * 0.6f) || other.DistanceTo(body) <= 0) return;
        _isBeforeCar = true;
        _isCarMoving |= isMoving;
    });
    ChooseStep(seen, ChooseLine(seen, speed), speed);
}

/// The line beside the way that leads past everybody, by how far it is to the right.
float Courtesy::ChooseLine(const Surroundings& seen, float speed) const {
    const float now = glm::dot(_aside, seen.right);
    Few<Meeting, 8> meetings;
    for (const Other& other : seen.others) meetings.Add(MeetingWith(other, now, speed));
    const auto isFree = [&](const glm::vec3& spot) {
        return Navigation::The().IsFree(spot) && Navigation::The().IsFree(spot + seen.forward * 0.3f);
    };
    const auto isBlocked = [&](float aside) { // by a car that stands: there is room round its bonnet, mostly
        const glm::vec3 spot = seen.body + seen.right * (aside - now) + seen.forward * 0.6f;
        return std::ranges::any_of(seen.parked, [&](const Collider* car) { return car->DistanceTo(spot) < 0.2f; });
    };
    float line = 0, least = std::numeric_limits<float>::max();
    for (const float aside : lines) {
        float cost = std::abs(aside - lines[0]) + 0.4f * std::abs(aside - now) + (isBlocked(aside) ? 4.0f : 0.0f);
        for (const Meeting& meeting : meetings)
            cost += meeting.weight * std::max(0.0f, room - std::abs(meeting.beside - aside));
        if (cost >= least || (aside != 0 && !isFree(seen.place + seen.right * aside))) continue;
        least = cost;
        line = aside;
    }
    return line;
}

/// How fast to go, to that line and on, without touching anybody. Who was held up long enough pushes through.
void Courtesy::ChooseStep(const Surroundings& seen, float line, float speed) {
    const float towards = std::clamp((line - glm::dot(_aside, seen.right)) * 4, -sidestep, sidestep);
    const glm::vec2 own(_sideways, _pace * speed);
    float least = std::numeric_limits<float>::max();
    for (const float sideways : {towards, towards / 2, 0.0f})
        for (const float pace : {1.0f, 0.6f, 0.25f, 0.0f}) {
            const glm::vec2 step(sideways, pace * speed);
            float cost = (0.25f + _held) * (1 - pace) + 0.25f * std::abs(sideways - towards);
            for (const Other& other : seen.others) {
                if (cost >= least) break;
                const bool doesHalf = glm::length(other.velocity) > 0.2f; // who walks gives way, too
                cost += 5 * Trouble(other.place, (doesHalf ? step * 2.0f - own : step) - other.velocity);
            }
            if (cost >= least) continue;
            least = cost;
            _wantedSideways = sideways;
            _wantedPace = pace;
        }
}

} // namespace engine
