#pragma once

#include "engine/scene/collider.h"

namespace game {

class UnitWalkController;

/// How a vehicle shares the road: it stops for people who cross, but not for those who wait for it, keeps its distance,
/// lets pass whoever is nearer to where two ways meet, and leaves crossings free while the road behind them is full.
class Driving {
public:
    /// It sets out, at this speed in units a second.
    void Begin(float speed);
    /// Once a frame: its way goes on as far as the others allow.
    void Drive(const engine::Collider& self, UnitWalkController& way);
    /// Units a second.
    float Speed() const { return _speed; }

private:
    float FindRoom(const engine::Collider& self, const UnitWalkController& way) const;

    float _speed = 0;
    float _waited = 0;   // seconds; below 0 it has lost its patience
    float _room = 0;     // units that were free before its nose
    double _looked = -1; // when it looked
};

} // namespace game
