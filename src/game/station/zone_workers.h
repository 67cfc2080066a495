#pragma once

#include <functional>
#include <glm/vec3.hpp>
#include <vector>

#include "engine/inject/container.h"

namespace game {

class CitySystem;
class PeopleSystem;
class WorkerController;
class ZoneQuillanController;
struct IZonesEventsListenerProxy;

/// The staff of a department, which comes and goes by groups. What stands in the department has places for them.
class ZoneWorkersSubController {
public:
    using Filter = std::function<bool(const WorkerController&)>;

    explicit ZoneWorkersSubController(ZoneQuillanController& zone) : zone(zone) {}

    int GroupSize() const;
    int WorkerGroupsHired() const;
    int WorkerGroupsCapacity() const;
    int WorkersHired() const { return WorkerGroupsHired() * GroupSize(); }
    /// With those for whom the game data has no room just now: they are back when it has.
    int WorkerGroupsToSave() const { return WorkerGroupsHired() + _groupsWithoutRoom; }
    /// Of the zone and all that is built in it.
    int WorkersCapacity() const;
    /// There is room for a whole group.
    bool CanHireWorkers() const { return WorkerGroupsHired() < WorkerGroupsCapacity(); }

    /// One group more, if there is room for it.
    void HireWorkers();
    /// One group less: first those without a squad, then one squad after the other, its leader last.
    /// Whoever is removed in any other way still counts as hired, and is back after the next load.
    void FireWorkers();
    /// Those whom the zone has hired come to work, if there is room for them: after a load.
    void SpawnHiredWorkers();

    /// In the order in which they came.
    std::vector<WorkerController*> FindWorkers(const Filter& filter) const;
    /// Those who do nothing that matters.
    std::vector<WorkerController*> FindFreeWorkers() const;
    /// Null if there aren't so many.
    WorkerController* GetWorkerByIndex(int index) const;
    /// In a game hour.
    double CalculateMoneySpentInSalaries() const;
    /// To be called when something near them was built.
    void RefreshWorkers() const;

    // Of a desk, a locker and the like: who has their place there

    void AssociateWorker(WorkerController& worker);
    void FreeWorkerAssociation(const WorkerController& worker);
    bool HasAssociatedWorker(const WorkerController& worker) const;
    bool HasAssociatedMaxAmountOfWorkers() const;

    void Dispose();

private:
    void SpawnWorker();
    ZoneQuillanController* FindChildZoneWithRoom() const;
    glm::vec3 FindSpawnPoint(const WorkerController& worker) const;

    ZoneQuillanController& zone;
    std::vector<engine::Ref<WorkerController>> workersInScene;
    std::vector<engine::Ref<WorkerController>> workersAssociated;
    int _groupsWithoutRoom = 0;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<IZonesEventsListenerProxy> _listener;
};

} // namespace game
