#include "game/squads/group_navigation.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_group.h"

namespace game {
namespace {

constexpr float spacing = 0.5f; // units from one to the next in line
constexpr float delay = 0.15f;  // seconds after which the next one starts

glm::vec3 BehindOf(const glm::quat& rotation) {
    return rotation * glm::vec3(0, 0, -1);
}

/// Null if nobody of the group is in the world.
const PeopleView* ViewOfFirst(const PeopleGroupController& group) {
    if (group.Leader() && group.Leader()->View()) return group.Leader()->View();
    for (const PeopleQuillanController* person : group.People())
        if (person->View()) return person->View();
    return nullptr;
}

} // namespace

PeopleGroupNavigationSubController::PeopleGroupNavigationSubController(PeopleGroupController& group)
    : Object(group), group(group) {
    _wayfinder.answered.Add(engine::On<&PeopleGroupNavigationSubController::OnPathCalculated>(*this));
}

glm::vec3 PeopleGroupNavigationSubController::CalculateFormationPoint(size_t index, const glm::vec3& point,
                                                                      const glm::vec3& backDirection) {
    return point + backDirection * spacing * static_cast<float>(index);
}

void PeopleGroupNavigationSubController::Lead(PeopleQuillanController& person) {
    person.Navigation.externalListener = this;
    ++_remaining;
}

void PeopleGroupNavigationSubController::MoveTo(const glm::vec3& point) {
    Stop();
    _target = point;
    if (const PeopleView* first = ViewOfFirst(group)) _wayfinder.Ask(first->Position(), point);
}

void PeopleGroupNavigationSubController::OnPathCalculated(const engine::Route& path) {
    const PeopleView* first = ViewOfFirst(group);
    if (!first) return; // all have left meanwhile
    if (!path.isFound || path.points.empty()) return engine::log::Error("Failed to move group {}", group.id);
    const glm::vec3 before = path.points.size() > 1 ? path.points[path.points.size() - 2] : first->Position();
    const glm::vec3 back = before - path.points.back();
    const float length = glm::length(back);
    const glm::vec3 backDirection = length > 1e-3f ? back / length : BehindOf(first->Rotation());
    std::vector<PeopleQuillanController*> line; // whom they bring goes first, through a door that nobody blocks
    for (const bool isBrought : {true, false})
        for (PeopleQuillanController* person : group.People())
            if ((KindOf(person->model.peopleType) == PeopleKind::Criminal) == isBrought) line.push_back(person);
    for (size_t i = 0; i < line.size(); ++i) {
        Lead(*line[i]);
        line[i]->Navigation.MoveTo(CalculateFormationPoint(i, _target, backDirection));
    }
}

void PeopleGroupNavigationSubController::MoveTo(const Place& front) {
    Stop();
    _front = front;
    Tick(0);
}

void PeopleGroupNavigationSubController::Tick(float deltaTime) {
    if (!_front) return;
    for (_untilNext -= deltaTime; _untilNext <= 0 && _nextMember < group.People().size(); _untilNext += delay) {
        PeopleQuillanController& person = *group.People()[_nextMember];
        Lead(person);
        person.Navigation.MoveTo(CalculateFormationPoint(_nextMember++, _front->point, BehindOf(_front->rotation)),
                                 _front->rotation);
    }
    if (_nextMember >= group.People().size()) _front.reset();
}

void PeopleGroupNavigationSubController::MoveTo(const std::vector<Place>& places) {
    Stop();
    for (size_t i = 0; i < group.People().size(); ++i) {
        const Place& place = places[i % places.size()];
        Lead(*group.People()[i]);
        group.People()[i]->Navigation.MoveTo(place.point, place.rotation);
    }
}

void PeopleGroupNavigationSubController::TeleportTo(const Place& front) {
    Stop();
    for (size_t i = 0; i < group.People().size(); ++i)
        group.People()[i]->Navigation.Teleport(CalculateFormationPoint(i, front.point, BehindOf(front.rotation)),
                                               front.rotation);
}

void PeopleGroupNavigationSubController::TeleportTo(const std::vector<Place>& places) {
    Stop();
    for (size_t i = 0; i < group.People().size(); ++i) {
        const Place& place = places[i % places.size()];
        group.People()[i]->Navigation.Teleport(place.point, place.rotation);
    }
}

void PeopleGroupNavigationSubController::FallIn(PeopleQuillanController& person) const {
    const PeopleView* leader = group.Leader() ? group.Leader()->View() : nullptr;
    if (!leader) return;
    const auto& people = group.People();
    const auto index = static_cast<size_t>(std::ranges::find(people, &person) - people.begin());
    const glm::quat rotation = leader->Rotation();
    person.Navigation.Teleport(CalculateFormationPoint(index, leader->Position(), BehindOf(rotation)), rotation);
}

void PeopleGroupNavigationSubController::Stop() {
    _wayfinder.Cancel();
    _front.reset();
    _nextMember = 0;
    _untilNext = 0;
    _remaining = 0;
    for (PeopleQuillanController* person : group.People())
        if (person->Navigation.externalListener == this) person->Navigation.Stop();
}

void PeopleGroupNavigationSubController::KeepPace() {
    const WorkerController* leader = group.LeadingWorker();
    if (!leader) return;
    for (PeopleQuillanController* person : group.People())
        if (person->View()) person->View()->movementSpeed = leader->Speed.MovementSpeed();
}

void PeopleGroupNavigationSubController::Forget(PeopleQuillanController& person) {
    const auto& people = group.People();
    const auto index = static_cast<size_t>(std::ranges::find(people, &person) - people.begin());
    if (_front && index < _nextMember) --_nextMember;
    if (person.Navigation.externalListener != this) return;
    person.Navigation.externalListener = nullptr;
    if (person.Navigation.IsMoving()) OnTargetPointReached(person); // the others don't wait for them
}

void PeopleGroupNavigationSubController::OnTargetPointReached(PeopleQuillanController&) {
    if (--_remaining == 0) group.SendEvent("NAVIGATION_COMPLETED");
}

void PeopleGroupNavigationSubController::OnNavigationError(const std::string&) {
    engine::log::Error("Navigation operation failed for group {}", group.id);
}

} // namespace game
