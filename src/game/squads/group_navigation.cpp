#include "game/squads/group_navigation.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <limits>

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

bool IsBrought(const PeopleQuillanController* person) {
    return person->model.type.kind == PeopleKind::Criminal;
}

} // namespace

PeopleGroupNavigationSubController::PeopleGroupNavigationSubController(PeopleGroupController& group)
    : Object(group), group(group) {}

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
    _isInLine = true;
    // Whom they bring goes first, through a door that nobody blocks; then whoever is nearest, so that nobody has to
    // pass.
    std::vector<PeopleQuillanController*> line = group.People();
    std::ranges::sort(line, {}, [&point](const PeopleQuillanController* person) {
        return std::pair(!IsBrought(person), person->View() ? glm::distance(person->View()->Position(), point) : 0);
    });
    for (PeopleQuillanController* person : line) _line.push_back({person, point, {}});
    Tick(0);
}

/// All go to the same point. So that nobody has to pass anybody, whoever is nearer to it stands further in front.
float PeopleGroupNavigationSubController::StopsBefore(const PeopleQuillanController& person) const {
    if (!_isInLine) return 0;
    const auto isInFront = [this, &person, left = Left(person)](const PeopleQuillanController* other) {
        if (other == &person || Left(*other) <= 0) return false;
        return IsBrought(other) == IsBrought(&person) ? Left(*other) < left : IsBrought(other);
    };
    return spacing * static_cast<float>(1 + std::ranges::count_if(group.People(), isInFront));
}

/// Units that they have to go; 0 for who is there.
float PeopleGroupNavigationSubController::Left(const PeopleQuillanController& person) const {
    if (std::ranges::count(_line, &person, &Start::person)) return std::numeric_limits<float>::max();
    const UnitWalkController* walk = person.Navigation.IsMoving() ? &person.View()->Walk : nullptr;
    if (!walk) return 0;
    return walk->IsWalking() ? walk->Left() : std::numeric_limits<float>::max();
}

void PeopleGroupNavigationSubController::MoveTo(const Place& front) {
    Stop();
    for (size_t i = 0; i < group.People().size(); ++i)
        _line.push_back(
            {group.People()[i], CalculateFormationPoint(i, front.point, BehindOf(front.rotation)), front.rotation});
    Tick(0);
}

void PeopleGroupNavigationSubController::Tick(float deltaTime) {
    if (_line.empty()) return;
    for (_untilNext -= deltaTime; _untilNext <= 0 && !_line.empty(); _untilNext += delay) {
        const auto [person, point, rotation] = _line.front();
        _line.erase(_line.begin());
        Lead(*person);
        if (rotation)
            person->Navigation.MoveTo(point, *rotation);
        else
            person->Navigation.MoveTo(point);
    }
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
    _line.clear();
    _untilNext = 0;
    _remaining = 0;
    _isInLine = false;
    for (PeopleQuillanController* person : group.People())
        if (person->Navigation.externalListener == this) person->Navigation.Stop();
}

void PeopleGroupNavigationSubController::KeepPace() {
    const WorkerController* leader = group.LeadingWorker();
    if (!leader) return;
    for (PeopleQuillanController* person : group.People())
        if (person->View()) person->View()->movementSpeed = leader->Speed.MovementSpeed();
}

/// The others don't wait for them.
void PeopleGroupNavigationSubController::Forget(PeopleQuillanController& person) {
    const bool isInLine = std::erase_if(_line, [&](const Start& start) { return start.person == &person; }) > 0;
    const bool isLed = person.Navigation.externalListener == this;
    if (isLed) person.Navigation.externalListener = nullptr;
    if (isInLine)
        TellIfAllAreThere();
    else if (isLed && person.Navigation.IsMoving())
        OnTargetPointReached(person);
}

void PeopleGroupNavigationSubController::OnTargetPointReached(PeopleQuillanController&) {
    --_remaining;
    TellIfAllAreThere();
}

void PeopleGroupNavigationSubController::TellIfAllAreThere() {
    if (_remaining == 0 && _line.empty()) group.SendEvent("NAVIGATION_COMPLETED");
}

void PeopleGroupNavigationSubController::OnNavigationError(const std::string&) {
    engine::log::Error("Navigation operation failed for group {}", group.id);
}

} // namespace game
