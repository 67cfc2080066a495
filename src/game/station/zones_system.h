#pragma once

#include "engine/machine/by_id.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/zone_controller.h"

namespace game {

/// All zones, by id and in the order in which they were made. Each belongs to the city that is played.
class ZonesSystem final : public engine::Object {
public:
    /// The zone of that id, made if there is none yet. Null, with an error in the log, if the game data doesn't know
    /// its template.
    ZoneQuillanController* Create(const std::string& id, const std::string& templateId);
    void Remove(std::string_view id);
    void Dispose();

    /// Null if there is none.
    ZoneQuillanController* Find(std::string_view id) const;
    /// Of a class of zones, or of all, those that pass.
    template <class Zone = ZoneQuillanController, class Filter>
    std::vector<Zone*> FindAll(Filter&& filter) const {
        std::vector<Zone*> found;
        for (const auto& [id, zone] : zonesInScene)
            if (auto* match = dynamic_cast<Zone*>(zone.get()); match && filter(*match)) found.push_back(match);
        return found;
    }
    template <class Zone>
    std::vector<Zone*> FindAll() const {
        return FindAll<Zone>([](const Zone&) { return true; });
    }
    /// Null if none passes.
    template <class Zone = ZoneQuillanController, class Filter>
    Zone* FindFirst(Filter&& filter) const {
        for (const auto& [id, zone] : zonesInScene)
            if (auto* match = dynamic_cast<Zone*>(zone.get()); match && filter(*match)) return match;
        return nullptr;
    }
    const engine::OrderedMap<std::string, engine::Owned<ZoneQuillanController>>& All() const { return zonesInScene; }

private:
    engine::OrderedMap<std::string, engine::Owned<ZoneQuillanController>> zonesInScene;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<engine::Container> _container;
};

} // namespace game

template <std::derived_from<game::ZoneQuillanController> Zone>
struct engine::ById<Zone> {
    Zone* Find(const std::string& id) const { return dynamic_cast<Zone*>(_zones->Find(id)); }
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
