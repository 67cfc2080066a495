#include <cmath>

#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

/// What machines do with squads. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using Group = PeopleGroupController;
using Navigation = PeopleGroupNavigationSubController;

// The group

void StartThinking(Group& group) {
    if (engine::Machine* machine = group.SpawnInWorld()) machine->Enable();
}

std::optional<int> FindLeader(const Group& group) {
    if (!group.Leader()) return {};
    return group.Leader()->model.id;
}

void MarkAsReady(PeopleQuillanController& person) {
    if (Group* group = person.Group.Group()) group->MarkPersonAsReady(person);
}

struct PeopleGroupWaitForReadyPeople final : engine::Action {
    engine::In<int> groupId;
    engine::In<float> WaitingTime;
    engine::MachineEvent errorEvent;
    engine::Injected<PeopleGroupsSystem> _groups;

    void List(engine::Parameters& p) override {
        p("groupId", groupId)("WaitingTime", WaitingTime)("errorEvent", errorEvent);
    }
    void OnEnter() override { _start = Owner().Time(); }
    void OnUpdate() override {
        const Group* group = _groups->Find(groupId);
        const bool isTooLate = Owner().Time() - _start > double{WaitingTime};
        if (isTooLate) Send(errorEvent);
        if (isTooLate || !group || group->AllMembersReady()) Finish();
    }

private:
    double _start = 0;
};

/// The speed is a multiple of the leader's.
void MoveToPoint(Group& group, const glm::vec3& point, bool hasToLook, const glm::quat& rotation, bool hasToChangeSpeed,
                 float speed) {
    if (WorkerController* leader = group.LeadingWorker(); leader && hasToChangeSpeed) {
        leader->Speed.Refresh(speed);
        group.Navigation.KeepPace();
    }
    if (hasToLook)
        group.Navigation.MoveTo({point, rotation});
    else
        group.Navigation.MoveTo(point);
}

void Teleport(Group& group, const glm::vec3& point, const glm::quat& rotation) {
    group.Navigation.TeleportTo({point, rotation});
}

// Whoever finds a case founds a squad

/// Null if there is none that is free. Special workers have none.
ZoneLockerController* FindLocker(const WorkerController& worker, const ZonesSystem& zones) {
    if (worker.model.type.kind == PeopleKind::SpecialWorker) return nullptr;
    const ZoneQuillanController* department = worker.Department(zones);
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

/// Null if the worker belongs to one.
const Group* CreateGroup(WorkerController& worker, CriminalCaseController* criminalCase, GroupType type,
                         PeopleGroupsSystem& groups, const ZonesSystem& zones) {
    if (worker.Group.IsOnGroup()) return nullptr;
    Group& group = groups.Create(type);
    if (criminalCase) group.SetCriminalCase(*criminalCase);
    if (ZoneLockerController* locker = FindLocker(worker, zones)) group.AssignLocker(*locker);
    worker.Group.AddToGroup(group);
    return &group;
}

/// Null if there is none.
const ZoneQuillanController* DepartmentOf(const Group& group, const ZonesSystem& zones) {
    const WorkerController* leader = group.LeadingWorker();
    return leader ? leader->Department(zones) : nullptr;
}

/// The case's id isn't needed: the group knows its case.
void AddMembers(Group& group, int /*criminalCaseId*/, const ZonesSystem& zones) {
    const ZoneQuillanController* department = DepartmentOf(group, zones);
    if (!department) return;
    for (WorkerController* worker : department->workers.FindFreeWorkers())
        if (std::ssize(group.People()) < department->workers.GroupSize()) worker->Group.AddToGroup(group);
}

void ShowArrestProgress(const Group& group) {
    if (group.Arrest.CurrentOperation() && group.Locker())
        group.Arrest.CurrentOperation()->ShowProgress(*group.Locker());
}
void HideArrestProgress(const Group& group) {
    if (group.Arrest.CurrentOperation()) group.Arrest.CurrentOperation()->HideProgress();
}
bool HasFinishedArrest(const Group& group) {
    return group.Arrest.CurrentOperation() && group.Arrest.CurrentOperation()->IsFinished();
}
bool HasLocker(const Group& group) {
    return group.Arrest.CurrentOperation() && group.Locker();
}

// Whom it catches

/// The most that the record allows is never drawn, unless it is the only number. A card may add some.
int CountCriminals(const CriminalCaseStaticModel& record, const ICardsSystem& cards) {
    const int count = record.minCriminals < record.maxCriminals
                          ? engine::Random::The().Int(record.minCriminals, record.maxCriminals)
                          : record.minCriminals;
    return static_cast<int>(std::nearbyint(static_cast<float>(count) * cards.Factor("RAID_CRIMINALS")));
}

void CreateCriminals(Group& group, CriminalCaseController& criminalCase, const CitySystem& cities,
                     const ICardsSystem& cards) {
    CityController* city = cities.CurrentCity();
    if (!city) return;
    for (int left = CountCriminals(criminalCase.model.staticModel, cards); left > 0; --left) {
        CriminalController* criminal = city->people.CreateCriminal(criminalCase.model.type);
        if (!criminal) return;
        criminal->ArrestFor(criminalCase);
        criminal->SpawnInWorld();
        criminal->Group.AddToGroup(group);
        group.Navigation.FallIn(*criminal);
    }
}

/// The one with most room once everybody who is on the way to it is there. A full one will do: it lets somebody go.
const ZoneCellController* FindCell(Group& group, int /*criminalCaseId*/, const ZonesSystem& zones,
                                   const PeopleGroupsSystem& groups) {
    const auto roomIn = [&](const ZoneCellController& cell) {
        auto room = cell.CapacityLeft();
        for (const auto& [id, other] : groups.All())
            if (other.get() != &group && other->Arrest.cell == &cell)
                room -= static_cast<int>(std::ranges::count(
                    other->People(), PeopleKind::Criminal, [](const auto* person) { return person->model.type.kind; }));
        return room;
    };
    int most = 0;
    group.Arrest.cell = nullptr;
    for (ZoneCellController* cell :
         zones.FindAll<ZoneCellController>([](const auto& zone) { return zone.IsBuilt() && !zone.IsSpecial(); })) {
        const int room = roomIn(*cell);
        if (group.Arrest.cell && room <= most) continue;
        group.Arrest.cell = *cell;
        most = room;
    }
    return group.Arrest.cell.Get();
}

/// One after another, as there is only one door: whoever stands nearest to it goes first.
void BringToCell(const Group& group, ZoneCellController& cell) {
    constexpr float apart = 1;       // second
    constexpr float comingOut = 2.5; // seconds, for whoever makes room
    const SlotController* door =
        cell.slots.GetRandomSlot([](const SlotController& slot) { return slot.Type() == SlotType::Entrance; });
    std::vector<std::pair<float, CriminalController*>> byWay;
    for (PeopleQuillanController* person : group.People())
        if (auto* criminal = dynamic_cast<CriminalController*>(person)) {
            criminal->sentence.AssignCell(cell);
            const bool isSeen = door && criminal->View();
            byWay.emplace_back(isSeen ? glm::distance(door->view->Position(), criminal->View()->Position()) : 0,
                               criminal);
        }
    std::ranges::sort(byWay, {}, &std::pair<float, CriminalController*>::first);
    float turn = cell.CapacityLeft() < 0 ? comingOut : 0;
    for (const auto& [way, criminal] : byWay) criminal->SetVariable("Turn", std::exchange(turn, turn + apart));
}

constexpr auto arrest = &Group::Arrest;
using Arrest = PeopleGroupArrestSubController;

const ActionType* const actions[] = {
    &ActionType::Of<Call<StartThinking>>("PeopleGroupStartThinkingAsGroup"),
    &ActionType::Of<Call<&Group::DespawnFromWorld>>("PeopleGroupStopThinkingAsGroup"),
    &ActionType::Of<Call<&PeopleGroupsSystem::Remove>>("PeopleGroupDisband"),
    &ActionType::Of<Call<FindLeader>>("PeopleGroupGetLeader"),
    &ActionType::Of<Call<&Group::SendEvent>>("PeopleGroupSendEventToGroupFSM"),
    &ActionType::Of<Call<&Group::SendEventToMembers>>("PeopleGroupSendEventToMembers"),
    &ActionType::Of<Call<MarkAsReady>>("PeopleGroupMarkAsReady"),
    &ActionType::Of<PeopleGroupWaitForReadyPeople>("PeopleGroupWaitForReadyPeople"),
    &ActionType::Of<Call<MoveToPoint>>("PeopleGroupMoveToPoint"),
    &ActionType::Of<Call<Teleport>>("PeopleGroupTeleport"),

    &ActionType::Of<Call<CreateGroup>>("WorkerCreateGroupForCriminalCase"),
    &ActionType::Of<Call<AddMembers>>("PeopleGroupAddGroupMembersForCriminalCase"),
    &ActionType::Of<Call<arrest, &Arrest::PrepareOperation>>("PeopleGroupPrepareArrestOperation"),
    &ActionType::Of<Call<arrest, &Arrest::StartOperation>>("PeopleGroupStartArrestOperation"),
    &ActionType::Of<Call<ShowArrestProgress>>("PeopleGroupShowArrestProgress"),
    &ActionType::Of<Call<HideArrestProgress>>("PeopleGroupHideArrestProgress"),
    &ActionType::Of<Call<HasFinishedArrest>>("PeopleGroupHasFinishedArrest"),
    &ActionType::Of<Call<HasFinishedArrest>>("PeopleGroupHasFinishedInterrogation"),
    &ActionType::Of<Call<HasLocker>>("PeopleGroupHasLockerAssigned"),

    &ActionType::Of<Call<CreateCriminals>>("PeopleGroupCreateArrestedCriminals"),
    &ActionType::Of<Call<FindCell>>("PeopleGroupFindCellForPrisoners"),
    &ActionType::Of<Call<BringToCell>>("PeopleGroupAssignCriminalsToCell"),
};

} // namespace
} // namespace game
