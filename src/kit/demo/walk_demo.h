#pragma once

#include <optional>

#include "engine/tween/tween.h"
#include "engine/world/model_view.h"
#include "framework/views/pools.h"
#include "game/people/walking/unit_walk.h"

/// People who walk about, without a game around them.
namespace game::kit {

/// Somebody who can walk and nothing else. Models show it by themselves, if their walk plays when isMoving is set.
class PeopleDefaultView final : public engine::Component, public INavigationUnit, public INavigationEventsListener {
public:
    float movementSpeed = 0;                ///< units a second; has to be above 0
    float rotationSpeed = 0;                ///< degrees a second
    bool useCurves = false;                 ///< round corners
    std::optional<UnitWalkController> Walk; ///< from Initialize on, which keeps the one that there is

    engine::Ref<INavigationEventsListener> navigationListener; ///< at most one

    void Initialize();
    void Show() { Host().SetActive(true); }
    void Hide() { Host().SetActive(false); }

    engine::Animator& Animator() const { return Host().Need<engine::Animator>(); }
    bool IsMoving() const { return Animator().GetBool("isMoving"); }
    void SetMoving(bool isMoving);

    glm::vec3 Position() const override { return Host().WorldPosition(); }
    float Speed() const override { return movementSpeed; }

    void List(engine::Fields& f) override {
        f("movementSpeed", movementSpeed)("rotationSpeed", rotationSpeed)("useCurves", useCurves);
    }

private:
    void OnWalk(float) override { Host().SetWorldPosition(Walk->Place()); }
    void OnNavigationCompleted() override;
    void OnNavigationSegmentCompleted(const glm::vec3& directionNextPoint) override;
    void OnNavigationError(const std::string& errorMessage) override;
};

/// Sends the unit beside it from one place to the next for ever, from the middle of the world on.
class WalkTestUnitController final : public engine::Component, public INavigationEventsListener {
public:
    bool faceSegmentSmoothed = true;               ///< turns towards a new leg bit by bit
    float widthMovement = 50, heightMovement = 50; ///< how far it goes from the middle, in x and z

    /// In another colour each time.
    void Initialize();
    void Dispose();
    void GoToRandomPoint();
    void StopMoving();
    void LookAt(const glm::vec3& directionNextPoint);

    void List(engine::Fields& f) override {
        f("faceSegmentSmoothed", faceSegmentSmoothed)("widthMovement", widthMovement)("heightMovement", heightMovement);
    }

private:
    PeopleDefaultView& Unit() const { return Host().Need<PeopleDefaultView>(); }
    void OnNavigationCompleted() override { GoToRandomPoint(); }
    void OnNavigationSegmentCompleted(const glm::vec3& directionNextPoint) override { LookAt(directionNextPoint); }
    void OnNavigationError(const std::string& errorMessage) override;

    engine::Tween _turn;
};

/// The key A brings somebody, the key D sends away who came last.
class WalkDemoController final : public engine::Component {
public:
    void SpawnCharacter();
    void DespawnCharacter();
    const std::vector<WalkTestUnitController*>& UnitsInScene() const { return _unitsInScene; }

    void List(engine::Fields& f) override {
        f("unitPrefab", _unitPrefab)("unitsContainer", _unitsContainer)("initialUnits", _initialUnits);
        f("ground", _ground);
    }

private:
    void OnStart() override;
    void OnUpdate() override;

    engine::TemplateName _unitPrefab;
    engine::Ref<engine::SceneObject> _unitsContainer, _ground;
    int _initialUnits = 0;
    engine::Owned<InternalPool<WalkTestUnitController>> _pool;
    std::vector<WalkTestUnitController*> _unitsInScene; // the oldest first
    engine::Injected<UnitWalkSystem> _walkSystem;
};

} // namespace game::kit
