#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"

/// How people move.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Parameters;

struct PeopleMoveToPoint final : PersonAction<> {
    In<glm::vec3> worldPoint;
    In<bool> hasToLook;
    In<glm::quat> rotation;
    In<bool> hasToChangeSpeed;
    In<float> speed;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("worldPoint", worldPoint)("hasToLook", hasToLook)("rotation", rotation);
        p("hasToChangeSpeed", hasToChangeSpeed)("speed", speed);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (hasToChangeSpeed && person.View()) person.View()->movementSpeed = speed;
        if (hasToLook)
            person.Navigation.MoveTo(worldPoint, rotation);
        else
            person.Navigation.MoveTo(worldPoint);
    }
};

struct PeopleStopMoving final : PersonAction<> {
    void OnEnterInternal(PeopleQuillanController& person) override { person.Navigation.Stop(); }
};

struct PeopleTeleportToPoint final : PersonAction<> {
    In<glm::vec3> point;
    In<glm::quat> rotation;
    void List(Parameters& p) override {
        PersonAction::List(p);
        p("point", point)("rotation", rotation);
    }
    void OnEnterInternal(PeopleQuillanController& person) override { person.Navigation.Teleport(point, rotation); }
};

struct PeopleRotateTo final : PersonAction<> {
    In<glm::quat> rotation;
    void List(Parameters& p) override {
        PersonAction::List(p);
        p("rotation", rotation);
    }
    void OnEnterInternal(PeopleQuillanController& person) override { person.Navigation.Look(rotation); }
};

struct PeopleRandomizeMovementSpeed final : PersonAction<> {
    void OnEnterInternal(PeopleQuillanController& person) override {
        const auto& record = person.model.quillanStaticModel;
        const float speed = engine::Random::The().Float(record.minSpeed, record.maxSpeed);
        if (person.View()) person.View()->movementSpeed = speed;
    }
};

const ActionType* const actions[] = {
    &ActionType::Of<PeopleMoveToPoint>("PeopleMoveToPoint"),
    &ActionType::Of<PeopleStopMoving>("PeopleStopMoving"),
    &ActionType::Of<PeopleTeleportToPoint>("PeopleTeleportToPoint"),
    &ActionType::Of<PeopleRotateTo>("PeopleRotateTo"),
    &ActionType::Of<PeopleRandomizeMovementSpeed>("PeopleRandomizeMovementSpeed"),
};

} // namespace
} // namespace game
