#include "framework/server/accounts/user_controller.h"

#include <gmock/gmock.h>

#include "game/gamedata/quillan_game_models.h"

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

TEST(UserModel, ListsTheRewardsThatWereTaken) {
    QuillanUserModel player;
    EXPECT_THAT(player.RotatingEventsClaimedRewards(), ElementsAre());
    player.rotating_events_claimed_rewards = "a,,b";
    EXPECT_THAT(player.RotatingEventsClaimedRewards(), ElementsAre("a", "", "b"));
}

} // namespace
} // namespace game
