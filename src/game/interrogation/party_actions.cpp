#include "engine/world/animator.h"
#include "game/interrogation/confession_service.h"
#include "game/people/criminal.h"
#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/group_action.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"

/// How a prisoner is fetched and questioned: by two officers, in a room of theirs.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Error;
using engine::log::Warning;

// Whoever has time founds a party

/// The one who has most time left.
struct WorkerSelectCriminalFromDungeon final : PersonAction<WorkerController> {
    Out<int> storeCriminalId;
    Out<std::string> storeCellId;
    Out<int> storeCellSlotId;
    MachineEvent onCriminalSelectedEvent, onNoCriminalEvent;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("storeCriminalId", storeCriminalId)("storeCellId", storeCellId)("storeCellSlotId", storeCellSlotId);
        p("onCriminalSelectedEvent", onCriminalSelectedEvent)("onNoCriminalEvent", onNoCriminalEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const CriminalController* chosen = nullptr;
        int longest = 0;
        for (const ZoneCellController* cell : zonesSystem->FindAll<ZoneCellController>())
            for (const CriminalController* criminal : cell->CriminalsInside()) {
                if (criminal->Group.IsOnGroup() || criminal->sentence.SentenceRemainingGameTime() <= longest) continue;
                chosen = criminal;
                longest = criminal->sentence.SentenceRemainingGameTime();
            }
        if (!chosen) return Send(onNoCriminalEvent);
        const SlotController* slot = chosen->Slots.AssignedSlot();
        storeCriminalId = chosen->model.id;
        storeCellId = chosen->sentence.Cell()->model.id;
        storeCellSlotId = slot ? slot->id : 0;
        Send(onCriminalSelectedEvent);
    }
};

struct WorkerCreateGroupForInterrogation final : PersonAction<WorkerController> {
    In<int> criminalId;
    In<GroupType> groupType;
    Out<int> storeGroupId;
    MachineEvent onGroupCreatedEvent, onGroupNotCreatedEvent;
    Injected<PeopleGroupsSystem> groupsSystem;
    Injected<PeopleSystem> peopleSystem;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("criminalId", criminalId)("groupType", groupType)("storeGroupId", storeGroupId);
        p("onGroupCreatedEvent", onGroupCreatedEvent)("onGroupNotCreatedEvent", onGroupNotCreatedEvent);
    }
    void OnEnterInternal(WorkerController& worker) override {
        const ZoneQuillanController* department = FindDepartment(*zonesSystem, &worker);
        ZoneInterrogationRoomController* room = department ? FindRoom(*department) : nullptr;
        auto* criminal = peopleSystem->Find<CriminalController>(criminalId);
        if (!room || !criminal || criminal->Group.IsOnGroup() || worker.Group.IsOnGroup())
            return Send(onGroupNotCreatedEvent);

        PeopleGroupController& group = groupsSystem->Create(groupType);
        group.Interrogation.AssignInterrogationRoom(*room);
        criminal->SelectedForInterrogatory = true;
        worker.Group.AddToGroup(group);
        criminal->Group.AddToGroup(group);
        for (WorkerController* colleague : department->workers.FindFreeWorkers())
            if (std::ssize(group.People()) - 1 < department->workers.GroupSize()) colleague->Group.AddToGroup(group);
        storeGroupId = group.id;
        Send(onGroupCreatedEvent);
    }

private:
    /// Null if there is none that is free.
    static ZoneInterrogationRoomController* FindRoom(const ZoneQuillanController& department) {
        for (ZoneQuillanController* child : department.hierarchy.Children()) {
            auto* room = dynamic_cast<ZoneInterrogationRoomController*>(child);
            if (room && room->IsFree()) return room;
        }
        return nullptr;
    }
};

// Its way to the room

struct GetCriminalFromInterrogationGroup final : GroupAction {
    Out<int> criminalId;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("criminalId", criminalId);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (const CriminalController* criminal = group.Interrogation.Prisoner())
            criminalId = criminal->model.id;
        else
            Warning("Failed to find criminal inside the group");
    }
};

/// Nobody goes if somebody or something is missing.
struct PeopleGroupMoveToInterrogationSlots final : GroupAction {
    In<std::string> interrogationRoomId; // the group knows it
    In<bool> hasToChangeSpeed;
    In<float> speed; // times that of the leader

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("interrogationRoomId", interrogationRoomId)("hasToChangeSpeed", hasToChangeSpeed)("speed", speed);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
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
};

/// They sit down, wherever they have got to.
struct PeopleGroupUseInterrogationSlots final : GroupAction {
    void OnEnterInternal(PeopleGroupController& group) override {
        for (PeopleQuillanController* person : group.People()) {
            const SlotController* slot = person->Slots.AssignedSlot();
            if (!slot || !slot->view) {
                Error("No slot assigned for person {}", person->model.id);
                continue;
            }
            person->Navigation.Teleport(slot->view->Position(), slot->view->Rotation());
            person->Animation.EnableState(slot->view->animationName);
        }
    }
};

/// The bodies of those who sit there.
struct GetInterrogatoryActors final : GroupAction {
    using Actor = engine::Ref<engine::SceneObject>;
    Out<Actor> storeQuillanLeader, storeQuillanPartner, storeCriminal;

    void List(Parameters& p) override {
        GroupAction::List(p);
        p("storeQuillanLeader", storeQuillanLeader)("storeQuillanPartner", storeQuillanPartner);
        p("storeCriminal", storeCriminal);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        for (const PeopleQuillanController* person : group.People()) {
            if (!person->View()) continue;
            const Actor actor = person->View()->Animator().Host();
            if (!dynamic_cast<const WorkerController*>(person))
                storeCriminal = actor;
            else if (person == group.Leader())
                storeQuillanLeader = actor;
            else
                storeQuillanPartner = actor;
        }
    }
};

// What comes of it

struct AddInterrogationStatisticAction final : PersonAction<CriminalController> {
    Injected<GameplayStatisticsService> statisticsService;
    void OnEnterInternal(CriminalController& criminal) override {
        statisticsService->OnInterrogationFinished(criminal.criminalType);
    }
};

/// A confession, if one is due; else money for the time that the prisoner won't sit any more.
struct CreateInterrogationOutcomeAction final : PersonAction<CriminalController> {
    In<std::string> zoneId;
    In<bool> mayConfess;
    Out<std::string> confessionType;
    Out<int> storeConfessionId;
    MachineEvent confessionEvent, moneyEvent;
    Injected<ZonesSystem> zonesSystem;
    Injected<ConfessionService> confessionService;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("zoneId", zoneId)("mayConfess", mayConfess);
        p("confessionType", confessionType)("storeConfessionId", storeConfessionId);
        p("confessionEvent", confessionEvent)("moneyEvent", moneyEvent);
    }
    void OnEnterInternal(CriminalController& criminal) override {
        auto* room = dynamic_cast<ZoneInterrogationRoomController*>(zonesSystem->Find(zoneId.Get()));
        if (!room) return Error("Zone not found:{}", zoneId.Get());
        if (mayConfess && confessionService->CanGenerateConfession(criminal.criminalType)) {
            const ConfessionController& confession = confessionService->GenerateConfession(criminal.criminalType);
            storeConfessionId = confession.id;
            confessionType = std::string(engine::EnumName(confession.type));
            room->ShowConfessionPending();
            return Send(confessionEvent);
        }
        room->AddGeneratedMoney(criminal.CalculateMoneyLeft());
        Send(moneyEvent);
    }
};

struct PeopleGroupAssignConfession final : GroupAction {
    In<std::string> confessionType;
    Injected<ConfessionService> confessionService;
    void List(Parameters& p) override {
        GroupAction::List(p);
        p("confessionType", confessionType);
    }
    void OnEnterInternal(PeopleGroupController& group) override {
        if (auto* confession = confessionService->GetCurrentConfession(ToCriminalCaseType(confessionType.Get())))
            group.Interrogation.AssignConfession(*confession);
    }
};

struct PeopleGroupFreeConfession final : GroupAction {
    void OnEnterInternal(PeopleGroupController& group) override { group.Interrogation.FreeConfession(); }
};

struct RefreshInterrogationRoomAction final : engine::Action {
    In<std::string> interrogationRoomId;
    Injected<ZonesSystem> zonesSystem;
    void List(Parameters& p) override { p("interrogationRoomId", interrogationRoomId); }
    void OnEnter() override {
        const auto* room = dynamic_cast<ZoneInterrogationRoomController*>(zonesSystem->Find(interrogationRoomId.Get()));
        if (!room) return Error("Zone with id {} not found", interrogationRoomId.Get());
        room->RefreshView();
    }
};

const ActionType* const actions[] = {
    &ActionType::Of<WorkerSelectCriminalFromDungeon>("WorkerSelectCriminalFromDungeon"),
    &ActionType::Of<WorkerCreateGroupForInterrogation>("WorkerCreateGroupForInterrogation"),
    &ActionType::Of<GetCriminalFromInterrogationGroup>("GetCriminalFromInterrogationGroup"),
    &ActionType::Of<PeopleGroupMoveToInterrogationSlots>("PeopleGroupMoveToInterrogationSlots"),
    &ActionType::Of<PeopleGroupUseInterrogationSlots>("PeopleGroupUseInterrogationSlots"),
    &ActionType::Of<GetInterrogatoryActors>("GetInterrogatoryActors"),
    &ActionType::Of<AddInterrogationStatisticAction>("AddInterrogationStatisticAction"),
    &ActionType::Of<CreateInterrogationOutcomeAction>("CreateInterrogationOutcomeAction"),
    &ActionType::Of<PeopleGroupAssignConfession>("PeopleGroupAssignConfession"),
    &ActionType::Of<PeopleGroupFreeConfession>("PeopleGroupFreeConfession"),
    &ActionType::Of<RefreshInterrogationRoomAction>("RefreshInterrogationRoomAction"),
};

} // namespace
} // namespace game
