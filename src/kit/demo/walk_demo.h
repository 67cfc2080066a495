#pragma once

#include "engine/tween/tween.h"
#include "kit/demo/people_defaults.h"

/// People who walk about, without a game around them.
namespace game::kit {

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
