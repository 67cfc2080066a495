#include "game/people/workers/worker.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/log.h"
#include "game/cases/case_views.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker_speed.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicles_system.h"

namespace game {

namespace log = engine::log;

const auto workerClass = PeopleClass::Of<WorkerController>(PeopleKind::Worker);

// What they carry

namespace {
std::string PointName(size_t index) {
    return fmt::format("Carry_{}", index + 1);
}
} // namespace

engine::SceneObject* WorkerTransportPointsSubController::Point(size_t index) const {
    return worker.View() ? worker.View()->Look().At(PointName(index)) : nullptr;
}

bool WorkerTransportPointsSubController::AddCriminalCase(CriminalCaseController& criminalCase) {
    if (std::ranges::count(pointsInScene, &criminalCase, &engine::Ref<CriminalCaseController>::Get)) return true;
    const auto isFree = [](const auto& carried) { return !carried; };
    const auto free = std::ranges::find_if(pointsInScene, isFree);
    if (free == pointsInScene.end()) {
        log::Error("No point available found to store criminal case in worker.");
        return false;
    }
    *free = criminalCase;
    engine::SceneObject* point = Point(static_cast<size_t>(free - pointsInScene.begin()));
    CriminalCaseView* file = criminalCase.View();
    if (!point || !file) return true;
    point->SetActive(true);
    file->CarryAt(*point);
    return true;
}

void WorkerTransportPointsSubController::RemoveCriminalCase(const CriminalCaseController& criminalCase) {
    const auto found = std::ranges::find(pointsInScene, &criminalCase, &engine::Ref<CriminalCaseController>::Get);
    if (found == pointsInScene.end()) return;
    *found = nullptr;
    if (engine::SceneObject* point = Point(static_cast<size_t>(found - pointsInScene.begin()))) point->SetActive(false);
}

void WorkerTransportPointsSubController::RefreshPoints() {
    if (!worker.View()) return;
    const auto& points = worker.View()->Look().Shape().points;
    const auto hasPoint = [&points](const std::string& name) {
        return std::ranges::any_of(points, [&name](const auto& point) { return point.name == name; });
    };
    size_t count = 0;
    while (std::cmp_less(count, worker.MaxTransportPoints()) && hasPoint(PointName(count))) ++count;
    pointsInScene.resize(count);
}

void WorkerTransportPointsSubController::Dispose() {
    for (const auto& carried : std::exchange(pointsInScene, {}))
        if (carried && carried->View() && carried->View()->IsCarried()) carried->DespawnFromWorld();
}

// What they bring from cabinet to cabinet

bool WorkerCriminalCasesTransportSubController::PrepareOperation(ZoneQuillanController& sourceZone,
                                                                 ZoneQuillanController& targetZone,
                                                                 CriminalCaseType type, SlotType slotType) {
    auto operation = engine::MakeOwned<CriminalCasesTransportOperation>(sourceZone, targetZone);
    const int hands = worker.TransportPoints.TransportCapacity();
    if (operation->CalculateCriminalCasesToTransport(type, slotType, hands).empty()) return false;
    Dispose();
    operation->PrepareTransport();
    _currentOperation = std::move(operation);
    return true;
}

void WorkerCriminalCasesTransportSubController::UnprepareOperation() {
    if (_currentOperation) _currentOperation->UnprepareTransport();
    _currentOperation.reset();
}

void WorkerCriminalCasesTransportSubController::StartOperation() {
    if (!_currentOperation) return;
    _currentOperation->StartTransport();
    for (const auto& load : _currentOperation->Loads())
        if (load.criminalCase) worker.TransportPoints.AddCriminalCase(*load.criminalCase);
}

void WorkerCriminalCasesTransportSubController::FinishOperation() {
    if (!_currentOperation) return;
    for (const auto& load : _currentOperation->Loads())
        if (load.criminalCase) worker.TransportPoints.RemoveCriminalCase(*load.criminalCase);
    _currentOperation->FinishTransport();
    _currentOperation.reset();
}

void WorkerCriminalCasesTransportSubController::Dispose() {
    if (_currentOperation && _currentOperation->HasStarted())
        FinishOperation();
    else
        UnprepareOperation();
}

// What they study

WorkerCriminalCaseProcessSubController::WorkerCriminalCaseProcessSubController(WorkerController& worker)
    : Object(worker), worker(worker) {}

void WorkerCriminalCaseProcessSubController::PrepareOperation(CriminalCaseController& criminalCase) {
    FinishOperation();
    const bool isSpecial = worker.model.type.kind == PeopleKind::SpecialWorker;
    const CriminalCaseProcessOperation::Worker who{worker.ZoneId(), worker.AssociatedChildZone(), isSpecial};
    _currentOperation = _container->Make<CriminalCaseProcessOperation>(criminalCase, who, *this);
    _currentOperation->PrepareProcess();
    log::Info("Prepared process operation for criminal case {}", criminalCase.model.id);
}

glm::vec3 WorkerCriminalCaseProcessSubController::WorkerPosition() const {
    return worker.View() ? worker.View()->Position() : glm::vec3(0);
}

void WorkerCriminalCaseProcessSubController::StartOperation() {
    if (_currentOperation && !IsWorking()) _currentOperation->StartProcess(WorkerPosition());
}

void WorkerCriminalCaseProcessSubController::FinishOperation() {
    if (const auto operation = std::exchange(_currentOperation, nullptr)) operation->FinishProcess();
}

void WorkerCriminalCaseProcessSubController::Tick(float deltaTime) {
    if (IsWorking()) _currentOperation->Tick(worker.Speed.WorkSpeedFactor() * deltaTime, WorkerPosition());
}

void WorkerCriminalCaseProcessSubController::OnProcessStarted(CriminalCaseProcessOperation&) {
    worker.SendEvent("PROCESS_STARTED");
}

void WorkerCriminalCaseProcessSubController::OnProcessFinished(CriminalCaseProcessOperation&) {
    worker.SendEvent("PROCESS_FINISHED");
}

// How fast they are

void WorkerSpeedSubController::Refresh(float movementFactor) {
    const ZoneQuillanController* place = worker.AssociatedChildZone();
    const float bonus = worker.SpeedBonus() / 100;
    _workSpeedFactor = WorkerSpeed::CalculateProcessSpeedFactor(place) + bonus;
    _movementSpeed =
        WorkerSpeed::CalculateMovementSpeed(worker.model.quillanStaticModel, place) * (1 + bonus) * movementFactor;
    if (worker.View()) worker.View()->movementSpeed = _movementSpeed;
}

// Themselves

bool WorkerController::IsWorking() const {
    return CriminalCasesTransport.IsWorking() || CriminalCaseProcess.IsWorking() || Group.IsOnGroup();
}

std::string WorkerController::ZoneId() const {
    const auto* id = Fsm() ? Fsm()->Variable<std::string>("ZoneId") : nullptr;
    return id ? *id : "";
}

ZoneQuillanController* WorkerController::Department(const ZonesSystem& zones) const {
    return zones.Find(ZoneId());
}

void WorkerController::AssociateWithChildZone(ZoneQuillanController& zone) {
    _associatedChildZone = zone;
    SetVariable("AssociatedChildZoneId", zone.model.id);
    zone.workers.AssociateWorker(*this);
    Speed.Refresh();
    auto* locker = dynamic_cast<ZoneLockerController*>(&zone);
    if (!locker) return;
    const ZoneQuillanController* department = zone.hierarchy.ParentZone();
    if (department && department->IsFor(Purpose::Arrest))
        locker->Open(); // for a squad
    else
        locker->Close();
}

void WorkerController::FreeFromChildZone() {
    ZoneQuillanController* zone = AssociatedChildZone();
    if (!zone) return;
    SetVariable("AssociatedChildZoneId", std::string());
    zone->workers.FreeWorkerAssociation(*this);
    if (auto* locker = dynamic_cast<ZoneLockerController*>(zone)) locker->Open();
    _associatedChildZone = nullptr;
}

void WorkerController::SpawnInWorldInternal() {
    TransportPoints.RefreshPoints();
    Speed.Refresh();
}

void WorkerController::TickInternal(float deltaTime) {
    CriminalCaseProcess.Tick(deltaTime);
}

void WorkerController::DisposeInternal() {
    if (Group.IsOnGroup())
        LeaveGroup(); // whose file isn't theirs alone
    else
        FreeCriminalCase();
    SendEvent("FIRE"); // their machine gives back what only it knows of
    PeopleQuillanController::DisposeInternal();
    FreeFromChildZone();
    CriminalCasesTransport.Dispose();
    CriminalCaseProcess.FinishOperation();
    TransportPoints.Dispose();
}

/// An arrest goes on without a member. Without its leader it ends, as any other group does when anybody leaves: its
/// machine looks after the file and the prisoners within this call.
void WorkerController::LeaveGroup() {
    const PeopleGroupController& group = *Group.Group();
    const bool isLeader = group.Leader() == this;
    if (!isLeader && group.type == GroupType::Arrest) return;
    if (isLeader) _vehiclesSystem->FreeVehiclesOf(group);
    group.SendEvent("DISBAND");
    if (!isLeader) return;
    log::Info("Dissolving group by the leader.");
    _groupsSystem->Remove(group.id);
}

/// A file that has its place is there for others again. One that nobody else knows of is lost.
void WorkerController::FreeCriminalCase() {
    CriminalCaseController* criminalCase = CriminalCase.CriminalCase();
    if (!criminalCase) return;
    if (criminalCase->Storage.SlotStoredIn())
        criminalCase->Storage.PutBack();
    else
        _criminalCasesSystem->Remove(criminalCase->model.id);
    CriminalCase.FreeCriminalCase();
}

} // namespace game
