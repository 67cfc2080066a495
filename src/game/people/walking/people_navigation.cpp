#include "game/people/walking/people_navigation.h"

#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/tween/tween.h"
#include "game/people/people_view.h"
#include "game/people/person.h"
#include "game/station/zone_slots.h"

namespace game {

PeopleNavigationSubController::PeopleNavigationSubController(PeopleQuillanController& people)
    : Object(people), people(people) {}

void PeopleNavigationSubController::BindView(PeopleView& view) {
    _view = view;
    view.Walk.listener = this;
}

void PeopleNavigationSubController::UnbindView() {
    if (!_view) return;
    StandStill();
    _view->Walk.listener = nullptr;
    _view = nullptr;
}

bool PeopleNavigationSubController::IsMoving() const {
    return _view && _view->IsMoving();
}

void PeopleNavigationSubController::Teleport(const glm::vec3& worldPoint, const glm::quat& rotation) {
    if (!_view) return;
    StandStill();
    _view->Place(worldPoint, rotation);
}

void PeopleNavigationSubController::Settle(const glm::vec3& worldPoint, const glm::quat& rotation) {
    constexpr float near = 1.2f; // units
    if (!_view || glm::distance(_view->Position(), worldPoint) > near) return Teleport(worldPoint, rotation);
    StandStill();
    _view->SlideTo(worldPoint, rotation);
}

void PeopleNavigationSubController::BeginMove() {
    _isTurning = false; // else its end would count as that of the new way
    _finalRotation.reset();
    _view->SetMoving(true);
}

void PeopleNavigationSubController::MoveTo(const glm::vec3& worldPoint) {
    if (!_view) return;
    BeginMove();
    _view->Walk.MoveWithPathfinding(_view->Position(), worldPoint);
}

void PeopleNavigationSubController::MoveTo(const glm::vec3& worldPoint, const glm::quat& rotation) {
    MoveTo(worldPoint);
    _finalRotation = rotation;
    if (_view) _view->SetLookAtEnd(rotation);
}

void PeopleNavigationSubController::MoveThrough(std::span<const glm::vec3> path) {
    if (!_view) return;
    BeginMove();
    _view->Walk.MoveWithPath(path);
}

void PeopleNavigationSubController::Stop() {
    if (IsMoving()) StandStill();
}

void PeopleNavigationSubController::StandStill() {
    _isTurning = false;
    _finalRotation.reset();
    _view->SetMoving(false);
    _view->Walk.ForceStopWalk();
}

void PeopleNavigationSubController::Look(const glm::vec3& forward) {
    Look(glm::angleAxis(std::atan2(forward.x, forward.z), glm::vec3(0, 1, 0)));
}

void PeopleNavigationSubController::Look(const glm::quat& rotation) {
    if (!_view) return;
    _turnFrom = _view->Rotation();
    _turnTo = rotation;
    const float share = std::min(1.0f, std::abs(glm::dot(_turnFrom, _turnTo)));
    const float angle = glm::degrees(2 * std::acos(share));
    _turnStart = engine::Clock::The().Played();
    _turnEnd = _turnStart + double{angle / _view->rotationSpeed};
    _isTurning = true;
}

void PeopleNavigationSubController::Turn() {
    const double now = engine::Clock::The().Played();
    const float share = now < _turnEnd ? static_cast<float>((now - _turnStart) / (_turnEnd - _turnStart)) : 1.0f;
    _view->Turn(glm::slerp(_turnFrom, _turnTo, engine::Eased(engine::Ease::InOutSine, share)));
    if (share < 1) return;
    _isTurning = false;
    OnNavigationCompleted();
    if (externalListener) externalListener->OnLookDirectionReached(people);
}

void PeopleNavigationSubController::OnNavigationSegmentCompleted(const glm::vec3& directionNextPoint) {
    if (externalListener) externalListener->OnPathNodeReached(people, {directionNextPoint.x, 0, directionNextPoint.z});
}

void PeopleNavigationSubController::OnNavigationCompleted() {
    if (const auto rotation = std::exchange(_finalRotation, std::nullopt)) {
        Look(*rotation);
        return;
    }
    StandStill();
    people.SendEvent("NAVIGATION_COMPLETED");
    if (externalListener) externalListener->OnTargetPointReached(people);
}

/// Not a squad's members, who all have to get there, nor whoever has that place for themselves.
bool PeopleNavigationSubController::MayStopBeside() const {
    const SlotController* own = people.Slots.AssignedSlot();
    const bool isOwn = own && own->view && glm::distance(own->view->Position(), _view->Walk.LastPoint()) < 1;
    return !externalListener && !isOwn;
}

void PeopleNavigationSubController::OnNavigationError(const std::string& errorMessage) {
    engine::log::Error("Failed to perform navigation operation for people with ID {}\nError:{}", people.model.id,
                       errorMessage);
    if (externalListener) externalListener->OnNavigationError(errorMessage);
}

} // namespace game
