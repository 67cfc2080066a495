#include "kit/buildings/buildings_controller.h"

/// How buildings are made, and what that takes. The order of the tests decides which reason is given.
namespace game::kit {
namespace {

constexpr const char* none = "none";

/// The one that is built next.
int NextLevel(const BuildingDynamicModel& data) {
    return ClampToInt(int64_t{data.level} + 1);
}
int HighestLevel(const BuildingStaticModel& type) {
    return static_cast<int>(type.build_cost_1.size()) - 1;
}

/// Whatever level is asked for, it is the building's next one that will be reached.
bool IsBeyondLast(const BuildingStaticModel& type, const BuildingDynamicModel& data, int level) {
    return std::max(level, NextLevel(data)) > HighestLevel(type);
}
bool IsBarred(const BuildingStaticModel& type, const BuildingDynamicModel& data, int level) {
    return std::min(AtLevel(type.build_duration, level), AtLevel(type.build_duration, NextLevel(data))) < 0;
}

int64_t EndOfBuild(const BuildingDynamicModel& data, const BuildingStaticModel& type, int level) {
    return int64_t{data.startBuildTime} + AtLevel(type.build_duration, level);
}

} // namespace

int BuildingsController::Costs::TotalOf(const std::string& resource) const {
    int64_t total = 0;
    for (size_t slot = 0; slot < resources.size(); ++slot)
        if (resources[slot] == resource) total += amounts[slot];
    return ClampToInt(total);
}

BuildingsController::Costs BuildingsController::CostsOf(const BuildingStaticModel& type, int level) {
    return {{AtLevel(type.build_resource_1, level), AtLevel(type.build_resource_2, level)},
            {AtLevel(type.build_cost_1, level), AtLevel(type.build_cost_2, level)}};
}

bool BuildingsController::HasEnoughResources(Id resource, int amount) const {
    return resource == none || resources->Get(resource) >= amount;
}

bool BuildingsController::HasEnoughFor(const Costs& costs) const {
    return std::ranges::all_of(costs.resources,
                               [&](const std::string& each) { return HasEnoughResources(each, costs.TotalOf(each)); });
}

int BuildingsController::PremiumFor(const BuildingStaticModel& type, int level) const {
    const Costs costs = CostsOf(type, level);
    int64_t sum = resources->CalculateConversionToPremium("time", AtLevel(type.build_duration, level));
    for (size_t slot = 0; slot < costs.resources.size(); ++slot)
        sum += resources->CalculateConversionToPremium(costs.resources[slot], costs.amounts[slot]);
    return ClampToInt(sum);
}

BuildingsController::Known BuildingsController::Find(Id id) {
    Known known{GetData(id)};
    if (!known.data)
        Refuse(GenerateMissingDataError(id, time));
    else if (!(known.type = GetTemplate(known.data->templateId)))
        Refuse(GenerateMissingTemplateError(known.data->templateId, time));
    return known;
}

BuildingsController::Known BuildingsController::FindIdle(Id id, int lowestLevel) {
    const SharedBuilding data = GetData(id);
    if (!data || (data->bIsBuilding != 1 && data->level >= lowestLevel)) return Find(id);
    Refuse(GenerateInvalidStateError(id, data->templateId));
    return {};
}

bool BuildingsController::SuitsMainBuilding(Id id, Id templateId, int level) {
    if (id == main_building_id) return true;
    if (!GetData(main_building_id)) return Refuse(GenerateMissingMainBuildingError(id, templateId, time));
    return CanBeBuiltByLevel(templateId, level) || Refuse(GenerateInvalidMainBuildingLevelError(id, templateId, time));
}

const BuildingStaticModel* BuildingsController::CheckNew(Id id, Id templateId) {
    const auto refuse = [this](BuildingOperationRecord why) {
        Refuse(std::move(why));
        return nullptr;
    };
    if (!IsValidId(id)) return refuse(GenerateInvalidIdError(id));
    if (!IsIdAvailable(id)) return refuse(GenerateIdUsedError(id));
    const BuildingStaticModel* type = GetTemplate(templateId);
    if (!type) return refuse(GenerateMissingTemplateError(templateId, time));
    if (id != main_building_id && GetData(main_building_id) && !CanBeBuiltByQuantity(templateId))
        return refuse(GenerateMaxQuantityReachedError(id, templateId, time));
    if (!SuitsMainBuilding(id, templateId, 0)) return nullptr;
    if (HighestLevel(*type) < 0 || AtLevel(type->build_duration, 0) < 0)
        return refuse(GenerateInvalidDefinitionError(id, templateId, time));
    return type;
}

void BuildingsController::AddNew(Id id, Id templateId) {
    buildings_data[id] =
        std::make_shared<BuildingDynamicModel>(BuildingDynamicModel{.id = id, .templateId = templateId, .level = -1});
    ++buildings_type_quantities[templateId];
}

bool BuildingsController::CreateInternal(Id id, Id templateId, bool spendResources, bool recordOperation) {
    const BuildingStaticModel* type = CheckNew(id, templateId);
    if (!type) return false;
    Costs costs = CostsOf(*type, 0);
    if (spendResources && !HasEnoughFor(costs)) return Refuse(GenerateNoResourcesError(id, templateId, time));
    if (RequiresWorker(templateId) && !IsWorkerAvailable(type->worker_required))
        return Refuse(GenerateWorkerNotAvailableError(id, templateId, time));
    AddNew(id, templateId);
    if (recordOperation) Succeed(id, templateId, std::move(costs.resources), std::move(costs.amounts));
    return BuildInternal(id, 0, spendResources, false);
}

bool BuildingsController::CreateInstantlyInternal(Id id, Id templateId, bool spendResources, bool recordOperation) {
    if (!CheckNew(id, templateId)) return false;
    const int cost = CalculateCreatePremiumCostInternal(templateId, false);
    if (spendResources && !HasEnoughResources(resources->GetPremiumId(), cost))
        return Refuse(GenerateNoResourcesError(id, templateId, time));
    AddNew(id, templateId);
    if (recordOperation) Succeed(id, templateId, {resources->GetPremiumId()}, {cost});
    return BuildInstantlyInternal(id, 0, spendResources, false);
}

bool BuildingsController::BuildInternal(Id id, int level, bool spendResources, bool recordOperation) {
    const auto [data, type] = FindIdle(id);
    if (!type) return false;
    const std::string& templateId = data->templateId;
    if (!SuitsMainBuilding(id, templateId, level)) return false;
    const bool hasDuration = level < static_cast<int>(type->build_duration.size());
    if (hasDuration && IsBarred(*type, *data, level))
        return Refuse(GenerateInvalidDefinitionError(id, templateId, time));
    if (IsBeyondLast(*type, *data, level)) return Refuse(GenerateMaxLevelReachedError(id, templateId, time));
    const bool needsWorker = RequiresWorker(templateId);
    if (needsWorker && !IsWorkerAvailable(type->worker_required))
        return Refuse(GenerateWorkerNotAvailableError(id, templateId, time));

    Costs costs;
    if (spendResources) {
        costs = CostsOf(*type, level);
        if (!HasEnoughFor(costs)) return Refuse(GenerateNoResourcesError(id, templateId, time));
        for (size_t slot = 0; slot < costs.resources.size(); ++slot)
            if (costs.resources[slot] != none) resources->Spend(costs.resources[slot], costs.amounts[slot]);
    }
    if (needsWorker) UseWorker(type->worker_required);
    data->lastProductionTime = time;
    data->startBuildTime = time;
    data->bIsBuilding = 1;
    data->bIsBoosted = 0;
    if (recordOperation) Succeed(id, templateId, std::move(costs.resources), std::move(costs.amounts));
    return AtLevel(type->build_duration, NextLevel(*data)) != 0 || FinishBuildInternal(id, false);
}

bool BuildingsController::BuildInstantlyInternal(Id id, int level, bool spendResources, bool recordOperation) {
    const auto [data, type] = FindIdle(id);
    if (!type) return false;
    const std::string& templateId = data->templateId;
    if (!SuitsMainBuilding(id, templateId, level)) return false;
    if (IsBeyondLast(*type, *data, level)) return Refuse(GenerateMaxLevelReachedError(id, templateId, time));
    const std::string premium = resources->GetPremiumId();
    const int cost = CalculateBuildPremiumCostInternal(id, level, false);
    if (IsBarred(*type, *data, level)) return Refuse(GenerateInvalidDefinitionError(id, templateId, time));
    if (spendResources && !HasEnoughResources(premium, cost))
        return Refuse(GenerateNoResourcesError(id, templateId, time));

    // One worker more for a moment: all others may be busy.
    const bool needsWorker = RequiresWorker(templateId);
    if (needsWorker) FreeWorker(type->worker_required);
    if (!BuildInternal(id, level, false, false)) return false;
    if (data->bIsBuilding == 1) {
        data->bIsBuilding = 0;
        ++data->level;
    } else if (needsWorker) {
        UseWorker(type->worker_required); // the level took no time and gave the worker back already
    }
    if (spendResources) resources->Spend(premium, cost);
    if (recordOperation)
        Succeed(id, templateId, {premium}, {spendResources ? cost : 0}, AtLevel(type->experience_reward, data->level));
    return true;
}

bool BuildingsController::CheckBuildCompletionInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    const bool isAtLast = data->bIsBuilding != 1 && IsBeyondLast(*type, *data, data->level);
    if (isAtLast || time > EndOfBuild(*data, *type, NextLevel(*data))) return true;
    if (recordOperation) Succeed(id, data->templateId);
    return false;
}

int BuildingsController::CalculateBuildRemainingTimeInternal(Id id, int level, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return -1;
    const int64_t remaining = EndOfBuild(*data, *type, ClampedLevel(type->build_cost_1, level)) - time;
    if (remaining < 0) return 0;
    if (recordOperation) Succeed(id, data->templateId);
    return ClampToInt(remaining);
}

int BuildingsController::CalculateCreatePremiumCostInternal(Id templateId, bool recordOperation) {
    const BuildingStaticModel* type = GetTemplate(templateId);
    if (!type) {
        Refuse(GenerateMissingTemplateError(templateId, time));
        return -1;
    }
    if (recordOperation) Succeed({}, templateId);
    return PremiumFor(*type, 0);
}

int BuildingsController::CalculateBuildPremiumCostInternal(Id id, int level, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return -1;
    if (recordOperation) Succeed(id, data->templateId);
    return PremiumFor(*type, ClampedLevel(type->build_cost_1, level));
}

int BuildingsController::CalculateFinishPremiumCostInternal(Id id, int level, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return -1;
    const int remaining = CalculateBuildRemainingTimeInternal(id, ClampedLevel(type->build_duration, level), false);
    if (recordOperation) Succeed(id, data->templateId);
    return resources->CalculateConversionToPremium("time", remaining);
}

void BuildingsController::ReachNextLevel(BuildingDynamicModel& data, const BuildingStaticModel& type) {
    data.bIsBuilding = 0;
    data.level = NextLevel(data);
    data.lastProductionTime = time;
    if (RequiresWorker(data.templateId)) FreeWorker(type.worker_required);
}

bool BuildingsController::FinishBuildInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    if (data->bIsBuilding == 0) return Refuse(GenerateInvalidStateError(id, data->templateId));
    if (time < EndOfBuild(*data, *type, NextLevel(*data)))
        return Refuse(GenerateInvalidOperationError(id, data->templateId, time));
    ReachNextLevel(*data, *type);
    if (recordOperation) Succeed(id, data->templateId, {}, {}, AtLevel(type->experience_reward, data->level));
    return true;
}

bool BuildingsController::FinishBuildInstantlyInternal(Id id, bool spendResources, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type) return false;
    const std::string& templateId = data->templateId;
    if (data->bIsBuilding == 0) return Refuse(GenerateInvalidStateError(id, templateId));
    const int next = NextLevel(*data);
    if (AtLevel(type->build_duration, next) < 0) return Refuse(GenerateInvalidDefinitionError(id, templateId, time));
    const int cost = resources->CalculateConversionToPremium("time", ClampToInt(EndOfBuild(*data, *type, next) - time));
    if (spendResources) {
        if (resources->GetPremium() < cost) return Refuse(GenerateNoResourcesError(id, templateId, time));
        resources->Spend(resources->GetPremiumId(), cost);
    }
    ReachNextLevel(*data, *type);
    if (recordOperation)
        Succeed(id, templateId, {resources->GetPremiumId()}, {cost}, AtLevel(type->experience_reward, data->level));
    return true;
}

bool BuildingsController::CancelBuildInternal(Id id, bool recordOperation) {
    const auto [data, type] = Find(id);
    if (!type || data->bIsBuilding == 0) return false;
    data->bIsBuilding = 0;
    Costs costs = CostsOf(*type, NextLevel(*data));
    for (size_t slot = 0; slot < costs.resources.size(); ++slot)
        resources->Store(costs.resources[slot], costs.amounts[slot]);
    data->lastProductionTime = time;
    if (RequiresWorker(data->templateId)) FreeWorker(type->worker_required);
    if (recordOperation) Succeed(id, data->templateId, std::move(costs.resources), std::move(costs.amounts));
    return data->level >= 0 || DestroyInternal(id, false);
}

bool BuildingsController::DestroyInternal(Id id, bool recordOperation) {
    const SharedBuilding data = GetData(id);
    if (!data) return Refuse(GenerateMissingDataError(id, time));
    --buildings_type_quantities[data->templateId];
    if (recordOperation) Succeed(id, data->templateId);
    RemoveData(id);
    return true;
}

} // namespace game::kit
