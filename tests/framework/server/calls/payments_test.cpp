#include "framework/server/calls/payments.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/files.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/core_server_settings.h"
#include "framework/start/restart_manager.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/gems.h"
#include "standin/server_service.h"
#include "support/online_game.h"
#include "support/played_game.h"

namespace game {
namespace {

using standin::ServerFaults;

/// The real client and the built-in server.
class PaymentsTest : public testing::Test {
protected:
    ~PaymentsTest() override { standin::GameServer::faults = {}; }

    /// The player's things stay, unless somebody else plays for the first time; the program is another.
    void StartAgain(bool keepsAnswers, const char* somebodyElse = "") {
        online.reset();
        engine::FreeDestroyed();
        engine::SetSaveFolder(engine::SaveFolder() / somebodyElse);
        online = std::make_unique<OnlineGame>();
        online->container->Get<CoreServerSettings>().keepsAnswers = keepsAnswers;
        isLoaded = false;
    }
    standin::GameServer& Server() { return online->container->Get<standin::ServerService>().Server(); }
    void Load() {
        for (int i = 0; i < 3; ++i) engine::FrameLoop::The().Step(0.02); // sends calls that don't wait for the save
        SaveListener listener;
        online->Saves().Load(listener);
        online->Until([&] { return !listener.heard.empty(); });
    }
    struct Question {
        const CallKind& kind;
        engine::Json::Object parameters;
    };
    /// Whether it is done, and how many fragments of cards the player is told of.
    std::string Ask(const Question& question) {
        const auto call = online->container->Get<CallFactory>().Create(question.kind);
        for (const auto& [name, value] : question.parameters) call->Set(name, value);
        std::string answer;
        call->Call([&](CallBase& done) { answer = fmt::format("done, {} drawn", Count(done.prizes)); },
                   [&](CallBase& failed) { answer = fmt::format("failed {}", failed.errorCode); });
        if (!std::exchange(isLoaded, true)) Load(); // a store asks as soon as it can
        online->Until([&] { return !answer.empty(); });
        return answer;
    }
    std::string Owned() {
        Ask({CallQuestsRefresh, {}});
        return fmt::format("{} gems, {} fragments", online->User().resources.Find("gems")->Get(),
                           Count(online->container->Get<GameDynamicModel>().DrawnSince(
                               engine::Json::Parse(R"({"premiumResearches":{}})"))));
    }
    static int Count(const std::vector<GachaPrizesModel>& prizes) {
        int all = 0;
        for (const GachaPrizesModel& prize : prizes) all += prize.value;
        return all;
    }
    std::unique_ptr<OnlineGame> online;
    bool isLoaded = false;
};

TEST_F(PaymentsTest, WhatIsAskedIsDoneOnceWhateverGetsLost) {
    const struct {
        const char* what;
        ServerFaults faults;
        bool isToldLater = false; ///< only when it is asked again after another start
    } cases[] = {
        {"all is well", {}},
        {"the answer is lost", {ServerFaults::Lose, 1}},
        {"so is the next one", {ServerFaults::Lose, 2}},
        {"the question is lost", {ServerFaults::Drop, 1}},
        {"somebody on the way answers", {ServerFaults::Page, 1}},
        {"the answer ends in the middle", {ServerFaults::Broken, 1}},
        {"every answer is lost", {ServerFaults::Lose, 100}, true},
        {"every question is lost", {ServerFaults::Drop, 100}, true},
    };
    for (const bool keepsAnswers : {true, false}) {
        for (const auto& c : cases) {
            SCOPED_TRACE(fmt::format("{}, from a server that {} answers", c.what, keepsAnswers ? "keeps" : "forgets"));
            StartAgain(keepsAnswers, "somebody");
            const auto& data = online->container->Get<QuillanGameStaticModel>();
            const auto& event = *online->container->Get<QuillanGameDynamicModel>().rotatingEvent;
            const auto& prizes = data.rotatingEvents.Find(event.templateID)->rewardIds;
            const auto receipt = Server().receipts.Pay("quillan_starter_pack");
            const Question questions[] = {
                {CallUsePremium, {{"amount", 3}}},
                {CallInApp, {{"inApp", "STARTER_PACK"}, {"receipt", receipt->id}}},
                {CallSpinLaunch, {{"spin", "BASIC_GACHA_SPIN"}}},
                {CallQuestsClaim, {{"quest_group", "C01_WANTED_TRAFFIC_CHAIN"}, {"quest_id", "C01_WANTED_TRAFFIC_Q1"}}},
                {CallUnlockRotatingEventReward, {{"event_id", event.id}, {"reward_ids", prizes[0]}}},
                {CallUnlockRotatingEventReward, {{"event_id", event.id}, {"reward_ids", prizes[2]}}},
            };
            std::string told;
            for (const Question& question : questions) {
                standin::GameServer::faults = c.faults;
                standin::GameServer::faults.command =
                    question.kind.command.substr(question.kind.command.find('/') == 0);
                if (c.isToldLater) standin::GameServer::faults.command += " Quests/Refresh";
                std::string answer = Ask(question);
                standin::GameServer::faults = {};
                if (c.isToldLater) {
                    EXPECT_EQ(answer, "failed 4");
                    StartAgain(keepsAnswers);
                    answer = Ask(question);
                }
                told += answer + "; ";
            }
            EXPECT_EQ(told,
                      "done, 0 drawn; done, 0 drawn; done, 5 drawn; done, 0 drawn; done, 0 drawn; done, 5 drawn; ");
            EXPECT_EQ(Owned(), "166 gems, 10 fragments");
        }
    }
}

TEST_F(PaymentsTest, AServerThatClosesBeforeItsAnswerComesMayHaveDoneIt) {
    StartAgain(true, "somebody");
    Ask({CallQuestsRefresh, {}});
    standin::GameServer::faults = {ServerFaults::Lose, 1, 0, "User/UsePremium"};
    std::string answer;
    const auto call = online->container->Get<CallFactory>().Create(CallUsePremium);
    call->Set("amount", 3).Call([&](CallBase&) { answer = "done"; }, [&](CallBase&) { answer = "failed"; });
    online->Until([] { return standin::GameServer::faults.count == 0; });
    Server().isUnderMaintenance = true;
    online->Until([&] { return !answer.empty(); });
    EXPECT_EQ(answer, "failed");
    Server().isUnderMaintenance = false;
    EXPECT_EQ(Ask({CallUsePremium, {{"amount", 3}}}), "done, 0 drawn");
    EXPECT_EQ(Owned(), "47 gems, 0 fragments");
}

/// Another device would go on from the last copy, without what is paid.
TEST_F(PaymentsTest, NothingIsPaidBeforeTheServerHasTheGame) {
    for (const bool isTravelling : {false, true}) {
        StartAgain(true, "somebody");
        Ask({CallQuestsRefresh, {}});
        standin::GameServer::faults = {.kind = ServerFaults::Drop, .count = 3, .command = "Save/SaveData"};
        std::string answer;
        const auto call = online->container->Get<CallFactory>().Create(CallUsePremium);
        call->Set("amount", 3).Call([&](CallBase&) { answer = "done"; }, [&](CallBase&) { answer = "failed"; });
        online->Until([&] { return standin::GameServer::faults.count == 2; });
        if (isTravelling) {
            online->Saves().Dispose();
            online->Saves().Initialize();
            Load();
        }
        online->Until([&] { return !answer.empty(); });
        EXPECT_EQ(answer, "failed");
        EXPECT_EQ(Owned(), "50 gems, 0 fragments");
        EXPECT_EQ(Ask({CallUsePremium, {{"amount", 3}}}), "done, 0 drawn");
        EXPECT_EQ(Owned(), "47 gems, 0 fragments");
    }
}

TEST_F(PaymentsTest, WhatTheLastGameStillAsksDoesntEndTheNewOne) {
    const PlayedGame game;
    game.Get<RestartManager>().Restart();
    game.Get<GemsService>().SpendGems(3);
    game.Advance(1);
    EXPECT_NO_THROW(game.WaitUntilPlayed());
}

} // namespace
} // namespace game
