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

/// So far before the end of a way; before its beginning it goes on straight.
glm::vec3 PointBefore(std::span<const glm::vec3> way, float distance) {
    size_t end = way.size() - 1;
    for (; end > 1 && distance > glm::distance(way[end], way[end - 1]); --end)
        distance -= glm::distance(way[end], way[end - 1]);
    const float leg = glm::distance(way[end], way[end - 1]);
    return way[end] + (way[end - 1] - way[end]) * (distance / std::max(leg, 1e-3f));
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
    std::vector<glm::vec3> way = path.points;
    way.back() = _target;
    const glm::vec3 from = first->Position();
    if (way.size() == 1) way.insert(way.begin(), from != _target ? from : _target + BehindOf(first->Rotation()));
    // Whom they bring goes first, through a door that nobody blocks; then whoever is nearest, so that nobody has to
    // pass.
    std::vector<PeopleQuillanController*> line = group.People();
    std::ranges::sort(line, {}, [this](const PeopleQuillanController* person) {
        const bool isBrought = person->model.type.kind == PeopleKind::Criminal;
        return std::pair(!isBrought, person->View() ? glm::distance(person->View()->Position(), _target) : 0);
    });
    for (size_t i = 0; i < line.size(); ++i)
        _line.push_back({line[i], PointBefore(way, spacing * static_cast<float>(i)), {}});
    Tick(0);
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
    _wayfinder.Cancel();
    _line.clear();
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
