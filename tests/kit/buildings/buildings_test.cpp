#include <gtest/gtest.h>

#include "engine/record/fields.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/error_codes.h"
#include "kit/buildings/room_operations.h"

/// What the scenarios of the rules leave open: the program `scenarios` plays them.
namespace game::kit {
namespace {

constexpr int highest = std::numeric_limits<int>::max(), lowest = std::numeric_limits<int>::min();

TEST(ResourcesWarehouse, PricesByStepsAndByLines) {
    const ResourcesWarehouse store;
    const std::vector<int> ranges{60, 3600}, values{1, 10};
    constexpr struct {
        int amount, step, line;
    } cases[] = {{0, 0, 0}, {30, 0, 1}, {60, 1, 1}, {1830, 1, 6}, {3600, 10, 10}, {7200, 10, 20}, {100000, 10, 256}};
    for (const auto& c : cases) {
        EXPECT_EQ(store.ValueByRange(c.amount, ranges, values), c.step) << c.amount;
        EXPECT_EQ(store.InterpolatedValueByRange(c.amount, ranges, values), c.line) << c.amount;
    }
    // Tables that nobody should author
    EXPECT_EQ(store.InterpolatedValueByRange(99, {60}, {7}), 7);
    EXPECT_EQ(store.InterpolatedValueByRange(99, {60, 60}, {7, 8}), 8);
    EXPECT_EQ(store.ValueByRange(60, {60, 60}, {7, 8}), 8);
    EXPECT_EQ(store.InterpolatedValueByRange(99, {60, 3600}, {7}), 7);
    EXPECT_EQ(store.ValueByRange(99, {}, {7}), 0);
    EXPECT_EQ(store.InterpolatedValueByRange(highest, {1, 2}, {1, 1000}), highest);
    EXPECT_EQ(store.CalculateConversionToPremium("unknown", 5), 0);
}

struct BuildingsTest : testing::Test {
    BuildingsController rules;
    ResourcesWarehouse& store = *rules.resources;

    BuildingsTest() {
        store.Init(R"([{"id": "gems", "premium": true, "initial": 50},
                       {"id": "time", "premium_conversion_range": [1, 60], "premium_conversion_value": [1, 5]},
                       {"id": "wood", "initial": 1000, "premium_conversion_range": [1], "premium_conversion_value": [3]}])");
        rules.Init(R"([{"id": "MAIN", "worker_required": "none", "build_resource_1": ["none"], "build_cost_1": [0],
                        "build_resource_2": ["none"], "build_cost_2": [0], "build_duration": [0]},
                       {"id": "MILL", "worker_required": "none", "build_resource_1": ["wood", "wood", "wood"],
                        "build_cost_1": [100, 200, 300], "build_resource_2": ["none", "none", "none"],
                        "build_cost_2": [0, 0, 0], "build_duration": [60, 60, 60], "experience_reward": [1, 2, 3],
                        "max_per_main_building_level": [2], "resource_produced": ["flour", "flour", "flour"],
                        "resource_production": [7000, 7000, 7000], "resource_storage": [100, 100, 100],
                        "boost_cost": [10, 10, 10], "boost_duration": 600, "boost_factor": 2, "produce_when_full": true}])");
        rules.main_building_id = "main";
        EXPECT_TRUE(rules.Create("main", "MAIN"));
    }
    BuildingStaticModel& Mill() { return *rules.GetTemplate("MILL"); }
    SharedBuilding BuiltMill() {
        EXPECT_TRUE(rules.CreateInstantly("mill", "MILL", false));
        return rules.GetData("mill");
    }
};

TEST_F(BuildingsTest, TellWhyTheyRefuse) {
    const SharedBuilding mill = BuiltMill();
    const auto refused = [&](int code, const char* message) {
        EXPECT_FALSE(rules.lastOperation->success) << message;
        EXPECT_EQ(rules.lastOperation->errorCode, code) << message;
        EXPECT_EQ(rules.lastOperation->message, message);
    };
    EXPECT_FALSE(rules.Create("01", "MILL"));
    refused(214, "Id 01 is not valid for new buildings. It should contain at least a letter.");
    EXPECT_FALSE(rules.Create("mill", "MILL"));
    refused(215, "Id mill is already in use by another building. Use unique Ids.");
    EXPECT_FALSE(rules.Create("inn", "INN"));
    refused(211, "Missing template with id INN");
    EXPECT_EQ(rules.CalculateBuildPremiumCost("inn", 0), -1);
    refused(213, "Missing instance with id inn");
    EXPECT_FALSE(rules.FinishBuild("mill"));
    refused(216, "Building mill with template MILL is in a state where the operation can't be performed.");
    EXPECT_EQ(rules.ProduceCombinedResources("mill"), 0);
    refused(202, "Invalid operation over mill with template MILL");
    EXPECT_FALSE(rules.Build("mill", 3));
    refused(207, "Building mill with template MILL has reached max level.");

    Mill().main_building_requeriment = {0, 1};
    EXPECT_FALSE(rules.BuildInstantly("mill", 1));
    refused(205, "Main building level requirement not met by mill with template MILL");
    Mill().main_building_requeriment = {};
    Mill().build_duration[1] = -1;
    EXPECT_FALSE(rules.Build("mill", 1));
    refused(203, "Building construction definition with template MILL is invalid.");
    Mill().build_duration[1] = 60;
    Mill().worker_required = "builder";
    EXPECT_FALSE(rules.Build("mill", 1));
    refused(217, "Building mill with template MILL needs a worker but there is none available.");
    EXPECT_FALSE(rules.IsWorkerAvailable("builder", true));
    refused(218, "There are 0/0 workers being used, so no more workers can be used. (Workers in resources = 0");
    Mill().worker_required = "none";
    store.Set("wood", 199);
    EXPECT_FALSE(rules.Build("mill", 1));
    refused(201, "Not enough resource to build mill with template MILL");
    Mill().resource_production = {0};
    EXPECT_EQ(rules.ProduceResources("mill"), 0);
    refused(212, "Building mill with template MILL has no production defined.");

    EXPECT_TRUE(rules.Create("second", "MILL", false));
    EXPECT_FALSE(rules.Create("third", "MILL", false));
    refused(206, "Max amount of buildings of type MILL when building third");
    rules.RemoveData("main");
    EXPECT_FALSE(rules.Create("third", "MILL"));
    refused(204, "Missing main building to build third with template MILL");

    EXPECT_EQ(mill->level, 0);
    EXPECT_EQ(mill->bIsBuilding, 0);
    EXPECT_EQ(store.Get("wood"), 199);
    EXPECT_EQ(rules.QuantityOf("MILL"), 2);
}

TEST_F(BuildingsTest, LeaveTheOutermostOperationOnRecord) {
    ASSERT_TRUE(rules.Create("mill", "MILL"));
    EXPECT_EQ(rules.lastOperation->resources, (std::vector<std::string>{"wood", "none"}));
    EXPECT_EQ(rules.lastOperation->amounts, (std::vector{100, 0}));
    ASSERT_TRUE(rules.FinishBuildInstantly("mill"));
    EXPECT_EQ(rules.lastOperation->amounts, std::vector{5});
    ASSERT_TRUE(rules.BuildInstantly("mill", 1));
    EXPECT_EQ(rules.lastOperation->resources, std::vector<std::string>{"gems"});
    EXPECT_EQ(rules.lastOperation->amounts, std::vector{8});
    EXPECT_EQ(rules.lastOperation->xp, 2);
    EXPECT_FALSE(rules.CancelBuild("mill")) << "nothing is under construction";
    EXPECT_TRUE(rules.lastOperation->success) << "and that leaves no record";
    EXPECT_FALSE(rules.CheckBuildCompletionInternal("mill", false)) << "of level 2, after 60 seconds";
    EXPECT_EQ(rules.lastOperation->xp, 2);
}

TEST_F(BuildingsTest, AskForBothPartsOfAPriceTogether) {
    Mill().build_resource_2[0] = "wood";
    Mill().build_cost_2[0] = 100;
    store.Set("wood", 150);
    EXPECT_FALSE(rules.CanBeBuiltByResources("MILL", 0));
    EXPECT_FALSE(rules.Create("mill", "MILL"));
    EXPECT_EQ(store.Get("wood"), 150);
    store.Set("wood", 200);
    EXPECT_TRUE(rules.Create("mill", "MILL"));
    EXPECT_EQ(store.Get("wood"), 0);
}

TEST_F(BuildingsTest, ReachOnlyLevelsThatExist) {
    const SharedBuilding mill = BuiltMill();
    // The level only says what it costs. It is always the next one that is built.
    Mill().build_duration[0] = 0;
    ASSERT_TRUE(rules.Build("mill", 0));
    EXPECT_EQ(mill->bIsBuilding, 1) << "level 1 takes a minute, though level 0 takes no time";
    ASSERT_TRUE(rules.FinishBuildInstantly("mill"));
    ASSERT_TRUE(rules.BuildInstantly("mill", 2));
    EXPECT_EQ(mill->level, 2);
    EXPECT_TRUE(rules.CheckBuildCompletion("mill"));
    EXPECT_FALSE(rules.Build("mill", 2));
    EXPECT_FALSE(rules.BuildInstantly("mill", 0));
    EXPECT_EQ(mill->level, 2);

    mill->level = 0;
    Mill().build_duration[1] = -1;
    EXPECT_FALSE(rules.Build("mill", 0)) << "level 1 can't be built, though level 0 can";
    EXPECT_FALSE(rules.BuildInstantly("mill", 0));
    EXPECT_EQ(rules.lastOperation->errorCode, ErrorCodes::BuildingsInvalidDefinition);

    rules.SetTemplates({{.id = "RUIN", .max_per_main_building_level = {1}}});
    EXPECT_FALSE(rules.Create("ruin", "RUIN"));
    EXPECT_EQ(rules.lastOperation->errorCode, ErrorCodes::BuildingsInvalidDefinition);
    EXPECT_FALSE(rules.GetData("ruin"));
}

TEST_F(BuildingsTest, BoostForAWhile) {
    rules.UpdateTime(10000);
    const SharedBuilding mill = BuiltMill();
    Mill().resource_production[0] = 60;
    ASSERT_TRUE(rules.BoostProduction("mill"));
    EXPECT_FALSE(rules.BoostProduction("mill"));
    EXPECT_EQ(store.GetPremium(), 40);
    rules.UpdateTime(10600);
    EXPECT_TRUE(rules.UpdateBoostState("mill")) << "in its last second";
    rules.UpdateTime(11200);
    EXPECT_EQ(rules.CalculateRemainingBoostTime("mill"), 0);
    EXPECT_EQ(rules.ProduceResources("mill"), 30) << "twenty minutes, and ten more from the boost";
    EXPECT_EQ(mill->bIsBoosted, 0);

    rules.UpdateTime(13000);
    EXPECT_TRUE(rules.UpdateLastProductionTime("mill")); // forgets the half-hour
    EXPECT_EQ(rules.ProduceResources("mill"), 0);
    EXPECT_EQ(rules.CalculateCurrentAmount("flour"), 30);
}

TEST_F(BuildingsTest, StayWithinTheirNumbers) {
    const SharedBuilding mill = BuiltMill();
    for (int hour = 1; hour <= 40; ++hour) {
        rules.UpdateTime(hour * 3600);
        EXPECT_EQ(rules.ProduceResources("mill"), hour == 1 ? 100 : 0);
    }
    EXPECT_EQ(mill->lastProductionTime, lowest) << "what a full mill owes grows without end";
    rules.UpdateTime(highest);
    rules.ProduceResources("mill");
    EXPECT_TRUE(rules.Build("mill", 1));
    EXPECT_FALSE(rules.FinishBuild("mill")) << "it would be complete after the end of time";
    EXPECT_EQ(rules.CalculateBuildRemainingTime("mill", 1), 60);
    store.Set("wood", highest);
    EXPECT_TRUE(rules.CancelBuild("mill"));
    EXPECT_EQ(store.Get("wood"), highest);
    mill->level = highest; // as a server may say
    mill->bIsBuilding = 1;
    mill->startBuildTime = 0;
    EXPECT_TRUE(rules.FinishBuild("mill"));
    EXPECT_EQ(mill->level, highest);
}

TEST_F(BuildingsTest, NameWhatHasNoPrice) {
    EXPECT_TRUE(rules.CheckPrices());
    Mill().build_resource_2[1] = "stone";
    EXPECT_FALSE(rules.CheckPrices());
    store.InitWithArray({{.id = "stone"}});
    EXPECT_FALSE(rules.CheckPrices()) << "it is known, but worth nothing";
}

TEST_F(BuildingsTest, ShareTheirRecordsWithThePlayersTable) {
    GameDynamicModel player;
    engine::ReadText(R"({"buildings": {"mill": {"id": "mill", "templateId": "MILL", "level": 1}}})", player);
    rules.SetData(player.GetBuildingsArray());
    EXPECT_EQ(rules.QuantityOf("MILL"), 1);
    const SharedBuilding mill = rules.GetData("mill");
    ASSERT_TRUE(rules.Build("mill", 2));
    EXPECT_EQ(player.GetBuilding("mill")->bIsBuilding, 1);
    EXPECT_EQ(engine::Json::Parse(player.GetSerializedBuildingsData()).Find("mill")->Find("bIsBuilding")->Write(), "1");

    engine::ReadText(R"({"buildings": {"mill": {"level": 2, "position": 7}, "new": null}})", player);
    EXPECT_EQ(mill->level, 2) << "the server's answer reaches whoever holds the record";
    EXPECT_EQ(mill->bIsBuilding, 0);
    EXPECT_EQ(player.GetBuilding("new")->level, 0);
    player.RemoveBuilding("mill");
    rules.Destroy("mill");
    EXPECT_FALSE(rules.GetData("mill"));
    EXPECT_EQ(mill->position, 7) << "it outlives the building";
}

TEST_F(BuildingsTest, RoomsThatShareTheStoreProduceWithPeople) {
    const SharedBuilding room = BuiltMill();
    Mill().produce_when_full = false;
    Mill().resource_production[0] = 60;
    store.Set("flour", 20);
    rules.UpdateTime(3600);
    const Worker miller{"miller", 0.5};
    EXPECT_EQ(RoomOperations::ProduceResourcesClient(&rules, "mill", {&miller, 1}), 0) << "it isn't of that kind";
    EXPECT_EQ(RoomOperations::ProduceResourcesCombinedClient(&rules, "mill", {&miller, 1}), 100) << "all that it holds";
    EXPECT_EQ(RoomOperations::ProduceResourcesCombinedClient(&rules, "cellar", {&miller, 1}), -1);
}

} // namespace
} // namespace game::kit
