#pragma once

#include "engine/base/registry.h"
#include "engine/machine/by_id.h"
#include "engine/scene/template.h"
#include "framework/views/pools.h"
#include "game/city/city_events.h"
#include "game/game_system.h"
#include "game/squads/people_group.h"

namespace game {

/// All groups. They aren't saved: after a load the staff begins anew.
class PeopleGroupsSystem final : public engine::Object,
                                 public engine::Registry<int, PeopleGroupController>,
                                 public GamePart<PeopleGroupsSystem>,
                                 public CityPart<PeopleGroupsSystem> {
public:
    /// It has no members yet, and its machine doesn't run.
    PeopleGroupController& Create(GroupType type);
    /// At the end of a tick, as it may be the group's own machine that asks for it.
    /// To call off a raid that has begun, send the group DISBAND: else its file lies nowhere until the next load.
    void Remove(int groupId);

    void Tick(float deltaTime) override;
    void Dispose() override;
    void OnCityLeft() override { Dispose(); }

private:
    void RemovePendingGroups();

    std::vector<int> pendingToRemoveGroups;
    int lastGeneratedId = 0;
    engine::Injected<engine::Container> _container;
};

/// Keeps the machines of groups, and says how each type of them behaves.
class PeopleGroupViewsPool final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("prefab", prefab)("poolsSetup", poolsSetup); }

    /// Switched off, with its first values. Null, with an error in the log, for a type that isn't set up.
    engine::Machine* Spawn(GroupType type);
    void Despawn(engine::Machine& view);

private:
    struct GroupSetup {
        GroupType type = GroupType::Unknown;
        std::shared_ptr<const engine::MachineFile> machine;
        void List(engine::Fields& f) { f("type", type)("machine", machine); }
    };
    engine::TemplateName prefab;
    std::vector<GroupSetup> poolsSetup;
    engine::Owned<InternalPool<engine::Machine>> _views;
};

} // namespace game

template <>
struct engine::ById<game::PeopleGroupController> {
    game::PeopleGroupController* Find(int id) const { return _groups->Find(id); }
    static int IdOf(const game::PeopleGroupController& group) { return group.id; }
    static constexpr char missing[] = "Failed to find group with id {} for action {}";
    Injected<game::PeopleGroupsSystem> _groups;
};
