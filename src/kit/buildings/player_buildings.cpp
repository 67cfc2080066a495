#include "kit/buildings/player_buildings.h"

#include "kit/buildings/player_resources.h"

namespace game::kit {

void PlayerBuildings::Load(const GameStaticModel& gameData, const GameDynamicModel& data, const UserModel& player) {
    Clear();
    buildings_templates = gameData.buildings;
    SetData(data.GetBuildingsArray());
    *resources = ResourcesOf(player, gameData);
}

int PlayerBuildings::GetMaxCapacity(Id resource) {
    const ResourceStaticModel* definition = resources->GetDefinition(resource);
    return std::max(CalculateMaxCapacity(resource), definition ? definition->min_warehouse_capacity : 0);
}

bool PlayerBuildings::CancelBuild(Id id) {
    const SharedBuilding building = GetData(id);
    if (building && building->bIsBuilding == 0) {
        lastOperation = GenerateInvalidStateError(id, building->templateId);
        return false;
    }
    if (!BuildingsController::CancelBuild(id)) return false;
    for (size_t slot = 0; slot < lastOperation->resources.size(); ++slot) {
        const std::string& resource = lastOperation->resources[slot];
        int& refund = lastOperation->amounts[slot];
        const int held = resources->Get(resource) - refund;
        refund = ClampToInt(std::max<int64_t>(0, std::min<int64_t>(refund, int64_t{GetMaxCapacity(resource)} - held)));
        resources->Set(resource, held + refund);
    }
    return true;
}

int PlayerBuildings::Produce(Id id) {
    const SharedBuilding building = GetData(id);
    const BuildingStaticModel* type = building ? GetTemplate(building->templateId) : nullptr;
    return type && !type->produce_when_full ? ProduceCombinedResources(id) : ProduceResources(id);
}

int PlayerBuildings::CollectResources(Id id) {
    Produce(id);
    return BuildingsController::CollectResources(id);
}

bool PlayerBuildings::BoostProduction(Id id) {
    UpdateBoostState(id);
    return BuildingsController::BoostProduction(id);
}

} // namespace game::kit
