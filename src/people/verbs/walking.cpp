#include "engine/base/random.h"
#include "game/city/city_system.h"
#include "game/zones/zones_system.h"
#include "people/people_view.h"
#include "people/verbs/person_action.h"

/// Where people go, and how they leave the game.
namespace game {
namespace {

using engine::In;
using engine::Out;
using engine::Parameters;
using engine::Random;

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
        if (person.View()) person.View()->movementSpeed = Random::The().Float(record.minSpeed, record.maxSpeed);
    }
};

/// One of the places where citizens come from.
struct PeopleSelectDespawnPoint final : PersonAction<> {
    Out<glm::vec3> storeDespawnPoint;
    engine::Injected<CitySystem> citySystem;
    void List(Parameters& p) override {
        PersonAction::List(p);
        p("storeDespawnPoint", storeDespawnPoint);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        const CityController* city = citySystem->CurrentCity();
        if (!city || !city->View() || city->View()->CitizensSpawnPoints().empty()) return;
        const auto& points = city->View()->CitizensSpawnPoints();
        storeDespawnPoint = points[static_cast<size_t>(Random::The().Int(0, static_cast<int>(points.size())))].position;
    }
};

/// Somewhere in the streets.
struct PeopleSelectRandomDecoPeoplePoint final : PersonAction<> {
    Out<glm::vec3> storePoint;
    Out<glm::quat> storeRotation;
    engine::Injected<CitySystem> citySystem;
    void List(Parameters& p) override {
        PersonAction::List(p);
        p("storePoint", storePoint)("storeRotation", storeRotation);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        const CityController* city = citySystem->CurrentCity();
        const auto point = city && city->View() ? city->View()->SelectRandomDecoPeoplePoint() : std::nullopt;
        if (!point) return;
        storePoint = point->position;
        storeRotation = point->rotation;
    }
};

/// Before the door of a department: that one, or the first of a type.
struct PeopleSelectZoneEntranceWorldPoint final : PersonAction<> {
    In<std::string> zoneById, zoneByType;
    Out<glm::vec3> storeWorldPoint;
    engine::Injected<ZonesSystem> zonesSystem;
    void List(Parameters& p) override {
        PersonAction::List(p);
        p("zoneById", zoneById)("zoneByType", zoneByType)("storeWorldPoint", storeWorldPoint);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        const std::string& id = zoneById.Get();
        const std::string& type = zoneByType.Get();
        const ZoneQuillanController* zone = zonesSystem->Find(id);
        if (id.empty()) zone = zonesSystem->FindFirst([&](const auto& other) { return other.ZoneType() == type; });
        const SlotController* entrance = zone ? zone->slots.GetRandomSlot([](const SlotController& slot) {
            return slot.IsFree() && slot.Type() == SlotType::Entrance;
        })
                                              : nullptr;
        if (entrance)
            storeWorldPoint = entrance->view->Position();
        else
            Send(engine::MachineEvent("FAILED"));
    }
};

struct PeopleDespawn final : PersonAction<> {
    engine::Injected<PeopleSystem> peopleSystem;
    void OnEnterInternal(PeopleQuillanController& person) override { peopleSystem->Remove(person.model.id); }
};

const auto moveToPoint = engine::ActionType::Of<PeopleMoveToPoint>("PeopleMoveToPoint");
const auto stopMoving = engine::ActionType::Of<PeopleStopMoving>("PeopleStopMoving");
const auto teleportToPoint = engine::ActionType::Of<PeopleTeleportToPoint>("PeopleTeleportToPoint");
const auto rotateTo = engine::ActionType::Of<PeopleRotateTo>("PeopleRotateTo");
const auto randomizeSpeed = engine::ActionType::Of<PeopleRandomizeMovementSpeed>("PeopleRandomizeMovementSpeed");
const auto selectDespawnPoint = engine::ActionType::Of<PeopleSelectDespawnPoint>("PeopleSelectDespawnPoint");
const auto selectDecoPoint =
    engine::ActionType::Of<PeopleSelectRandomDecoPeoplePoint>("PeopleSelectRandomDecoPeoplePoint");
const auto selectEntrance =
    engine::ActionType::Of<PeopleSelectZoneEntranceWorldPoint>("PeopleSelectZoneEntranceWorldPoint");
const auto despawn = engine::ActionType::Of<PeopleDespawn>("PeopleDespawn");

} // namespace
} // namespace game
