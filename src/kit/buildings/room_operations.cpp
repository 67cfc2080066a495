#include "kit/buildings/room_operations.h"

#include <cmath>

namespace game::kit {
namespace {

using Step = int (BuildingsController::*)(const std::string&);

int Produce(BuildingsController* rules, const std::string& building, const RoomOperations::Workers* workers,
            Step produce) {
    if (!rules || building.empty() || !workers) return 0;
    const SharedBuilding room = rules->GetData(building);
    if (!room) return -1;
    if (room->bIsBuilding == 1 || room->level < 0) return 0;
    const int before = room->storedResources;
    const int produced = (rules->*produce)(building);
    double boost = 0;
    for (const Worker& worker : *workers) boost += worker.production_boost_factor;
    const BuildingStaticModel* type = rules->GetTemplate(room->templateId);
    if (!type) return -1;
    const int storage = AtLevel(type->resource_storage, ClampedLevel(type->resource_production, room->level));
    room->storedResources = ClampToInt(std::min<double>(storage, room->storedResources + std::floor(boost * produced)));
    return ClampToInt(int64_t{room->storedResources} - before);
}

} // namespace

int RoomOperations::ProduceResourcesInternal(BuildingsController* buildingsController, const std::string& building,
                                             const Workers* workers) {
    return Produce(buildingsController, building, workers, &BuildingsController::ProduceResources);
}

int RoomOperations::ProduceResourcesCombinedInternal(BuildingsController* buildingsController,
                                                     const std::string& building, const Workers* workers) {
    return Produce(buildingsController, building, workers, &BuildingsController::ProduceCombinedResources);
}

} // namespace game::kit
