#include "game/squads/people_groups_system.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/record/enum_names.h"
#include "engine/scene/scenes.h"

namespace game {

const auto peopleGroupViewsPool = engine::ComponentType::Of<PeopleGroupViewsPool>("PeopleGroupViewsPool");

const engine::Installer installer("PeopleGroupGameInstaller", [](engine::Container& container) {
    container.Bind<PeopleGroupsSystem, GamePart<PeopleGroupsSystem>, CityPart<PeopleGroupsSystem>>()
        .To<PeopleGroupsSystem>();
    container.Bind<PeopleGroupViewsPool>().From(&engine::InScene<PeopleGroupViewsPool>);
});

PeopleGroupController& PeopleGroupsSystem::Create(GroupType type) {
    const int id = ++lastGeneratedId;
    return *(_all[id] = _container->Make<PeopleGroupController>(id, type));
}

void PeopleGroupsSystem::Remove(int groupId) {
    PeopleGroupController* group = Find(groupId);
    if (!group || std::ranges::count(pendingToRemoveGroups, groupId)) return;
    group->Arrest.Dispose(); // its file is there for others at once
    pendingToRemoveGroups.push_back(groupId);
}

void PeopleGroupsSystem::Tick(float deltaTime) {
    for (const auto& [id, group] : _all) group->Tick(deltaTime);
    RemovePendingGroups();
}

void PeopleGroupsSystem::Dispose() {
    pendingToRemoveGroups = _all.Keys();
    RemovePendingGroups();
}

void PeopleGroupsSystem::RemovePendingGroups() {
    for (const int id : std::exchange(pendingToRemoveGroups, {})) Registry::Remove(id);
}

// Their machines

engine::Machine* PeopleGroupViewsPool::Spawn(GroupType type) {
    const auto setup = std::ranges::find(poolsSetup, type, &GroupSetup::type);
    if (setup == poolsSetup.end()) {
        engine::log::Error("No pool for group of type {} found.", engine::EnumName(type));
        return nullptr;
    }
    if (!_views) _views = engine::MakeOwned<InternalPool<engine::Machine>>(prefab, Host().AddChild("Groups"), 0);
    engine::Machine& view = _views->Spawn();
    view.Disable();
    view.SetFile(setup->machine);
    view.ResetVariables();
    return &view;
}

void PeopleGroupViewsPool::Despawn(engine::Machine& view) {
    view.Disable();
    _views->Despawn(view);
}

} // namespace game
