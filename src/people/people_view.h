#pragma once

#include "engine/machine/machine.h"
#include "engine/navigation/courtesy.h"
#include "engine/world/model_view.h"
#include "kernel/views/pools.h"
#include "people/people_looks.h"
#include "people/walking/unit_walk.h"

namespace game {

/// Somebody as they are seen: a body that walks, and the machine that moves it. Kept for the next one of the same type.
class PeopleView final : public engine::Component, public INavigationUnit {
public:
    PeopleType type = PeopleType::Unknown;
    float movementSpeed = 2;   ///< units a second
    float rotationSpeed = 180; ///< degrees a second
    UnitWalkController Walk{*this, *this, UnitWalkController::Corners::Sharp};

    void List(engine::Fields& f) override { f("movementSpeed", movementSpeed)("rotationSpeed", rotationSpeed); }

    engine::Machine& Fsm() const { return *_fsm; }
    engine::Animator& Animator() const { return *_animator; }
    /// Its model has points for what is carried: "Hand", "Carry_1", "Carry_2".
    engine::ModelView& Look() const { return *_look; }

    glm::vec3 Position() const override { return Host().Position(); }
    glm::quat Rotation() const { return Host().Rotation(); }
    void Place(const glm::vec3& position, const glm::quat& rotation);

    float Speed() const override { return movementSpeed; }
    bool IsMoving() const { return _isMoving; }
    void SetMoving(bool isMoving);

    /// Seen or not. It lives on.
    void Show() { _look->SetEnabled(true); }
    void Hide() { _look->SetEnabled(false); }
    /// The next one of its type's looks: nobody is seen twice before all were.
    void ShowRandomVisual();
    /// A look by its name, for those who have one of their own.
    void ShowPrefab(std::string_view suffix);

    /// Ready to be somebody else; the machine is still off.
    void Initialize();
    void Dispose();

private:
    void OnAwake() override;
    void OnDisable() override { Walk.ForceStopWalk(); }
    void OnWalk(float deltaTime) override;
    void TurnTo(const glm::vec3& direction, float deltaTime);

    // Found once: they live as long as it does
    engine::Machine* _fsm = nullptr;
    engine::Animator* _animator = nullptr;
    engine::ModelView* _look = nullptr;
    engine::Collider* _body = nullptr;

    bool _isMoving = false;
    engine::Courtesy _others;
    float _turning = 0;    // shares of the remaining turn a second
    float _shownSpeed = 0; // that its steps are played with
    engine::Injected<PeopleViewPrefabsService> prefabsService;
};

/// Keeps the views of each type.
class PeopleViewsPoolService final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("prefab", prefab)("poolsSetup", poolsSetup); }

    /// Null, with an error in the log, for a type that isn't listed.
    PeopleView* Spawn(PeopleType type);
    void Despawn(PeopleView& view);

private:
    struct PoolSetup {
        PeopleType peopleType = PeopleType::Unknown;
        std::string machine; ///< how they behave, in data/machines
        int initialAmount = 0;
        void List(engine::Fields& f) {
            f("peopleType", peopleType)("machine", machine)("initialAmount", initialAmount);
        }
    };
    struct ViewsPool {
        std::shared_ptr<const engine::MachineFile> machine;
        engine::Owned<InternalPool<PeopleView>> views;
    };
    void OnAwake() override;

    engine::TemplateName prefab;
    std::vector<PoolSetup> poolsSetup;
    std::map<PeopleType, ViewsPool> pools;
};

} // namespace game
