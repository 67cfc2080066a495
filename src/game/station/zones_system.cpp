#include "game/station/zones_system.h"

#include "engine/base/log.h"
#include "game/station/zone_kinds.h"

namespace game {

ZoneQuillanController* ZonesSystem::Create(const std::string& id, const std::string& templateId) {
    if (ZoneQuillanController* known = Find(id); known || id.empty()) return known;
    const ZoneQuillanStaticModel* staticModel = _gameStaticModel->zones.Find(templateId);
    if (!staticModel) {
        engine::log::Error("Failed to create zone model {}. No static model {} found.", id, templateId);
        return nullptr;
    }
    return (_all[id] = MakeZone(*_container, id, *staticModel)).get();
}

void ZonesSystem::Dispose() {
    for (const auto& [id, zone] : _all) zone->Dispose();
    _all.Clear();
}

} // namespace game
