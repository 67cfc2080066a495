#include "kit/buildings/buildings_controller.h"

#include <set>

#include "engine/base/log.h"
#include "engine/record/fields.h"

namespace game::kit {

void BuildingsController::Init(std::string_view buildingsJson) {
    std::vector<BuildingStaticModel> read;
    engine::Codec<decltype(read)>::Read(engine::Json::Parse(buildingsJson), read);
    SetTemplates(read);
    for (const BuildingStaticModel& type : read) buildings_type_quantities.Set(type.id, 0);
}

void BuildingsController::Clear() {
    ClearData();
    ClearTemplates();
}

void BuildingsController::ClearData() {
    buildings_data.clear();
    for (const auto& [id, type] : buildings_templates) buildings_type_quantities.Remove(id);
}

void BuildingsController::SetTemplates(const std::vector<BuildingStaticModel>& templates) {
    for (const BuildingStaticModel& type : templates) buildings_templates.Set(type.id, type);
}

void BuildingsController::SetData(const std::vector<SharedBuilding>& buildings) {
    for (const SharedBuilding& building : buildings)
        if (buildings_data.emplace(building->id, building).second) ++buildings_type_quantities[building->templateId];
}

bool BuildingsController::CheckPrices() const {
    std::set<std::string> needed{"time"};
    for (const auto& [id, type] : buildings_templates) {
        needed.insert(type.build_resource_1.begin(), type.build_resource_1.end());
        needed.insert(type.build_resource_2.begin(), type.build_resource_2.end());
    }
    needed.erase("none");
    bool all = true;
    for (const std::string& resource : needed) {
        const ResourceStaticModel* definition = resources->GetDefinition(resource);
        if (definition && !definition->premium_conversion_range.empty() &&
            !definition->premium_conversion_value.empty())
            continue;
        engine::log::Error("#Buildings# {} has no price in premium currency", resource);
        all = false;
    }
    return all;
}

int BuildingsController::QuantityOf(Id templateId) const {
    const int* quantity = buildings_type_quantities.Find(templateId);
    return quantity ? *quantity : 0;
}

SharedBuilding BuildingsController::GetData(Id id) const {
    const auto found = buildings_data.find(id);
    return found == buildings_data.end() ? nullptr : found->second;
}

std::string BuildingsController::TemplatesList() const {
    std::string list = "[";
    for (const auto& [id, type] : buildings_templates) list += type.id + ",";
    return list + "]";
}

bool BuildingsController::IsValidId(Id id) const {
    return std::ranges::any_of(id, [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); });
}

int BuildingsController::CalculateWorkerCapacity(Id workerId) {
    int64_t capacity = 0;
    for (const auto& [id, data] : buildings_data) {
        const BuildingStaticModel* type = GetTemplate(data->templateId);
        if (!type || data->level < 0) continue;
        const int level = ClampedLevel(type->resource_storage, data->level);
        if (AtLevel(type->resource_produced, level) == workerId) capacity += AtLevel(type->resource_storage, level);
    }
    return ClampToInt(capacity);
}

int BuildingsController::CalculateWorkersInUse(Id workerId) {
    int used = 0;
    for (const auto& [id, data] : buildings_data) {
        const BuildingStaticModel* type = GetTemplate(data->templateId);
        if (type && data->bIsBuilding == 1 && type->worker_required == workerId) ++used;
    }
    return used;
}

bool BuildingsController::IsWorkerAvailable(Id workerId, bool recordOperation) {
    const int stock = resources->Get(workerId);
    if (recordOperation) {
        const int used = CalculateWorkersInUse(workerId);
        const int capacity = CalculateWorkerCapacity(workerId);
        if (used >= capacity) return Refuse(GenerateAllWorkersUsedError(used, capacity, stock));
    }
    return stock > 0;
}

bool BuildingsController::RequiresWorker(Id templateId) {
    const BuildingStaticModel* type = GetTemplate(templateId);
    return type && type->worker_required != "none";
}

bool BuildingsController::CanBeBuiltByQuantity(Id templateId) {
    const BuildingStaticModel* type = GetTemplate(templateId);
    const SharedBuilding main = GetData(main_building_id);
    return type && main && QuantityOf(templateId) < AtLevel(type->max_per_main_building_level, main->level);
}

bool BuildingsController::CanBeBuiltByLevel(Id templateId, int level) {
    const SharedBuilding main = GetData(main_building_id);
    return main && main->level >= GetMainBuildingRequirement(templateId, level);
}

bool BuildingsController::CanBeBuiltByResources(Id templateId, int level) {
    const BuildingStaticModel* type = GetTemplate(templateId);
    if (!type) return false;
    const Costs costs = CostsOf(*type, level);
    return std::ranges::all_of(costs.resources,
                               [&](const std::string& each) { return resources->Get(each) >= costs.TotalOf(each); });
}

int BuildingsController::GetMainBuildingRequirement(Id templateId, int level) {
    const BuildingStaticModel* type = GetTemplate(templateId);
    return type ? AtLevel(type->main_building_requeriment, level) : 0;
}

} // namespace game::kit
