#include "kit/prizes/quests.h"

#include <gmock/gmock.h>

#include "framework/game_settings.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "standin/server_service.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

class QuestRulesTest : public testing::Test {
protected:
    QuestRulesTest() {
        engine::ReadText(R"({"arenas":{"A":{"min_elo":0,"max_elo":100},"B":{"min_elo":100,"max_elo":200},
                             "C":{"min_elo":200,"max_elo":300}}})",
                         gameData);
        engine::ReadText(R"({"items":{"1":{"templateId":"SWORD"},"2":{"templateId":"SWORD"},"3":{"templateId":"CAP"},
            "refused":{"templateId":"SWORD"}},
            "inventories":{"BAG":{"slots":[{"position":0,"itemId":"1"},{"position":5,"itemId":"3"}]},
            "WORN":{"slots":[{"position":0,"itemId":"2"}]}},
            "buildings":{"1":{"templateId":"SHED","level":-1},"2":{"templateId":"MILL","level":0}},
            "characters":{"1":{"templateId":"HERO","level":4}},
            "progress":{"WON":{"currentLevel":7},"coins_COLLECTED":{"currentLevel":420}},
            "statistics":{"wins":{"int_value":3}},"quests":{"DONE":{"is_completed":true},"OPEN":{}}})",
                         data);
        engine::ReadText(R"({"elo":150,"resources":{"coins":100}})", player);
    }

    GameStaticModel gameData;
    GameDynamicModel data;
    UserModel player;
    QuestRules rules{gameData, data, player, 1000};
};

TEST_F(QuestRulesTest, CountWhatThePlayerHas) {
    const struct {
        const char *check, *parameter;
        int value;
    } cases[] = {
        {"CHECK_RESOURCE_AMOUNT", "coins", 100},
        {"CHECK_RESOURCE_AMOUNT", "air", 0},
        {"CHECK_RESOURCE_COLLECTION_AMOUNT", "coins", 420},
        {"CHECK_PROGRESS_AMOUNT", "WON", 7},
        {"CHECK_PROGRESS_AMOUNT", "LOST", 0},
        {"CHECK_BUILDING_LEVEL", "MILL", 1},
        {"CHECK_BUILDING_LEVEL", "SHED", 0},
        {"CHECK_CHARACTER_LEVEL", "HERO", 5},
        {"CHECK_ITEM_QUANTITY", "SWORD", 2},
        {"CHECK_STATISTIC", "wins", 3},
        {"CHECK_ARENA_LEVEL", "", 1},
    };
    for (const auto& [check, parameter, value] : cases) {
        EXPECT_EQ(rules.ValueOf(check, parameter), value) << check;
        EXPECT_TRUE(rules.CheckGoal(check, parameter, 0, value)) << check;
        EXPECT_FALSE(rules.CheckGoal(check, parameter, 7, value + 1)) << check;
    }
    EXPECT_TRUE(rules.CheckGoal("CHECK_QUEST_COMPLETED", "DONE", 0, 1));
    for (const char* quest : {"OPEN", "UNKNOWN"}) EXPECT_FALSE(rules.CheckGoal("CHECK_QUEST_COMPLETED", quest, 0, 0));
    for (const char* check : {"none", "CHECK_MOOD"}) EXPECT_FALSE(rules.CheckGoal(check, "", 0, 0));
    EXPECT_EQ(rules.GetCurrentProgress("CHECK_RESOURCE_AMOUNT", Quest::LOCAL, "coins", 40), 60);
    EXPECT_EQ(rules.GetCurrentProgress("CHECK_RESOURCE_AMOUNT", Quest::GLOBAL, "coins", 40), 100);
    player.elo = 300;
    EXPECT_EQ(rules.ValueOf("CHECK_ARENA_LEVEL", ""), 0);
}

TEST_F(QuestRulesTest, JudgeQuestsAndGroups) {
    QuestDynamicModel record{.id = "Q", .start_time = 900};
    QuestStaticModel kind{.goal_check = {"CHECK_STATISTIC", "none"}, .goal_parameter = {"wins"}, .goal_value = {3}};
    const Quest quest(kind, record);
    EXPECT_FALSE(rules.CheckQuestCompletion(quest));
    kind.goal_check.pop_back();
    EXPECT_TRUE(rules.CheckQuestCompletion(quest));
    kind.resolved_at_server = true;
    EXPECT_FALSE(rules.CheckQuestCompletion(quest));
    record.is_completed = true;
    EXPECT_TRUE(rules.CheckQuestCompletion(quest));

    const QuestGroupStaticModel open{.start_date = 1000, .end_date = 2000};
    for (const auto& [time, isOpen] : {std::pair(999, false), {1000, true}, {2000, true}, {2001, false}}) {
        const QuestRules then{gameData, data, player, time};
        EXPECT_EQ(then.IsGroupAvailable(open), isOpen) << time;
        EXPECT_EQ(then.IsQuestAvailable(open, quest), isOpen) << time;
    }
    record.start_time = 1001;
    EXPECT_FALSE(rules.IsQuestAvailable(open, quest));
    record.start_time = 0;
    record.is_claimed = true;
    EXPECT_FALSE(rules.IsQuestAvailable(open, quest));
}

/// The real game and its server, with the quests of data/kit/server/player.json.
class KitQuestsTest : public testing::Test {
protected:
    KitQuestsTest() { bus.Subscribe(engine::On<&KitQuestsTest::OnCompleted>(*this)); }
    ~KitQuestsTest() override { bus.UnSubscribe(engine::On<&KitQuestsTest::OnCompleted>(*this)); }
    void OnCompleted(const EventQuestCompleted& event) { completed.push_back(event.IdQuestCompleted); }

    /// Both give the answer's code.
    int Claim(const char* group, const char* quest) {
        system.Claim(*groups.Find(group), *quests.Find(quest), OnAnswer(), OnAnswer());
        return Answer();
    }
    int Refresh() {
        system.Refresh(OnAnswer(), OnAnswer());
        return Answer();
    }
    CallBase::Callback OnAnswer() {
        return [this](CallBase& call) { code = call.errorCode; };
    }
    int Answer() {
        code = 0;
        for (int i = 0; i < 20 && code == 0; ++i) KitGame::Advance(0.1);
        return code;
    }
    int Owned(const char* resource) const { return *player.resources.Find(resource); }

    KitGame game;
    engine::Container& project = game.app->Project();
    IMessageBus& bus = project.Get<IMessageBus>();
    UserModel& player = project.Get<UserModel>();
    GameDynamicModel& data = project.Get<GameDynamicModel>();
    QuestsSystem& system = KitGame::Scene().Get<QuestsSystem>();
    IWarehouse<Quest>& quests = KitGame::Scene().Get<IWarehouse<Quest>>();
    IWarehouse<QuestGroup>& groups = KitGame::Scene().Get<IWarehouse<QuestGroup>>();
    std::vector<std::string> completed;
    int code = 0;
};

TEST_F(KitQuestsTest, PayOnceAndAreGone) {
    ASSERT_EQ(groups.Find("G1")->Quests.Size(), 6);
    EXPECT_EQ(Claim("G1", "Q1"), ErrorCodes::None);
    EXPECT_EQ(Owned("coins"), 250);
    EXPECT_EQ(Refresh(), ErrorCodes::None);
    EXPECT_EQ(Owned("coins"), 250);
    EXPECT_FALSE(quests.Find("Q1") || data.GetQuest("Q1") || groups.Find("G1")->Quests.Has("Q1"));
    EXPECT_EQ(groups.Find("G1")->Quests.Size(), 5);

    quests.Find("Q2")->Data.is_claimed = true;
    EXPECT_EQ(Claim("G1", "Q2"), 0) << "nobody is asked";
    EXPECT_EQ(Owned("gems"), 10);
    ASSERT_TRUE(quests.Find("Q2"));
}

TEST_F(KitQuestsTest, ComeBackIfTheServerSaysNo) {
    EXPECT_EQ(Claim("G2", "Q10"), ErrorCodes::QuestsNotComplete);
    EXPECT_EQ(Owned("gems"), 15);
    EXPECT_FALSE(quests.Find("Q10"));
    EXPECT_EQ(Refresh(), ErrorCodes::None);
    EXPECT_EQ(Owned("gems"), 10);
    EXPECT_TRUE(quests.Find("Q10") && groups.Find("G2")->Quests.Has("Q10"));
}

TEST_F(KitQuestsTest, TellWhenTheyAreComplete) {
    auto& settings = project.Get<GameSettings>();
    settings.DISABLE_REBUILD_WAREHOUSES_IN_QUESTS = true;
    project.Get<standin::ServerService>().Server().FindAccount(player.id_user)->player.resources["coins"] = 300;
    data.SetQuest("NEW", {.id = "NEW", .template_id = "Q1"});
    Refresh();
    EXPECT_THAT(completed, testing::ElementsAre("Q2", "Q7")); // the one waits for the other
    data.GetQuest("NEW")->is_completed = true;
    EXPECT_EQ(completed.back(), "NEW");
    EXPECT_FALSE(quests.Find("NEW"));
    settings.DISABLE_REBUILD_WAREHOUSES_IN_QUESTS = false;
    Refresh();
    EXPECT_TRUE(quests.Find("NEW"));
    EXPECT_EQ(completed.size(), 3);

    EXPECT_FALSE(system.CheckQuestsCompletion());
    for (const auto& quest : quests) quest.Data.is_completed = true;
    EXPECT_TRUE(system.CheckQuestsCompletion());
}

} // namespace
} // namespace game::kit
