#include <cmath>

#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/people/criminal.h"
#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"
#include "game/people/verbs/simple_actions.h"
#include "game/people/workers/worker.h"
#include "game/squads/group_action.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicles_system.h"

/// What machines do with squads. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Error;

/// One that tells machines something.
template <auto Tell>
struct Telling final : GroupAction {
    In<std::string> eventName;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("eventName", eventName);
    }
    void OnEnterInternal(PeopleGroupController& group) override { (group.*Tell)(eventName.Get()); }
};

// The group

void StartThinkingAsGroup(PeopleGroupController& group) {
    if (engine::Machine* machine = group.SpawnInWorld()) machine->Enable();
}

struct PeopleGroupDisband final : GroupAction {
    void OnEnterInternal(PeopleGroupController& group) override { groupsSystem->Remove(group.id); }
};

struct PeopleGroupGetLeader final : GroupAction {
    Out<int> outputLeaderId;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("outputLeaderId", outputLeaderId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (group.Leader()) outputLeaderId = group.Leader()->model.id;
    }
};

struct PeopleGroupMarkAsReady final : PersonAction<> {
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (PeopleGroupController* group = person.Group.Group()) group->MarkPersonAsReady(person);
    }
};

struct PeopleGroupWaitForReadyPeople final : GroupAction {
    In<float> WaitingTime;
    MachineEvent errorEvent;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("WaitingTime", WaitingTime)("errorEvent", errorEvent);
    }
    void OnEnterInternal(PeopleGroupController&) override { _start = Owner().Time(); }
    void OnUpdate() override {
        const PeopleGroupController* group = FindGroup();
        const bool isTooLate = Owner().Time() - _start > double{WaitingTime};
        if (isTooLate) Send(errorEvent);
        if (isTooLate || !group || group->AllMembersReady()) Finish();
    }

private:
    double _start = 0;
};

struct PeopleGroupMoveToPoint final : GroupAction {
    In<glm::vec3> worldPoint;
    In<bool> hasToLook;
    In<glm::quat> rotation;
    In<bool> hasToChangeSpeed;
    In<float> speed; // times that of the leader

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("worldPoint", worldPoint)("hasToLook", hasToLook)("rotation", rotation);
        p("hasToChangeSpeed", hasToChangeSpeed)("speed", speed);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (WorkerController* leader = group.LeadingWorker(); leader && hasToChangeSpeed) {
            leader->Speed.Refresh(speed);
            group.Navigation.KeepPace();
        }
        if (hasToLook)
            group.Navigation.MoveTo({worldPoint, rotation});
        else
            group.Navigation.MoveTo(worldPoint.Get());
    }
};

struct PeopleGroupTeleport final : GroupAction {
    In<glm::vec3> worldPoint;
    In<glm::quat> rotation;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("worldPoint", worldPoint)("rotation", rotation);
    }
    void OnEnterInternal(PeopleGroupController& group) override { group.Navigation.TeleportTo({worldPoint, rotation}); }
};

// Whoever finds a case founds a squad

struct WorkerCreateGroupForCriminalCase final : PersonAction<WorkerController> {
    In<int> criminalCaseId;
    In<GroupType> groupType;
    Out<int> storeGroupId;
    MachineEvent onGroupCreatedEvent, onGroupNotCreatedEvent;
    Injected<PeopleGroupsSystem> groupsSystem;
    Injected<CriminalCasesSystem> criminalCasesSystem;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("criminalCaseId", criminalCaseId)("groupType", groupType)("storeGroupId", storeGroupId);
        p("onGroupCreatedEvent", onGroupCreatedEvent)("onGroupNotCreatedEvent", onGroupNotCreatedEvent);
    }
    void OnEnterInternal(WorkerController& worker) override {
        if (worker.Group.IsOnGroup()) return Send(onGroupNotCreatedEvent);
        PeopleGroupController& group = groupsSystem->Create(groupType);
        if (auto* criminalCase = criminalCasesSystem->Find(criminalCaseId)) group.SetCriminalCase(*criminalCase);
        if (ZoneLockerController* locker = FindLocker(worker)) group.AssignLocker(*locker);
        worker.Group.AddToGroup(group);
        storeGroupId = group.id;
        Send(onGroupCreatedEvent);
    }

private:
    /// Null if there is none that is free. Guests have none.
    ZoneLockerController* FindLocker(const WorkerController& worker) const {
        if (KindOf(worker.model.peopleType) == PeopleKind::SpecialWorker) return nullptr;
        const ZoneQuillanController* department = FindDepartment(*zonesSystem, &worker);
        if (!department) {
            engine::log::Info("Unable to find the zone of worker {}", worker.model.id);
            return nullptr;
        }
        for (ZoneQuillanController* child : department->hierarchy.Children()) {
            auto* locker = dynamic_cast<ZoneLockerController*>(child);
            if (locker && locker->IsBuilt() && !locker->group.HasGroupAssociated()) return locker;
        }
        engine::log::Info("No locker available for new group");
        return nullptr;
    }
};

/// By the level that the worker's case has reached.
struct WorkerFindFreeVehicle final : PersonAction<WorkerController> {
    In<bool> selectRandom;
    Out<int> storeVehicleId;
    MachineEvent onVehicleFoundEvent, onVehicleNotFoundEvent;
    Injected<VehiclesSystem> vehiclesSystem;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("selectRandom", selectRandom)("storeVehicleId", storeVehicleId);
        p("onVehicleFoundEvent", onVehicleFoundEvent)("onVehicleNotFoundEvent", onVehicleNotFoundEvent);
    }
    void OnEnterInternal(WorkerController& worker) override {
        constexpr VehicleType byLevel[] = {VehicleType::Unknown, VehicleType::Car, VehicleType::Van,
                                           VehicleType::Helicopter};
        const CriminalCaseController* criminalCase = worker.CriminalCase.CriminalCase();
        const auto level = static_cast<size_t>(criminalCase ? criminalCase->model.CurrentLevel() : 0);
        const VehicleType type = level < std::size(byLevel) ? byLevel[level] : VehicleType::Unknown;
        const VehicleController* vehicle = vehiclesSystem->FindFree(type, selectRandom);
        if (!vehicle) return Send(onVehicleNotFoundEvent);
        storeVehicleId = vehicle->id;
        Send(onVehicleFoundEvent);
    }
};

struct PeopleGroupAddGroupMembersForCriminalCase final : GroupAction {
    In<int> criminalCaseId; // the group knows it
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("criminalCaseId", criminalCaseId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        const ZoneQuillanController* department = FindDepartment(*zonesSystem, group.LeadingWorker());
        if (!department) return;
        for (WorkerController* worker : department->workers.FindFreeWorkers())
            if (std::ssize(group.People()) < department->workers.GroupSize()) worker->Group.AddToGroup(group);
    }
};

struct PeopleGroupPrepareArrestOperation final : GroupAction {
    In<int> criminalCaseId;
    Injected<CriminalCasesSystem> criminalCasesSystem;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("criminalCaseId", criminalCaseId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (auto* criminalCase = criminalCasesSystem->Find(criminalCaseId))
            group.Arrest.PrepareOperation(*criminalCase);
    }
};

void StartArrest(PeopleGroupController& group) {
    group.Arrest.StartOperation();
}
void ShowArrestProgress(PeopleGroupController& group) {
    if (group.Arrest.CurrentOperation() && group.Locker())
        group.Arrest.CurrentOperation()->ShowProgress(*group.Locker());
}
void HideArrestProgress(PeopleGroupController& group) {
    if (group.Arrest.CurrentOperation()) group.Arrest.CurrentOperation()->HideProgress();
}
bool HasFinishedArrest(const PeopleGroupController& group) {
    return group.Arrest.CurrentOperation() && group.Arrest.CurrentOperation()->IsFinished();
}
bool HasLocker(const PeopleGroupController& group) {
    return group.Arrest.CurrentOperation() && group.Locker();
}

// Its vehicle

struct PeopleGroupFindVehicleAvailable final : GroupAction {
    In<bool> selectRandom; // always is
    Out<int> storeVehicleId;
    MachineEvent onVehicleFoundEvent, onVehicleNotFoundEvent;
    Injected<VehiclesSystem> vehiclesSystem;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("selectRandom", selectRandom)("storeVehicleId", storeVehicleId);
        p("onVehicleFoundEvent", onVehicleFoundEvent)("onVehicleNotFoundEvent", onVehicleNotFoundEvent);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        const ZoneQuillanController* department = FindDepartment(*zonesSystem, group.LeadingWorker());
        for (const VehicleType type : TypesFor(department ? department->ZoneType() : "")) {
            const VehicleController* vehicle = vehiclesSystem->FindFree(type, true);
            if (!vehicle) continue;
            storeVehicleId = vehicle->id;
            return Send(onVehicleFoundEvent);
        }
        Send(onVehicleNotFoundEvent);
    }

private:
    /// The best ones first.
    static std::vector<VehicleType> TypesFor(std::string_view zoneType) {
        if (zoneType == "InterventionUnit") return {VehicleType::Van, VehicleType::Boat};
        if (zoneType == "Tactics") return {VehicleType::Helicopter, VehicleType::Boat, VehicleType::Van};
        return {VehicleType::Car};
    }
};

/// What a group does with a vehicle. Nothing happens if that is gone.
struct BoardingAction : GroupAction {
    In<int> vehicleId;
    Injected<VehiclesSystem> vehiclesSystem;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("vehicleId", vehicleId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (VehicleController* vehicle = vehiclesSystem->Find(vehicleId))
            Do(group, *vehicle);
        else
            Error("Unable to find vehicle with id {}", vehicleId.Get());
    }
    virtual void Do(PeopleGroupController& group, VehicleController& vehicle) = 0;

    /// Empty if nobody can see it.
    static std::vector<PeopleGroupNavigationSubController::Place> SeatsOf(const VehicleController& vehicle) {
        std::vector<PeopleGroupNavigationSubController::Place> seats;
        if (!vehicle.View()) return seats;
        const engine::ModelView& look = vehicle.View()->Look();
        for (const auto& point : look.Shape().points) {
            if (point.name != "Use") continue;
            const glm::mat4 place = look.PointWorld(point);
            seats.push_back({glm::vec3(place[3]), glm::quat_cast(glm::mat3(place))});
        }
        return seats;
    }
};

struct PeopleGroupAssignVehicle final : BoardingAction {
    void Do(PeopleGroupController& group, VehicleController& vehicle) override { vehicle.Assign(group); }
};
struct PeopleGroupFreeVehicle final : BoardingAction {
    void Do(PeopleGroupController&, VehicleController& vehicle) override { vehicle.Free(); }
};

struct PeopleGroupMoveToVehicle final : BoardingAction {
    In<bool> hasToChangeSpeed;
    In<float> speed; // theirs is the leader's
    void List(Parameters& p) override {
        BoardingAction::List(p);
        p("hasToChangeSpeed", hasToChangeSpeed)("speed", speed);
    }
    void Do(PeopleGroupController& group, VehicleController& vehicle) override {
        if (hasToChangeSpeed) group.Navigation.KeepPace();
        if (const auto seats = SeatsOf(vehicle); !seats.empty()) group.Navigation.MoveTo(seats);
    }
};

/// They aren't seen any more, also if the vehicle is gone or out of sight.
struct PeopleGroupEnterVehicle final : BoardingAction {
    void OnEnterInternal(PeopleGroupController& group) override {
        const VehicleController* vehicle = vehiclesSystem->Find(vehicleId);
        const bool isSeen = vehicle && vehicle->View() && vehicle->View()->Look().IsEnabled();
        for (const PeopleQuillanController* person : group.People()) {
            if (!person->View()) continue;
            if (isSeen)
                person->View()->GetInto(vehicle->View()->Position());
            else
                person->View()->Hide();
        }
    }
    void Do(PeopleGroupController&, VehicleController&) override {}
};

/// They are seen again, also if the vehicle is gone.
struct PeopleGroupExitVehicle final : BoardingAction {
    void OnEnterInternal(PeopleGroupController& group) override {
        BoardingAction::OnEnterInternal(group);
        for (const PeopleQuillanController* person : group.People())
            if (person->View() && !person->View()->Look().IsEnabled()) person->View()->Show();
    }
    void Do(PeopleGroupController& group, VehicleController& vehicle) override {
        const auto seats = SeatsOf(vehicle);
        if (seats.empty()) return;
        group.Navigation.TeleportTo(seats);
        for (const PeopleQuillanController* person : group.People())
            if (person->View()) person->View()->GetOutOf(vehicle.View()->Position());
    }
};

struct PeopleGroupIsOnVehicle final : GroupAction {
    In<int> vehicleId;
    MachineEvent onCarEvent, onNotCarEvent;
    Injected<VehiclesSystem> vehiclesSystem;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("vehicleId", vehicleId)("onCarEvent", onCarEvent)("onNotCarEvent", onNotCarEvent);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        const VehicleController* vehicle = vehiclesSystem->Find(vehicleId);
        Send(vehicle && vehicle->GroupId() == group.id ? onCarEvent : onNotCarEvent);
    }
};

// Whom it catches

struct PeopleGroupCreateArrestedCriminals final : GroupAction {
    In<int> criminalCaseId;
    Injected<CriminalCasesSystem> criminalCasesSystem;
    Injected<CitySystem> citySystem;
    engine::MaybeInjected<ICardsSystem> cardsSystem;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("criminalCaseId", criminalCaseId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        CriminalCaseController* criminalCase = criminalCasesSystem->Find(criminalCaseId);
        CityController* city = citySystem->CurrentCity();
        if (!criminalCase || !city) return engine::log::Info("Criminal case not found.");
        for (int left = CountOf(criminalCase->model.staticModel); left > 0; --left) {
            CriminalController* criminal = city->people.CreateCriminal(criminalCase->model.type);
            if (!criminal) return;
            criminal->ArrestFor(*criminalCase);
            criminal->SpawnInWorld();
            criminal->Group.AddToGroup(group);
            group.Navigation.FallIn(*criminal);
        }
    }

private:
    /// Never the most that there can be, unless it is the only number.
    int CountOf(const CriminalCaseStaticModel& record) const {
        const int count = record.minCriminals < record.maxCriminals
                              ? engine::Random::The().Int(record.minCriminals, record.maxCriminals)
                              : record.minCriminals;
        const float bonus = cardsSystem ? cardsSystem->SumBonuses("RAID_CRIMINALS") : 0;
        return static_cast<int>(std::nearbyint(static_cast<float>(count) * (1 + bonus / 100)));
    }
};

/// The one with most room. A full one is found, too: it lets somebody go.
struct PeopleGroupFindCellForPrisoners final : GroupAction {
    In<int> criminalCaseId; // whichever it is
    Out<std::string> storeCellId;
    MachineEvent onCellFoundEvent, onCellNotFoundEvent;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("criminalCaseId", criminalCaseId)("storeCellId", storeCellId);
        p("onCellFoundEvent", onCellFoundEvent)("onCellNotFoundEvent", onCellNotFoundEvent);
    }
    void OnEnterInternal(PeopleGroupController&) override {
        const ZoneCellController* best = nullptr;
        for (const ZoneCellController* cell : zonesSystem->FindAll<ZoneCellController>(
                 [](const auto& zone) { return zone.IsBuilt() && !zone.IsSpecial(); }))
            if (!best || cell->CapacityLeft() > best->CapacityLeft()) best = cell;
        if (!best) return Send(onCellNotFoundEvent);
        storeCellId = best->model.id;
        Send(onCellFoundEvent);
    }
};

struct PeopleGroupAssignCriminalsToCell final : GroupAction {
    In<std::string> cellId;
    Injected<ZonesSystem> zonesSystem;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("cellId", cellId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        auto* cell = dynamic_cast<ZoneCellController*>(zonesSystem->Find(cellId.Get()));
        for (PeopleQuillanController* person : group.People())
            if (auto* criminal = dynamic_cast<CriminalController*>(person); criminal && cell)
                criminal->sentence.AssignCell(*cell);
    }
};

constexpr char onFinishedEvent[] = "onFinishedEvent", onNotFinishedEvent[] = "onNotFinishedEvent";
using HasFinished = Question<GroupAction, HasFinishedArrest, onFinishedEvent, onNotFinishedEvent>;

const ActionType* const actions[] = {
    &ActionType::Of<Simple<GroupAction, StartThinkingAsGroup>>("PeopleGroupStartThinkingAsGroup"),
    &ActionType::Of<Simple<GroupAction, &PeopleGroupController::DespawnFromWorld>>("PeopleGroupStopThinkingAsGroup"),
    &ActionType::Of<PeopleGroupDisband>("PeopleGroupDisband"),
    &ActionType::Of<PeopleGroupGetLeader>("PeopleGroupGetLeader"),
    &ActionType::Of<Telling<&PeopleGroupController::SendEvent>>("PeopleGroupSendEventToGroupFSM"),
    &ActionType::Of<Telling<&PeopleGroupController::SendEventToMembers>>("PeopleGroupSendEventToMembers"),
    &ActionType::Of<PeopleGroupMarkAsReady>("PeopleGroupMarkAsReady"),
    &ActionType::Of<PeopleGroupWaitForReadyPeople>("PeopleGroupWaitForReadyPeople"),
    &ActionType::Of<PeopleGroupMoveToPoint>("PeopleGroupMoveToPoint"),
    &ActionType::Of<PeopleGroupTeleport>("PeopleGroupTeleport"),

    &ActionType::Of<WorkerCreateGroupForCriminalCase>("WorkerCreateGroupForCriminalCase"),
    &ActionType::Of<WorkerFindFreeVehicle>("WorkerFindFreeVehicle"),
    &ActionType::Of<PeopleGroupAddGroupMembersForCriminalCase>("PeopleGroupAddGroupMembersForCriminalCase"),
    &ActionType::Of<PeopleGroupPrepareArrestOperation>("PeopleGroupPrepareArrestOperation"),
    &ActionType::Of<Simple<GroupAction, StartArrest>>("PeopleGroupStartArrestOperation"),
    &ActionType::Of<Simple<GroupAction, ShowArrestProgress>>("PeopleGroupShowArrestProgress"),
    &ActionType::Of<Simple<GroupAction, HideArrestProgress>>("PeopleGroupHideArrestProgress"),
    &ActionType::Of<HasFinished>("PeopleGroupHasFinishedArrest"),
    &ActionType::Of<HasFinished>("PeopleGroupHasFinishedInterrogation"),
    &ActionType::Of<Question<GroupAction, HasLocker>>("PeopleGroupHasLockerAssigned"),

    &ActionType::Of<PeopleGroupFindVehicleAvailable>("PeopleGroupFindVehicleAvailable"),
    &ActionType::Of<PeopleGroupAssignVehicle>("PeopleGroupAssignVehicle"),
    &ActionType::Of<PeopleGroupMoveToVehicle>("PeopleGroupMoveToVehicle"),
    &ActionType::Of<PeopleGroupEnterVehicle>("PeopleGroupEnterVehicle"),
    &ActionType::Of<PeopleGroupExitVehicle>("PeopleGroupExitVehicle"),
    &ActionType::Of<PeopleGroupIsOnVehicle>("PeopleGroupIsOnVehicle"),
    &ActionType::Of<PeopleGroupFreeVehicle>("PeopleGroupFreeVehicle"),

    &ActionType::Of<PeopleGroupCreateArrestedCriminals>("PeopleGroupCreateArrestedCriminals"),
    &ActionType::Of<PeopleGroupFindCellForPrisoners>("PeopleGroupFindCellForPrisoners"),
    &ActionType::Of<PeopleGroupAssignCriminalsToCell>("PeopleGroupAssignCriminalsToCell"),
};

} // namespace
} // namespace game
