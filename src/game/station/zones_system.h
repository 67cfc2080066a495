#pragma once

#include "engine/base/registry.h"
#include "engine/machine/by_id.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/zone_controller.h"

namespace game {

/// All zones. Each belongs to the city that is played.
class ZonesSystem final : public engine::Object, public engine::Registry<std::string, ZoneQuillanController> {
public:
    /// The zone of that id, made if there is none yet. Null, with an error in the log, if the game data doesn't know
    /// its template. Only zones that stand in the city's scene are seen, updated and saved.
    ZoneQuillanController* Create(const std::string& id, const std::string& templateId);
    void Dispose();

private:
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<engine::Container> _container;
};

} // namespace game

template <std::derived_from<game::ZoneQuillanController> Zone>
struct engine::ById<Zone> {
    Zone* Find(const std::string& id) const { return _zones->Find<Zone>(id); }
    static const std::string& IdOf(const Zone& zone) { return zone.model.id; }
    static constexpr char missing[] = "Zone not found: {} ({})";
    Injected<game::ZonesSystem> _zones;
};

/// A place is named by its zone and its number there.
template <>
struct engine::ById<game::SlotController> {
    game::SlotController* Find(const std::string& zoneId, int slotId) const {
        const game::ZoneQuillanController* zone = _zones->Find(zoneId);
        return zone ? zone->slots.FindSlot(slotId) : nullptr;
    }
    static std::tuple<const std::string&, int> IdOf(const game::SlotController& slot) {
        return {slot.ownerZone.model.id, slot.id};
    }
    static constexpr char missing[] = "Slot {1} from zone {0} could not be found ({2})";
    Injected<game::ZonesSystem> _zones;
};
