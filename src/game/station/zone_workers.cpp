#include "game/station/zone_workers.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "framework/text/words.h"
#include "game/city/city_system.h"
#include "game/people/people_system.h"
#include "game/people/walking/unit_walk.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_group.h"
#include "game/station/zone_controller.h"
#include "game/station/zone_events.h"

namespace game {

// How many there are, and could be

int ZoneWorkersSubController::GroupSize() const {
    return zone.model.quillanStaticModel.workerGroupSize;
}

int ZoneWorkersSubController::WorkerGroupsHired() const {
    return zone.model.workersHiredCount;
}

int ZoneWorkersSubController::WorkerGroupsCapacity() const {
    return GroupSize() > 0 ? WorkersCapacity() / GroupSize() : 0;
}

int ZoneWorkersSubController::WorkersCapacity() const {
    if (!zone.IsBuilt()) return 0;
    constexpr int64_t most = UnitWalkSystem::MAX_SIMULATENOUS_PEOPLE; // whatever the game data says
    int64_t capacity = zone.model.GetWorkersCapacity(zone.model.level);
    for (const ZoneQuillanController* child : zone.hierarchy.Children()) capacity += child->workers.WorkersCapacity();
    return static_cast<int>(std::min(capacity, most));
}

// They come

void ZoneWorkersSubController::HireWorkers() {
    if (!CanHireWorkers()) return;
    for (int i = 0; i < GroupSize(); ++i) SpawnWorker();
    ++zone.model.workersHiredCount;
    _listener->OnWorkersHired();
}

void ZoneWorkersSubController::SpawnHiredWorkers() {
    const int saved = std::clamp(WorkerGroupsHired(), 0, int{UnitWalkSystem::MAX_SIMULATENOUS_PEOPLE});
    zone.model.workersHiredCount = std::min(saved, WorkerGroupsCapacity());
    _groupsWithoutRoom = saved - WorkerGroupsHired();
    for (int i = 0; i < WorkersHired(); ++i) SpawnWorker();
}

void ZoneWorkersSubController::SpawnWorker() {
    const CityController* city = _citySystem->CurrentCity();
    const std::string type = ToUpper(zone.model.quillanStaticModel.workerType);
    auto* worker = dynamic_cast<WorkerController*>(
        _peopleSystem->Create(fmt::format("C{:02}_{}", city ? city->model.level : 0, type)));
    if (!worker) return engine::log::Error("Failed to spawn worker.");
    workersInScene.emplace_back(worker);
    worker->SpawnInWorld();
    worker->SetVariable("ZoneId", zone.model.id);
    if (ZoneQuillanController* child = FindChildZoneWithRoom())
        worker->AssociateWithChildZone(*child);
    else
        engine::log::Error("Failed to find child zone to associated with worker {}",
                           worker->model.quillanStaticModel.type);
    worker->Navigation.Teleport(FindSpawnPoint(*worker), {1, 0, 0, 0});
}

ZoneQuillanController* ZoneWorkersSubController::FindChildZoneWithRoom() const {
    const auto hasRoom = [](const ZoneQuillanController* child) {
        return child->IsBuilt() && !child->workers.HasAssociatedMaxAmountOfWorkers() &&
               child->model.GetWorkersCapacity(child->model.level) > 0;
    };
    const auto& children = zone.hierarchy.Children();
    const auto found = std::ranges::find_if(children, hasRoom);
    return found == children.end() ? nullptr : *found;
}

/// The last place is for whoever waits there, or comes to them.
glm::vec3 ZoneWorkersSubController::FindSpawnPoint(const WorkerController& worker) const {
    const auto isForStaff = [](const SlotController& slot) {
        return slot.Type() == SlotType::Spawn || slot.Type() == SlotType::Use || slot.Type() == SlotType::Vesk;
    };
    const auto isSeen = [](const SlotController& slot) { return static_cast<bool>(slot.view); };
    const ZoneQuillanController* child = worker.AssociatedChildZone();
    auto places = child ? child->slots.FindSlots(isSeen) : zone.slots.FindSlots(isForStaff);
    if (places.size() > 1) places.pop_back();
    return places.empty() ? glm::vec3(0) : (*engine::Random::The().Any(places))->view->Position();
}

// They go

void ZoneWorkersSubController::FireWorkers() {
    const auto size = static_cast<size_t>(GroupSize());
    auto leaving = FindWorkers([](const WorkerController& worker) { return !worker.Group.IsOnGroup(); });
    while (leaving.size() > size) leaving.erase(engine::Random::The().Any(leaving));
    auto squads = FindWorkers([](const WorkerController& worker) { return worker.Group.IsOnGroup(); });
    std::ranges::sort(squads, {}, [](const WorkerController* worker) {
        const PeopleGroupController& squad = *worker->Group.Group();
        return std::pair(squad.id, squad.Leader() == worker);
    });
    squads.resize(std::min(squads.size(), size - leaving.size()));
    leaving.insert(leaving.end(), squads.begin(), squads.end());
    if (leaving.empty()) return;
    for (const WorkerController* worker : leaving) {
        std::erase(workersInScene, worker);
        _peopleSystem->Remove(worker->model.id);
    }
    --zone.model.workersHiredCount;
    _listener->OnWorkersFired();
}

void ZoneWorkersSubController::Dispose() {
    for (const auto& worker : std::exchange(workersInScene, {}))
        if (worker) _peopleSystem->Remove(worker->model.id);
}

// Who they are

std::vector<WorkerController*> ZoneWorkersSubController::FindWorkers(const Filter& filter) const {
    std::vector<WorkerController*> found;
    for (const auto& worker : workersInScene)
        if (worker && filter(*worker)) found.push_back(worker.Get());
    return found;
}

std::vector<WorkerController*> ZoneWorkersSubController::FindFreeWorkers() const {
    return FindWorkers([](const WorkerController& worker) { return !worker.IsWorking(); });
}

WorkerController* ZoneWorkersSubController::GetWorkerByIndex(int index) const {
    return index >= 0 && index < std::ssize(workersInScene) ? workersInScene[static_cast<size_t>(index)].Get()
                                                            : nullptr;
}

double ZoneWorkersSubController::CalculateMoneySpentInSalaries() const {
    double sum = 0;
    for (const auto& worker : workersInScene)
        if (worker) sum += worker->model.quillanStaticModel.moneyConsumed;
    return sum;
}

void ZoneWorkersSubController::RefreshWorkers() const {
    for (const auto& worker : workersInScene)
        if (worker) worker->Speed.Refresh();
}

// Whose place it is

void ZoneWorkersSubController::AssociateWorker(WorkerController& worker) {
    if (!HasAssociatedWorker(worker)) workersAssociated.emplace_back(worker);
}

void ZoneWorkersSubController::FreeWorkerAssociation(const WorkerController& worker) {
    std::erase(workersAssociated, &worker);
}

bool ZoneWorkersSubController::HasAssociatedWorker(const WorkerController& worker) const {
    return std::ranges::count(workersAssociated, &worker, &engine::Ref<WorkerController>::Get) > 0;
}

bool ZoneWorkersSubController::HasAssociatedMaxAmountOfWorkers() const {
    const ZoneQuillanController* department = zone.hierarchy.ParentZone();
    return std::cmp_greater_equal(workersAssociated.size(), department ? department->workers.GroupSize() : 1);
}

} // namespace game
