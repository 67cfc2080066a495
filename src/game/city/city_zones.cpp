#include "game/city/city_zones.h"

#include <algorithm>

#include "engine/base/log.h"
#include "game/city/city_controller.h"
#include "game/zones/zones_system.h"

namespace game {

ZoneQuillanController* CityZonesSubController::FindZone(std::string_view id) const {
    const auto hasId = [id](const ZoneQuillanController* zone) { return zone->model.id == id; };
    const auto found = std::ranges::find_if(zonesInCity, hasId);
    return found == zonesInCity.end() ? nullptr : *found;
}

void CityZonesSubController::Tick(float deltaTime) {
    for (ZoneQuillanController* zone : zonesInCity) zone->Tick(deltaTime);
}

void CityZonesSubController::CreateZones() {
    for (ZoneView* view : city.View()->Zones()) {
        ZoneQuillanController* zone = zonesSystem->Create(view->id, view->templateId);
        if (!zone) {
            engine::log::Error("Failed to create controller for zone view {}", view->id);
            continue;
        }
        zonesInCity.push_back(zone);
        if (const ZoneView* parent = view->ParentZoneView())
            if (ZoneQuillanController* department = FindZone(parent->id)) department->hierarchy.Add(*zone);
        zone->model.level = std::max(view->initialLevel, ZoneQuillanModel::NOT_BUILT_LEVEL);
        zone->BindView(*view);
    }
}

void CityZonesSubController::DestroyZones() {
    for (const ZoneQuillanController* zone : std::exchange(zonesInCity, {})) zonesSystem->Remove(zone->model.id);
}

void CityZonesSubController::LoadPersistentData(const std::vector<std::unique_ptr<ZoneQuillanSaveModel>>& saveModels) {
    for (const auto& saved : saveModels)
        if (ZoneQuillanController* zone = saved ? FindZone(saved->id) : nullptr) zone->Load(*saved);
}

} // namespace game
