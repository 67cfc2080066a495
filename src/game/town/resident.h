#pragma once

#include "engine/machine/machine.h"
#include "engine/navigation/courtesy.h"
#include "engine/navigation/navigation.h"
#include "engine/tween/tween.h"
#include "engine/world/model_view.h"
#include "game/town/town.h"

namespace game {

/// Somebody who walks from spot to spot. A machine on the same object decides where and why.
class Resident final : public engine::Component {
public:
    void Live(Town& town, Folk& kind);

    /// Takes a free spot of this name for the next walk; false if all are taken.
    bool Choose(std::string_view name);
    /// Sets out for it. The machine hears NAVIGATION_COMPLETED there; nothing if no way leads there.
    void Walk();
    /// Takes the last half unit, turns as the spot wants it, and plays what people do there.
    void Settle();

    bool IsWalking() const { return !_way.empty(); }

    void OnUpdate() override;

private:
    void SetOut(const engine::Route& route);
    void Rise();
    void Step(float seconds);
    void TurnTo(const glm::vec3& ahead, float seconds);
    /// Where it will be after so much more of its way.
    glm::vec3 PointAhead(float distance) const;

    engine::Ref<Town> _town;
    engine::Ref<engine::ModelView> _view;
    engine::Ref<engine::Animator> _animator;
    engine::Ref<engine::Machine> _machine;
    engine::Ref<engine::Collider> _body;
    engine::Wayfinder _finder;
    engine::Tween _slide;

    Spot* _spot = nullptr; // held, and reached if _isSettled
    bool _isSettled = false;
    std::vector<glm::vec3> _way;
    size_t _next = 0;
    float _speed = 2;
    float _turning = 0;  // shares of the remaining turn a second
    glm::vec3 _place{0}; // on the way
    engine::Courtesy _others;
};

} // namespace game
