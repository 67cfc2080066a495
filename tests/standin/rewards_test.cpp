#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/crypto.h"
#include "standin/game_server.h"

namespace game::standin {
namespace {

using engine::Json;
using testing::ElementsAre;

class RewardsTest : public testing::Test {
protected:
    RewardsTest() { server.BeginSession(account); }

    /// The answer, after checking its code.
    Json Ask(const std::string& command, Json::Object parameters, int code = ErrorCodes::None) {
        parameters.insert(parameters.end(), {{"session", account.session}, {"version", 1.0}, {"protocol_version", 2}});
        const std::string data = Json(std::move(parameters)).Write();
        const Json reply = Json::Parse(
            server.Answer("index.php/" + command, {{"data", data}, {"data2", engine::Md5(data + "secret")}}).body);
        EXPECT_EQ(*reply.Find("errorCode"), Json(code)) << command << " " << data;
        return reply;
    }
    int Gems() { return *account.player.resources.Find("gems"); }
    void SetGems(int amount) { *account.player.resources.Find("gems") = amount; }

    GameServer server{{.secret = "secret"}};
    Account& account = server.Register();
};

TEST_F(RewardsTest, KeepsAndGivesBackSavedGames) {
    Ask("Save/LoadData", {{"data_name", "Save"}}, 11);
    Ask("Save/SaveData", {{"data_time", "1500"}, {"data_name", "Save"}, {"body", "{\"time\":1500}"}});
    EXPECT_EQ(account.player.data_save_time, 1500);
    EXPECT_EQ(*Ask("Save/LoadData", {{"data_name", "Save"}}).Find("body"), Json("{\"time\":1500}"));
    for (const char* name : {"", "../Save", "a/b", "a.b"})
        Ask("Save/SaveData", {{"data_time", "1500"}, {"data_name", name}, {"body", ""}}, 11);
    for (const Json& time : {Json(1500), Json("soon"), Json("-1"), Json("999999999999")})
        Ask("Save/SaveData", {{"data_time", time}, {"data_name", "Save"}, {"body", ""}}, 11);
}

TEST_F(RewardsTest, TakesNoMoreGemsThanThereAreAndNeverGivesThem) {
    Ask("User/UsePremium", {{"amount", -5}}, 11);
    Ask("User/UsePremium", {{"amount", 0}}, 11);
    Ask("User/UsePremium", {{"amount", 51}}, 802);
    const Json reply = Ask("User/UsePremium", {{"amount", 50}});
    EXPECT_EQ(*reply.Find("player")->Find("resources")->Find("gems"), Json(0));
}

TEST_F(RewardsTest, APackHasItsCardsByRarity) {
    const Json reply = Ask("Spin/Launch", {{"spin", "BASIC_GACHA_SPIN"}});
    EXPECT_EQ(Gems(), 10);
    std::vector<int> fragments(4);
    for (const Json& prize : *reply.Find("prizes")->As<Json::Array>()) {
        const std::string& card = *prize.Find("json")->As<std::string>();
        fragments[static_cast<size_t>(server.Data().cards.Find(card)->tier)] +=
            static_cast<int>(*prize.Find("value")->As<int64_t>());
        EXPECT_GE(account.cards.Find(card)->level, 1) << "the first fragment makes the card";
        EXPECT_TRUE(reply.Find("dynamicData")->Find("premiumResearches")->Find(card));
    }
    EXPECT_THAT(fragments, ElementsAre(4, 1, 0, 0));
    Ask("Spin/Launch", {{"spin", "BASIC_GACHA_SPIN"}}, 704);
    Ask("Spin/Launch", {{"spin", "NO_SPIN"}}, 703);
    EXPECT_EQ(Gems(), 10);
}

TEST_F(RewardsTest, APackHoldsNothingThatIsFinishedWhileOthersOfItsRarityArent) {
    const auto& kinds = server.Data().cards;
    const auto own = [&](std::string_view id) {
        account.cards[std::string(id)] = {.id = std::string(id), .level = kinds.Find(id)->maxLevel};
    };
    // Fragments that are worth nothing
    const auto draw = [&] {
        SetGems(1000);
        Ask("Spin/Launch", {{"spin", "BASIC_GACHA_SPIN"}});
        int spare = 0;
        for (const auto& [id, card] : account.cards)
            if (card.level == kinds.Find(id)->maxLevel) spare += card.tokens;
        return spare;
    };
    for (const auto& [id, card] : kinds)
        if (card.tier == 0 && id != "SAVING_BULB") own(id);
    EXPECT_EQ(draw(), 0);
    own("SAVING_BULB");
    EXPECT_EQ(draw(), 4) << "all that is common is finished";
}

TEST_F(RewardsTest, TheMasterKeyIsOfOneEvent) {
    SetGems(1000);
    Ask("Spin/Launch", {{"spin", "EVENT_GACHA_SPIN"}});
    EXPECT_EQ(account.cards.Find("MASTER_KEY_EVENT")->eventId, server.CurrentEvent().id);
    Ask("Spin/Launch", {{"spin", "EVENT_GACHA_SPIN"}});
    EXPECT_EQ(account.cards.Find("MASTER_KEY_EVENT")->tokens, 0) << "a second one would be of no use";
    engine::Clock::The().Pass(7 * 24 * 3600);
    Ask("Spin/Launch", {{"spin", "EVENT_GACHA_SPIN"}});
    EXPECT_EQ(account.cards.Find("MASTER_KEY_EVENT")->eventId, server.CurrentEvent().id);
    EXPECT_EQ(account.cards.Find("MASTER_KEY_EVENT")->level, 1);
    EXPECT_EQ(account.cards.Find("MASTER_KEY_EVENT")->tokens, 0) << "nothing is left of the other event's";
}

TEST_F(RewardsTest, AQuestIsRewardedOnceAndLeavesItsGroup) {
    const Json::Object claim{{"quest_group", "C01_WANTED_TRAFFIC_CHAIN"}, {"quest_id", "C01_WANTED_TRAFFIC_Q1"}};
    const Json reply = Ask("Quests/Claim", claim);
    EXPECT_EQ(Gems(), 54);
    const auto& groups = *reply.Find("dynamicData")->Find("questGroups")->As<Json::Object>();
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_EQ(groups[0].second.Find("quests")->Write().find("TRAFFIC_Q1"), std::string::npos);
    Ask("Quests/Claim", claim, 1103);
    Ask("Quests/Claim", {{"quest_group", "C01_WANTED_VANDALISM_CHAIN"}, {"quest_id", "C01_WANTED_TRAFFIC_Q2"}}, 1100);
    EXPECT_EQ(Gems(), 54);
    Ask("Goal/Reach", {{"goal_id", "ZONE_BUILT"}});
    EXPECT_THAT(account.reachedGoals, ElementsAre("ZONE_BUILT"));
}

TEST_F(RewardsTest, EveryPrizeOfAnEventCanBeClaimedOnceWhileItRuns) {
    const RotatingEventDynamicModel event = server.CurrentEvent();
    const auto& prizes = server.Data().rotatingEvents.Find(event.templateID)->rewardIds;
    for (const std::string& id : prizes) {
        const auto& prize = *server.Data().rotatingEventsRewards.Find(id);
        const int before = Gems();
        const Json reply = Ask("RotatingEvents/ClaimPrize", {{"event_id", event.id}, {"reward_ids", id}});
        EXPECT_EQ(Gems() - before, prize.type == "Gems" ? prize.amount : 0) << id;
        EXPECT_EQ(reply.Find("prizes")->As<Json::Array>()->empty(), prize.type == "Gems") << id;
        Ask("RotatingEvents/ClaimPrize", {{"event_id", event.id}, {"reward_ids", id}}, 1103);
    }
    const std::string& card = server.Data().rotatingEvents.Find(event.templateID)->premiumResearchReward;
    EXPECT_EQ(account.cards.Find(card)->level, 3) << "for 2 + 4 fragments";
    engine::Clock::The().Pass(7 * 24 * 3600);
    Ask("RotatingEvents/ClaimPrize", {{"event_id", event.id}, {"reward_ids", prizes[0]}}, 11);
    Ask("RotatingEvents/ClaimPrize", {{"event_id", server.CurrentEvent().id}, {"reward_ids", prizes[0]}}, 11);
    server.DynamicData(account);
    EXPECT_EQ(account.player.rotating_events_claimed_rewards, "");
}

TEST_F(RewardsTest, ProductsGiveWhatTheyPromise) {
    const std::string receipt = server.receipts.Pay("quillan_starter_pack")->id;
    Ask("Buy/InApp", {{"inApp", "STARTER_PACK"}, {"receipt", receipt}});
    EXPECT_EQ(Gems(), 200);
    Ask("Buy/InApp", {{"inApp", "STARTER_PACK"}, {"receipt", receipt}});
    EXPECT_EQ(Gems(), 200) << "it is given once";
    SetGems(INT32_MAX - 1);
    Ask("Buy/InApp", {{"inApp", "STARTER_PACK"}, {"receipt", server.receipts.Pay("quillan_starter_pack")->id}});
    EXPECT_EQ(Gems(), INT32_MAX);
    Ask("Buy/InApp", {{"inApp", "NOTHING"}, {"receipt", receipt}}, 800);
}

TEST_F(RewardsTest, NothingIsGivenWithoutItsOwnReceipt) {
    const std::string receipt = server.receipts.Pay("quillan_gems_01")->id;
    Ask("Buy/InApp", {{"inApp", "GEMS_05"}}, 11);
    Ask("Buy/InApp", {{"inApp", "GEMS_05"}, {"receipt", "0123"}}, 11);
    Ask("Buy/InApp", {{"inApp", "GEMS_05"}, {"receipt", receipt}}, 11);
    server.Register().receipts = {receipt}; // another player has got it
    Ask("Buy/InApp", {{"inApp", "GEMS_01"}, {"receipt", receipt}});
    EXPECT_EQ(Gems(), 50);
}

TEST_F(RewardsTest, ThingsOfTheGameHaveTheirPrice) {
    Ask("Buy/InGame", {{"inGame", "NOTHING"}}, 801);
    Ask("Buy/InGame", {{"inGame", "THE_MOON"}}, 802);
}

} // namespace
} // namespace game::standin
