#include <gmock/gmock.h>

#include "engine/text/localization.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "kit/social/achievements.h"
#include "kit/social/combat_log.h"
#include "kit/social/friends.h"
#include "kit/social/inbox.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using testing::ElementsAre;

class SocialTest : public testing::Test {
protected:
    template <class T>
    static T& Get() {
        return KitGame::Scene().Get<T>();
    }
    KitGame game;
    GameDynamicModel& data = Get<GameDynamicModel>();
    std::vector<int> errors;
    std::function<void(int)> failed = [this](int error) { errors.push_back(error); };
};

TEST_F(SocialTest, MessagesAreClaimedOnce) {
    struct Counter final : engine::Object {
        void OnCount(const int& count) { counts.push_back(count); }
        std::vector<int> counts;
    } counter;
    auto& inbox = Get<CoreInBoxSystem>();
    EXPECT_THAT(inbox.GetSortedMessagesIds(), ElementsAre("M6", "M5", "M4", "M3", "M2", "M1"));
    data.inbox->message_count.changed.Add(engine::On<&Counter::OnCount>(counter));
    const auto fail = [this](const CallBase& call) { failed(call.errorCode); };
    for (const char* id : {"M1", "M1", "M5", "M6"}) {
        inbox.Claim(id, {}, fail);
        KitGame::Advance(1);
    }
    EXPECT_EQ(*Get<UserModel>().resources.Find("coins"), 250);
    EXPECT_THAT(errors, ElementsAre(ErrorCodes::InBoxMessageNotFound, ErrorCodes::InBoxMessageHasNoRewards,
                                    ErrorCodes::InBoxMessageNotFound));
    inbox.Delete("M6");
    KitGame::Advance(1);
    EXPECT_THAT(counter.counts, ElementsAre(5, 4)) << "whoever counts them goes on hearing of it";
}

TEST_F(SocialTest, FriendsComeByInvitation) {
    auto& friends = Get<FriendsSystem>();
    const auto wait = [] { KitGame::Advance(1); };
    friends.AcceptFriend("Sample Cleo", "M3", {}, failed); // it isn't from her
    wait();
    friends.AcceptFriend("Sample Bo", "M3", {}, failed);
    wait();
    friends.InviteFriend("Sample Cleo");
    friends.InviteFriend("sample dag", {}, failed);
    friends.SendGift("Sample Ada", {}, failed);
    friends.SendGift("Sample Ada", {}, failed);
    wait();
    EXPECT_THAT(data.friends->friends.Keys(), ElementsAre("Sample Ada", "Sample Zoe", "Sample Bo", "Sample Cleo"));
    EXPECT_TRUE(data.friends->GetFriendByNick("Sample Ada")->todayGifted);
    friends.DeleteFriends({"Sample Ada", "Sample Zoe"});
    wait();
    EXPECT_EQ(data.friends->friendsCount, 2);
    EXPECT_EQ(data.suggested_friends->friendsCount, 3);
    engine::Clock::The().Pass(24 * 3600);
    friends.InviteFriend("Sample Ada");
    friends.SendGift("Sample Ada", {}, failed); // a new day, a new gift
    wait();
    EXPECT_THAT(errors, ElementsAre(ErrorCodes::FriendsUserNotPending, ErrorCodes::FriendsInvalidUser,
                                    ErrorCodes::FriendsTodayMaxFriendsReached));
}

TEST_F(SocialTest, AchievementsUnlockByThemselves) {
    struct Listener final : engine::Object {
        void OnUnlocked(const AchievementUnlockedEvent& event) { unlocked.push_back(event.Id); }
        std::vector<std::string> unlocked;
    } listener;
    Get<IMessageBus>().Subscribe(engine::On<&Listener::OnUnlocked>(listener));
    auto& android = Get<AchievementSystem>();
    const auto ios = KitGame::Scene().Make<iOSAchievementSystem>();
    const auto add = [](AchievementSystem& system, const char* id, int progress) {
        EXPECT_TRUE(system.AddProgress(id, progress));
        KitGame::Advance(0.2);
        return system.GetProgress(id);
    };
    EXPECT_EQ(add(android, "ACHIEVEMENT_01", 40), 40);
    EXPECT_EQ(add(android, "ACHIEVEMENT_01", 40), 80);
    EXPECT_EQ(add(*ios, "ACHIEVEMENT_02", 40), 40);
    EXPECT_EQ(add(*ios, "ACHIEVEMENT_02", 40), 40);
    EXPECT_TRUE(listener.unlocked.empty());
    EXPECT_EQ(add(android, "ACHIEVEMENT_01", 40), 100);
    EXPECT_EQ(add(*ios, "ACHIEVEMENT_02", 100), 100);
    EXPECT_THAT(listener.unlocked, ElementsAre("ACHIEVEMENT_01", "ACHIEVEMENT_02"));
    EXPECT_TRUE(android.IsUnlocked("ACHIEVEMENT_01"));
    EXPECT_FALSE(android.Unlock("ACHIEVEMENT_99"));
}

TEST(InboxTest, ReadsTextsAndTypes) {
    EXPECT_EQ(GetType({.type = " gacha "}), MessageType::GACHA);
    EXPECT_EQ(GetType({.type = "PIGEON"}), MessageType::NONE);
    EXPECT_EQ(GetText({true, "UI/UI_UPGRADE/ignored"}), engine::Text("UI_UPGRADE"));
    EXPECT_EQ(GetText({true, "GIFT_TITLE"}), engine::Text("GIFT_TITLE", "MESSAGES"));
    EXPECT_EQ(GetText({true, ""}), "");
    EXPECT_EQ(GetText({.translations = {{"EN", "Hello"}}}), "Hello");
    EXPECT_EQ(GetText({.translations = {{"XX", "Hello"}}}), "");
    engine::Localization::The().SwitchLanguage("FR");
    EXPECT_EQ(GetText({.translations = {{"EN", "Hello"}, {"FR", "Bonjour"}}}), "Bonjour");
    EXPECT_EQ(GetText({.translations = {{"EN", "Hello"}}}), "Hello") << "rather than nothing";
    engine::Localization::The().SwitchLanguage("EN");
}

TEST(CombatLogTest, IsWalkedAnewEachTime) {
    engine::Container container;
    CombatLogEntryWarehouse warehouse;
    container.Bind<IWarehouse<ICombatLogEntry>>().To(warehouse);
    const auto log = container.Make<CombatLogSystem>();
    const auto lost = log->FindEntries("", EVictoryFilter::Defeat, ETypeFilter::Attack);
    const auto all = log->FindEntries("arena", EVictoryFilter::None, ETypeFilter::None);
    const auto ids = [](auto entries) {
        std::vector<std::string> found;
        for (const CombatLogEntry& entry : entries) found.push_back(entry.Id());
        return found;
    };
    EXPECT_TRUE(ids(lost).empty());
    const CombatLogEntryDynamicModel fights[] = {{.id = "won", .context = "arena", .isVictory = true},
                                                 {.id = "lost", .context = "street", .itemDeltas = {{"cup", -1}}},
                                                 {.id = "robbed", .context = "arena", .isDefense = true}};
    for (const auto& fight : fights) warehouse.Register(fight.id, engine::MakeOwned<CombatLogEntry>(&fight));
    EXPECT_THAT(ids(lost), ElementsAre("lost"));
    EXPECT_THAT(ids(all), ElementsAre("won", "robbed"));
    EXPECT_EQ(warehouse.Find("lost")->GetItemDelta("cup"), -1);
    EXPECT_EQ(warehouse.Find("lost")->GetItemDelta("pot"), 0);
    EXPECT_EQ(warehouse.Find("lost")->GetOpponentClanVisual("emblem"), "");
}

} // namespace
} // namespace game::kit
