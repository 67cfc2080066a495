#include <cmath>

#include "kit/buildings/buildings_controller.h"

/// What buildings make. Their stock holds whole units; what is made of the next one stays owed as time.
namespace game::kit {
namespace {

constexpr double hour = 3600;

} // namespace

double BuildingsController::CalculateRegularProduction(double production, int lastCollectionTime, int currentTime) {
    return static_cast<double>(int64_t{currentTime} - lastCollectionTime) / hour * production;
}

double BuildingsController::CalculateBoostedProduction(double production, int lastCollectionTime, int boostStartTime,
                                                       int boostDuration, double boostFactor, int currentTime) {
    const int64_t end = int64_t{boostStartTime} + boostDuration;
    const int64_t overlap = std::min<int64_t>(end, currentTime) - std::max(boostStartTime, lastCollectionTime);
    if (end <= lastCollectionTime || overlap < 1) return 0;
    return (boostFactor - 1) * (static_cast<double>(overlap) / hour * production);
}

double BuildingsController::CalculateProduction(double production, int lastCollectionTime, int boostStartTime,
                                                int boostDuration, double boostFactor, int currentTime) {
    return CalculateRegularProduction(production, lastCollectionTime, currentTime) +
           CalculateBoostedProduction(production, lastCollectionTime, boostStartTime, boostDuration, boostFactor,
                                      currentTime);
}

int BuildingsController::CalculateMaxCapacity(Id resource) {
    int64_t capacity = 0;
    for (const auto& [id, data] : buildings_data) {
        const BuildingStaticModel* type = GetTemplate(data->templateId);
        if (!type || data->level < 0) continue;
        const int level = ClampedLevel(type->resource_production, data->level);
        if (AtLevel(type->resource_produced, level) == resource && AtLevel(type->resource_production, level) == 0)
            capacity += AtLevel(type->resource_storage, level);
    }
    return ClampToInt(capacity);
}

int BuildingsController::CalculateCurrentAmount(Id resource) {
    int64_t amount = 0;
    for (const auto& [id, data] : buildings_data) {
        const BuildingStaticModel* type = GetTemplate(data->templateId);
        if (type && AtLevel(type->resource_produced, ClampedLevel(type->resource_storage, data->level)) == resource)
            amount += data->storedResources;
    }
    return ClampToInt(amount);
}

BuildingsController::Production BuildingsController::ProductionOf(const BuildingDynamicModel& data,
                                                                  const BuildingStaticModel& type) const {
    const int level = ClampedLevel(type.resource_production, data.level);
    const int rate = AtLevel(type.resource_production, level);
    return {.resource = AtLevel(type.resource_produced, level),
            .rate = rate,
            .storage = AtLevel(type.resource_storage, level),
            .made = CalculateProduction(rate, data.lastProductionTime, data.boostStartTime, type.boost_duration,
                                        type.boost_factor, time)};
}

void BuildingsController::Stock(BuildingDynamicModel& data, const Production& production, int produced) const {
    data.storedResources = ClampToInt(int64_t{data.storedResources} + produced);
    const int secondsPerUnit = static_cast<int>(std::ceil(1 / (production.rate / hour)));
    data.lastProductionTime = ClampToInt(time - std::floor((production.made - produced) * secondsPerUnit));
}

int BuildingsController::ProduceResourcesInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return 0;
    const std::string& templateId = data->templateId;
    if (!type->produce_when_full) return Refuse(GenerateInvalidOperationError(id, templateId, time));
    if (data->bIsBuilding == 1 || data->level < 0) return Refuse(GenerateInvalidStateError(id, templateId));
    const Production production = ProductionOf(*data, *type);
    if (production.rate <= 0) return Refuse(GenerateNoProductionError(id, templateId, time));
    if (production.made <= 0) {
        Succeed(id, templateId, {production.resource}, {0});
        return 0;
    }
    const int64_t room = int64_t{production.storage} - data->storedResources;
    const int produced = ClampToInt(std::min(std::floor(production.made), static_cast<double>(room)));
    Stock(*data, production, produced);
    UpdateBoostStateInternal(id, false);
    if (recordOperation) Succeed(id, templateId, {production.resource}, {production.rate});
    return produced;
}

int BuildingsController::ProduceCombinedResourcesInternal(Id id, bool recordOperation) {
    const auto [data, type] = FindIdle(id, 0);
    if (!type) return 0;
    const std::string& templateId = data->templateId;
    const Production production = ProductionOf(*data, *type);
    if (production.rate <= 0) return Refuse(GenerateNoProductionError(id, templateId, time));
    if (type->produce_when_full) return Refuse(GenerateInvalidOperationError(id, templateId, time));
    if (production.made <= 0) {
        Succeed(id, templateId, {production.resource}, {production.rate});
        return 0;
    }
    const int64_t room = int64_t{production.storage} - resources->Get(production.resource) - data->storedResources;
    const int produced = ClampToInt(std::min(std::floor(production.made), static_cast<double>(room)));
    if (produced >= 1) Stock(*data, production, produced); // otherwise all of it stays owed
    UpdateBoostStateInternal(id, false);
    if (recordOperation) Succeed(id, templateId, {production.resource}, {produced});
    return produced;
}

bool BuildingsController::UpdateLastProductionTimeInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    const Production production = ProductionOf(*data, *type);
    if (production.rate < 1) return Refuse(GenerateNoProductionError(id, data->templateId, time));
    data->lastProductionTime = time;
    if (recordOperation) Succeed(id, data->templateId, {production.resource}, {production.rate});
    return true;
}

int BuildingsController::CollectResourcesInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return 0;
    const Production production = ProductionOf(*data, *type);
    const int amount = std::exchange(data->storedResources, 0);
    const int64_t inStore = type->produce_when_full ? 0 : resources->Get(production.resource);
    // Nothing is owed for the time in which it was full.
    if (inStore + amount >= production.storage) data->lastProductionTime = time;
    resources->Store(production.resource, amount);
    if (recordOperation) Succeed(id, data->templateId, {production.resource}, {amount});
    return amount;
}

int BuildingsController::RemoveResourcesInternal(Id id, int amount, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return 0;
    const int removed = std::min(amount, data->storedResources);
    data->storedResources = ClampToInt(int64_t{data->storedResources} - removed);
    if (recordOperation)
        Succeed(id, data->templateId, {ProductionOf(*data, *type).resource}, {ClampToInt(-int64_t{removed})});
    return removed;
}

bool BuildingsController::BoostProductionInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    if (data->bIsBoosted == 1) return Refuse(GenerateInvalidOperationError(id, data->templateId, time));
    const int cost = AtLevel(type->boost_cost, ClampedLevel(type->resource_production, data->level));
    if (resources->GetPremium() < cost) return Refuse(GenerateNoResourcesError(id, data->templateId, time));
    data->bIsBoosted = 1;
    data->boostStartTime = time;
    resources->Spend(resources->GetPremiumId(), cost);
    if (recordOperation) Succeed(id, data->templateId, {resources->GetPremiumId()}, {cost});
    return true;
}

int BuildingsController::CalculateRemainingBoostTime(Id id) {
    const auto [data, type] = Find(id);
    if (!type) return 0;
    return ClampToInt(std::max<int64_t>(int64_t{data->boostStartTime} + type->boost_duration - time, 0));
}

bool BuildingsController::UpdateBoostStateInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    const bool isOver = int64_t{data->boostStartTime} + type->boost_duration < time;
    if (data->bIsBoosted == 1 && (isOver || data->bIsBuilding == 1)) data->bIsBoosted = 0;
    if (recordOperation) Succeed(id, data->templateId);
    return data->bIsBoosted == 1;
}

} // namespace game::kit
