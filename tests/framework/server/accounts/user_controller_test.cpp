#include "framework/server/accounts/user_controller.h"

#include <gmock/gmock.h>

#include "framework/server/accounts/call_user_controller.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/connected.h"
#include "framework/start/restart_manager.h"
#include "game/gamedata/quillan_game_models.h"
#include "support/online_game.h"

namespace game {
namespace {

using testing::ElementsAre;

struct GemsLabel : engine::Object {
    void OnGems(const int& gems) { shown.push_back(gems); }
    std::vector<int> shown;
};

TEST(UserController, ChangesOnlyWhatTheServerKnows) {
    engine::Container container;
    QuillanUserModel player;
    container.Bind<UserModel>().To(player);
    const auto controller = container.Make<UserController>();
    GemsLabel label;
    EXPECT_EQ(controller->AddResourceAmount("gems", 5), 0);
    EXPECT_FALSE(controller->SubscribeLocal("gems", engine::On<&GemsLabel::OnGems>(label)));

    engine::ReadText(R"({"resources":{"gems":3}})", player);
    EXPECT_TRUE(controller->SubscribeLocal("gems", engine::On<&GemsLabel::OnGems>(label)));
    engine::ReadText(R"({"resources":{"gems":4}})", player);
    EXPECT_EQ(controller->SpendResource("gems", 6), -2);
    controller->UnSubscribeLocal("gems", engine::On<&GemsLabel::OnGems>(label));
    EXPECT_EQ(controller->AddResourceAmount("gems", 5), 3);
    EXPECT_THAT(label.shown, ElementsAre(4, -2));
}

TEST(UserController, LetsGoOfEverybodyAtOnce) {
    engine::Container container;
    QuillanUserModel player;
    container.Bind<UserModel>().To(player);
    const auto controller = container.Make<UserController>();
    engine::ReadText(R"({"resources":{"gems":3}})", player);
    GemsLabel label;
    controller->SubscribeElo(engine::On<&GemsLabel::OnGems>(label));
    controller->SubscribeLocal("gems", engine::On<&GemsLabel::OnGems>(label));
    engine::ReadText(R"({"resources":{"gems":4},"elo":150})", player);
    controller->UnSubscribeLocalAll();
    engine::ReadText(R"({"resources":{"gems":5},"elo":160})", player);
    EXPECT_THAT(label.shown, testing::UnorderedElementsAre(4, 150));
    EXPECT_EQ(controller->GetElo(), 160);
}

/// Buying resources is the kit's; its server is asked in kit_commands_test.cpp.
TEST(UserController, BuysResourcesAtOnceAndStartsOverIfTheServerSaysNo) {
    struct Prices final : engine::Object, IPremiumPrices {
        int GetPremiumForResource(const std::string&, int amount) const override { return amount / 10; }
    } prices;
    struct Restarts final : engine::Object {
        void OnSyncError(const SyncErrorEvent&) { ++count; }
        int count = 0;
    } restarts;
    OnlineGame online;
    auto& controller = online.container->Get<UserController>();
    online.User().resources["wood"] = 1;
    const int gems = controller.GetResourceAmount("gems");
    EXPECT_FALSE(controller.ConvertResourcesFromPremium("gems", "wood", 10)) << "nobody knows what it is worth";
    online.container->Bind<IPremiumPrices>().To(prices);
    EXPECT_FALSE(controller.ConvertResourcesFromPremium("gems", "wood", gems * 10)) << "one always stays";
    online.container->Get<IMessageBusGlobalSubscriber>().Subscribe(engine::On<&Restarts::OnSyncError>(restarts));
    EXPECT_TRUE(controller.ConvertResourcesFromPremium("gems", "wood", 100));
    EXPECT_EQ(controller.GetResourceAmount("wood"), 101);
    EXPECT_EQ(controller.GetResourceAmount("gems"), gems - 10);
    EXPECT_TRUE(OnlineGame::Until([&] { return restarts.count == 1; }));
}

struct Prediction : Connected {
    void Answer(const char* text) {
        engine::Web::The().AnswerFrom(address,
                                      [text](const engine::WebRequest&) { return engine::WebReply{.body = text}; });
        Frames(5);
    }
};

TEST_F(Prediction, EndsWhenTheServerSaysNo) {
    const auto controller = container->Make<UserController>();
    const auto call = Make(CallInBoxRefresh); // whoever asked may keep it
    call->Call();
    controller->Predict(*call, {"gems"});
    Answer(R"({"result":2,"errorCode":201})");
    Make(CallQuestsRefresh)->Call();
    Answer(R"({"result":1,"player":{"resources":{"gems":500}}})");
    EXPECT_EQ(controller->GetResourceAmount("gems"), 500);
}

TEST(CallUserController, GivesThePlayerANameOnce) {
    OnlineGame online;
    auto& calls = online.container->Get<CallUserController>();
    const auto ask = [](engine::Flow<int> asked) {
        int error = 0;
        const auto wait = [](engine::Flow<int> answer, int& code) -> engine::Flow<> { code = co_await answer; };
        const engine::Flow<> waiting = wait(std::move(asked), error);
        OnlineGame::Until([&] { return !waiting.IsRunning(); });
        return error;
    };
    EXPECT_EQ(ask(calls.ChangeNick("Ann")), ErrorCodes::None);
    EXPECT_EQ(online.User().nick.Get(), "Ann");
    EXPECT_EQ(ask(calls.ChangeNick("Bob")), ErrorCodes::UserAlreadyHasNick);
    EXPECT_EQ(ask(calls.ChangeAvatar("teapot")), ErrorCodes::NotImplemented) << "only the kit has them";
}

TEST(UserModel, ListsTheRewardsThatWereTaken) {
    QuillanUserModel player;
    EXPECT_THAT(player.RotatingEventsClaimedRewards(), ElementsAre());
    player.rotating_events_claimed_rewards = "a,,b";
    EXPECT_THAT(player.RotatingEventsClaimedRewards(), ElementsAre("a", "", "b"));
}

} // namespace
} // namespace game
