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

    /// Takes a free spot of one of these names for the next walk; false if all are taken.
    bool Choose(std::string_view names) { return Take(_town->FindFree(names)); }
    /// Joins a line of spots at its end, or moves up in it; false if others are in the way.
    bool LineUp(std::string_view line) { return Take(_town->FindInLine(line, _spot)); }
    /// First in this line: next to be served.
    bool IsFirst(std::string_view line) const { return _town->IsFirst(_spot, line); }
    /// Sets out for it. The machine hears NAVIGATION_COMPLETED there; nothing if no way leads there.
    void Walk();
    /// Takes the last half unit, turns as the spot wants it, and plays what people do there.
    void Settle();
    /// Comes out of another house, as somebody else.
    void Enter();
    /// A parameter of the furniture at hand: a desk's sign. One that ends with _ gets the number of the place there:
    /// isOpen_2 is the locker's door before the second one.
    void Show(const std::string& parameter, bool on);
    /// Takes a file, out of the cabinet at hand if there is one, or puts it away.
    void Carry(bool on);
    /// From now on goes where this one goes.
    void Follow(engine::SceneObject& leader);

    /// Where it will be after so much more of its way.
    glm::vec3 PointAhead(float distance) const;
    bool IsWalking() const { return !_way.empty(); }
    const Spot* Where() const { return _spot; }

    void OnUpdate() override;

private:
    bool Take(Spot* next);
    void SetOut(const engine::Route& route);
    void Rise();
    void Step(float seconds);
    void KeepUp(float seconds);
    void StepAside(float seconds);
    void TurnTo(const glm::vec3& ahead, float seconds);

    engine::Ref<Town> _town;
    engine::Ref<engine::ModelView> _view;
    engine::Ref<engine::Animator> _animator;
    engine::Ref<engine::Machine> _machine;
    engine::Ref<engine::Collider> _body;
    engine::Wayfinder _finder;
    engine::Tween _slide;
    Folk* _kind = nullptr;
    engine::Ref<engine::SceneObject> _leader;

    Spot* _spot = nullptr; // held, and reached if _isSettled
    bool _isSettled = false;
    bool _isCarrying = false;
    std::vector<glm::vec3> _way;
    size_t _next = 0;
    float _speed = 2;
    float _turning = 0; // shares of the remaining turn a second
    glm::vec3 _place{0}; // on the way
    engine::Courtesy _others;
};

} // namespace game
