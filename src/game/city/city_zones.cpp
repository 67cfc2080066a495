#include "game/city/city_zones.h"

#include <algorithm>

#include "engine/base/log.h"
#include "game/city/city_controller.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/save/city_records.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"

namespace game {

ZoneQuillanController* CityZonesSubController::FindZone(std::string_view id) const {
    const auto hasId = [id](const ZoneQuillanController* zone) { return zone->model.id == id; };
    const auto found = std::ranges::find_if(zonesInCity, hasId);
    return found == zonesInCity.end() ? nullptr : *found;
}

void CityZonesSubController::Tick(float deltaTime) {
    for (ZoneQuillanController* zone : zonesInCity) zone->Tick(deltaTime);
}

/// A live event may do without some types of rooms.
bool CityZonesSubController::IsLocked(const ZoneView& view) const {
    const RotatingEventController* event = _rotatingEvents->CurrentEvent();
    const ZoneQuillanStaticModel* record = _gameStaticModel->zones.Find(view.templateId);
    return event && city.IsEventCity() && record &&
           std::ranges::count(event->model.staticModel.lockedZones, record->zoneType) > 0;
}

void CityZonesSubController::CreateZones() {
    for (ZoneView* view : city.View()->Zones()) {
        if (IsLocked(*view)) {
            view->ShowLocked();
            continue;
        }
        if (const ZoneView* parent = view->ParentZoneView(); parent && IsLocked(*parent)) {
            view->Hide();
            continue;
        }
        ZoneQuillanController* zone = _zonesSystem->Create(view->id, view->templateId);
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

void CityZonesSubController::HireInitialWorkers() {
    for (ZoneQuillanController* zone : zonesInCity) {
        if (!zone->HasWorkerType() || !zone->IsDepartment()) continue;
        while (zone->workers.CanHireWorkers()) zone->workers.HireWorkers();
    }
}

void CityZonesSubController::SpawnHiredWorkers() {
    for (ZoneQuillanController* zone : zonesInCity) zone->workers.SpawnHiredWorkers();
}

void CityZonesSubController::SpawnCriminals() {
    for (ZoneQuillanController* zone : zonesInCity)
        if (auto* cell = dynamic_cast<ZoneCellController*>(zone)) cell->SpawnCriminals(city.people);
}

void CityZonesSubController::DestroyZones() {
    for (ZoneQuillanController* zone : zonesInCity)
        zone->workers.Dispose(); // while all zones stand: workers put back what they carry
    zonesInCity.clear();
    _zonesSystem->Dispose(); // also zones without a view
    _recordsOfOthers.clear();
}

void CityZonesSubController::LoadPersistentData(const std::vector<std::unique_ptr<ZoneQuillanSaveModel>>& saveModels) {
    for (const auto& saved : saveModels) {
        if (!saved) continue;
        if (ZoneQuillanController* zone = FindZone(saved->id)) {
            zone->Load(*saved);
        } else {
            engine::log::Warning("The city has no zone {} any more.", saved->id);
            _recordsOfOthers.push_back(saved->Copy());
        }
    }
}

std::vector<std::unique_ptr<ZoneQuillanSaveModel>> CityZonesSubController::Save() const {
    std::vector<std::unique_ptr<ZoneQuillanSaveModel>> records;
    for (const ZoneQuillanController* zone : zonesInCity) records.push_back(zone->Save());
    for (const auto& other : _recordsOfOthers) records.push_back(other->Copy());
    return records;
}

} // namespace game
