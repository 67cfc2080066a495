#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/user_model.h"
#include "kit/base/colours.h"
#include "kit/items/characters.h"
#include "kit/prizes/chests.h"
#include "kit/sales/sales.h"
#include "kit/social/clans.h"
#include "kit/social/rankings.h"
#include "kit/warehouses/warehouse_filler.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using engine::Json;
using engine::Scenes;
using testing::ElementsAre;

TEST(KitGameTest, StandsInItsSceneWithItsOwnRecords) {
    const std::filesystem::path players = engine::SaveFolder();
    KitGame game;
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    EXPECT_FALSE(Scenes::The().IsLoaded("Start"));
    EXPECT_FALSE(Scenes::The().IsLoaded("Quillan - Game"));
    EXPECT_FALSE(std::filesystem::exists(players / "server"));
    EXPECT_EQ(*game.app->Project().Get<UserModel>().resources.Find("wood"), 300);

    auto& progress = KitGame::Scene().Get<IWarehouse<Progress>>();
    ASSERT_TRUE(progress.Find("LEVELS_WON"));
    EXPECT_EQ(progress.Find("LEVELS_WON")->Data.currentLevel, 7);
    const auto count = std::ranges::distance(progress);
    auto& chests = KitGame::Scene().Get<IWarehouse<ChestModel>>();
    auto& sales = KitGame::Scene().Get<IncrementalSalesWarehouse>();
    const ChestModel* chest = chests.Find("CH1");
    const IncrementalSale* sale = sales.Find("MORE_COINS");
    FillWarehouses(KitGame::Scene());
    EXPECT_EQ(std::ranges::distance(progress), count);
    EXPECT_TRUE(chest && chest == chests.Find("CH1") && sale && sale == sales.Find("MORE_COINS")) << "they stay";
    EXPECT_EQ(KitGame::Scene().Get<Player>().OwnedCharacters.size(), 3);
    EXPECT_NE(KitGame::Scene().Get<IColorLibrary>().GetAssociatedColor("blue"), engine::Colour());
}

TEST(KitGameTest, LeadsToTheGameAndBack) {
    KitGame game;
    game.app->Project().Get<Kernel>().EnterScene(1);
    KitGame::Advance(5);
    EXPECT_TRUE(Scenes::The().IsLoaded("Quillan - Game"));
    EXPECT_FALSE(Scenes::The().IsLoaded("Template"));
    game.app->Project().Get<Kernel>().EnterScene(2);
    KitGame::Advance(5);
    EXPECT_FALSE(Scenes::The().IsLoaded("Quillan - Game"));
    EXPECT_TRUE(Scenes::The().IsLoaded("Template"));
}

TEST(WarehouseFillerTest, LeavesOutRecordsThatGiveNothing) {
    engine::OrderedMap<std::string, ProgressDynamicModel> table{{"A", {"A", 1}}, {"EMPTY", {}}, {"B", {"B", 2}}};
    DataWarehouse<Progress> warehouse;
    FillFrom(table, warehouse, [](ProgressDynamicModel& record) {
        if (record.id.empty()) throw std::runtime_error("no template");
        return engine::MakeOwned<Progress>(record);
    });
    EXPECT_TRUE(warehouse.Find("A") && warehouse.Find("B"));
    EXPECT_FALSE(warehouse.Find("EMPTY"));
}

TEST(ClanTest, ShowsItsRecord) {
    GameDynamicModel data;
    engine::ReadText(R"({"clans":{"C":{"id":"C","leaderId":"ada","visuals":{"emblem":"cup"},
        "members":{"1":{"id":"bo","elo":3},"2":{"id":"ada"}}}}})",
                     data);
    const Clan clan(data.GetClan("C"));
    EXPECT_EQ(clan.Members().size(), 2);
    EXPECT_EQ(clan.Leader(), clan.Members()[1]);
    // Whoever isn't sent any more has left; what else isn't sent stays.
    engine::ReadText(R"({"clans":{"C":{"id":"C","leaderId":"ada","members":{"1":{"id":"bo"}}}}})", data);
    EXPECT_EQ(clan.Members().size(), 1);
    EXPECT_EQ(clan.Leader(), nullptr);
    EXPECT_EQ(*clan.GetVisualValue("emblem"), "cup");
    EXPECT_EQ(clan.GetVisualValue("colour"), nullptr);
}

TEST(RankingTest, IsOldAfterHalfAnHour) {
    KitGame game;
    auto& rankings = game.app->Project().Get<IRankingController>();
    EXPECT_EQ(rankings.GetRanking("GLOBAL"), nullptr);
    EXPECT_TRUE(rankings.IsRankingExpired("GLOBAL"));
    bool isThere = false;
    rankings.RefreshRanking([&] { isThere = true; }, {});
    KitGame::Advance(1);
    ASSERT_TRUE(isThere);
    const RankingModel* global = rankings.GetRanking("GLOBAL");
    ASSERT_TRUE(global);
    EXPECT_EQ(global->position, 85);
    EXPECT_EQ(global->GetRankingItem(84).id_user, game.app->Project().Get<UserModel>().id_user);

    engine::Clock::The().Pass(1790);
    EXPECT_FALSE(rankings.IsRankingExpired("GLOBAL"));
    engine::ReadText(R"({"rankings":{"FRIENDS":{"position":1}}})", rankings);
    engine::Clock::The().Pass(10);
    EXPECT_TRUE(rankings.IsRankingExpired("GLOBAL"));
    EXPECT_FALSE(rankings.IsRankingExpired("FRIENDS"));
    EXPECT_EQ(rankings.GetRanking("GLOBAL")->GetRankingCount(), 100);
    EXPECT_EQ(rankings.GetRanking("FRIENDS")->GetRankingCount(), 0);
}

} // namespace
} // namespace game::kit
