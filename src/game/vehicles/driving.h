#pragma once

#include <array>
#include <span>

#include "engine/scene/collider.h"

namespace game {

class RoadView;
class UnitWalkController;

/// Where the roads of a city cross, vehicles take turns: those along x, those along z. Nobody waits for a turn that no
/// one else needs.
class Crossroads final : public engine::Object {
public:
    void Find(std::span<const RoadView> roads);
    /// Whether the place is on a crossing, or no further from one than `distance`.
    bool IsOn(const glm::vec3& place, float distance = 0) const;
    /// Somebody comes to the crossing at that place. If they can't go now, their turn is the next.
    bool LetsIn(const glm::vec3& place, const glm::vec3& direction);
    /// A vehicle of the station comes there: its road gets its turn at once, so that those ahead of it go, too.
    void Clear(const glm::vec3& place, const glm::vec3& direction);
    /// Somebody is there. If that is on a crossing, others have to wait until it is gone.
    void Take(const glm::vec3& place, const glm::vec3& direction);

private:
    /// On the clock of the time played.
    struct Road {
        double lastComing = -1; ///< when somebody wanted to drive on
        double lastOn = -1;     ///< when somebody was there
    };
    struct Crossing {
        glm::vec3 from, to;
        Road roads[2];    ///< along x and along z
        size_t turn = 0;  ///< whose it is
        double since = 0; ///< from then on

        bool Has(const glm::vec3& place, float distance = 0) const {
            return place.x > from.x - distance && place.x < to.x + distance && place.z > from.z - distance &&
                   place.z < to.z + distance;
        }
    };
    std::vector<Crossing> _crossings;
};

/// How a vehicle shares the road: it stops for people who cross, but not for those who wait for it, keeps its distance,
/// gives way to whoever comes from the right, and doesn't stop where others cross.
class Driving final : public engine::Component {
public:
    /// It belongs to the station: others let it onto the road, and leave it room to reverse into its place.
    bool isOnDuty = false;

    /// It sets out, at this speed in units a second, or stops.
    void Begin(float speed);
    /// Once a frame: its way goes on as far as the others allow.
    void Drive(UnitWalkController& way);
    /// Units a second.
    float Speed() const { return _speed; }

private:
    static constexpr float step = 0.5f; // units from one of the next places to another

    bool IsRushing() const;
    float FindRoom(const UnitWalkController& way);
    bool Crosses(const engine::Collider& other, const glm::vec3& crossing) const;
    size_t CountFree(const engine::Collider& other) const;
    glm::vec3 Heading() const;
    bool YieldsTo(const Driving& other, const glm::vec3& place) const;
    void ClearCrossings(const UnitWalkController& way);
    size_t CountBeforeCrossing();
    size_t KeepClear(size_t free) const;

    std::array<glm::vec3, 16> _ahead{}; // the next places of its way, the first at its nose
    float _speed = 0;
    float _room = 0;      // units that it may drive
    float _waited = 0;    // seconds, also while it rushes
    glm::vec3 _course{0}; // the direction in which it came to the crossing that it is on
    double _looked = -1;  // when it looked round
    double _drove = 0;    // when it drove last, on the clock of the time played
    engine::Ref<engine::Collider> _body;
    engine::Injected<Crossroads> _crossroads;
};

} // namespace game
