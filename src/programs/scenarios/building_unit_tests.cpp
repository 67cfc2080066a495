#include "framework/server/error_codes.h"
#include "programs/scenarios/scenario.h"

/// What the rules of buildings do, step by step, from building to production.
namespace game::kit {

Suite buildingTests("velmaro.buildings.test.UnitTests");

namespace {

/// A part of a price. What isn't named stays as it is.
struct Cost {
    std::optional<int> amount;
    std::optional<const char*> resource;
};

/// What a scenario changes in levels of a template. What isn't named stays as it is.
struct LevelChange {
    std::optional<int> most; ///< max_per_main_building_level
    Cost cost_1, cost_2;
    std::optional<int> duration;         ///< build_duration
    std::optional<const char*> resource; ///< resource_produced
    std::optional<int> production, storage;
    std::optional<int> experience; ///< experience_reward
};

constexpr const char* tavern = "TAVERN";
/// Most scenarios have one building, some a second one.
constexpr const char* first = "Test_Building_01";
constexpr const char* second = "BRASK";

/// The main building stands at level 0, the builders' guild beside it.
struct UnitTests : Scenario {
    static constexpr Suite& suite = buildingTests;

    void setup() override {
        LoadRules();
        BuildingStaticModel& main = Template("MAIN_BUILDING");
        main.build_duration.at(0) = 0;
        controller.main_building_id = main.id;
        OwnCosts(main);
        controller.Create("MAIN_BUILDING", main.id);
        controller.Create("BUILDERS_GUILD", Template("BUILDERS_GUILD").id);
    }

    /// The store gets what the first level costs.
    void OwnCosts(const BuildingStaticModel& type) {
        resources->Set(type.build_resource_1.at(0), type.build_cost_1.at(0));
        resources->Set(type.build_resource_2.at(0), type.build_cost_2.at(0));
    }
    void Change(const std::string& id, std::initializer_list<size_t> levels, const LevelChange& change) {
        BuildingStaticModel& type = Template(id);
        const auto set = [](auto& value, const auto& changed) {
            if (changed) value = *changed;
        };
        for (const size_t level : levels) {
            set(type.max_per_main_building_level.at(level), change.most);
            set(type.build_cost_1.at(level), change.cost_1.amount);
            set(type.build_resource_1.at(level), change.cost_1.resource);
            set(type.build_cost_2.at(level), change.cost_2.amount);
            set(type.build_resource_2.at(level), change.cost_2.resource);
            set(type.build_duration.at(level), change.duration);
            set(type.resource_produced.at(level), change.resource);
            set(type.resource_production.at(level), change.production);
            set(type.resource_storage.at(level), change.storage);
            set(type.experience_reward.at(level), change.experience);
        }
    }

    /// The tavern's levels take a worker and 10 or 20 seconds, for 100 or 200 wood.
    void LetWorkersBuild() {
        Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .duration = 10});
        Change(tavern, {1}, {.most = 1, .cost_1 = {200, "wood"}, .duration = 20});
        Template(tavern).worker_required = "builder";
    }
    /// The tavern costs nothing but a minute. It makes so much gold an hour, or only stores it.
    void MakeGold(std::initializer_list<size_t> levels, int production, int storage) {
        Change(tavern, levels,
               {.most = 1,
                .cost_1 = {0},
                .cost_2 = {0},
                .duration = 60,
                .resource = "gold",
                .production = production,
                .storage = storage});
    }
    /// Creates a building that isn't boosted, with just what that takes, and finishes it at once.
    void FinishProducer(const std::string& id) {
        BuildingStaticModel& type = Template(id);
        type.boost_duration = 0;
        type.boost_factor = 1;
        OwnCosts(type);
        Own({.premium = resources->CalculateConversionToPremium("time", type.build_duration.at(0))});
        IsTrue(controller.Create("Test_Building_Data_01", id));
        IsTrue(controller.FinishBuildInstantly("Test_Building_Data_01"));
    }
};

// Building, level by level

SCENARIO(testCreateBuildingInvalidId) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Own({.wood = 150, .gold = 15});
    IsFalse(controller.Create("01", tavern), {.wood = 150, .gold = 15});
}

SCENARIO(testCreateBuildingUsedId) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Own({.wood = 250, .gold = 25});
    IsTrue(controller.Create("building_01", tavern), {.wood = 150, .gold = 15});
    IsFalse(controller.Create("building_01", tavern), {.wood = 150, .gold = 15});
}

SCENARIO(testCreateBuildingWithNoTime) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Own({.wood = 150, .gold = 15});
    IsTrue(controller.Create("building_01", tavern),
           {.wood = 50, .gold = 5, .building = "building_01", .bIsBuilding = 0});
}

SCENARIO(testCreateBuildingWithTime) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 60});
    Own({.wood = 150, .gold = 15});
    IsTrue(controller.Create("building_01", tavern),
           {.wood = 50, .gold = 5, .building = "building_01", .bIsBuilding = 1});
    Equals(60, controller.CalculateBuildRemainingTime("building_01", 0));
    IsFalse(controller.FinishBuild("building_01"), {.bIsBuilding = 1});
    Equals(60, controller.CalculateBuildRemainingTime("building_01", 0));

    controller.UpdateTime(30);
    IsFalse(controller.FinishBuild("building_01"), {.bIsBuilding = 1});
    Equals(30, controller.CalculateBuildRemainingTime("building_01", 0));

    controller.UpdateTime(60);
    IsTrue(controller.FinishBuild("building_01"), {.bIsBuilding = 0});
    Equals(0, controller.CalculateBuildRemainingTime("building_01", 0));

    controller.UpdateTime(90);
    IsFalse(controller.FinishBuild("building_01"), {.bIsBuilding = 0});
    Equals(0, controller.CalculateBuildRemainingTime("building_01", 0));
}

SCENARIO(testBuildingUpgradeLevel) {
    Change(tavern, {0, 1}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 60});
    Own({.wood = 200, .gold = 20});
    IsTrue(controller.Create("TEST_TAVERN", tavern),
           {.wood = 100, .gold = 10, .building = "TEST_TAVERN", .level = -1, .bIsBuilding = 1});
    controller.UpdateTime(60);
    IsTrue(controller.FinishBuild("TEST_TAVERN"), {.wood = 100, .gold = 10, .level = 0, .bIsBuilding = 0});
    IsTrue(controller.Build("TEST_TAVERN", 1), {.wood = 0, .gold = 0, .level = 0, .bIsBuilding = 1});
    controller.UpdateTime(120);
    IsTrue(controller.FinishBuild("TEST_TAVERN"), {.wood = 0, .gold = 0, .level = 1, .bIsBuilding = 0});
}

SCENARIO(testCreateVarious) {
    Change(tavern, {0}, {.most = 2, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 10});
    Own({.wood = 300, .gold = 30});
    IsTrue(controller.Create("building_01", tavern));
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild("building_01"));
    IsTrue(controller.Create("building_02", tavern));
    controller.UpdateTime(20);
    IsTrue(controller.FinishBuild("building_02"));
    IsFalse(controller.Create("building_03", tavern));
}

SCENARIO(testUpgradeBuilding) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Change(tavern, {1}, {.most = 2, .cost_1 = {200, "wood"}, .cost_2 = {20, "gold"}, .duration = 10});
    Own({.wood = 1000, .gold = 100});
    IsTrue(controller.Create("building_01", tavern), {.building = "building_01", .level = 0, .bIsBuilding = 0});
    IsTrue(controller.Build("building_01", 1), {.level = 0, .bIsBuilding = 1});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild("building_01"), {.level = 1, .bIsBuilding = 0});
    IsFalse(controller.Build("building_01", 2)); // too expensive
}

SCENARIO(testUpgradeBuildingStillBuilding) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Change(tavern, {1}, {.most = 2, .cost_1 = {200, "wood"}, .cost_2 = {20, "gold"}, .duration = 0});
    Change(tavern, {2}, {.most = 2, .cost_1 = {200, "wood"}, .cost_2 = {20, "gold"}, .duration = 10});
    Own({.wood = 1000, .gold = 100});
    IsTrue(controller.Create("building_01", tavern));
    IsTrue(controller.Build("building_01", 1));
    IsTrue(controller.Build("building_01", 2));
    IsFalse(controller.Build("building_01", 2));
}

SCENARIO(testCreation) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {50, "gold"}, .duration = 10});
    resources->Set(Template(tavern).build_resource_1.at(0), 500);
    resources->Set(Template(tavern).build_resource_2.at(0), 100);
    Holds({.wood = 500, .gold = 100});
    IsTrue(controller.Create("Test_Building_Data_01", Template(tavern).id),
           {.wood = 400, .building = "Test_Building_Data_01", .level = -1, .bIsBuilding = 1, .storedResources = 0});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild("Test_Building_Data_01"), {.level = 0});
}

SCENARIO(testCheckFinished) {
    Change(tavern, {0}, {.most = 99, .duration = 2});
    OwnCosts(Template(tavern));
    IsTrue(controller.Create("Test_Building_Data_02", tavern));
    controller.UpdateTime(5);
    IsTrue(controller.CheckBuildCompletion("Test_Building_Data_02"));
    controller.FinishBuildInstantly("Test_Building_Data_02");
    Holds({.building = "Test_Building_Data_02",
           .level = 0,
           .bIsBuilding = 0,
           .storedResources = 0,
           .lastProductionTime = 5});
}

SCENARIO(testCheckUnfinished) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {0, "none"}, .duration = 10});
    Own({.wood = 200});
    IsTrue(controller.Create("Test_Building_Data_03", tavern));
    controller.UpdateTime(5);
    IsFalse(controller.CheckBuildCompletion("Test_Building_Data_03"),
            {.building = "Test_Building_Data_03", .level = -1, .bIsBuilding = 1, .storedResources = 0});
}

SCENARIO(testUpgrade) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {0, "none"}, .duration = 0});
    Change(tavern, {1}, {.cost_1 = {100, "wood"}, .cost_2 = {0, "none"}, .duration = 10});
    Own({.wood = 9999});
    IsTrue(controller.Create("Test_Building_Data_04", tavern));
    IsTrue(controller.Build("Test_Building_Data_04", 1));
    controller.UpdateTime(20);
    IsTrue(controller.CheckBuildCompletion("Test_Building_Data_04"));
    IsTrue(controller.FinishBuildInstantly("Test_Building_Data_04"),
           {.building = "Test_Building_Data_04", .level = 1, .bIsBuilding = 0});
}

// Production

double Boosted(int from, int boostStart, int to) {
    return BuildingsController::CalculateBoostedProduction(10, from, boostStart, 3600, 2, to);
}

SCENARIO(testBoostedProduction) {
    Equals(10.0, Boosted(0, 0, 3600));
    Equals(0.0, Boosted(0, 7200, 3600));
    Equals(10.0, Boosted(0, 0, 3601));
    Equals(0.0, Boosted(4000, 0, 10000));
    Equals(5.0, Boosted(0, 0, 1800));
    Equals(1.0, Boosted(1800, 0, 2160));
    Equals(5.0, Boosted(1800, 0, 10000));
}

SCENARIO(testRegularProduction) {
    Equals(10.0, BuildingsController::CalculateRegularProduction(10, 0, 3600));
    Equals(20.0, BuildingsController::CalculateRegularProduction(10, 0, 7200));
    Equals(10.0, BuildingsController::CalculateRegularProduction(10, 3600, 7200));
    Equals(0.0, BuildingsController::CalculateRegularProduction(10, 0, 0));
    Equals(1.0, BuildingsController::CalculateRegularProduction(10, 0, 360));
}

double Total(int from, int to) {
    return BuildingsController::CalculateProduction(10, from, 1800, 1800, 2, to);
}

SCENARIO(testTotalProduction) {
    Equals(5.0, Total(0, 1800));
    Equals(15.0, Total(0, 3600));
    Equals(20.0, Total(0, 5400));
    Equals(25.0, Total(0, 7200));
    Equals(10.0, Total(1800, 3600));
    Equals(20.0, Total(1800, 7200));
    Equals(10.0, Total(3600, 7200));
}

constexpr const char* producer = "Test_Building_Data_01";

SCENARIO(testProduction) {
    Change(tavern, {0}, {.most = 99, .resource = "gold", .production = 10, .storage = 20});
    FinishProducer(tavern);
    Equals(0, controller.ProduceResources(producer));
    Equals(0, controller.CollectResources(producer), {.building = producer, .storedResources = 0});

    controller.UpdateTime(1800);
    Equals(5, controller.ProduceResources(producer), {.storedResources = 5});
    Equals(5, controller.CollectResources(producer), {.storedResources = 0});

    controller.UpdateTime(3600);
    Equals(5, controller.ProduceResources(producer), {.storedResources = 5});
    Equals(5, controller.CollectResources(producer), {.storedResources = 0});

    controller.UpdateTime(18000); // it is full by then
    Equals(20, controller.ProduceResources(producer), {.storedResources = 20});
    Equals(20, controller.CollectResources(producer), {.storedResources = 0});

    controller.UpdateTime(18360);
    Equals(1, controller.ProduceResources(producer), {.storedResources = 1});
}

SCENARIO(testCombinedProduction) {
    Change("LIFE_MINE", {0}, {.most = 99, .duration = 10, .resource = "lives", .production = 2, .storage = 5});
    Own({.lives = 5});
    FinishProducer("LIFE_MINE");
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer), {.building = producer, .storedResources = 0});

    controller.UpdateTime(1800);
    Equals(0, controller.ProduceCombinedResources(producer), {.storedResources = 0});
    Own({.lives = 0});
    Equals(1, controller.ProduceCombinedResources(producer),
           {.storedResources = 1, .errorCode = ErrorCodes::BuildingsNone});
    Equals(1, controller.CollectResources(producer), {.storedResources = 0});

    controller.UpdateTime(3600);
    Equals(1, controller.ProduceCombinedResources(producer),
           {.storedResources = 1, .errorCode = ErrorCodes::BuildingsNone});
    Equals(1, controller.CollectResources(producer), {.lives = 2, .storedResources = 0});

    controller.UpdateTime(18000); // the store leaves room for three
    Equals(3, controller.ProduceCombinedResources(producer), {.storedResources = 3});
    Equals(3, controller.CollectResources(producer), {.storedResources = 0});
}

constexpr LevelChange energy{
    .cost_1 = {0, "none"}, .cost_2 = {0, "none"}, .duration = 0, .resource = "lives", .production = 30, .storage = 60};

SCENARIO(testCombinedProductionFail) {
    Change("LURREN_ENERGY", {0}, energy);
    Own({.lives = 0});
    IsTrue(controller.Create(producer, "LURREN_ENERGY"));
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer), {.building = producer, .storedResources = 0});

    controller.UpdateTime(3600);
    Equals(30, controller.ProduceCombinedResources(producer));
    Equals(30, controller.CollectResources(producer));
    resources->Store("lives", 30); // a second time: collecting has stored them already
    Holds({.storedResources = 0});
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer));
    resources->Store("lives", 0);
    Holds({.storedResources = 0});

    controller.UpdateTime(3780);
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer), {.storedResources = 0});
}

SCENARIO(testCombinedProductionWhenFull) {
    Change("LURREN_ENERGY", {0}, energy);
    Own({.lives = 60});
    IsTrue(controller.Create(producer, "LURREN_ENERGY"));
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer), {.building = producer, .storedResources = 0});

    controller.UpdateTime(3600);
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer));
    resources->Store("lives", 0);
    Holds({.storedResources = 0});

    resources->Spend("lives", 3); // nothing is owed for the time in which it was full
    Equals(0, controller.ProduceCombinedResources(producer));
    Equals(0, controller.CollectResources(producer), {.storedResources = 0});
}

SCENARIO(testProductionPrecision) {
    Change(tavern, {0}, {.most = 99, .resource = "gold", .production = 2, .storage = 10});
    FinishProducer(tavern);
    controller.UpdateTime(2700);
    Equals(1, controller.ProduceResources(producer));
    controller.UpdateTime(3600);
    Equals(1, controller.ProduceResources(producer));
}

// At once, and not at all

SCENARIO(testInstantBuilding) {
    Change(tavern, {0}, {.most = 999, .cost_1 = {100, "wood"}, .cost_2 = {0, "none"}, .duration = 10});
    Own({.wood = 99999, .premium = 99999});
    Own({.gems = 500});
    IsTrue(controller.CreateInstantly("Test_Building_Data_01", tavern), {.gems = 498});

    Change(tavern, {1}, {.duration = 10});
    Own({.gems = 500});
    IsTrue(controller.BuildInstantly("Test_Building_Data_01", 0), {.gems = 498});

    Change(tavern, {0}, {.duration = 0});
    Own({.gems = 500});
    IsTrue(controller.Create("Test_Building_Data_02", tavern));
    IsFalse(controller.FinishBuildInstantly("Test_Building_Data_02"), {.gems = 500});

    Own({.gems = 500});
    IsTrue(controller.CreateInstantly("Test_Building_Data_03", tavern),
           {.gems = 499, .building = "Test_Building_Data_03", .level = 0, .bIsBuilding = 0});

    Change(tavern, {1}, {.duration = 0});
    Own({.gems = controller.CalculateBuildPremiumCost("Test_Building_Data_03", 1)});
    IsTrue(controller.BuildInstantly("Test_Building_Data_03", 1), {.gems = 0});
}

SCENARIO(testCancelBuilding) {
    const char* id = "Test_Building_Data_01";
    Change(tavern, {0}, {.most = 999, .cost_1 = {100, "wood"}, .cost_2 = {50, "gold"}, .duration = 10});
    Own({.wood = 100, .gold = 100});
    IsTrue(controller.Create(id, tavern), {.wood = 0, .gold = 50, .building = id, .level = -1});
    IsTrue(controller.CancelBuild(id), {.wood = 100, .gold = 100});
    IsTrue(!controller.GetData(id));

    Change(tavern, {0}, {.most = 999, .duration = 0});
    Change(tavern, {1}, {.cost_1 = {100, "wood"}, .cost_2 = {50, "gold"}, .duration = 10});
    Own({.wood = 200, .gold = 150});
    IsTrue(controller.Create(id, tavern), {.wood = 100, .gold = 100, .building = id, .level = 0});
    IsTrue(controller.Build(id, 1), {.wood = 0, .gold = 50, .level = 0});
    IsTrue(controller.CancelBuild(id), {.wood = 100, .gold = 100, .building = id, .level = 0});
}

constexpr LevelChange expensive{.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {1000, "gold"}, .duration = 40};

SCENARIO(testInstantlyCreationOnlyPremium) {
    Change(tavern, {0}, expensive);
    Own({.wood = 0, .gold = 0, .premium = 10});
    IsTrue(controller.CreateInstantly(first, tavern),
           {.wood = 0, .gold = 0, .premium = 0, .building = first, .bIsBuilding = 0});
}

SCENARIO(testInstantlyCreationWithRegularResources) {
    Change(tavern, {0}, expensive);
    Own({.wood = 100, .gold = 1000, .premium = 10});
    IsTrue(controller.CreateInstantly(first, tavern),
           {.wood = 100, .gold = 1000, .premium = 0, .building = first, .bIsBuilding = 0});
}

SCENARIO(testInstantlyCreationWithNoResources) {
    Change(tavern, {0}, expensive);
    Own({.wood = 100, .gold = 1000, .premium = 5});
    IsFalse(controller.CreateInstantly(first, tavern), {.wood = 100, .gold = 1000, .premium = 5});
    IsTrue(!controller.GetData(first));
}

SCENARIO(testInstantlyUpgradeWithOnlyPremium) {
    Change(tavern, {0, 1}, expensive);
    Own({.wood = 0, .gold = 0, .premium = 20});
    IsTrue(controller.CreateInstantly(first, tavern),
           {.wood = 0, .gold = 0, .premium = 10, .building = first, .level = 0, .bIsBuilding = 0});
    IsTrue(controller.BuildInstantly(first, 1), {.wood = 0, .gold = 0, .premium = 0, .level = 1, .bIsBuilding = 0});
}

SCENARIO(testInstantlyUpgradeWithRegularResources) {
    Change(tavern, {0, 1}, expensive);
    Own({.wood = 200, .gold = 2000, .premium = 20});
    IsTrue(controller.CreateInstantly(first, tavern),
           {.wood = 200, .gold = 2000, .premium = 10, .building = first, .level = 0, .bIsBuilding = 0});
    IsTrue(controller.BuildInstantly(first, 1),
           {.wood = 200, .gold = 2000, .premium = 0, .level = 1, .bIsBuilding = 0});
}

SCENARIO(testInstantlyUpgradeWithNoResources) {
    Change(tavern, {0, 1}, expensive);
    Own({.wood = 200, .gold = 2000, .premium = 10});
    IsTrue(controller.CreateInstantly(first, tavern),
           {.wood = 200, .gold = 2000, .premium = 0, .building = first, .level = 0, .bIsBuilding = 0});
    IsFalse(controller.BuildInstantly(first, 1),
            {.wood = 200, .gold = 2000, .premium = 0, .level = 0, .bIsBuilding = 0});
}

SCENARIO(testMixedUpgradeWithNoResources) {
    Change(tavern, {0, 1}, expensive);
    Own({.wood = 100, .gold = 1000, .premium = 10});
    IsTrue(controller.Create(first, tavern),
           {.wood = 0, .gold = 0, .premium = 10, .building = first, .level = -1, .bIsBuilding = 1});
    controller.UpdateTime(40);
    IsTrue(controller.FinishBuild(first), {.wood = 0, .gold = 0, .premium = 10, .level = 0, .bIsBuilding = 0});
    IsTrue(controller.BuildInstantly(first, 1), {.wood = 0, .gold = 0, .premium = 0, .level = 1, .bIsBuilding = 0});
}

SCENARIO(testCancelUpgrade) {
    Change(tavern, {0, 1}, expensive);
    Own({.wood = 200, .gold = 2000, .premium = 10});
    IsTrue(controller.Create(first, tavern),
           {.wood = 100, .gold = 1000, .premium = 10, .building = first, .level = -1, .bIsBuilding = 1});
    controller.UpdateTime(40);
    IsTrue(controller.FinishBuild(first), {.wood = 100, .gold = 1000, .premium = 10, .level = 0, .bIsBuilding = 0});
    IsTrue(controller.Build(first, 1), {.wood = 0, .gold = 0, .premium = 10, .level = 0, .bIsBuilding = 1});
    IsTrue(controller.CancelBuild(first), {.wood = 100, .gold = 1000, .premium = 10, .level = 0, .bIsBuilding = 0});
}

SCENARIO(testXpReward) {
    Change(tavern, {0, 1}, expensive);
    Change(tavern, {0}, {.experience = 10});
    Change(tavern, {1}, {.experience = 20});
    Own({.wood = 200, .gold = 2000, .premium = 10});
    IsTrue(controller.Create(first, tavern),
           {.wood = 100, .gold = 1000, .premium = 10, .building = first, .level = -1, .bIsBuilding = 1});
    controller.UpdateTime(40);
    IsTrue(controller.FinishBuild(first),
           {.wood = 100, .gold = 1000, .premium = 10, .level = 0, .bIsBuilding = 0, .xp = 10});
    IsTrue(controller.Build(first, 1), {.wood = 0, .gold = 0, .premium = 10, .level = 0, .bIsBuilding = 1});
    controller.UpdateTime(80);
    IsTrue(controller.FinishBuild(first),
           {.wood = 0, .gold = 0, .premium = 10, .level = 1, .bIsBuilding = 0, .xp = 20});
}

// Workers

SCENARIO(testWorkerRequiredForCreate) {
    LetWorkersBuild();
    Own({.wood = 100, .builder = 1});
    IsTrue(controller.Create(first, tavern), {.wood = 0, .builder = 0});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.wood = 0, .builder = 1});
}

SCENARIO(testWorkerRequiredForCreateFail) {
    LetWorkersBuild();
    Own({.wood = 100, .builder = 0});
    IsFalse(controller.Create(first, tavern), {.wood = 100, .builder = 0});
}

SCENARIO(testWorkerRequiredForCreateInstant) {
    LetWorkersBuild();
    Own({.wood = 100, .builder = 1, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern), {.wood = 100, .builder = 1, .gems = 0});
}

SCENARIO(testWorkerNotRequiredForCreateInstant) {
    LetWorkersBuild();
    Own({.wood = 100, .builder = 0, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern), {.wood = 100, .builder = 0, .gems = 0});
}

SCENARIO(testWorkerRequiredForBuild) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1});
    IsTrue(controller.Create(first, tavern), {.wood = 200, .builder = 0});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.wood = 200, .builder = 1});
    IsTrue(controller.Build(first, 1), {.wood = 0, .builder = 0});
    controller.UpdateTime(30);
    IsTrue(controller.FinishBuild(first), {.wood = 0, .builder = 1});
}

SCENARIO(testWorkerRequiredForBuildInstant) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 4});
    IsTrue(controller.Create(first, tavern), {.wood = 200, .builder = 0, .gems = 4});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.wood = 200, .builder = 1, .gems = 4});
    IsTrue(controller.BuildInstantly(first, 1), {.wood = 200, .builder = 1, .gems = 0});
}

SCENARIO(testWorkerRequiredForFinishInstant) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 1});
    IsTrue(controller.Create(first, tavern), {.wood = 200, .builder = 0, .gems = 1});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.wood = 200, .builder = 1, .gems = 1});
    IsTrue(controller.Build(first, 1), {.wood = 0, .builder = 0, .gems = 1});
    controller.UpdateTime(20);
    IsTrue(controller.FinishBuildInstantly(first), {.wood = 0, .builder = 1, .gems = 0});
}

SCENARIO(testFreeCreate) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1});
    IsTrue(controller.Create(first, tavern, false), {.wood = 300, .builder = 0});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.wood = 300, .builder = 1});
}

SCENARIO(testFreeCreateInstantly) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern, false), {.wood = 300, .builder = 1, .gems = 2});
}

SCENARIO(testFreeBuild) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern, false), {.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.Build(first, 1, false), {.wood = 300, .builder = 0, .gems = 2});
    controller.UpdateTime(20);
    IsTrue(controller.FinishBuild(first), {.wood = 300, .builder = 1, .gems = 2});
}

SCENARIO(testFreeBuildInstantly) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern, false), {.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.BuildInstantly(first, 1, false), {.wood = 300, .builder = 1, .gems = 2});
}

SCENARIO(testCreateInstantlyWhileCreating) {
    LetWorkersBuild();
    Change(tavern, {0, 1}, {.most = 2});
    Own({.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.Create(first, tavern), {.builder = 0});
    IsTrue(controller.CreateInstantly(second, tavern), {.builder = 0, .building = second, .bIsBuilding = 0});
}

SCENARIO(testBuildInstantlyWhileBuilding) {
    LetWorkersBuild();
    Change(tavern, {0, 1}, {.most = 2, .duration = 10});
    Own({.wood = 400, .builder = 1, .gems = 4});
    IsTrue(controller.Create(first, tavern), {.builder = 0});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild(first), {.builder = 1});
    IsTrue(controller.Create(second, tavern), {.builder = 0, .building = second, .bIsBuilding = 1});
    controller.UpdateTime(20);
    IsTrue(controller.FinishBuild(second), {.builder = 1, .building = second, .bIsBuilding = 0});
    IsTrue(controller.Build(first, 1), {.builder = 0, .building = first, .bIsBuilding = 1});
    IsTrue(controller.BuildInstantly(second, 1), {.builder = 0, .building = second, .bIsBuilding = 0});
}

SCENARIO(testFreeFinishInstantly) {
    LetWorkersBuild();
    Own({.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.CreateInstantly(first, tavern, false), {.wood = 300, .builder = 1, .gems = 2});
    IsTrue(controller.Build(first, 1), {.wood = 100, .builder = 0, .gems = 2});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuildInstantly(first, false), {.wood = 100, .builder = 1, .gems = 2});
}

// Levels that take no time, and those that do

SCENARIO(testCreationWithNoTime) {
    Change(tavern, {0}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Own({.wood = 150, .gold = 15});
    IsTrue(controller.Create("building_01", tavern),
           {.wood = 50, .gold = 5, .building = "building_01", .bIsBuilding = 0});
}

SCENARIO(testBuildWithNoTime) {
    Change(tavern, {0, 1}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Own({.wood = 250, .gold = 25});
    IsTrue(controller.Create("building_01", tavern),
           {.wood = 150, .gold = 15, .building = "building_01", .bIsBuilding = 0});
    IsTrue(controller.Build("building_01", 1), {.wood = 50, .gold = 5, .bIsBuilding = 0});
}

SCENARIO(testBuildWithMixedTime) {
    Change(tavern, {0, 1}, {.most = 1, .cost_1 = {100, "wood"}, .cost_2 = {10, "gold"}, .duration = 0});
    Change(tavern, {1}, {.duration = 10});
    Own({.wood = 250, .gold = 25});
    IsTrue(controller.Create("building_01", tavern),
           {.wood = 150, .gold = 15, .building = "building_01", .bIsBuilding = 0});
    IsTrue(controller.Build("building_01", 1), {.wood = 50, .gold = 5, .bIsBuilding = 1});
    controller.UpdateTime(10);
    IsTrue(controller.FinishBuild("building_01"), {.wood = 50, .gold = 5, .bIsBuilding = 0});
}

SCENARIO(testSimpleBuild) {
    Own({.wood = 1000});
    for (size_t level = 0; level <= 5; ++level)
        Change("MAIN_BUILDING", {level}, {.cost_1 = {0}, .duration = 10 * (static_cast<int>(level) + 1)});
    int time = 0;
    for (int level = 1; level <= 5; ++level) {
        IsTrue(controller.Build("MAIN_BUILDING", level));
        controller.UpdateTime(time += 10 * (level + 1));
        IsTrue(controller.FinishBuild("MAIN_BUILDING"));
    }
    Equals(200, controller.time);
    IsTrue(controller.Create("ID1", "SIMPLE_BUILDING")); // it wants the main building to be that high
}

// Stock and storage

SCENARIO(testProduceWhileCreating) {
    MakeGold({0}, 60, 60);
    IsTrue(controller.Create("BRASK_BRASK", tavern), {.building = "BRASK_BRASK", .level = -1, .bIsBuilding = 1});
    controller.UpdateTime(30);
    Equals(0, controller.ProduceResources("BRASK_BRASK"));
    Own({.gems = controller.CalculateFinishPremiumCost("BRASK_BRASK", 0)});
    IsTrue(controller.FinishBuildInstantly("BRASK_BRASK"), {.level = 0, .bIsBuilding = 0});
    Equals(0, controller.ProduceResources("BRASK_BRASK"), {.storedResources = 0});
    controller.UpdateTime(1830);
    Equals(30, controller.ProduceResources("BRASK_BRASK"), {.storedResources = 30});
}

SCENARIO(testProductionWithCorruptedBuilding) {
    MakeGold({0}, 60, 60);
    IsTrue(controller.Create("BRASK_BRASK", tavern), {.building = "BRASK_BRASK", .level = -1, .bIsBuilding = 1});
    controller.GetData("BRASK_BRASK")->bIsBuilding = 0;
    controller.UpdateTime(3600);
    Equals(0, controller.ProduceResources("BRASK_BRASK"));
}

SCENARIO(testCapacity) {
    MakeGold({0}, 0, 60);
    IsTrue(controller.Create("BRASK_BRASK", tavern), {.building = "BRASK_BRASK", .level = -1, .bIsBuilding = 1});
    Equals(0, controller.CalculateMaxCapacity("gold"));
    controller.UpdateTime(60);
    IsTrue(controller.FinishBuild("BRASK_BRASK"), {.level = 0, .bIsBuilding = 0});
    Equals(60, controller.CalculateMaxCapacity("gold"));

    MakeGold({1}, 0, 120);
    IsTrue(controller.Build("BRASK_BRASK", 1), {.level = 0, .bIsBuilding = 1});
    Equals(60, controller.CalculateMaxCapacity("gold"));
    controller.UpdateTime(120);
    IsTrue(controller.FinishBuild("BRASK_BRASK"), {.level = 1, .bIsBuilding = 0});
    Equals(120, controller.CalculateMaxCapacity("gold"));
}

SCENARIO(testMaxUpgradeWithBuild) {
    MakeGold({0, 1, 2}, 0, 60);
    Own({.gems = 100});
    IsTrue(controller.Create("TEST_BUILDING", tavern), {.building = "TEST_BUILDING", .level = -1});
    IsTrue(controller.FinishBuildInstantly("TEST_BUILDING"), {.level = 0});
    IsTrue(controller.BuildInstantly("TEST_BUILDING", 1), {.level = 1});
    IsTrue(controller.BuildInstantly("TEST_BUILDING", 2), {.level = 2});
    IsFalse(controller.BuildInstantly("TEST_BUILDING", 3),
            {.level = 2, .errorCode = ErrorCodes::BuildingsMaxLevelReached});
}

SCENARIO(testMaxUpgradeWithFinish) {
    MakeGold({0, 1, 2}, 0, 60);
    Own({.gems = 100});
    IsTrue(controller.Create("TEST_BUILDING", tavern), {.building = "TEST_BUILDING", .level = -1});
    IsTrue(controller.FinishBuildInstantly("TEST_BUILDING"), {.level = 0});
    IsTrue(controller.Build("TEST_BUILDING", 1), {.level = 0});
    IsTrue(controller.FinishBuildInstantly("TEST_BUILDING"), {.level = 1});
    IsTrue(controller.Build("TEST_BUILDING", 2), {.level = 1});
    IsTrue(controller.FinishBuildInstantly("TEST_BUILDING"), {.level = 2});
    IsFalse(controller.Build("TEST_BUILDING", 3), {.level = 2, .errorCode = ErrorCodes::BuildingsMaxLevelReached});
}

SCENARIO(testClear) {
    MakeGold({0}, 0, 60);
    Own({.gems = 100});
    IsTrue(controller.Create("TEST_BUILDING", tavern), {.building = "TEST_BUILDING", .level = -1});
    controller.Clear();
    IsTrue(!controller.GetTemplate(tavern));
    IsTrue(!controller.GetData("TEST_BUILDING"));
}

SCENARIO(testRemoveResources) {
    MakeGold({0}, 100, 100);
    Own({.gold = 0});
    IsTrue(controller.Create("TEST_BUILDING", tavern), {.building = "TEST_BUILDING", .level = -1});
    controller.UpdateTime(60);
    IsTrue(controller.FinishBuild("TEST_BUILDING"), {.level = 0, .storedResources = 0});
    controller.UpdateTime(3660);
    Equals(100, controller.ProduceResources("TEST_BUILDING"), {.storedResources = 100});
    Equals(40, controller.RemoveResources("TEST_BUILDING", 40), {.storedResources = 60});
    Equals(60, controller.RemoveResources("TEST_BUILDING", 100), {.storedResources = 0});
}

} // namespace
} // namespace game::kit
