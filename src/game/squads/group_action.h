#pragma once

#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zones_system.h"

namespace game {

/// What a machine does with a group: its own, if it says nothing else. Nothing happens once that is gone, and the action
/// finishes.
class GroupAction : public engine::Action {
public:
    using Subject = PeopleGroupController;

    void List(engine::Parameters& p) override { p("groupId", groupId); }
    void OnEnter() final {
        if (PeopleGroupController* group = FindGroup()) return OnEnterInternal(*group);
        engine::log::Error("Failed to find group with id {}", groupId.Get());
        Finish();
    }

protected:
    virtual void OnEnterInternal(PeopleGroupController& group) = 0;
    PeopleGroupController* FindGroup() const { return groupsSystem->Find(groupId); }

    engine::In<int> groupId;
    engine::Injected<PeopleGroupsSystem> groupsSystem;
};

/// A worker's department; null if there is none.
inline ZoneQuillanController* FindDepartment(const ZonesSystem& zones, const WorkerController* worker) {
    return worker ? zones.Find(worker->ZoneId()) : nullptr;
}

} // namespace game
