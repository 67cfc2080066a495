#include "game/quests/quests.h"

#include <gtest/gtest.h>

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/catalogue.h"
#include "game/quests/quest_persistence.h"
#include "game/quests/statistics.h"
#include "standin/server_service.h"
#include "support/online_game.h"

namespace game {
namespace {

constexpr const char *chain = "C01_WANTED_TRAFFIC_CHAIN", *first = "C01_WANTED_TRAFFIC_Q1",
                     *second = "C01_WANTED_TRAFFIC_Q2";

/// Notes the goals that were reached.
struct Player final : engine::Object, IQuestEventListener {
    void OnQuestGoalCompleted(const QuestController& quest, int goalIndex) override {
        heard.push_back(fmt::format("{} {}", quest.GetDynamicModel().id, goalIndex));
    }
    void OnQuestRewarded(const QuestStaticModel& quest) override { gems += RewardOf(quest, "gems"); }
    std::vector<std::string> heard;
    int gems = 0;
};

class QuestsTest : public testing::Test {
protected:
    ~QuestsTest() override { standin::GameServer::faults = {}; }

    QuestController* Find(std::string_view id) {
        const auto* quest = quests.GetQuestGroup(chain)->Quests().Find(id);
        return quest ? quest->get() : nullptr;
    }
    int Gems() { return online.User().resources.Find("gems")->Get(); }
    /// Waits for the answer, and tells whether there is a reward.
    bool Claim(const char* id, const char* group = chain) {
        const auto wait = [](engine::Flow<bool> claim, bool& isRewarded) -> engine::Flow<> {
            isRewarded = co_await claim;
        };
        bool isRewarded = false;
        const auto waiting = wait(quests.Claim(group, id), isRewarded);
        EXPECT_TRUE(OnlineGame::Until([&] { return !waiting.IsRunning(); })) << "no answer is an answer, too";
        return isRewarded;
    }

    engine::Container& Install() {
        for (const char* name : {"QuestsInstaller", "QuillanQuestsInstaller", "StatisticsGameInstaller"})
            engine::Installer::Run(name, *online.container);
        online.container->Bind<IQuestEventListener>().To(player);
        online.Saves().Load();
        return *online.container;
    }

    Player player;
    OnlineGame online;
    engine::Container& container = Install();
    StatisticsSystem& statistics = container.Get<StatisticsSystem>();
    QuestSystem& quests = container.Get<QuestSystem>();
};

TEST_F(QuestsTest, AGoalCountsFromTheBeginningOfTheGameOrOfTheQuest) {
    QuestStaticModel counted{
        .id = "T", .goal_check = {"CHECK_STATISTIC"}, .goal_parameter = {"ARRESTS"}, .goal_value = {5}};
    const auto make = [&](const char* context) {
        counted.goal_context = {context};
        QuestDynamicModel begun;
        begun.id = context;
        return container.Make<QuestController>(begun, counted);
    };
    statistics.SetInt("ARRESTS", 12);
    const auto global = make("GLOBAL");
    EXPECT_TRUE(global->IsCompleted());
    EXPECT_EQ(global->GetDynamicModel().visual_progress[0], "5/5");

    const auto own = make("QUEST");
    EXPECT_EQ(own->GetDynamicModel().visual_progress[0], "0/5");
    player.heard.clear();
    for (const int arrests : {17, 20}) {
        statistics.SetInt("ARRESTS", arrests);
        own->RefreshProgressAll();
        EXPECT_EQ(own->GetDynamicModel().visual_progress[0], "5/5");
    }
    EXPECT_EQ(player.heard, std::vector<std::string>{"QUEST 0"}) << "the player hears of it once";

    auto& saved = container.Get<IQuestPersistentService>();
    saved.StartSave();
    own->Save(saved);
    saved.EndSave();
    statistics.SetInt("ARRESTS", 14);
    EXPECT_EQ(make("QUEST")->GetDynamicModel().visual_progress[0], "2/5") << "a saved quest counts on";
}

TEST_F(QuestsTest, ARewardIsGivenOnceWhateverHappensToTheAnswer) {
    using standin::ServerFaults;
    struct Case {
        const char* what;
        ServerFaults faults;
        bool isRewarded;
    };
    const Case cases[] = {
        {"refused", {ServerFaults::Refuse, 1, 1101, "Quests/Claim"}, false},
        {"no connection", {ServerFaults::Drop, 100}, false},
        {"it is back", {}, true},
        {"once more", {}, false},
    };
    quests.Initialize();
    const int gems = Gems();
    for (const Case& c : cases) {
        const bool wasOpen = Find(first);
        standin::GameServer::faults = c.faults;
        EXPECT_EQ(Claim(first), c.isRewarded) << c.what;
        EXPECT_EQ(Find(first) != nullptr, wasOpen && !c.isRewarded) << c.what;
        EXPECT_EQ(Gems(), gems + (Find(first) ? 0 : 4)) << c.what;
    }

    const auto lost =
        online.container->Get<CallFactory>().Create(CallKind{"/Quests/Claim", "quest_group quest_id", ""});
    lost->Set("quest_group", chain).Set("quest_id", second);
    bool isAnswered = false;
    lost->Call([&](CallBase&) { isAnswered = true; });
    OnlineGame::Until([&] { return isAnswered; });
    ASSERT_TRUE(Find(second));
    EXPECT_TRUE(Claim(second)) << "the server has rewarded it, but its answer was lost";
    EXPECT_FALSE(Find(second));
    EXPECT_EQ(Gems(), gems + 10);
}

TEST_F(QuestsTest, WhoeverLeavesTheCityBeforeTheAnswerIsRewardedAllTheSame) {
    quests.Initialize();
    const int gems = Gems();
    for (const char* quest : {first, second}) {
        const int told = player.gems;
        quests.Claim(chain, quest).Detach();
        quests.Dispose();
        if (quest == second) quests.Initialize(); // in the next city
        OnlineGame::Until([&] { return player.gems != told; });
        EXPECT_EQ(player.gems, quest == first ? 4 : 10);
        EXPECT_EQ(Gems(), gems + player.gems);
        quests.Initialize();
        EXPECT_FALSE(Find(quest));
    }
}

TEST_F(QuestsTest, TheServerDecidesWhatNoCityCanCountAlone) {
    constexpr const char *phantom = "C04_WANTED_HEIST_CHAIN", *stars = "C04_WANTED_HEIST_Q1";
    quests.Initialize({{phantom, chain}});
    EXPECT_FALSE(quests.GetQuestGroup("C01_WANTED_THEFT_CHAIN")) << "nobody asked for it";
    const QuestController& quest = **quests.GetQuestGroup(phantom)->Quests().Find(stars);
    EXPECT_EQ(quest.GetDynamicModel().visual_progress[0], "0/8");
    EXPECT_FALSE(Claim(stars, phantom));

    const auto& server = container.Get<standin::ServerService>().Server();
    auto& claimed = container.Get<standin::ServerService>().Server().FindAccount(online.User().id_user)->claimedQuests;
    for (const auto& [id, group] : server.Data().questGroups)
        if (claimed.size() < 8 && id != phantom && id != chain) claimed.push_back(group.quests.back());
    EXPECT_TRUE(Claim(first)) << "any answer tells of it";
    quests.RefreshById(phantom);
    EXPECT_TRUE(quest.IsCompleted());
    EXPECT_EQ(quest.MeanProgress(), 1);
    EXPECT_TRUE(Claim(stars, phantom));
}

TEST_F(QuestsTest, ARecordMayLackItsLists) {
    constexpr const char *phantom = "C04_WANTED_HEIST_CHAIN", *stars = "C04_WANTED_HEIST_Q1";
    QuestDynamicModel bare;
    bare.id = bare.template_id = stars;
    auto& records = container.Get<GameDynamicModel>();
    quests.Initialize();
    records.SetQuest(stars, std::move(bare));
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ((*quests.GetQuestGroup(phantom)->Quests().Find(stars))->GetDynamicModel().goal_start_amount.size(),
                  1u);
        i == 0 ? quests.RefreshById(phantom) : quests.Initialize();
    }
}

} // namespace
} // namespace game
