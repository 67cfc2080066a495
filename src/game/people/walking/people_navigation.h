#pragma once

#include <glm/gtc/quaternion.hpp>

#include "game/people/walking/unit_walk.h"

namespace game {

class PeopleQuillanController;
class PeopleView;

/// Whoever leads somebody about: a group, a film.
struct IPeopleNavigationEventsListener {
    virtual ~IPeopleNavigationEventsListener() = default;
    virtual void OnTargetPointReached(PeopleQuillanController& person) = 0;
    virtual void OnNavigationError(const std::string& errorMessage) = 0;
    /// How many units before the end of their way they count as arrived.
    virtual float StopsBefore(const PeopleQuillanController& /*person*/) const { return 0; }
    /// A new leg begins, the first one included. The direction is level and of length 1, or 0 for a way that leads
    /// nowhere.
    virtual void OnPathNodeReached(PeopleQuillanController& /*person*/, const glm::vec3& /*directionNextNode*/) {}
    /// They have turned on the spot. Comes after OnTargetPointReached.
    virtual void OnLookDirectionReached(PeopleQuillanController& /*person*/) {}
};

/// Walks and turns a person. At the end their machine hears NAVIGATION_COMPLETED, and then the listener. A way that
/// can't be found tells the machine nothing. All of it does nothing while they aren't in the world.
class PeopleNavigationSubController final : public engine::Object, public INavigationEventsListener {
public:
    explicit PeopleNavigationSubController(PeopleQuillanController& people);

    engine::Ref<IPeopleNavigationEventsListener> externalListener; ///< at most one

    void Teleport(const glm::vec3& worldPoint, const glm::quat& rotation);
    /// The same for who has arrived at a chair: from near by they are seen to sit down.
    void Settle(const glm::vec3& worldPoint, const glm::quat& rotation);
    void MoveTo(const glm::vec3& worldPoint);
    /// They look that way before they count as arrived.
    void MoveTo(const glm::vec3& worldPoint, const glm::quat& rotation);
    /// The path begins at its first point, wherever they are, so it needs two.
    void MoveThrough(std::span<const glm::vec3> path);
    /// They turn on the spot, and then count as arrived, also in the middle of a walk.
    void Look(const glm::vec3& forward);
    void Look(const glm::quat& rotation);
    /// Ends their walk. Somebody who only turns on the spot goes on turning.
    void Stop();

    /// Also while their way is still being looked for, and after none was found.
    bool IsMoving() const;

    void BindView(PeopleView& view);
    void UnbindView();
    void Tick() {
        if (_isTurning) Turn();
    }

private:
    void BeginMove();
    void StandStill();
    void Turn();
    void OnNavigationCompleted() override;
    void OnNavigationSegmentCompleted(const glm::vec3& directionNextPoint) override;
    void OnNavigationError(const std::string& errorMessage) override;
    bool MayStopBeside() const override;
    float StopsBefore() const override { return externalListener ? externalListener->StopsBefore(people) : 0; }

    PeopleQuillanController& people;
    engine::Ref<PeopleView> _view;
    std::optional<glm::quat> _finalRotation; // still to come, after the way

    // A turn on the spot, on the clock of the time played
    bool _isTurning = false;
    glm::quat _turnFrom{1, 0, 0, 0}, _turnTo{1, 0, 0, 0};
    double _turnStart = 0, _turnEnd = 0;
};

} // namespace game
