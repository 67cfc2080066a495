#pragma once

#include "engine/machine/machine.h"
#include "engine/navigation/avoidance.h"
#include "engine/tween/tween.h"
#include "engine/world/model_view.h"
#include "framework/ui/world/materials.h"
#include "framework/views/pools.h"
#include "game/people/people_type.h"
#include "game/people/walking/unit_walk.h"

namespace game {

class GameVisualSettings;

/// Somebody as they are seen: a body that walks, and the machine that moves it. It is kept for the next one of its
/// type.
class PeopleView final : public engine::Component, public INavigationUnit {
public:
    PeopleView();

    const PeopleType* type = nullptr;
    float movementSpeed = 2;   ///< units a second
    float rotationSpeed = 180; ///< degrees a second, on the spot
    UnitWalkController Walk;

    void List(engine::Fields& f) override { f("movementSpeed", movementSpeed)("rotationSpeed", rotationSpeed); }

    engine::Machine& Fsm() const { return *_fsm; }
    engine::Animator& Animator() const { return *_animator; }
    /// It has points for what is carried: "Carry_1" and on.
    engine::ModelView& Look() const { return *_look; }
    /// It looks different indoors.
    InteriorMaterialChanger& Interior() const { return *_interior; }

    glm::vec3 Position() const override { return Host().Position(); }
    glm::quat Rotation() const { return Host().Rotation(); }
    void Place(const glm::vec3& position, const glm::quat& rotation);
    /// In a quarter of a second, as when somebody sits down.
    void SlideTo(const glm::vec3& position, const glm::quat& rotation);
    /// On the spot, with small steps.
    void Turn(const glm::quat& rotation);

    float Speed() const override { return movementSpeed; }
    /// It has somewhere to go, though it may have to wait on its way.
    bool IsMoving() const { return _isMoving; }
    void SetMoving(bool isMoving);
    /// How it will stand or sit at the end. It turns before it steps onto a chair, not on it.
    void SetLookAtEnd(const glm::quat& rotation) { _lookAtEnd = rotation; }

    // Seen or not, it lives on; but nobody has to keep clear of somebody who is out of sight

    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    /// With a hop, from where it stands beside a vehicle; and back to there.
    void GetInto(const glm::vec3& vehicle);
    void GetOutOf(const glm::vec3& vehicle);
    /// Another one of its type's looks.
    void ShowRandomVisual();
    /// The look of this name, for those who have their own.
    void ShowPrefab(std::string_view suffix);

    /// From now on it is somebody else. Their machine is still off.
    void Initialize(const std::string& name);

private:
    void OnAwake() override;
    void OnDisable() override { Walk.ForceStopWalk(); }
    void OnWalk(float deltaTime) override;
    float ChoosePace(const glm::vec3& direction, bool isSettling);
    bool IsNearEnough(float pace) const;
    float LineAhead() const;
    bool IsTaken(const glm::vec3& place, float radius, float left = 0) const;
    void TurnTo(const glm::vec3& direction, float deltaTime);
    /// Units a second; 0: it stands.
    void ShowSteps(float speed);
    void ShowModel(const std::string& model);
    void SetVisible(bool isVisible);
    void Hop(const glm::vec3& vehicle, float from, float to);

    // They live as long as it does
    engine::Machine* _fsm = nullptr;
    engine::Animator* _animator = nullptr;
    engine::ModelView* _look = nullptr;
    engine::Collider* _body = nullptr;
    InteriorMaterialChanger* _interior = nullptr;

    bool _isMoving = false;
    std::optional<glm::quat> _lookAtEnd;
    engine::Avoidance _others;
    float _turning = 0;    // degrees a second, to the left
    float _shownSpeed = 0; // with which its steps are played
    engine::Tween _slide;  // on the spot: onto a chair, or into a vehicle
    engine::Injected<GameVisualSettings> _visualSettings;
};

/// Keeps the views of each type of people.
class PeopleViewsPoolService final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("prefab", prefab); }

    /// Null, with an error in the log, for a type without a machine.
    PeopleView* Spawn(const PeopleType& type);
    void Despawn(PeopleView& view);

private:
    engine::TemplateName prefab;
    std::map<const PeopleType*, engine::Owned<InternalPool<PeopleView>>> pools;
};

} // namespace game
