#pragma once

#include "engine/base/registry.h"
#include "engine/machine/by_id.h"
#include "game/city/city_events.h"
#include "game/vehicles/vehicle.h"

namespace game {

class ZoneParkingSlotController;
class ZonesSystem;

/// All vehicles of the city that is played. None is saved: each place of the parking gets its own when the city is
/// entered.
class VehiclesSystem final : public engine::Object,
                             public engine::Registry<int, VehicleController>,
                             public CityPart<VehiclesSystem> {
public:
    /// Not in the world yet. Squads may take it, unless it is a DecoCar.
    VehicleController& Create(VehicleType type);
    /// Units from there to the middle of the nearest vehicle that can be seen.
    float DistanceToNearest(const glm::vec3& place, const VehicleController& except) const;
    /// Any one that no squad has; null if there is none.
    VehicleController* FindFree(VehicleType type, bool isRandom) const;
    /// The squad is no more.
    void FreeVehiclesOf(const PeopleGroupController& group);

    /// One for each free place of all that is built, and standing there.
    void OnCityReady(CityController& city, const CitySaveModel* saved) override;
    void CreateVehicles(ZoneParkingSlotController& zone);
    /// All, also those that only pass.
    void OnCityLeft() override;

private:
    int _nextId = 0;
    engine::Injected<engine::Container> _container;
    engine::Injected<ZonesSystem> _zonesSystem;
};

} // namespace game

template <>
struct engine::ById<game::VehicleController> {
    game::VehicleController* Find(int id) const { return _vehicles->Find(id); }
    static int IdOf(const game::VehicleController& vehicle) { return vehicle.id; }
    static constexpr char missing[] = "Unable to find vehicle with id {} ({})";
    Injected<game::VehiclesSystem> _vehicles;
};
