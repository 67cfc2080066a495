#pragma once

#include <memory>
#include <optional>
#include <unordered_map>

#include "framework/gamedata/dynamic_records.h"
#include "kit/buildings/building_records.h"
#include "kit/buildings/resources_warehouse.h"

namespace game::kit {

/// The rules of buildings: what may be built, what that takes, and what a building makes. They are plain data and
/// arithmetic without a clock, so that the client and the server get the same results:
///
///     rules.UpdateTime(now);
///     if (!rules.Create("home_1", "HOME")) Tell(rules.lastOperation->message);
///
/// An operation that is refused changes nothing but `lastOperation`. One that succeeds leaves its record there, too,
/// unless it was called by its twin, X by XInternal, without `recordOperation`: so operations use each other and only
/// the outermost one is on record. Without `spendResources` they are free.
///
/// A building's level is -1 until level 0 is built. Operations that take a level want the one to be reached.
class BuildingsController {
public:
    using Id = const std::string&;

    virtual ~BuildingsController() = default;

    engine::OrderedMap<std::string, BuildingStaticModel> buildings_templates;
    std::unordered_map<std::string, SharedBuilding> buildings_data;
    engine::OrderedMap<std::string, int> buildings_type_quantities; ///< how many there are of each template
    std::string main_building_id = "MAIN_BUILDING";                 ///< its level decides about all others
    int time = 0;                                                   ///< in seconds
    std::shared_ptr<ResourcesWarehouse> resources = std::make_shared<ResourcesWarehouse>(); ///< may be replaced
    std::optional<BuildingOperationRecord> lastOperation;                                   ///< none before the first

    // Loading

    /// Reads templates from a JSON list. Their quantities become 0.
    virtual void Init(std::string_view buildingsJson);
    virtual void Clear();
    virtual void ClearTemplates() { buildings_templates.Clear(); }
    /// To be called before ClearTemplates, or QuantityOf still counts the buildings.
    virtual void ClearData();
    virtual void SetTemplates(const std::vector<BuildingStaticModel>& templates);
    /// The records are shared, not copied. Of two with one id the first one stays.
    virtual void SetData(const std::vector<SharedBuilding>& buildings);
    /// Tells whether all that the templates cost has a price in premium currency, time included. What has none is named
    /// in the log: it would be free for whoever builds instantly.
    bool CheckPrices() const;

    // Looking up; null where there is none

    virtual int QuantityOf(Id templateId) const;
    /// Changes to it count at once.
    virtual BuildingStaticModel* GetTemplate(Id id) { return buildings_templates.Find(id); }
    virtual SharedBuilding GetData(Id id) const;
    /// Leaves the quantity as it is.
    virtual void RemoveData(Id id) { buildings_data.erase(id); }
    virtual std::string TemplatesList() const;

    virtual void UpdateTime(int now) { time = now; }

    // What may be built

    /// It needs a letter.
    virtual bool IsValidId(Id id) const;
    virtual bool IsIdAvailable(Id id) const { return !buildings_data.contains(id); }

    /// How many workers the buildings house.
    virtual int CalculateWorkerCapacity(Id workerId);
    virtual int CalculateWorkersInUse(Id workerId);
    /// Whether the store has one. With `recordOperation` there must be room for one more at work, too.
    virtual bool IsWorkerAvailable(Id workerId, bool recordOperation = false);
    virtual void UseWorker(Id workerId) { resources->Spend(workerId, 1); }
    virtual void FreeWorker(Id workerId) { resources->Store(workerId, 1); }
    virtual bool RequiresWorker(Id templateId);

    virtual bool CanBeBuiltByQuantity(Id templateId);
    virtual bool CanBeBuiltByLevel(Id templateId, int level);
    virtual bool CanBeBuiltByResources(Id templateId, int level);
    /// The main building's level that this level takes.
    virtual int GetMainBuildingRequirement(Id templateId, int level);

    // Building. False if it is refused

    /// Begins a new building. It is complete at once if its first level takes no time.
    virtual bool Create(Id id, Id templateId, bool spendResources = true) {
        return CreateInternal(id, templateId, spendResources);
    }
    virtual bool CreateInternal(Id id, Id templateId, bool spendResources = true, bool recordOperation = true);
    /// For premium currency, without a worker. So are all that are done instantly.
    virtual bool CreateInstantly(Id id, Id templateId, bool spendResources = true) {
        return CreateInstantlyInternal(id, templateId, spendResources);
    }
    virtual bool CreateInstantlyInternal(Id id, Id templateId, bool spendResources = true, bool recordOperation = true);

    /// Begins the next level. What the building has made but not yet put into its stock is lost, and a boost ends.
    virtual bool Build(Id id, int level, bool spendResources = true) {
        return BuildInternal(id, level, spendResources);
    }
    virtual bool BuildInternal(Id id, int level, bool spendResources = true, bool recordOperation = true);
    virtual bool BuildInstantly(Id id, int level, bool spendResources = true) {
        return BuildInstantlyInternal(id, level, spendResources);
    }
    virtual bool BuildInstantlyInternal(Id id, int level, bool spendResources = true, bool recordOperation = true);
    virtual bool HasEnoughResources(Id resource, int amount) const;

    /// Whether the time is over. FinishBuild works a second earlier.
    virtual bool CheckBuildCompletion(Id id) { return CheckBuildCompletionInternal(id); }
    virtual bool CheckBuildCompletionInternal(Id id, bool recordOperation = true);

    // -1 for what isn't there. Remaining times, and the price of finishing, take the level that is being built

    virtual int CalculateBuildRemainingTime(Id id, int level) { return CalculateBuildRemainingTimeInternal(id, level); }
    virtual int CalculateBuildRemainingTimeInternal(Id id, int level, bool recordOperation = true);
    virtual int CalculateCreatePremiumCost(Id templateId) { return CalculateCreatePremiumCostInternal(templateId); }
    virtual int CalculateCreatePremiumCostInternal(Id templateId, bool recordOperation = true);
    virtual int CalculateBuildPremiumCost(Id id, int level) { return CalculateBuildPremiumCostInternal(id, level); }
    virtual int CalculateBuildPremiumCostInternal(Id id, int level, bool recordOperation = true);
    virtual int CalculateFinishPremiumCost(Id id, int level) { return CalculateFinishPremiumCostInternal(id, level); }
    virtual int CalculateFinishPremiumCostInternal(Id id, int level, bool recordOperation = true);

    virtual bool FinishBuild(Id id) { return FinishBuildInternal(id); }
    virtual bool FinishBuildInternal(Id id, bool recordOperation = true);
    virtual bool FinishBuildInstantly(Id id, bool spendResources = true) {
        return FinishBuildInstantlyInternal(id, spendResources);
    }
    virtual bool FinishBuildInstantlyInternal(Id id, bool spendResources = true, bool recordOperation = true);
    /// Gives back all that the level costs, whether it was paid or not. A building that has no level yet is removed.
    /// False, without a record, if nothing is under construction.
    virtual bool CancelBuild(Id id) { return CancelBuildInternal(id); }
    virtual bool CancelBuildInternal(Id id, bool recordOperation = true);
    /// Gives nothing back, not even the worker.
    virtual bool Destroy(Id id) { return DestroyInternal(id); }
    virtual bool DestroyInternal(Id id, bool recordOperation = true);

    // Production. Rates are units an hour

    static double CalculateRegularProduction(double production, int lastCollectionTime, int currentTime);
    /// Only what the boost adds.
    static double CalculateBoostedProduction(double production, int lastCollectionTime, int boostStartTime,
                                             int boostDuration, double boostFactor, int currentTime);
    static double CalculateProduction(double production, int lastCollectionTime, int boostStartTime, int boostDuration,
                                      double boostFactor, int currentTime);

    /// What the storage buildings hold of a resource.
    virtual int CalculateMaxCapacity(Id resource);
    /// What lies in the buildings and wasn't collected yet.
    virtual int CalculateCurrentAmount(Id resource);

    // The units, 0 if it is refused

    /// Puts into the building's own stock what it has made since the last time. For templates that produce_when_full.
    virtual int ProduceResources(Id id) { return ProduceResourcesInternal(id); }
    virtual int ProduceResourcesInternal(Id id, bool recordOperation = true);
    /// For the others: what the player's store has of the resource counts as lying in the building. Below 0 if that is
    /// more than the building can hold.
    virtual int ProduceCombinedResources(Id id) { return ProduceCombinedResourcesInternal(id); }
    virtual int ProduceCombinedResourcesInternal(Id id, bool recordOperation = true);
    /// Production counts from now on; what wasn't produced yet is lost.
    virtual bool UpdateLastProductionTime(Id id) { return UpdateLastProductionTimeInternal(id); }
    virtual bool UpdateLastProductionTimeInternal(Id id, bool recordOperation = true);
    /// Moves the building's stock into the store.
    virtual int CollectResources(Id id) { return CollectResourcesInternal(id); }
    virtual int CollectResourcesInternal(Id id, bool recordOperation = true);
    /// Takes from the building's stock what there is, up to that amount. It is gone.
    virtual int RemoveResources(Id id, int amount) { return RemoveResourcesInternal(id, amount); }
    virtual int RemoveResourcesInternal(Id id, int amount, bool recordOperation = true);

    /// More production for a while, for premium currency.
    virtual bool BoostProduction(Id id) { return BoostProductionInternal(id); }
    virtual bool BoostProductionInternal(Id id, bool recordOperation = true);
    virtual int CalculateRemainingBoostTime(Id id);
    /// Ends a boost whose time is over. Tells whether there is still one.
    virtual bool UpdateBoostState(Id id) { return UpdateBoostStateInternal(id); }
    virtual bool UpdateBoostStateInternal(Id id, bool recordOperation = true);

    // The records of what is refused, one for each reason

    virtual BuildingOperationRecord GenerateMissingTemplateError(Id templateId, int at);
    virtual BuildingOperationRecord GenerateMissingDataError(Id dataId, int at);
    virtual BuildingOperationRecord GenerateMissingMainBuildingError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateMaxQuantityReachedError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateInvalidDefinitionError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateMaxLevelReachedError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateNoResourcesError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateNoProductionError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateInvalidOperationError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateInvalidMainBuildingLevelError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateInvalidIdError(Id id);
    virtual BuildingOperationRecord GenerateIdUsedError(Id id);
    virtual BuildingOperationRecord GenerateInvalidStateError(Id dataId, Id templateId);
    virtual BuildingOperationRecord GenerateWorkerNotAvailableError(Id dataId, Id templateId, int at);
    virtual BuildingOperationRecord GenerateAllWorkersUsedError(int currentWorkersUsed, int workersCapacity,
                                                                int workersInResources);

private:
    /// What a level takes: its two slots, which may name the same resource or "none".
    struct Costs {
        std::vector<std::string> resources;
        std::vector<int> amounts;
        int TotalOf(const std::string& resource) const;
    };
    static Costs CostsOf(const BuildingStaticModel& type, int level);
    bool HasEnoughFor(const Costs& costs) const;
    int PremiumFor(const BuildingStaticModel& type, int level) const;

    /// A building with its template. If either is missing, `type` is null and the record says which.
    struct Known {
        SharedBuilding data;
        const BuildingStaticModel* type = nullptr;
    };
    Known Find(Id id);
    /// The same for one that has to be at rest, and to have reached that level.
    Known FindIdle(Id id, int lowestLevel = -1);

    bool SuitsMainBuilding(Id id, Id templateId, int level);
    const BuildingStaticModel* CheckNew(Id id, Id templateId);
    void AddNew(Id id, Id templateId);
    void ReachNextLevel(BuildingDynamicModel& data, const BuildingStaticModel& type);

    struct Production {
        std::string resource;
        int rate = 0;
        int storage = 0;
        double made = 0; ///< since the last time
    };
    Production ProductionOf(const BuildingDynamicModel& data, const BuildingStaticModel& type) const;
    void Stock(BuildingDynamicModel& data, const Production& production, int produced) const;

    // Both leave a record; the first one answers false

    bool Refuse(BuildingOperationRecord record);
    void Succeed(Id id, Id templateId, std::vector<std::string> moved = {}, std::vector<int> amounts = {}, int xp = 0);
};

} // namespace game::kit
