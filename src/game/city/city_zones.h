#pragma once

#include <string_view>
#include <vector>

#include "engine/inject/container.h"
#include "game/save/city_records.h"

namespace game {

class CityController;
class ZoneQuillanController;
class ZonesSystem;

/// The zones of the city's scene, made from its views. The registry of all zones owns them.
class CityZonesSubController {
public:
    explicit CityZonesSubController(CityController& city) : city(city) {}

    /// In the order of the scene: departments, each followed by its elements.
    const std::vector<ZoneQuillanController*>& Zones() const { return zonesInCity; }
    /// Null if the city has none of that id.
    ZoneQuillanController* FindZone(std::string_view id) const;

    void Tick(float deltaTime);
    void CreateZones();
    void DestroyZones();
    /// Records of zones that the scene doesn't have any more are left out.
    void LoadPersistentData(const std::vector<std::unique_ptr<ZoneQuillanSaveModel>>& saveModels);

private:
    CityController& city;
    std::vector<ZoneQuillanController*> zonesInCity;
    engine::Injected<ZonesSystem> zonesSystem;
};

} // namespace game
