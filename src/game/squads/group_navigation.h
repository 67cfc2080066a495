#pragma once

#include "game/people/walking/people_navigation.h"

namespace game {

class PeopleGroupController;

/// Moves a group: in line behind a point, or each member to a place of their own. Once everybody has arrived, the
/// group's machine hears NAVIGATION_COMPLETED; nothing if somebody finds no way.
class PeopleGroupNavigationSubController final : public engine::Object, public IPeopleNavigationEventsListener {
public:
    struct Place {
        glm::vec3 point;
        glm::quat rotation;
    };

    explicit PeopleGroupNavigationSubController(PeopleGroupController& group);

    /// In file, as they arrive; whom they bring stands in front.
    void MoveTo(const glm::vec3& point);
    /// One after the other, in line behind the first, who stands there. At the end all look that way.
    void MoveTo(const Place& front);
    /// Each to the next place; there has to be one. Whoever comes after the last one begins again at the first.
    void MoveTo(const std::vector<Place>& places);
    // The same at once, without an event
    void TeleportTo(const Place& front);
    void TeleportTo(const std::vector<Place>& places);
    /// Puts a member into line behind the leader, as they stand.
    void FallIn(PeopleQuillanController& person) const;
    void Stop();
    /// Everybody walks as fast as the leader, if that is a worker.
    void KeepPace();

    void Tick(float deltaTime);
    /// Somebody has left.
    void Forget(PeopleQuillanController& person);

private:
    /// Where somebody with this index in line stands.
    static glm::vec3 CalculateFormationPoint(size_t index, const glm::vec3& point, const glm::vec3& backDirection);
    void Lead(PeopleQuillanController& person);
    void OnTargetPointReached(PeopleQuillanController& person) override;
    float StopsBefore(const PeopleQuillanController& person) const override;
    float Left(const PeopleQuillanController& person) const;
    void TellIfAllAreThere();
    void OnNavigationError(const std::string& errorMessage) override;

    PeopleGroupController& group;
    int _remaining = 0; // who was sent and hasn't arrived
    bool _isInLine = false;

    /// Those in line start one after the other.
    struct Start {
        PeopleQuillanController* person;
        glm::vec3 point;
        std::optional<glm::quat> rotation; ///< how they look at the end; none: as they have come
    };
    std::vector<Start> _line; // who is still to set out
    float _untilNext = 0;     // seconds
};

} // namespace game
