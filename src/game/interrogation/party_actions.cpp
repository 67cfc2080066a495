#include "engine/machine/call.h"
#include "engine/world/animator.h"
#include "game/interrogation/confession_service.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

/// How a prisoner is fetched and questioned: by two officers, in a room of theirs.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::log::Error;
using engine::log::Warning;

// Whoever has time forms a party

/// The prisoner who has most time left, with their cell and their place there. Whoever certainly confesses goes first.
std::optional<std::tuple<int, std::string, int>> SelectCriminal(const WorkerController&, const ZonesSystem& zones,
                                                                const ConfessionService& confessions) {
    const CriminalController* chosen = nullptr;
    std::pair<bool, int> most(false, 0);
    for (const ZoneCellController* cell : zones.FindAll<ZoneCellController>())
        for (const CriminalController* criminal : cell->CriminalsInside()) {
            const int left = criminal->sentence.SentenceRemainingGameTime();
            if (criminal->Group.IsOnGroup() || left <= 0) continue;
            const std::pair rank(confessions.IsPromised(criminal->criminalType), left);
            if (rank <= most) continue;
            chosen = criminal;
            most = rank;
        }
    if (!chosen) return {};
    const SlotController* slot = chosen->Slots.AssignedSlot();
    return {{chosen->model.id, chosen->sentence.Cell()->model.id, slot ? slot->id : 0}};
}

/// Null if there is none that is free.
ZoneInterrogationRoomController* FindRoom(const ZoneQuillanController& department) {
    for (ZoneQuillanController* child : department.hierarchy.Children()) {
        auto* room = dynamic_cast<ZoneInterrogationRoomController*>(child);
        if (room && room->IsFree()) return room;
    }
    return nullptr;
}

/// Null if somebody or something is missing.
PeopleGroupController* CreateGroup(WorkerController& worker, CriminalController* criminal, GroupType type,
                                   PeopleGroupsSystem& groups, const ZonesSystem& zones) {
    const ZoneQuillanController* department = worker.Department(zones);
    ZoneInterrogationRoomController* room = department ? FindRoom(*department) : nullptr;
    if (!room || !criminal || criminal->Group.IsOnGroup() || worker.Group.IsOnGroup()) return nullptr;

    PeopleGroupController& group = groups.Create(type);
    group.Interrogation.AssignInterrogationRoom(*room);
    criminal->SelectedForInterrogatory = true;
    worker.Group.AddToGroup(group);
    criminal->Group.AddToGroup(group);
    for (WorkerController* colleague : department->workers.FindFreeWorkers())
        if (std::ssize(group.People()) - 1 < department->workers.GroupSize()) colleague->Group.AddToGroup(group);
    return &group;
}

// Its way to the room

const CriminalController* FindPrisoner(const PeopleGroupController& group) {
    const CriminalController* criminal = group.Interrogation.Prisoner();
    if (!criminal) Warning("Failed to find criminal inside the group");
    return criminal;
}

/// Nobody goes if somebody or something is missing. The group knows its room; the speed is a multiple of the leader's.
void MoveToRoom(PeopleGroupController& group, const std::string& /*roomId*/, bool hasToChangeSpeed, float speed) {
    if (!group.Interrogation.TakeChairs()) return;
    if (WorkerController* leader = group.LeadingWorker(); leader && hasToChangeSpeed) {
        leader->Speed.Refresh(speed);
        group.Navigation.KeepPace();
    }
    std::vector<PeopleGroupNavigationSubController::Place> places;
    for (const PeopleQuillanController* person : group.People()) {
        const SlotView& chair = *person->Slots.AssignedSlot()->view;
        places.push_back({chair.Position(), chair.Rotation()});
    }
    group.Navigation.MoveTo(places);
}

/// They sit down, wherever they have got to.
void SitDown(const PeopleGroupController& group) {
    for (PeopleQuillanController* person : group.People()) {
        const SlotController* slot = person->Slots.AssignedSlot();
        if (!slot || !slot->view) {
            Error("No slot assigned for person {}", person->model.id);
            continue;
        }
        const SlotPlace seat = slot->view->RemotePlace(); // the place itself if it isn't remote
        person->Navigation.Settle(seat.position, seat.rotation);
        if (!slot->view->animationName.empty()) person->Animation.EnableState(slot->view->animationName);
    }
}

/// The bodies of those who sit there: who leads, their partner, and the criminal.
using Actor = engine::Ref<engine::SceneObject>;
std::tuple<Actor, Actor, Actor> FindActors(const PeopleGroupController& group) {
    Actor leader, partner, criminal;
    for (const PeopleQuillanController* person : group.People()) {
        if (!person->View()) continue;
        const bool isWorker = dynamic_cast<const WorkerController*>(person);
        (!isWorker ? criminal : person == group.Leader() ? leader : partner) = person->View()->Animator().Host();
    }
    return {leader, partner, criminal};
}

// What comes of it

void CountInterrogation(const CriminalController& criminal, GameplayStatisticsService& statisticsService) {
    statisticsService.OnInterrogationFinished(criminal.criminalType);
}

/// A confession, if one is due; else money for the time that the prisoner won't sit any more.
std::optional<std::tuple<std::string, int>> CreateOutcome(const CriminalController& criminal,
                                                          ZoneInterrogationRoomController& room, bool mayConfess,
                                                          ConfessionService& confessionService) {
    if (mayConfess && confessionService.CanGenerateConfession(criminal.criminalType)) {
        const ConfessionController& confession = confessionService.GenerateConfession(criminal.criminalType);
        room.ShowConfessionPending();
        return {{std::string(engine::EnumName(confession.type)), confession.id}};
    }
    room.AddGeneratedMoney(criminal.CalculateMoneyLeft());
    return {};
}

void AssignConfession(PeopleGroupController& group, ConfessionController* confession) {
    if (confession) group.Interrogation.AssignConfession(*confession);
}

void FreeConfession(PeopleGroupController& group) {
    group.Interrogation.FreeConfession();
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<SelectCriminal>>("WorkerSelectCriminalFromDungeon"),
    &ActionType::Of<Call<CreateGroup>>("WorkerCreateGroupForInterrogation"),
    &ActionType::Of<Call<FindPrisoner>>("GetCriminalFromInterrogationGroup"),
    &ActionType::Of<Call<MoveToRoom>>("PeopleGroupMoveToInterrogationSlots"),
    &ActionType::Of<Call<SitDown>>("PeopleGroupUseInterrogationSlots"),
    &ActionType::Of<Call<FindActors>>("GetInterrogatoryActors"),
    &ActionType::Of<Call<CountInterrogation>>("AddInterrogationStatisticAction"),
    &ActionType::Of<Call<CreateOutcome>>("CreateInterrogationOutcomeAction"),
    &ActionType::Of<Call<AssignConfession>>("PeopleGroupAssignConfession"),
    &ActionType::Of<Call<FreeConfession>>("PeopleGroupFreeConfession"),
    &ActionType::Of<Call<&ZoneInterrogationRoomController::RefreshView>>("RefreshInterrogationRoomAction"),
};

} // namespace
} // namespace game
