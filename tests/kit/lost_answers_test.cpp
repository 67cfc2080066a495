#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "framework/server/accounts/call_user_controller.h"
#include "framework/server/accounts/user_controller.h"
#include "kit/buildings/building_system.h"
#include "kit/items/item_system.h"
#include "kit/prizes/chests.h"
#include "kit/prizes/quests.h"
#include "kit/social/clan_system.h"
#include "kit/social/inbox.h"
#include "standin/server_service.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

/// The server does what it is asked, and nobody hears of it.
class LostAnswersTest : public testing::Test {
protected:
    ~LostAnswersTest() override { standin::GameServer::faults = {}; }

    template <class T>
    static T& Get() {
        return KitGame::Scene().Get<T>();
    }
    /// What the server has.
    static int Amount(const char* resource) {
        auto& server = Get<standin::ServerService>().Server();
        return *server.FindAccount(Get<UserModel>().id_user)->player.resources.Find(resource);
    }
    static void Lose(const char* command) {
        standin::GameServer::faults = {standin::ServerFaults::Lose, 1, 0, command};
    }
    /// Loses the answer to what this asks. Tells how it ends.
    template <class Ask>
    static std::string After(const char* command, Ask&& ask) {
        std::string heard;
        Lose(command);
        ask([&heard](auto&&...) { heard += "done "; }, [&heard](auto&&...) { heard += "failed "; });
        KitGame::Advance(2);
        EXPECT_EQ(standin::GameServer::faults.count, 0) << command;
        return heard;
    }

    std::optional<KitGame> game{std::in_place};
};

TEST_F(LostAnswersTest, AreRepeated) {
    auto& chests = Get<ChestSystem>();
    EXPECT_EQ(After("InBox/Claim", [&](auto ok, auto fail) { Get<CoreInBoxSystem>().Claim("M1", ok, fail); }), "done ");
    EXPECT_EQ(Amount("coins"), 250);
    EXPECT_EQ(Get<CoreInBoxSystem>().GetMessageCount(), 5);
    EXPECT_EQ(After("ChestsService/StartOpen", [&](auto ok, auto fail) { chests.StartOpen("CH1", ok, fail); }),
              "done ");
    EXPECT_EQ(
        After("FreeChestsService/FinishOpen", [&](auto ok, auto fail) { chests.FinishOpenFree("CH2", ok, fail); }),
        "done ");
    EXPECT_FALSE(Get<IWarehouse<ChestModel>>().Find("CH2"));
    const auto claimQuest = [](auto ok, auto fail) {
        Get<QuestsSystem>().Claim(*Get<IWarehouse<QuestGroup>>().Find("G2"), *Get<IWarehouse<Quest>>().Find("Q11"), ok,
                                  fail);
    };
    EXPECT_EQ(After("Quests/Claim", claimQuest), "done ");
    EXPECT_EQ(Get<GameDynamicModel>().playerChests.Size(), 4) << "one more, and only one";

    auto& clans = Get<ClanSystem>();
    std::string errors;
    const auto note = [&errors](EClanOperationError error) { errors += ClanSystem::FromErrorToString(error); };
    After("Clan/JoinClan",
          [&](auto&&...) { clans.Join("sample_tea", [&](const Clan*, EClanOperationError error) { note(error); }); });
    EXPECT_TRUE(clans.IsMember());
    After("Clan/LeaveClan", [&](auto&&...) { clans.Leave("sample_tea", note); });
    EXPECT_FALSE(clans.IsMember());
    EXPECT_EQ(errors, "NONENONE");
}

TEST_F(LostAnswersTest, LetNothingBeDoneTwice) {
    const std::string hall = "MAIN_BUILDING", hut = "BUILDERS_HUT";
    const auto town = []() -> BuildingSystem& { return Get<BuildingSystem>(); };
    const struct {
        const char* command;
        std::function<void()> ask;
    } cases[] = {
        {"BuildingService/CreateInstantly", [&] { town().CreateInstantly(hall, hall); }},
        {"BuildingService/LevelUpInstantly", [&] { town().BuildInstantly(hall, 0); }},
        {"BuildingService/Create", [&] { town().Create(hut, hut); }},
        {"BuildingService/CancelLevelUp", [&] { town().CancelBuild(hut); }},
        {"BuildingService/LevelUp", [&] { town().Build(hall, 1); }},
        {"User/FillWarehouse", [] { Get<CallUserController>().FillWarehouse("wood").Detach(); }},
        {"User/ConvertResource", [] { Get<UserController>().ConvertResourcesFromPremium("gems", "coins", 50); }},
        {"Item/Craft", [] { Get<ItemSystem>().CraftItem("TEA", *Get<IWarehouse<Inventory>>().Find("INV1")); }},
    };
    std::vector<std::string> ends;
    for (const int lost : {0, 1, 3}) { // after three nobody knows, and the game starts over
        game.reset();
        game.emplace(); // somebody else
        std::string& end = ends.emplace_back();
        for (const auto& [command, ask] : cases) {
            SCOPED_TRACE(fmt::format("{} of {}", lost, command));
            town().Init();
            standin::GameServer::faults = {standin::ServerFaults::Lose, lost, 0, command};
            ask();
            KitGame::Advance(lost == 3 ? 8 : 1);
            EXPECT_EQ(standin::GameServer::faults.count, 0);
            EXPECT_EQ(KitGame::Disagreement(), "");
            end += engine::Write(Get<UserModel>().resources).Write();
        }
    }
    EXPECT_EQ(ends[0], ends[1]);
    EXPECT_EQ(ends[0], ends[2]);
}

TEST_F(LostAnswersTest, ComeAgainAfterSomebodyHasSetTheClock) {
    const std::string hall = "MAIN_BUILDING";
    for (const double day : {86400.0, -86400.0}) {
        engine::Clock::The().SetUtc(engine::Clock::The().Utc() + day);
        Get<BuildingSystem>().Init();
        Get<BuildingSystem>().Create(hall, hall);
        KitGame::Advance(8);
        EXPECT_FALSE(Get<BuildingWarehouse>().Find(hall)) << "the server has none";
        EXPECT_EQ(Get<UserModel>().resources.Find("coins")->Get(), 200);
    }
    Get<BuildingSystem>().Init();
    Get<BuildingSystem>().Create(hall, hall);
    KitGame::Advance(1);
    EXPECT_EQ(Amount("coins"), 150);
}

} // namespace
} // namespace game::kit
