#pragma once

#include "engine/machine/machine.h"
#include "game/cases/case_arrest.h"
#include "game/squads/group_navigation.h"

namespace game {

class ConfessionController;
class ConfessionService;
class CriminalController;
class PeopleGroupViewsPool;
class PeopleQuillanController;
class VehiclesSystem;
class WorkerController;
class ZoneCellController;
class ZoneInterrogationRoomController;
class ZoneLockerController;

/// As machines name them.
enum class GroupType { Unknown, Arrest, Interrogation };

/// The raid that a squad makes. The machines of the squad and of its members hear of its start, the squad's also of its
/// end.
class PeopleGroupArrestSubController final : public engine::Object, public ICriminalCaseArrestEventsListener {
public:
    explicit PeopleGroupArrestSubController(PeopleGroupController& group);

    engine::Ref<ZoneCellController> cell; ///< to which it brings whom it has caught

    /// Null if there is none.
    CriminalCaseArrestOperation* CurrentOperation() const { return _currentOperation.get(); }
    void PrepareOperation(CriminalCaseController& criminalCase);
    void StartOperation();
    /// Before its time, too. All members hear of it.
    void FinishOperation();
    /// At the leader's pace.
    void Tick(float deltaTime);
    void Dispose();

private:
    void OnArrestStarted(CriminalCaseArrestOperation& arrest) override;
    void OnArrestFinished(CriminalCaseArrestOperation& arrest) override;

    PeopleGroupController& group;
    engine::Owned<CriminalCaseArrestOperation> _currentOperation;
    engine::Injected<engine::Container> _container;
};

/// The questioning that a party makes: where, and what the prisoner is ready to tell the player.
class PeopleGroupInterrogationSubController final {
public:
    explicit PeopleGroupInterrogationSubController(PeopleGroupController& group) : group(group) {}

    /// Null if there is none.
    ZoneInterrogationRoomController* InterrogationRoom() const { return _interrogationRoom.Get(); }
    void AssignInterrogationRoom(ZoneInterrogationRoomController& interrogationRoom);
    /// Whom they question; null if there is nobody.
    CriminalController* Prisoner() const;
    /// Two officers and a prisoner get a chair each, and have yet to go there. False, with the reason in the log, if
    /// somebody or something is missing.
    bool TakeChairs();

    bool HasConfession() const { return static_cast<bool>(_confession); }
    void AssignConfession(ConfessionController& confession);
    void FreeConfession();

    /// The room and its chairs are free again. A confession that nobody has heard is lost, so that there can be
    /// another.
    void Dispose();

private:
    PeopleGroupController& group;
    engine::Ref<ZoneInterrogationRoomController> _interrogationRoom;
    engine::Ref<ConfessionController> _confession;
    engine::Injected<ConfessionService> _confessionService;
};

/// A few people who act as one: a squad on its way to an arrest, or a questioning. They join and leave by their own
/// PeopleGroupSubController. What the group does is told by a machine of its own, while each of them keeps theirs.
class PeopleGroupController final : public engine::Object {
public:
    PeopleGroupController(int id, GroupType type) : id(id), type(type) {}

    const int id; ///< from 1 on, in this run of the game only
    const GroupType type;
    bool lacksVehicle = false; ///< it has looked for one in vain
    PeopleGroupNavigationSubController Navigation{*this};
    PeopleGroupArrestSubController Arrest{*this};
    PeopleGroupInterrogationSubController Interrogation{*this};

    /// In the order in which they joined.
    const std::vector<PeopleQuillanController*>& People() const { return _people; }
    /// Whoever joined first; null once they have left.
    PeopleQuillanController* Leader() const { return _leader; }
    /// Null if the leader is gone or no worker.
    WorkerController* LeadingWorker() const;

    /// Null if there is none, or it was closed.
    CriminalCaseController* CriminalCase() const { return _criminalCase.Get(); }
    /// All who belong to it have this case. Officers give it back when they leave.
    void SetCriminalCase(CriminalCaseController& criminalCase);

    /// Where it gets ready; null: it has none.
    ZoneLockerController* Locker() const { return _locker.Get(); }
    void AssignLocker(ZoneLockerController& locker);

    /// Whoever has changed at a locker shuts their door there, until the group is no more.
    void MarkPersonAsReady(PeopleQuillanController& person);
    bool AllMembersReady() const { return _readyPeople.size() == _people.size(); }

    /// Null while it doesn't think as a group.
    engine::Machine* Fsm() const { return _view.Get(); }
    /// To its machine; nothing happens without one.
    void SendEvent(std::string_view eventName) const;
    void SendEventToMembers(std::string_view eventName) const;
    /// Its machine is set up, but doesn't run yet. Null, with an error in the log, if there is none for its type.
    engine::Machine* SpawnInWorld();
    void DespawnFromWorld();

    void Tick(float deltaTime);
    /// Everything it holds is free again, and so are its members. PeopleGroupsSystem calls it.
    void Dispose();

private:
    friend class PeopleGroupInterrogationSubController;
    friend class PeopleGroupSubController;
    void Add(PeopleQuillanController& person);
    void Remove(PeopleQuillanController& person);
    template <class T>
    void SetVariable(std::string_view name, const T& value) const {
        if (_view) _view->Set(name, value);
    }

    std::vector<PeopleQuillanController*> _people;
    PeopleQuillanController* _leader = nullptr;
    std::vector<PeopleQuillanController*> _readyPeople; // members
    std::vector<engine::Ref<ZoneLockerController>> _usedLockers;
    engine::Ref<CriminalCaseController> _criminalCase;
    engine::Ref<ZoneLockerController> _locker;
    engine::Ref<engine::Machine> _view;
    engine::Injected<PeopleGroupViewsPool> _viewsPool;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
};

} // namespace game
