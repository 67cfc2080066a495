#include "kit/social/clan_system.h"

#include <gmock/gmock.h>

#include "support/kit_game.h"

namespace game::kit {
namespace {

using Error = EClanOperationError;

/// Writes down what it is told.
struct Analytics final : engine::Object, IAnalyticsProvider {
    bool SendEvent(const IEvent& event) override {
        if (const auto* design = dynamic_cast<const DesignEvent*>(&event)) told.push_back(design->Name);
        if (const auto* error = dynamic_cast<const ErrorEvent*>(&event))
            told.push_back(std::string(engine::EnumName(error->Severity)) + ": " + error->Message);
        if (const auto* resource = dynamic_cast<const ResourceEvent*>(&event))
            told.push_back(fmt::format("{} {}", resource->ResourceAmount, resource->ResourceType));
        return true;
    }
    std::vector<std::string> told;
};

class ClanSystemTest : public testing::Test {
protected:
    ClanSystemTest() { container.Bind<IAnalyticsProvider>().To(analytics); }

    ClanSystem::OnClan Clans() {
        return [this](const Clan* clan, Error error) { answers.emplace_back(clan ? clan->Name() : "", error); };
    }
    ClanSystem::OnDone Done() {
        return [this](Error error) { answers.emplace_back("", error); };
    }
    /// What the last question came to, and how many answers there are by now.
    std::pair<std::string, Error> Answer() {
        KitGame::Advance(1);
        EXPECT_EQ(answers.size(), 1);
        return answers.empty() ? std::pair<std::string, Error>() : std::exchange(answers, {}).back();
    }

    KitGame game;
    UserModel& user = game.app->Project().Get<UserModel>();
    Analytics analytics;
    engine::Container container{&KitGame::Scene()};
    engine::Owned<ClanSystem> clans = container.Make<ClanSystem>();
    std::vector<std::pair<std::string, Error>> answers;
};

TEST_F(ClanSystemTest, LetsWhoeverLeftWaitForADay) {
    const std::pair<std::string, Error> joined{"Sample: The Tea Patrol", Error::None};
    EXPECT_FALSE(clans->Leave("sample_tea", Done()));
    EXPECT_EQ(Answer().second, Error::NotInClan);
    EXPECT_TRUE(clans->Join("sample_tea", Clans()));
    EXPECT_EQ(Answer(), joined);
    EXPECT_TRUE(clans->IsMember());
    EXPECT_FALSE(clans->IsLeader());
    EXPECT_FALSE(clans->KickPlayer("sample_tea", "sample_002", Done()));
    EXPECT_EQ(Answer().second, Error::NotEnoughPermissions);
    EXPECT_TRUE(clans->Leave("sample_tea", Done()));
    EXPECT_EQ(Answer().second, Error::None);

    engine::Clock::The().Pass(3600 - 1);
    EXPECT_NEAR(clans->CalculateRemainigTimeToJoin(), 82800, 2);
    EXPECT_FALSE(clans->Join("sample_tea", Clans()));
    EXPECT_EQ(Answer().second, Error::ExitDelayNotExpired);
    engine::Clock::The().Pass(82800);
    EXPECT_TRUE(clans->CanJoin());
    EXPECT_TRUE(clans->Join("sample_tea", Clans()));
    EXPECT_EQ(Answer(), joined);
    EXPECT_THAT(analytics.told,
                testing::ElementsAre("Error: Failed to leave a clan with error NotInClan", "CLAN_JOIN",
                                     "Warning: Failed to kick player from a clan with error "
                                     "NotEnoughPermissions",
                                     "CLAN_LEAVE", "Warning: Failed to join a clan with error ExitDelayNotExpired",
                                     "CLAN_JOIN"));
}

TEST_F(ClanSystemTest, CreatesClansForWhoeverCanPay) {
    EXPECT_TRUE(clans->Create("Us", "New", {{"emblem", "cup"}}, Clans()));
    EXPECT_EQ(Answer(), std::pair(std::string("Us"), Error::None));
    EXPECT_THAT(analytics.told, testing::ElementsAre("CLAN_CREATION", "100 coins"));
    EXPECT_TRUE(clans->CanKickPlayers());
    EXPECT_TRUE(clans->UpdateDescription("Old", Clans()));
    Answer();
    const Clan& own = *KitGame::Scene().Get<IWarehouse<IClan>>().Find(user.clanId);
    EXPECT_EQ(own.Description(), "Old");
    EXPECT_EQ(*own.GetVisualValue("emblem"), "cup");
    EXPECT_TRUE(clans->UpdateVisuals({{"emblem", "star"}}, Clans()));
    Answer();
    EXPECT_EQ(*own.GetVisualValue("emblem"), "star");

    clans->Create("Us again", "", {}, Clans());
    EXPECT_EQ(Answer().second, Error::AlreadyInClan);
    user.clanId = "none";
    *user.resources.Find("coins") = 99;
    clans->Create("Us again", "", {}, Clans());
    EXPECT_EQ(Answer().second, Error::NotEnoughResources);
}

TEST_F(ClanSystemTest, AsksOnlyForWhatItDoesntKnowAnyMore) {
    const auto isKnown = [this] {
        clans->GetClan("sample_tea", Clans());
        const bool isAtOnce = !answers.empty();
        Answer();
        return isAtOnce;
    };
    EXPECT_FALSE(isKnown());
    EXPECT_TRUE(isKnown());
    clans->Find("tea", [](const auto& found, Error) { EXPECT_EQ(found.size(), 1); });
    KitGame::Advance(1);
    EXPECT_FALSE(isKnown()) << "a search tells only a part of it";
    EXPECT_TRUE(isKnown());
    engine::Clock::The().Pass(60);
    EXPECT_FALSE(isKnown());
    clans->GetClan("nobody", Clans());
    EXPECT_EQ(Answer().second, Error::NoClanFound);
    EXPECT_EQ(ClanSystem::FromErrorToString(static_cast<Error>(4)), "UNKNOWN_ERROR");

    int calls = 0;
    for (const char* id : {"nobody", "sample_socks"})
        clans->GetClan(id, [&calls](const Clan*, Error) {
            ++calls;
            throw std::runtime_error("of whoever asked");
        });
    KitGame::Advance(1);
    EXPECT_EQ(calls, 2) << "each is told once, whatever it does";
}

} // namespace
} // namespace game::kit
