#pragma once

#include <array>
#include <span>

#include "engine/scene/collider.h"

namespace game {

class UnitWalkController;

/// How a vehicle shares the road: it stops for people who cross, but not for those who wait for it, keeps its distance,
/// and leaves crossings free while the road behind them is full. Where ways meet, who has come first drives first.
class Driving final : public engine::Component {
public:
    /// It sets out, at this speed in units a second, or stops.
    void Begin(float speed);
    /// Once a frame: its way goes on as far as the others allow.
    void Drive(UnitWalkController& way);
    /// Units a second.
    float Speed() const { return _speed; }
    /// It can come onto the road there.
    static bool HasRoom(const engine::Collider& self, const glm::vec3& place);

private:
    static constexpr float step = 0.5f; // units from one of the next places to another
    void LookRound(const UnitWalkController& way);
    size_t CountFree(const engine::Collider& other, bool drives) const;
    size_t CountBeforeMeeting(std::span<const Driving* const> others);
    size_t KeepClear(size_t free) const;

    engine::Ref<engine::Collider> _body;
    float _speed = 0;
    float _waited = 0; // seconds; below 0 it has lost its patience
    double _looked = -1;

    // What it saw then

    std::array<glm::vec3, 16> _ahead{}; // the next places of its way, the first at its nose
    std::array<bool, 16> _isShared{};   // others cross there
    size_t _open = 0;                   // so many of them are free
    float _room = 0;                    // units that it may drive
    int _turn = 0;                      // the number that it drew where ways meet; 0: none do
};

} // namespace game
