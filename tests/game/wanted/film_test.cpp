#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "engine/reports.h"
#include "engine/world/camera.h"
#include "game/city/city_events.h"
#include "game/city/city_progress_widget.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/station/zones_system.h"
#include "game/wanted/film/criminal_arrested_menu.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"
#include "support/played_game.h"

namespace game {
namespace {

/// A game in which the film of an arrest can be seen.
struct Cinema : PlayedGame {
    static constexpr const char* culprit = "C01_WANTED_TRAFFIC";

    void Begin(const std::string& id = culprit) const {
        Get<SpecialCriminalMenuController>().ShowFilm(id);
        Advance(4);
    }
    bool IsFilmOver() const { return !Get<SpecialCriminalMenuController>().IsArresting(); }
    bool IsRewardSeen() const { return Get<CriminalArrestedMenu>().IsVisible(); }
    static void CloseReward() {
        engine::Input::The().Press(engine::Key::Escape);
        Advance(4);
    }
    std::vector<WorkerController*> Staff() const { return Get<PeopleSystem>().FindAll<WorkerController>(); }
    static std::string Heard(std::string_view kind) {
        const engine::Json sounds = engine::Reports::The().Ask("sounds");
        for (const auto& [name, count] : *sounds.As<engine::Json::Object>())
            if (name.starts_with(kind)) return name;
        return "";
    }
    static std::string Music() { return Heard("song_"); }
};

TEST(FilmTest, AfterItTheCityIsAsBefore) {
    const Cinema game;
    const engine::Camera* camera = engine::Camera::Main();
    const glm::vec3 place = camera->Host().WorldPosition();
    for (int film = 1; film <= 10; ++film) {
        SCOPED_TRACE(film);
        game.Begin();
        EXPECT_NE(engine::Camera::Main(), camera);
        EXPECT_FALSE(game.Get<QuillanUISystem>().quillanMainMenu->IsVisible());
        EXPECT_EQ(Cinema::Music(), "song_arrest");
        EXPECT_EQ(game.Staff().size(), 2u);
        Cinema::Advance(11);
        ASSERT_TRUE(game.IsRewardSeen());
        Cinema::CloseReward();

        ASSERT_TRUE(game.IsFilmOver());
        EXPECT_EQ(engine::Camera::Main(), camera);
        EXPECT_EQ(camera->Host().WorldPosition(), place);
        EXPECT_TRUE(game.Get<QuillanUISystem>().quillanMainMenu->IsVisible());
        EXPECT_TRUE(Cinema::Music().starts_with("song_city")) << Cinema::Music();
        EXPECT_TRUE(game.Staff().empty()) << "the officers were there for the film only";
        EXPECT_FALSE(engine::Scenes::The().IsLoaded("Quillan - Arrest Cinematic"));
    }
}

TEST(FilmTest, ASecondOneDoesntBeginMeanwhile) {
    const Cinema game;
    game.Begin();
    game.Begin("C01_WANTED_VANDALISM");
    EXPECT_EQ(game.Staff().size(), 2u);
    Cinema::Advance(7);
    Cinema::CloseReward();
    EXPECT_TRUE(game.IsFilmOver());
}

TEST(FilmTest, AStarThatIsEarnedMeanwhileIsSeenAfterwards) {
    const Cinema game;
    auto& hud = game.Get<QuillanUISystem>().quillanMainMenu->Host();
    const auto& stars = *hud.GetBelow<CityProgressWidget>(engine::Include::Inactive);
    game.Begin();
    game.Get<IMessageBus>().Notify(CityProgressEvent{.progress = 0.25f});
    Cinema::Advance(11);
    EXPECT_EQ(stars.UnlockedStepsCount(), 0);
    Cinema::CloseReward();
    EXPECT_EQ(stars.UnlockedStepsCount(), 2);
}

TEST(FilmTest, WhoeverIsInItBringsNothingYet) {
    const Cinema game;
    game.Get<ZonesSystem>().Find("C01_DUNGEON_SPECIAL_01")->build.LevelUpInstantly();
    auto& balance = game.Get<MoneyBalanceCalculatorService>();
    const double before = balance.CalculateMoneyBalance();
    game.Begin();
    EXPECT_EQ(balance.CalculateMoneyBalance(), before);
}

TEST(FilmTest, MoneyThatComesInMeanwhileIsNotHeard) {
    const Cinema game;
    game.Begin();
    game.Get<MoneyService>().PayHourlyBalance();
    EXPECT_EQ(Cinema::Heard("cash_register"), "");
    Cinema::Advance(11);
    Cinema::CloseReward();
    game.Get<MoneyService>().PayHourlyBalance();
    EXPECT_NE(Cinema::Heard("cash_register"), "");
}

TEST(FilmTest, OfficersAreWhereTheySaluteBeforeTheyDo) {
    const Cinema game;
    game.Get<SpecialCriminalMenuController>().ShowFilm(Cinema::culprit);
    constexpr double frame = 1.0 / 30;
    Cinema::Advance(3.4, frame); // they are on their way now
    const std::vector<WorkerController*> officers = game.Staff();
    ASSERT_EQ(officers.size(), 2u);
    for (int i = 0; i < 60; ++i) {
        const glm::vec3 before[] = {officers[0]->View()->Position(), officers[1]->View()->Position()};
        Cinema::Advance(frame, frame);
        for (size_t k = 0; k < 2; ++k)
            EXPECT_LT(glm::distance(officers[k]->View()->Position(), before[k]), 0.15f) << "frame " << i;
    }
}

TEST(FilmTest, NobodyInterruptsIt) {
    using enum engine::InputEvent::Kind;
    const Cinema game;
    const engine::Camera& camera = *engine::Camera::Main();
    const glm::vec3 place = camera.Host().WorldPosition();
    auto& ui = game.Get<QuillanUISystem>();
    for (const char* department : {"C01_RECEPTION", "C01_INTERNS"})
        ui.AddNewDepartmentBuiltNotification(*game.Get<ZonesSystem>().Find(department));
    ui.ShowPendingContructionNotifications(); // the second one's turn comes while the film runs
    game.Begin();
    engine::Input::The().Press(engine::Key::Escape);
    for (const int x : {100, 200, 300, 400}) { // taps and swipes
        engine::Input::The().Add({Down, {x, 700}});
        Cinema::Advance(0.1);
        engine::Input::The().Add({Up, {x, 700}});
        Cinema::Advance(0.1);
        engine::Input::The().Add({Down, {x, 700}});
        Cinema::Advance(0.1);
        engine::Input::The().Add({Move, {x, 300}});
        Cinema::Advance(0.1);
        engine::Input::The().Add({Up, {x, 300}});
        Cinema::Advance(0.1);
    }
    EXPECT_FALSE(ui.TopMostMenu());
    EXPECT_EQ(camera.Host().WorldPosition(), place);
    EXPECT_FALSE(ui.Host().Find("ConstructionNotificationWidget"));
}

TEST(FilmTest, WhatIsMissingHoldsNothingUp) {
    const Cinema game;
    game.Begin("NOBODY");
    EXPECT_TRUE(game.IsFilmOver()) << "without the culprit there is none";
    EXPECT_TRUE(game.Get<QuillanUISystem>().quillanMainMenu->IsVisible());

    game.Begin();
    for (const WorkerController* officer : game.Staff()) game.Get<PeopleSystem>().Remove(officer->model.id);
    game.Get<SpecialCriminalSystem>().Find(Cinema::culprit)->DespawnFromWorld();
    Cinema::Advance(11);
    EXPECT_TRUE(game.IsRewardSeen()) << "it goes by the clock, whoever plays in it";
    Cinema::CloseReward();
    EXPECT_TRUE(game.IsFilmOver());
}

TEST(FilmTest, WhoeverWaitsForTheRewardsEndHearsOfItOnce) {
    const Cinema game;
    auto& reward = game.Get<CriminalArrestedMenuController>();
    int told = 0;
    reward.ShowCriminalArrestedMenu([&told] { ++told; }).Detach();
    Cinema::Advance(3);
    EXPECT_EQ(told, 0);
    reward.HideMenu().Detach();
    reward.HideMenu().Detach();
    Cinema::Advance(2);
    EXPECT_EQ(told, 1);
}

} // namespace
} // namespace game
