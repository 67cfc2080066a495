#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/city/city_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/verbs/choice.h"
#include "game/station/zones_system.h"

/// Where people want to go: zones, their entrances, places to rest, points in the city.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::log::Warning;
using Person = PeopleQuillanController;
using Zone = ZoneQuillanController;

const Zone* FindZone(const Person&, const ZonesSystem& zones, const std::string& type, bool isRandom) {
    Choice<const Zone> choice(isRandom);
    for (const auto& [id, zone] : zones.All())
        if (zone->Is(type)) choice.Offer(*zone);
    return choice.Chosen();
}

const Zone* FindChildZone(const Person&, const Zone* parent, const std::string& type, bool isRandom) {
    Choice<const Zone> choice(isRandom);
    ForChildZones(parent, type, [&choice](const Zone& child) { choice.Offer(child); });
    return choice.Chosen();
}

/// Of the zone with this id, or else the first one of this type. Sends FAILED if there is none.
std::optional<glm::vec3> SelectEntrance(const Person&, const ZonesSystem& zones, const std::string& id,
                                        const std::string& type, engine::Visit visit) {
    static const engine::MachineEvent failed("FAILED");
    const Zone* zone = !id.empty()     ? zones.Find(id)
                       : !type.empty() ? zones.FindFirst([&](const Zone& one) { return one.Is(type); })
                                       : nullptr;
    if (!zone) {
        Warning("No zone found to go.");
        visit.Send(failed);
        return {};
    }
    Choice<const SlotController> choice(true);
    for (const auto& slot : zone->slots.Slots())
        if (slot->IsFree() && slot->Type() == SlotType::Entrance) choice.Offer(*slot);
    if (choice.Chosen()) return choice.Chosen()->view->Position();
    Warning("No entrance slot in zone {} found to go.", zone->model.id);
    visit.Send(failed);
    return {};
}

/// A free place to rest among the nearest ones, but not the one just left.
struct Rests {
    struct Candidate {
        const SlotController* slot;
        float distance; // units
    };
    std::vector<Candidate> candidates; // kept, as people look for a place to rest all the time

    const SlotController* FindNear(const Person& person, const ZonesSystem& zones,
                                   const std::vector<std::string>& excludedTypes, bool isRandom, int maxChoices,
                                   const SlotController* previous) {
        if (!person.View()) return nullptr;
        candidates.clear();
        const glm::vec3 from = person.View()->Position();
        for (const auto& [id, zone] : zones.All()) {
            if (!zone->IsBuilt() || zone->IsAnyOf(excludedTypes)) continue;
            for (const auto& slot : zone->slots.Slots())
                if (slot->IsFree() && slot->Type() == SlotType::Vesk && slot.get() != previous)
                    candidates.push_back({slot.get(), glm::distance(from, slot->view->Position())});
        }
        if (candidates.empty()) return nullptr;
        // The farthest of a short list is never taken
        const int choices = std::clamp(static_cast<int>(candidates.size()) - 1, 0, std::max(maxChoices - 1, 0));
        const int index = isRandom ? engine::Random::The().Int(0, choices) : 0;
        std::ranges::nth_element(candidates, candidates.begin() + index, {}, &Candidate::distance);
        return candidates[static_cast<size_t>(index)].slot;
    }
};

// In the city, while it is there

/// Null if it is being left.
CityView* FindView(const CitySystem& cities) {
    const CityController* city = cities.CurrentCity();
    if (!city) engine::log::Info("No city is currently loaded.");
    if (city && !city->View()) Warning("City has no view.");
    return city ? city->View() : nullptr;
}

std::optional<std::tuple<glm::vec3, glm::quat>> SelectPointForPassers(const Person&, const CitySystem& cities) {
    CityView* city = FindView(cities);
    const auto point = city ? city->SelectRandomDecoPeoplePoint() : std::nullopt;
    if (!point) return {};
    return {{point->position, point->rotation}};
}

/// One of those where citizens come from.
std::optional<glm::vec3> SelectWayOut(const Person&, const CitySystem& cities) {
    const CityView* city = FindView(cities);
    if (!city) return {};
    Choice<const ScenePoint> choice(true);
    for (const ScenePoint& point : city->CitizensSpawnPoints()) choice.Offer(point);
    if (choice.Chosen()) return choice.Chosen()->position;
    Warning("No spawn point found in the city view.");
    return {};
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<FindZone>>("PeopleFindZone"),
    &ActionType::Of<Call<FindChildZone>>("PeopleFindChildZone"),
    &ActionType::Of<Call<SelectEntrance>>("PeopleSelectZoneEntranceWorldPoint"),
    &ActionType::Of<Call<&Rests::FindNear>>("PeopleFindClosestVeskPoint"),
    &ActionType::Of<Call<SelectPointForPassers>>("PeopleSelectRandomDecoPeoplePoint"),
    &ActionType::Of<Call<SelectWayOut>>("PeopleSelectDespawnPoint"),
};

} // namespace
} // namespace game
