#include "game/town/town.h"

#include <fmt/format.h>

#include "engine/base/random.h"
#include "engine/reports.h"
#include "game/town/resident.h"

namespace game {

using engine::Random;

const auto town = engine::ComponentType::Of<Town>("Town");

void Town::OnAwake() {
    const auto& city = Host().Need<engine::ModelView>();
    for (const auto& point : city.Shape().points) {
        if (city.Shape().parts[static_cast<size_t>(point.part)].name.find('_') != std::string::npos)
            continue; // indoors
        const glm::mat4 place = city.PointWorld(point);
        _spots[point.name].push_back({place[3], glm::quat_cast(glm::mat3(place)), point.clip, nullptr});
    }
    for (Folk& kind : folk) AddPeople(kind);
    engine::Reports::The().Add("passersBy", engine::On<&Town::Report>(*this));
}

void Town::AddPeople(Folk& kind) {
    kind.last = Random::The().Int(0, std::max(1, kind.looks));
    for (int i = 1; i <= kind.count; ++i) {
        auto& resident = Host().Parent()->AddChild(fmt::format("{} {}", kind.name, i)).Add<Resident>();
        _people.push_back(&resident);
        resident.Live(*this, kind);
    }
}

Spot* Town::FindFree(std::string_view name) {
    const auto found = _spots.find(name);
    if (found == _spots.end()) return nullptr;
    // From a place drawn by chance on to the next free one: nobody looks at all places of a large town.
    auto& spots = found->second;
    const auto first = static_cast<size_t>(Random::The().Int(0, static_cast<int>(spots.size())));
    for (size_t i = 0; i < spots.size(); ++i)
        if (Spot& spot = spots[(first + i) % spots.size()]; !spot.holder) return &spot;
    return nullptr;
}

void Town::Report(engine::Json& people) {
    people = engine::Json::Object();
    for (const Resident* resident : _people) {
        const auto* state = resident->Host().Get<engine::Machine>()->CurrentState();
        people[resident->Host().Name()] = state ? state->name : "off";
    }
}

} // namespace game
