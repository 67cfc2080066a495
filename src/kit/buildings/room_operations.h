#pragma once

#include <span>

#include "kit/buildings/buildings_controller.h"

namespace game::kit {

/// Somebody who works in a room.
struct Worker {
    std::string character_id;
    double production_boost_factor = 0; ///< 0.1 adds a tenth to what the room produces
};

/// Rooms are buildings that make more with people in them. Each operation lets the room produce and answers by how much
/// its stock has changed: 0 without rules, room or list of workers, -1 for a room or template that isn't known.
///
/// The server knows of no workers. Its answers take away what they have added to a building of the BuildingSystem.
namespace RoomOperations {
using Workers = std::vector<Worker>;

// For rooms that produce_when_full

int ProduceResourcesInternal(BuildingsController* buildingsController, const std::string& building,
                             const Workers* workers);
inline int ProduceResources(BuildingsController* buildingsController, const std::string& building,
                            const Workers* workers) {
    return ProduceResourcesInternal(buildingsController, building, workers);
}
inline int ProduceResourcesClient(BuildingsController* buildingsController, const std::string& building,
                                  std::span<const Worker> workers) {
    const Workers list(workers.begin(), workers.end());
    return ProduceResources(buildingsController, building, &list);
}

// For the others. If the player and the room together have more than the room can hold, workers lower the room's
// stock, even to below 0

int ProduceResourcesCombinedInternal(BuildingsController* buildingsController, const std::string& building,
                                     const Workers* workers);
inline int ProduceResourcesCombined(BuildingsController* buildingsController, const std::string& building,
                                    const Workers* workers) {
    return ProduceResourcesCombinedInternal(buildingsController, building, workers);
}
inline int ProduceResourcesCombinedClient(BuildingsController* buildingsController, const std::string& building,
                                          std::span<const Worker> workers) {
    const Workers list(workers.begin(), workers.end());
    return ProduceResourcesCombined(buildingsController, building, &list);
}
} // namespace RoomOperations

} // namespace game::kit
