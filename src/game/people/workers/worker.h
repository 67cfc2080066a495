#pragma once

#include "game/cases/case_process.h"
#include "game/cases/case_transport.h"
#include "game/people/person.h"

/// The station's staff. A department hires them and gives them a place in it; what they do there is told by their
/// machine.
namespace game {

class CriminalCasesSystem;
class PeopleGroupsSystem;
class VehiclesSystem;
class WorkerController;
class ZonesSystem;

/// Where somebody carries files: the points "Carry_1" and on of their body.
class WorkerTransportPointsSubController {
public:
    explicit WorkerTransportPointsSubController(WorkerController& worker) : worker(worker) {}

    int TransportCapacity() const { return static_cast<int>(pointsInScene.size()); }
    /// From now on the file goes along. False, with an error in the log, if there is no room for it.
    bool AddCriminalCase(CriminalCaseController& criminalCase);
    /// It is out of sight until somebody puts it somewhere.
    void RemoveCriminalCase(const CriminalCaseController& criminalCase);

    /// To be called when the body has changed, or how much they may carry.
    void RefreshPoints();
    void Dispose();

private:
    engine::SceneObject* Point(size_t index) const;

    WorkerController& worker;
    std::vector<engine::Ref<CriminalCaseController>> pointsInScene; ///< what is carried at each; null: it is free
};

/// The files that somebody brings from one cabinet to another.
class WorkerCriminalCasesTransportSubController {
public:
    explicit WorkerCriminalCasesTransportSubController(WorkerController& worker) : worker(worker) {}

    /// Null if there is none.
    CriminalCasesTransportOperation* CurrentOperation() const { return _currentOperation.get(); }
    bool IsWorking() const { return _currentOperation && !_currentOperation->IsFinished(); }

    /// Reserves as many files of a type as they can carry, and places for them. False, and nothing has changed, if
    /// there are none.
    bool PrepareOperation(ZoneQuillanController& sourceZone, ZoneQuillanController& targetZone, CriminalCaseType type,
                          SlotType slotType);
    /// They won't go: files and places are free again.
    void UnprepareOperation();
    /// Takes the files.
    void StartOperation();
    /// Puts them into their places.
    void FinishOperation();
    void Dispose();

private:
    WorkerController& worker;
    engine::Owned<CriminalCasesTransportOperation> _currentOperation;
};

/// The case that somebody studies, one level at a time. Their machine hears of its start and end.
class WorkerCriminalCaseProcessSubController final : public engine::Object, public ICriminalCaseProcessEventsListener {
public:
    explicit WorkerCriminalCaseProcessSubController(WorkerController& worker);

    /// Null if there is none.
    CriminalCaseProcessOperation* CurrentOperation() const { return _currentOperation.get(); }
    bool IsWorking() const { return _currentOperation && _currentOperation->IsProcessing(); }

    /// Nobody else takes the file from now on.
    void PrepareOperation(CriminalCaseController& criminalCase);
    void StartOperation();
    /// Also before its time, or before it has begun.
    void FinishOperation();
    void Tick(float deltaTime);

private:
    void OnProcessStarted(CriminalCaseProcessOperation& operation) override;
    void OnProcessFinished(CriminalCaseProcessOperation& operation) override;
    glm::vec3 WorkerPosition() const;

    WorkerController& worker;
    engine::Owned<CriminalCaseProcessOperation> _currentOperation;
    engine::Injected<engine::Container> _container;
};

/// How fast somebody is. It follows from their place and from what stands around it, as of the last Refresh.
class WorkerSpeedSubController {
public:
    explicit WorkerSpeedSubController(WorkerController& worker) : worker(worker) {}

    float WorkSpeedFactor() const { return _workSpeedFactor; }
    float MovementSpeed() const { return _movementSpeed; } ///< units a second
    void Refresh(float movementFactor = 1);

private:
    WorkerController& worker;
    float _workSpeedFactor = 1;
    float _movementSpeed = 1;
};

class WorkerController : public PeopleQuillanController {
public:
    using PeopleQuillanController::PeopleQuillanController;

    WorkerCriminalCasesTransportSubController CriminalCasesTransport{*this};
    WorkerTransportPointsSubController TransportPoints{*this};
    WorkerCriminalCaseProcessSubController CriminalCaseProcess{*this};
    WorkerSpeedSubController Speed{*this};

    /// They study or carry files, or belong to a squad, even one that waits.
    bool IsWorking() const;
    /// The department that hired them; empty: none.
    std::string ZoneId() const;
    /// The same; null if there is none.
    ZoneQuillanController* Department(const ZonesSystem& zones) const;

    /// Their desk, locker, window or room; null if they have none.
    ZoneQuillanController* AssociatedChildZone() const { return _associatedChildZone.Get(); }
    /// Call FreeFromChildZone first, or nobody else ever gets the place that they had.
    void AssociateWithChildZone(ZoneQuillanController& zone);
    void FreeFromChildZone();

    /// How many files they may carry, if their body has room for them.
    virtual int MaxTransportPoints() const { return 2; }
    /// So many per cent faster they work and walk than their place makes them.
    virtual float SpeedBonus() const { return 0; }

protected:
    void SpawnInWorldInternal() override;
    void TickInternal(float deltaTime) override;
    void DisposeInternal() override;

private:
    void LeaveGroup();
    void FreeCriminalCase();

    engine::Ref<ZoneQuillanController> _associatedChildZone;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<PeopleGroupsSystem> _groupsSystem;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
};

} // namespace game
