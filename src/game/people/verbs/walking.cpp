#include "engine/base/random.h"
#include "engine/machine/call.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"

/// How people move.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using Person = PeopleQuillanController;

void MoveToPoint(Person& person, const glm::vec3& point, bool hasToLook, const glm::quat& rotation,
                 bool hasToChangeSpeed, float speed) {
    if (hasToChangeSpeed && person.View()) person.View()->movementSpeed = speed;
    if (hasToLook)
        person.Navigation.MoveTo(point, rotation);
    else
        person.Navigation.MoveTo(point);
}

void Rotate(Person& person, const glm::quat& rotation) {
    person.Navigation.Look(rotation);
}

void RandomizeSpeed(Person& person) {
    const auto& record = person.model.quillanStaticModel;
    const float speed = engine::Random::The().Float(record.minSpeed, record.maxSpeed);
    if (person.View()) person.View()->movementSpeed = speed;
}

constexpr auto navigation = &Person::Navigation;
const ActionType* const actions[] = {
    &ActionType::Of<Call<MoveToPoint>>("PeopleMoveToPoint"),
    &ActionType::Of<Call<navigation, &PeopleNavigationSubController::Stop>>("PeopleStopMoving"),
    &ActionType::Of<Call<navigation, &PeopleNavigationSubController::Settle>>("PeopleTeleportToPoint"),
    &ActionType::Of<Call<Rotate>>("PeopleRotateTo"),
    &ActionType::Of<Call<RandomizeSpeed>>("PeopleRandomizeMovementSpeed"),
};

} // namespace
} // namespace game
