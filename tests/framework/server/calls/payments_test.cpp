#include "framework/server/calls/payments.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/files.h"
#include "framework/server/calls/catalogue.h"
#include "game/gamedata/quillan_game_models.h"
#include "standin/server_service.h"
#include "support/online_game.h"

namespace game {
namespace {

using standin::ServerFaults;

/// The real client and the built-in server.
class PaymentsTest : public testing::Test {
protected:
    ~PaymentsTest() override { standin::GameServer::faults = {}; }

    /// The player's things stay, unless somebody else plays for the first time; the program is another.
    void StartAgain(const char* somebodyElse = "") {
        online.reset();
        engine::FreeDestroyed();
        engine::SetSaveFolder(engine::SaveFolder() / somebodyElse);
        online = std::make_unique<OnlineGame>();
        isLoaded = false;
    }
    void Load() {
        for (int i = 0; i < 3; ++i) engine::FrameLoop::The().Step(0.02); // whoever doesn't wait for it is on the way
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
        // The first three are tries to save the game.
        {"all is well", {}},
        {"the answer is lost", {ServerFaults::Lose, 4}},
        {"so is twice what the record says", {ServerFaults::Lose, 6}},
        {"the question is lost", {ServerFaults::Drop, 4}},
        {"somebody on the way answers", {ServerFaults::Page, 2}},
        {"the answer ends in the middle", {ServerFaults::Broken, 2}},
        {"every answer is lost", {ServerFaults::Lose, 100}, true},
        {"every question is lost", {ServerFaults::Drop, 100}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        StartAgain("somebody");
        const auto& data = online->container->Get<QuillanGameStaticModel>();
        const auto& event = *online->container->Get<QuillanGameDynamicModel>().rotatingEvent;
        const auto& prizes = data.rotatingEvents.Find(event.templateID)->rewardIds;
        const auto receipt =
            online->container->Get<standin::ServerService>().Server().receipts.Pay("quillan_starter_pack");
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
            std::string answer = Ask(question);
            standin::GameServer::faults = {};
            if (c.isToldLater) {
                EXPECT_EQ(answer, "failed 4");
                StartAgain();
                answer = Ask(question);
            }
            told += answer + "; ";
        }
        EXPECT_EQ(told, "done, 0 drawn; done, 0 drawn; done, 5 drawn; done, 0 drawn; done, 0 drawn; done, 5 drawn; ");
        EXPECT_EQ(Owned(), "166 gems, 10 fragments");
    }
}

TEST_F(PaymentsTest, WhatIsUnderWayStaysSoWhenAGameIsLoaded) {
    StartAgain("somebody");
    auto& payments = online->container->Get<Payments>();
    payments.keeper = nullptr; // the player buys in a scene without a saved game, and goes on to one that has it
    const auto call = online->container->Get<CallFactory>().Create(CallUsePremium);
    bool isDone = false;
    call->Set("amount", 3).Call([&](CallBase&) { isDone = true; }, {});
    online->Until([&] { return !payments.Sent().empty(); });
    payments.Remember({});
    EXPECT_EQ(payments.Sent().size(), 1);
    online->Until([&] { return isDone; });
    EXPECT_TRUE(payments.Sent().empty());
}

} // namespace
} // namespace game
