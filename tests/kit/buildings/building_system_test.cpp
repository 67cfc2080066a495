#include "kit/buildings/building_system.h"

#include <gmock/gmock.h>

#include "framework/analytics.h"
#include "framework/server/error_codes.h"
#include "standin/kit/kit_command.h"
#include "standin/server_service.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using engine::On;

/// A line for each thing that analytics hear.
struct Analytics final : engine::Object, IAnalyticsProvider {
    std::vector<std::string> heard;
    bool SendEvent(const IEvent& event) override {
        if (const auto* flow = dynamic_cast<const ResourceEvent*>(&event))
            heard.push_back(fmt::format("{}{} {}, {} {}",
                                        flow->OperationType == ResourceEvent::EType::Addition ? "+" : "-",
                                        flow->ResourceAmount, flow->ResourceType, flow->ItemType, flow->ItemId));
        if (const auto* error = dynamic_cast<const ErrorEvent*>(&event))
            heard.push_back(error->Name + ": " + error->Message);
        return true;
    }
};

/// The sample player with 200 coins, 10 gems, 300 wood, 200 stone and one builder.
class BuildingSystemTest : public testing::Test {
protected:
    BuildingSystemTest() {
        home.Bind<IAnalyticsProvider>().To(analytics);
        system->Init();
    }

    template <class T>
    static T& Get() {
        return KitGame::Scene().Get<T>();
    }
    static int Amount(const char* resource) { return Get<UserController>().GetResourceAmount(resource); }
    static standin::Account& Account() {
        return *Get<standin::ServerService>().Server().FindAccount(Get<UserModel>().id_user);
    }
    static void ExpectTheServersRecords() {
        standin::KitRecords records(Get<standin::ServerService>().Server().ledger, &Account());
        GameDynamicModel& kept = records.Player();
        auto& data = Get<GameDynamicModel>();
        EXPECT_EQ(engine::Write(data.buildings).Write(), engine::Write(kept.buildings).Write());
        EXPECT_EQ(data.GetMainCharacter()->xp.Get(), kept.GetMainCharacter()->xp.Get());
        EXPECT_EQ(engine::Write(Get<UserModel>().resources).Write(), engine::Write(Account().player.resources).Write());
    }

    KitGame game;
    Analytics analytics;
    engine::Container home{&KitGame::Scene()};
    engine::Owned<BuildingSystem> system = home.Make<BuildingSystem>();
};

constexpr int done = ErrorCodes::BuildingsNone;
const std::string mainId = "MAIN_BUILDING";

TEST_F(BuildingSystemTest, EndsWithTheServersRecords) {
    // All of this is under way at once.
    EXPECT_EQ(system->CreateInstantly(mainId, mainId), done);
    EXPECT_EQ(system->Create("fountain", "FOUNTAIN"), done);
    EXPECT_EQ(system->Create("mill", "SAWMILL"), done);
    EXPECT_EQ(system->CancelBuild("mill"), done);
    EXPECT_EQ(system->Create("other mill", "SAWMILL"), done);
    EXPECT_EQ(system->FinishBuildInstantly("other mill"), done);
    EXPECT_EQ(system->BoostProduction("other mill"), done);
    EXPECT_EQ(system->Build(mainId, 0), done);
    EXPECT_EQ(Amount("coins"), 200 - 15 - 30 - 100);
    KitGame::Advance(2);
    EXPECT_EQ(Get<GameDynamicModel>().Buildings(), (std::vector<std::string>{mainId, "fountain", "other mill"}));
    EXPECT_EQ(Amount("coins"), 200 - 15 - 30 - 100);
    ExpectTheServersRecords();
    EXPECT_THAT(analytics.heard, testing::ElementsAre("-2 gems, Build Town hall", "-15 coins, Build Fountain",
                                                      "-30 coins, Build Sawmill", "+30 coins, Cancel SAWMILL",
                                                      "-30 coins, Build Sawmill", "-1 gems, Build Sawmill",
                                                      "-5 gems, Boost BOOST-Sawmill", "-100 coins, Build Town hall"));
    EXPECT_TRUE(Get<BuildingWarehouse>().Find("mill")) << "whoever shows it may go on";
}

TEST_F(BuildingSystemTest, TellsWhyItRefusesAndAsksNobody) {
    const auto& s = system;
    const struct {
        int code, answer;
    } steps[] = {
        {s->Create("bench", "BENCH"), ErrorCodes::BuildingsMainBuildingMissing},
        {s->Create("bench", "SOFA"), ErrorCodes::BuildingsInvalidTemplateId},
        {s->Create("7", "BENCH"), ErrorCodes::BuildingsInvalidId},
        {s->Create(mainId, mainId), done},
        {s->Create(mainId, mainId), ErrorCodes::BuildingUsedId},
        {s->FinishBuild(mainId), ErrorCodes::BuildingsInvalidOperation},
        {s->Build(mainId, -1), ErrorCodes::BuildingStateInvalid},
        {s->FinishBuildInstantly(mainId), done},
        {s->CancelBuild(mainId), ErrorCodes::BuildingStateInvalid},
        {s->Create("castle", "CASTLE"), ErrorCodes::BuildingsInvalidDefinition},
        {s->Create("bakery", "BAKERY"), ErrorCodes::BuildingsMaxQuantityReached},
        {s->Create("fountain", "FOUNTAIN"), done},
        {s->Build("fountain", 0), ErrorCodes::BuildingsMaxLevelReached},
        {s->CreateInstantly("mill", "SAWMILL"), done},
        {s->Build("mill", 0), ErrorCodes::BuildingsInvalidMainBuildingLevel},
        {s->BoostProduction("mill"), done},
        {s->BoostProduction("mill"), ErrorCodes::BuildingsInvalidOperation},
        {s->Build(mainId, 0), done},
        {s->FinishBuildInstantly(mainId), done},
        {s->BuildInstantly(mainId, 1), ErrorCodes::BuildingsNoResources},
        {s->CancelBuild("nothing"), ErrorCodes::BuildingsInvalidInstanceId},
        {s->BoostProduction("nothing"), ErrorCodes::BuildingsInvalidInstanceId},
        {s->CollectResources("nothing"), 0},
    };
    for (const auto& [code, answer] : steps) EXPECT_EQ(code, answer) << "step " << &code - &steps[0].code;
    KitGame::Advance(2);
    ExpectTheServersRecords();
    EXPECT_THAT(analytics.heard, testing::Each(testing::Not(testing::HasSubstr("FAILED"))));
}

TEST_F(BuildingSystemTest, ReportsWhatTheServerRefuses) {
    EXPECT_EQ(system->CreateInstantly(mainId, mainId), done);
    EXPECT_EQ(system->Create("mill", "SAWMILL"), done);
    EXPECT_EQ(system->Create("shed", "WOODSHED"), done); // the only builder is busy, as the server knows
    KitGame::Advance(2);
    EXPECT_EQ(analytics.heard.back(),
              "BUILDING_CREATE_FAILED: Failed to create building of type WOODSHED with error code 217");
    EXPECT_TRUE(Get<GameDynamicModel>().GetBuilding("shed"));
    EXPECT_EQ(system->Create("yard", "STONE_YARD"), ErrorCodes::BuildingsWorkerNotAvailable);

    EXPECT_EQ(system->ProduceAndCollectResources(mainId), 0) << "it makes nothing, which the server is to say";
    KitGame::Advance(2);
    EXPECT_EQ(analytics.heard.back(),
              "BUILDING_PRODUCE_FAILED: Failed to produce resources from building "
              "MAIN_BUILDING(MAIN_BUILDING) with error code 212");
}

TEST_F(BuildingSystemTest, GivesBackWhatThereIsRoomFor) {
    EXPECT_EQ(system->CreateInstantly(mainId, mainId), done);
    EXPECT_EQ(system->Create("mill", "SAWMILL"), done);
    KitGame::Advance(1);
    const struct {
        int before, after;
    } cases[] = {{500, 530}, {990, 1000}, {1500, 1500}};
    for (const auto& [before, after] : cases) {
        Get<UserModel>().resources["coins"] = before;
        Account().player.resources["coins"] = before;
        EXPECT_EQ(system->CancelBuild("mill"), done);
        EXPECT_EQ(Amount("coins"), after);
        KitGame::Advance(1);
        EXPECT_EQ(Amount("coins"), after);
        EXPECT_EQ(system->Create("mill", "SAWMILL"), done);
        KitGame::Advance(1);
    }
    ExpectTheServersRecords();
}

TEST_F(BuildingSystemTest, GivesWhatWasMadeOnceTheServerHasAnswered) {
    EXPECT_EQ(system->CreateInstantly(mainId, mainId), done);
    EXPECT_EQ(system->CreateInstantly("mill", "SAWMILL"), done);
    EXPECT_EQ(system->CreateInstantly("quarry", "QUARRY"), done);
    KitGame::Advance(20);
    const int wood = system->ProduceAndCollectResources("mill"), stone = system->CollectResources("quarry");
    EXPECT_NEAR(wood, 20, 1);
    EXPECT_NEAR(stone, 10, 1);
    EXPECT_EQ(Amount("wood"), 300);
    KitGame::Advance(1);
    EXPECT_EQ(Amount("wood"), 300 + wood);
    EXPECT_EQ(Amount("stone"), 200 + stone);
    ExpectTheServersRecords();
    EXPECT_EQ(analytics.heard.back(), fmt::format("+{} stone, Collect QUARRY", stone));
}

class BuildingsEventsDispatcherTest : public BuildingSystemTest {
protected:
    BuildingsEventsDispatcherTest() {
        Get<IMessageBus>().Subscribe(On<&BuildingsEventsDispatcherTest::OnCreated>(*this));
        Get<IMessageBus>().Subscribe(On<&BuildingsEventsDispatcherTest::OnFinished>(*this));
        Get<BuildingsEventsDispatcher>().Enable();
    }
    void OnCreated(const BuildingCreatedEvent& event) { events += event.building.Id() + " created "; }
    void OnFinished(const BuildingFinishedEvent& event) {
        events += fmt::format("{} finished {} ", event.building.Id(), event.building.Level());
    }
    std::string After(double seconds) {
        KitGame::Advance(seconds);
        return std::exchange(events, "");
    }
    std::string events;
};

TEST_F(BuildingsEventsDispatcherTest, FinishesWhatIsDueAndTells) {
    auto& town = Get<BuildingSystem>();
    EXPECT_EQ(town.Create(mainId, mainId), done); // 3 seconds
    EXPECT_EQ(After(1.5), "MAIN_BUILDING created ");
    EXPECT_EQ(After(4), "MAIN_BUILDING finished 0 ");
    EXPECT_EQ(town.Build(mainId, 0), done); // 5 seconds
    EXPECT_EQ(After(4), "");
    EXPECT_EQ(After(3), "MAIN_BUILDING finished 1 ");
    EXPECT_EQ(town.BuildInstantly(mainId, 1), done);
    EXPECT_EQ(After(2), "") << "it never was under construction";
    EXPECT_EQ(town.Create("mill", "SAWMILL"), done);
    EXPECT_EQ(After(1.5), "mill created ");
    EXPECT_EQ(town.CancelBuild("mill"), done);
    EXPECT_EQ(After(6), "");
}

TEST_F(BuildingsEventsDispatcherTest, TellsOnceThoughTheServerIsSlow) {
    engine::Web::The().faults.delay = 4;
    auto& town = Get<BuildingSystem>();
    EXPECT_EQ(town.Create(mainId, mainId), done); // 3 seconds, so it is finished before the server has heard of it
    EXPECT_EQ(After(4.2), "MAIN_BUILDING created MAIN_BUILDING finished 0 ");
    EXPECT_EQ(town.Create("fountain", "FOUNTAIN"), done);
    EXPECT_EQ(Amount("coins"), 200 - 50 - 15);
    EXPECT_EQ(After(1), "fountain created ");
    EXPECT_EQ(Amount("coins"), 200 - 50 - 15) << "also when the first answers come";
    After(20);
    engine::Web::The().faults.delay = 0;
    ExpectTheServersRecords();
}

} // namespace
} // namespace game::kit
