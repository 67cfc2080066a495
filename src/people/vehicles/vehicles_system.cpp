#include "people/vehicles/vehicles_system.h"

#include "engine/inject/installer.h"
#include "people/groups/people_group.h"
#include "people/verbs/person_action.h"

namespace game {

const engine::Installer installer("VehiclesModuleInstaller", [](engine::Container& container) {
    container.Bind<VehiclesSystem>().To<VehiclesSystem>();
});

void VehicleController::Assign(const PeopleGroupController& group) {
    _groupId = group.id;
}

VehicleController& VehiclesSystem::Create(VehicleType type) {
    const int id = _nextId++;
    return *(vehiclesInScene[id] = engine::MakeOwned<VehicleController>(id, type));
}

VehicleController* VehiclesSystem::Find(int id) const {
    const auto* found = vehiclesInScene.Find(id);
    return found ? found->get() : nullptr;
}

VehicleController* VehiclesSystem::FindFree(VehicleType type, bool isRandom) const {
    Choice<VehicleController> choice(isRandom);
    for (const auto& [id, vehicle] : vehiclesInScene)
        if (vehicle->type == type && vehicle->IsFree()) choice.Offer(*vehicle);
    return choice.Chosen();
}

void VehiclesSystem::FreeFrom(const PeopleGroupController& group) {
    for (const auto& [id, vehicle] : vehiclesInScene)
        if (vehicle->GroupId() == group.id) vehicle->Free();
}

} // namespace game
