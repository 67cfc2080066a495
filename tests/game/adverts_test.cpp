#include <gtest/gtest.h>

#include <regex>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/preferences.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/sound/sound_service.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/money/income_bonus.h"
#include "game/special_workers/special_workers_system.h"
#include "standin/ad_network.h"
#include "support/cinema.h"
#include "support/played_game.h"

namespace game {
namespace {

using standin::AdNetwork;
using standin::AdvertOutcome;

class AdvertsTest : public testing::Test {
protected:
    ~AdvertsTest() override { AdNetwork::outcome = AdvertOutcome::Ask; }

    void Watch(Viewer& viewer) const { game->Get<IVideoService>().WatchVideo("TEST", engine::Ref(viewer)); }
    /// What an advert changes while it is shown.
    void ExpectSilence(bool isSilent) const {
        EXPECT_EQ(game->Get<IMusicService>().Volume(), isSilent ? 0 : 1);
        EXPECT_EQ(game->Get<ISoundService>().Volume(), isSilent ? 0 : 1);
        EXPECT_EQ(game->Get<RestartManager>().isMinimizedCheckDisabled, isSilent);
        EXPECT_EQ(game->Get<IVideoService>().IsWatching(), isSilent);
    }
    int Watched() const { return game->Get<IVideoService>().TotalVideosWatched(); }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
    Viewer viewer;
};

TEST_F(AdvertsTest, EachRequestIsAnsweredOnceAndTheSoundComesBack) {
    const struct {
        AdvertOutcome outcome;
        const char* told;
    } cases[] = {
        {AdvertOutcome::Finish, "watched "},   {AdvertOutcome::Close, "not watched "},
        {AdvertOutcome::Fail, "not watched "}, {AdvertOutcome::None, "not watched "},
        {AdvertOutcome::Finish, "watched "},
    };
    for (const auto& [outcome, told] : cases) {
        SCOPED_TRACE(static_cast<int>(outcome));
        const int before = Watched();
        game->Advance(1); // the next one is loaded
        AdNetwork::outcome = outcome;
        viewer.told.clear();
        Watch(viewer);
        ExpectSilence(true);
        Viewer second;
        Watch(second);
        EXPECT_EQ(second.told, "not watched ");
        ExpectSilence(true);
        game->Advance(10);
        EXPECT_EQ(viewer.told, told);
        EXPECT_EQ(second.told, "not watched ");
        EXPECT_EQ(Watched() - before, outcome == AdvertOutcome::Finish);
        EXPECT_EQ(game->Get<UISystem>().TopMostMenu(), nullptr);
        ExpectSilence(false);
    }
}

TEST_F(AdvertsTest, AnalyticsHearOfEachStepOnce) {
    const struct {
        AdvertOutcome outcome;
        const char* told;
    } cases[] = {
        {AdvertOutcome::Finish, "Opened Started Rewarded Ended Closed Saw:AdNetwork:TEST Received Available "},
        {AdvertOutcome::Close, "Opened Started Ended Closed Saw:AdNetwork:TEST Received Available "},
        {AdvertOutcome::Fail, "Failed:NoAdsToShow Received Available "},
    };
    game->Advance(1);
    for (const auto& [outcome, told] : cases) {
        std::filesystem::remove_all(engine::SaveFolder() / "analytics");
        AdNetwork::outcome = outcome;
        Watch(viewer);
        game->Advance(10);
        const std::string heard = engine::ReadFile(engine::SaveFolder() / "analytics/game_metrics.txt").value_or("");
        const std::regex event(
            R"re("event":"(?:Videos?:AdNetwork:Rewarded Video:([^"]+)|([^"]+?)(?::Statistics)?:VIDEO)")re");
        std::string events;
        for (std::sregex_iterator found(heard.begin(), heard.end(), event), end; found != end; ++found)
            events += (*found)[1].str() + (*found)[2].str() + " ";
        EXPECT_EQ(events, told) << heard;
    }
}

TEST_F(AdvertsTest, WhoeverWaitsLongEnoughHasSeenIt) {
    const struct {
        double seconds;
        const char* told;
    } cases[] = {{12, "not watched "}, {15, "watched "}};
    for (const auto& [seconds, told] : cases) {
        game->Advance(1);
        viewer.told.clear();
        Watch(viewer);
        game->Advance(1);
        engine::Clock::The().Pass(seconds);
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(0.6);
        EXPECT_EQ(viewer.told, told);
    }
}

TEST_F(AdvertsTest, ADayHasSoManyAndTheNextOneBeginsWithAStart) {
    constexpr int day = 24 * 60 * 60;
    const auto& videos = game->Get<IVideoService>();
    EXPECT_TRUE(videos.HasVideo());
    engine::Preferences::The().SetInt("VideoAdSystem_watchedVideos", 20);
    EXPECT_FALSE(videos.HasVideo());
    Watch(viewer);
    EXPECT_EQ(viewer.told, "not watched ");
    ExpectSilence(false);
    for (const int daysLater : {0, 1}) {
        game.reset();
        engine::Clock::The().Pass(daysLater * day);
        game = std::make_unique<PlayedGame>();
        game->Advance(1);
        EXPECT_EQ(game->Get<IVideoService>().HasVideo(), daysLater == 1);
    }
    game->Get<GameStaticModel>().config.Find("config")->video_ads_enabled = false;
    EXPECT_FALSE(game->Get<IVideoService>().HasVideo()); // or buttons would offer what nobody can watch
}

TEST_F(AdvertsTest, WhoeverHasRemovedThemIsRewardedAtOnce) {
    game->Get<SpecialWorkersSystem>().Hire("NO_ADS");
    Watch(viewer);
    EXPECT_EQ(viewer.told, "watched ");
    EXPECT_EQ(Watched(), 0);
    ExpectSilence(false);
}

/// The network takes a moment to show it.
TEST_F(AdvertsTest, NobodyClosesAMenuThatStillOwesAReward) {
    AdNetwork::outcome = AdvertOutcome::Finish;
    const auto& uiSystem = game->Get<UISystem>();
    uiSystem.Open("IncreaseIncomeMenu");
    game->Advance(1);
    const Menu* menu = uiSystem.TopMostMenu();
    for (const char* button : {"IncreaseTimeButton", "CloseButton"}) // with two fingers
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
            engine::Input::The().Add({.kind = kind, .position = engine::Pointers::FindTapPlace(button).place});
    game->Advance(10);
    EXPECT_GT(game->Get<IncomeBonusService>().BonusSecondsRemaining(), 1000);
    EXPECT_EQ(uiSystem.TopMostMenu(), menu);
    game->Get<UISystem>().HideTopMostMenu();
    EXPECT_EQ(uiSystem.TopMostMenu(), nullptr);
}

TEST_F(AdvertsTest, AJourneyWaitsForTheReward) {
    AdNetwork::outcome = AdvertOutcome::Finish;
    Watch(viewer);
    game->Get<TravelService>().TravelToCity(2).Detach();
    game->Advance(2);
    EXPECT_EQ(viewer.told, "");
    game->Advance(10);
    game->WaitUntilPlayed();
    EXPECT_EQ(viewer.told, "watched ");
    EXPECT_EQ(game->Get<CitySystem>().CurrentCity()->Level(), 2);
    ExpectSilence(false);
}

TEST_F(AdvertsTest, AGameThatStartsAnewIsNotSilent) {
    Watch(viewer);
    game->Advance(1);
    game->Get<RestartManager>().Restart();
    game->Advance(1);
    game->WaitUntilPlayed();
    game->Advance(2); // the music fades in
    ExpectSilence(false);
    EXPECT_EQ(viewer.told, "not watched ");
    EXPECT_TRUE(game->Get<IVideoService>().HasVideo());
}

} // namespace
} // namespace game
