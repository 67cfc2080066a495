#pragma once

#include <string_view>
#include <vector>

#include "engine/inject/container.h"

namespace game {

class CityController;
class QuillanGameStaticModel;
class ZoneQuillanController;
class ZonesSystem;
class ZoneView;
struct IRotatingEventsService;
struct ZoneQuillanSaveModel;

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
    /// Fills the departments of a city that doesn't begin with an empty station.
    void HireInitialWorkers();
    /// Those whom the departments had hired come back.
    void SpawnHiredWorkers();
    /// Whoever sat in a cell when the game was saved sits there again.
    void SpawnCriminals();
    void DestroyZones();
    /// A record of a zone that isn't there is saved again as it is.
    void LoadPersistentData(const std::vector<std::unique_ptr<ZoneQuillanSaveModel>>& saveModels);
    std::vector<std::unique_ptr<ZoneQuillanSaveModel>> Save() const;

private:
    bool IsLocked(const ZoneView& view) const;

    CityController& city;
    std::vector<ZoneQuillanController*> zonesInCity;
    std::vector<std::shared_ptr<const ZoneQuillanSaveModel>> _recordsOfOthers;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

} // namespace game
