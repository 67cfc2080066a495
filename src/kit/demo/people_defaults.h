#pragma once

#include <optional>

#include "engine/world/model_view.h"
#include "framework/views/pools.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/person.h"
#include "game/people/walking/unit_walk.h"

/// People as plain as can be, for games that have none of their own yet.
namespace game::kit {

struct IPeopleAnimationEventsListener {
    virtual ~IPeopleAnimationEventsListener() = default;
    virtual void OnAnimationFinished() = 0;
};

/// Somebody who can walk and nothing else. Models show it by themselves, if their walk plays when isMoving is set.
class PeopleDefaultView final : public engine::Component, public INavigationUnit, public INavigationEventsListener {
public:
    float movementSpeed = 0;                ///< units a second; has to be above 0
    float rotationSpeed = 0;                ///< degrees a second
    bool useCurves = false;                 ///< round corners
    std::optional<UnitWalkController> Walk; ///< made by the first Initialize

    void Initialize();
    void Show() { Host().SetActive(true); }
    void Hide() { Host().SetActive(false); }

    engine::Animator& Animator() const { return Host().Need<engine::Animator>(); }
    bool IsMoving() const { return Animator().GetBool("isMoving"); }
    void SetMoving(bool isMoving);

    // One listener for its way, and one for its animation, which is never called: a walk animation has no end

    void ListenToNavigationEvents(INavigationEventsListener& listener) { _navigationListener = listener; }
    void StopListeningToNavigationEvents() { _navigationListener = nullptr; }
    void ListenToAnimationEvents(IPeopleAnimationEventsListener& listener) { _animationListener = listener; }
    void StopListeningToAnimationEvents() { _animationListener = nullptr; }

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

    engine::Ref<INavigationEventsListener> _navigationListener;
    engine::Ref<IPeopleAnimationEventsListener> _animationListener;
};

/// Views that all look alike, whoever they are for. They outlive scenes, and go with the service.
class PeopleViewsPoolDefaultService final : public engine::Object {
public:
    explicit PeopleViewsPoolDefaultService(engine::TemplateName view) : _view(std::move(view)) {}
    ~PeopleViewsPoolDefaultService() override { Dispose(); }

    void Dispose();
    PeopleDefaultView& Spawn(std::string_view peopleType);
    /// Ignores views that don't come from this pool.
    void Despawn(const INavigationUnit& view);

private:
    void OnMade() override;

    const engine::TemplateName _view;
    engine::Ref<engine::SceneObject> _views;
    engine::Owned<InternalPool<PeopleDefaultView>> _pool;
    engine::Injected<engine::Container> _container;
};

class PeopleModelDefaultFactory final : public engine::Object {
public:
    /// None if the game data doesn't know the template.
    std::optional<PeopleQuillanModel> CreateModel(int id, std::string_view templateId) const;

private:
    engine::Injected<QuillanGameStaticModel> _gameData;
};

/// Makes people of no class of their own.
class PeopleControllerDefaultFactory final : public engine::Object {
public:
    engine::Owned<PeopleQuillanController> CreateController(const PeopleQuillanModel& model) const;

private:
    engine::Injected<engine::Container> _container;
};

} // namespace game::kit
