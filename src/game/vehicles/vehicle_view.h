#pragma once

#include "engine/machine/machine.h"
#include "engine/scene/collider.h"
#include "engine/scene/template.h"
#include "engine/world/model_view.h"
#include "framework/views/pools.h"
#include "game/people/walking/unit_walk.h"
#include "game/vehicles/driving.h"
#include "game/vehicles/vehicle_type.h"

namespace game {

class GameVisualSettings;

enum class VehicleMovementType { ///< machines use the names
    Roads,                       ///< it drives along points
    Animation,                   ///< its machine moves it, and says when it has arrived
};

/// A vehicle as it is seen: a body that drives, and the machine that moves it. It is kept for the next one.
class VehicleView final : public engine::Component, public INavigationUnit {
public:
    VehicleView();

    VehicleType type = VehicleType::Unknown;
    VehicleMovementType movementType = VehicleMovementType::Roads;
    float movementSpeed = 6;  ///< units a second; ways keep the one that they began with
    bool isReversing = false; ///< it looks back along its way
    UnitWalkController Walk;

    engine::Machine& Fsm() const { return *_fsm; }
    /// Its `finished` tells the end of what was played once.
    engine::Animator& Animator() const { return *_animator; }
    engine::ModelView& Look() const { return *_look; }
    engine::Collider& Body() const { return *_body; }

    glm::vec3 Position() const override { return Host().Position(); }
    glm::quat Rotation() const { return Host().Rotation(); }
    void Place(const glm::vec3& position, const glm::quat& rotation);
    float Speed() const override { return movementSpeed; }
    /// It has somewhere to go, though it may have to wait on its way.
    bool IsMoving() const { return _isMoving; }
    void SetMoving(bool isMoving);

    // Out of the city nobody sees it, or stands in its way

    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    /// Another one of its type's looks in this city.
    void ShowRandomVisual();

    /// From now on it is another vehicle. Its machine is still off.
    void Initialize(const std::string& name);

private:
    void OnAwake() override;
    void OnDisable() override { Walk.ForceStopWalk(); }
    void OnWalk(float deltaTime) override;
    void SetVisible(bool isVisible);
    void TurnWheels(float speed);

    // They live as long as it does
    engine::Machine* _fsm = nullptr;
    engine::Animator* _animator = nullptr;
    engine::ModelView* _look = nullptr;
    engine::Collider* _body = nullptr;
    Driving* _driving = nullptr;
    engine::SceneObject* _headlights = nullptr;

    bool _isMoving = false;
    float _shownSpeed = 0; // with which its wheels turn
    engine::Injected<GameVisualSettings> _visualSettings;
    engine::Injected<ITimeService> _timeService;
};

/// Keeps the views of all vehicles, and says what each type is like.
class VehicleViewsPool final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("prefab", prefab)("poolsSetup", poolsSetup); }

    /// Null, with an error in the log, for a type that isn't set up.
    VehicleView* Spawn(VehicleType type);
    void Despawn(VehicleView& view);

private:
    struct VehicleSetup {
        VehicleType type = VehicleType::Unknown;
        VehicleMovementType movementType = VehicleMovementType::Roads;
        std::shared_ptr<const engine::MachineFile> machine;
        glm::vec3 size{1}; ///< of its body
        void List(engine::Fields& f) {
            f("type", type)("movementType", movementType)("machine", machine)("size", size);
        }
    };
    engine::TemplateName prefab;
    std::vector<VehicleSetup> poolsSetup;
    engine::Owned<InternalPool<VehicleView>> _views;
};

} // namespace game
