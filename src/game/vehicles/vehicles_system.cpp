#include "game/vehicles/vehicles_system.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <limits>

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "game/people/verbs/choice.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

namespace game {

const engine::Installer installer("VehiclesModuleInstaller", [](engine::Container& container) {
    container.Bind<VehiclesSystem, CityPart<VehiclesSystem>>().To<VehiclesSystem>();
    container.Bind<VehicleViewsPool>().From(&engine::InScene<VehicleViewsPool>);
});

VehicleController& VehiclesSystem::Create(VehicleType type) {
    const int id = _nextId++;
    return *(_all[id] = _container->Make<VehicleController>(id, type));
}

float VehiclesSystem::DistanceToNearest(const glm::vec3& place, const VehicleController& except) const {
    float room = std::numeric_limits<float>::max();
    for (const auto& [id, vehicle] : _all)
        if (id != except.id && vehicle->View() && vehicle->View()->Look().IsEnabled())
            room = std::min(room, glm::distance(vehicle->View()->Position(), place));
    return room;
}

VehicleController* VehiclesSystem::FindFree(VehicleType type, bool isRandom) const {
    Choice<VehicleController> choice(isRandom);
    for (const auto& [id, vehicle] : _all)
        if (vehicle->type == type && vehicle->IsFree()) choice.Offer(*vehicle);
    return choice.Chosen();
}

void VehiclesSystem::FreeVehiclesOf(const PeopleGroupController& group) {
    for (const auto& [id, vehicle] : _all)
        if (vehicle->Group() == &group) vehicle->Free();
}

// Those of the parking

void VehiclesSystem::OnCityReady(CityController&, const CitySaveModel*) {
    const auto isBuilt = [](const auto& zone) { return zone.IsBuilt(); };
    for (ZoneParkingSlotController* zone : _zonesSystem->FindAll<ZoneParkingSlotController>(isBuilt))
        CreateVehicles(*zone);
}

void VehiclesSystem::CreateVehicles(ZoneParkingSlotController& zone) {
    for (SlotController* slot :
         zone.slots.FindSlots([](const SlotController& one) { return one.IsFree() && one.view; })) {
        VehicleController& vehicle = Create(zone.Vehicle());
        vehicle.AssignParkingSlot(*slot);
        vehicle.SpawnInWorld();
        vehicle.Navigation.Teleport(slot->view->Position(), slot->view->Rotation());
    }
}

void VehiclesSystem::OnCityLeft() {
    for (const int id : _all.Keys()) Remove(id);
}

} // namespace game
