#include "game/squads/people_group.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "game/cases/criminal_case.h"
#include "game/interrogation/confession_service.h"
#include "game/people/criminal.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_kinds.h"
#include "game/vehicles/vehicles_system.h"

namespace game {

// The raid

PeopleGroupArrestSubController::PeopleGroupArrestSubController(PeopleGroupController& group)
    : Object(group), group(group) {}

void PeopleGroupArrestSubController::PrepareOperation(CriminalCaseController& criminalCase) {
    Dispose();
    WorkerController* leader = group.LeadingWorker();
    _currentOperation = _container->Make<CriminalCaseArrestOperation>(
        criminalCase, leader ? leader->AssociatedChildZone() : nullptr, *this);
    _currentOperation->PrepareArrest();
    if (leader) leader->Speed.Refresh();
}

void PeopleGroupArrestSubController::StartOperation() {
    if (!_currentOperation) return;
    if (WorkerController* leader = group.LeadingWorker()) leader->Speed.Refresh();
    _currentOperation->StartArrest();
    group.SendEventToMembers("ARREST_STARTED");
}

void PeopleGroupArrestSubController::FinishOperation() {
    if (!_currentOperation) return;
    _currentOperation->FinishArrest();
    Dispose();
    group.SendEventToMembers("ARREST_FINISHED");
}

void PeopleGroupArrestSubController::Tick(float deltaTime) {
    if (!_currentOperation) return;
    const WorkerController* leader = group.LeadingWorker();
    _currentOperation->Tick(deltaTime * (leader ? leader->Speed.WorkSpeedFactor() : 1));
}

void PeopleGroupArrestSubController::Dispose() {
    if (const auto operation = std::exchange(_currentOperation, nullptr)) operation->Dispose();
}

void PeopleGroupArrestSubController::OnArrestStarted(CriminalCaseArrestOperation&) {
    group.SendEvent("ARREST_STARTED");
}

void PeopleGroupArrestSubController::OnArrestFinished(CriminalCaseArrestOperation&) {
    group.SendEvent("ARREST_FINISHED");
}

// The questioning

void PeopleGroupInterrogationSubController::AssignInterrogationRoom(
    ZoneInterrogationRoomController& interrogationRoom) {
    _interrogationRoom = interrogationRoom;
    interrogationRoom.group.Associate(group);
    group.SetVariable("InterrogationRoomId", interrogationRoom.model.id);
}

CriminalController* PeopleGroupInterrogationSubController::Prisoner() const {
    for (PeopleQuillanController* person : group.People())
        if (auto* criminal = dynamic_cast<CriminalController*>(person)) return criminal;
    return nullptr;
}

bool PeopleGroupInterrogationSubController::TakeChairs() {
    const auto refuse = [](const char* reason) {
        engine::log::Warning("{}", reason); // an officer may have been dismissed meanwhile
        return false;
    };
    if (!_interrogationRoom) return refuse("The group has no interrogation room.");
    const auto find = [this](SlotType type) {
        return _interrogationRoom->slots.FindSlots([type](const SlotController& slot) { return slot.Type() == type; });
    };
    const auto chairs = find(SlotType::Use), stools = find(SlotType::CriminalCase);
    const PeopleQuillanController* prisoner = Prisoner();
    const auto& people = group.People();
    if (!prisoner) return refuse("The group needs a criminal to play this action");
    if (people.size() != 3) return refuse("The group need 2 quillanmen to play this action");
    if (chairs.size() < 2) return refuse("The room needs 2 quillan slots at least.");
    if (stools.empty()) return refuse("The room needs 1 criminal slot at least.");
    for (auto chair = chairs.begin(); PeopleQuillanController * person : people)
        person->Slots.AssignSlot(person == prisoner ? *stools[0] : **chair++);
    return true;
}

void PeopleGroupInterrogationSubController::AssignConfession(ConfessionController& confession) {
    _confession = confession;
    group.SetVariable("ConfessionId", confession.id);
    group.SetVariable("ConfessionType", std::string(engine::EnumName(confession.type)));
}

void PeopleGroupInterrogationSubController::FreeConfession() {
    _confession = nullptr;
    group.SetVariable("ConfessionId", -1);
    group.SetVariable("ConfessionType", std::string());
}

void PeopleGroupInterrogationSubController::Dispose() {
    if (_confession) _confessionService->RemoveConfession(_confession->type);
    if (!_interrogationRoom) return;
    for (PeopleQuillanController* person : group.People()) {
        SlotController* chair = person->Slots.AssignedSlot();
        if (chair && &chair->ownerZone == _interrogationRoom.Get()) person->Slots.FreeSlot(*chair);
    }
    _interrogationRoom->group.Free();
    _interrogationRoom->RemoveConfessionPending();
    _interrogationRoom->RefreshView();
    _interrogationRoom = nullptr;
}

// Its members

WorkerController* PeopleGroupController::LeadingWorker() const {
    return dynamic_cast<WorkerController*>(_leader);
}

void PeopleGroupController::Add(PeopleQuillanController& person) {
    if (_people.empty()) _leader = &person;
    _people.push_back(&person);
    if (_criminalCase) person.CriminalCase.AssignCriminalCase(*_criminalCase);
}

void PeopleGroupController::Remove(PeopleQuillanController& person) {
    Navigation.Forget(person);
    if (_leader == &person) _leader = nullptr;
    std::erase(_people, &person);
    std::erase(_readyPeople, &person);
    if (person.View()) person.View()->Show(); // they may have been in a vehicle
    // The arrested are still asked what they did.
    if (person.model.type.kind != PeopleKind::Criminal) person.CriminalCase.FreeCriminalCase();
}

void PeopleGroupController::SetCriminalCase(CriminalCaseController& criminalCase) {
    _criminalCase = criminalCase;
    for (PeopleQuillanController* person : _people) person->CriminalCase.AssignCriminalCase(criminalCase);
    SetVariable("CriminalCaseId", criminalCase.model.id);
}

void PeopleGroupController::AssignLocker(ZoneLockerController& locker) {
    _locker = locker;
    locker.group.Associate(*this);
    SetVariable("LockerId", locker.model.id);
}

void PeopleGroupController::MarkPersonAsReady(PeopleQuillanController& person) {
    if (std::ranges::count(_readyPeople, &person)) return;
    _readyPeople.push_back(&person);
    const SlotController* place = person.Slots.AssignedSlot();
    auto* locker = place ? dynamic_cast<ZoneLockerController*>(&place->ownerZone) : nullptr;
    if (!locker) return;
    locker->CloseDoor(place->id);
    _usedLockers.emplace_back(*locker);
}

// Its machine

void PeopleGroupController::SendEvent(std::string_view eventName) const {
    if (_view) _view->SendEvent(eventName);
}

void PeopleGroupController::SendEventToMembers(std::string_view eventName) const {
    for (PeopleQuillanController* person : std::vector(_people)) person->SendEvent(eventName);
}

engine::Machine* PeopleGroupController::SpawnInWorld() {
    if (_view) return Fsm();
    _view = _viewsPool->Spawn(type);
    if (!_view) {
        engine::log::Error("Failed to spawn group of type {} from pool", engine::EnumName(type));
        return nullptr;
    }
    _view->label = fmt::format("{} {}", engine::EnumName(type), id);
    SetVariable("GroupId", id);
    if (_criminalCase) SetVariable("CriminalCaseId", _criminalCase->model.id);
    if (_locker) SetVariable("LockerId", _locker->model.id);
    if (const auto* room = Interrogation.InterrogationRoom()) SetVariable("InterrogationRoomId", room->model.id);
    return Fsm();
}

void PeopleGroupController::DespawnFromWorld() {
    if (_view) _viewsPool->Despawn(*_view);
    _view = nullptr;
}

void PeopleGroupController::Tick(float deltaTime) {
    Arrest.Tick(deltaTime);
    Navigation.Tick(deltaTime);
    if (_view) _view->Update();
}

void PeopleGroupController::Dispose() {
    engine::log::Info("Disposing group {}", id);
    if (_view) _view->Disable();
    Arrest.Dispose();
    Interrogation.Dispose();
    _vehiclesSystem->FreeVehiclesOf(*this);
    if (_locker) _locker->group.Free();
    _locker = nullptr;
    for (const auto& locker : std::exchange(_usedLockers, {}))
        if (locker && !locker->group.HasGroupAssociated()) locker->Open(); // else another squad is out
    DespawnFromWorld();
    for (PeopleQuillanController* person : std::vector(_people)) person->Group.RemoveFromGroup();
    _criminalCase = nullptr;
}

} // namespace game
