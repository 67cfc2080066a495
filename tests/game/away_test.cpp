#include <gtest/gtest.h>

#include <chrono>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "framework/server/accounts/user_model.h"
#include "framework/start/restart_manager.h"
#include "game/away/away_interrogations.h"
#include "game/away/away_simulator.h"
#include "game/away/welcome_back_menu.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_main_menu.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/gems.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/shop/shop_service.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "standin/ad_network.h"
#include "support/cinema.h"
#include "support/folder.h"
#include "support/played_game.h"

namespace game {
namespace {

constexpr double hour = 3600;   // seconds
constexpr double gameHour = 15; // seconds

/// The player of a station that works, who comes and goes.
class Commuter {
public:
    Commuter() {
        _game = std::make_unique<PlayedGame>();
        for (const char* id : {"C01_RECEPTION", "C01_INTERNS", "C01_DETECTIVES", "C01_URBAN_SECURITY"}) {
            ZoneQuillanController& department = *Get<ZonesSystem>().Find(id);
            for (ZoneQuillanController* element : department.hierarchy.Children()) element->build.LevelUpInstantly();
            for (int i = department.workers.WorkerGroupsHired(); i < department.workers.WorkerGroupsCapacity(); ++i)
                department.workers.HireWorkers();
        }
        PlayedGame::Advance(gameHour + 1);
        SaveAndKill();
    }

    template <class T>
    T& Get() const {
        return engine::Scenes::The().Find("Quillan - Game")->Home().Get<T>();
    }
    double Money() const { return Get<MoneyService>().Money(); }
    int Prisoners() const {
        int count = 0;
        for (const auto* cell : Get<ZonesSystem>().FindAll<ZoneCellController>())
            count += static_cast<int>(cell->CriminalsInside().size());
        return count;
    }

    void SaveAndKill() {
        engine::AppEvents::The().focused.Raise(false);
        PlayedGame::Advance(0.1);
        Kill();
    }
    void Kill() {
        _game.reset();
        _atSummary.reset();
    }
    /// To the first moment of play.
    void Return() { _game = std::make_unique<PlayedGame>(); }
    /// The same, for whom the game waited in the background.
    void GoOn() const {
        PlayedGame::Advance(1); // it starts over
        _game->WaitUntilPlayed();
    }
    void ReturnToSummary() {
        _atSummary = std::make_unique<App>();
        for (int i = 0; i < 300; ++i) {
            PlayedGame::Advance(0.1);
            if (!engine::Scenes::The().IsLoaded("Quillan - Game")) continue;
            if (Get<WelcomeBackMenu>().IsVisible()) return;
        }
        throw std::runtime_error("there is no summary");
    }
    void CloseSummary() const {
        Get<UISystem>().HideTopMostMenu();
        PlayedGame::Advance(1);
    }

private:
    std::unique_ptr<PlayedGame> _game;
    std::unique_ptr<App> _atSummary;
};

TEST(Absence, PaysTheSameWhetherTheGameWasClosedKilledAtTheSummaryOrInTheBackground) {
    Commuter player;
    player.Return();
    engine::AppEvents::The().paused.Raise(true); // saves
    const TestFolder left;
    const auto everything =
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    std::filesystem::copy(engine::SaveFolder(), left.path, everything);
    const double date = engine::Clock::The().Utc();
    engine::Clock::The().Pass(8 * hour);
    engine::AppEvents::The().paused.Raise(false);
    player.GoOn();
    const double earned = player.Money();
    const int prisoners = player.Prisoners();
    EXPECT_GT(prisoners, 0);

    for (const int hours : {2, 8}) { // the station works alone for two
        player.Kill();
        std::filesystem::copy(left.path, engine::SaveFolder(), everything);
        engine::Clock::The().SetUtc(date + hours * hour);
        player.ReturnToSummary();
        EXPECT_EQ(player.Money(), earned);
        EXPECT_EQ(player.Prisoners(), prisoners);
    }
    player.Kill();
    player.Return();
    EXPECT_EQ(player.Money(), earned);
    EXPECT_EQ(player.Prisoners(), prisoners);
}

TEST(Absence, BeginsWithTheMinimisedGameThatIsClosedHoursLater) {
    Commuter player;
    player.Return();
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    engine::AppEvents::The().paused.Raise(true);
    engine::Clock::The().Pass(hour);
    engine::AppEvents::The().quitting.Raise();
    player.Kill();
    player.Return();
    EXPECT_GE(player.Money(), before + hour / gameHour * balance);
}

/// The game can't start anew before they have answered, and goes on meanwhile.
TEST(Absence, IsPaidToWhoeverLeftInTheMiddleOfAPurchaseOrAnAdvert) {
    Commuter player;
    player.Return();
    Viewer viewer;
    const struct {
        const char* open;
        std::function<void()> begin;
    } cases[] = {{"store", [&] { player.Get<ShopService>().Purchase("quillan_gems_02"); }},
                 {"advert", [&] { player.Get<IVideoService>().WatchVideo("TEST", engine::Ref(viewer)); }}};
    for (const auto& [open, begin] : cases) {
        SCOPED_TRACE(open);
        PlayedGame::Advance(gameHour);
        const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
        begin();
        PlayedGame::Advance(3);
        ASSERT_TRUE(player.Get<UISystem>().TopMostMenu());
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(2 * hour);
        engine::AppEvents::The().paused.Raise(false);
        PlayedGame::Advance(2 * gameHour); // it is saved again
        EXPECT_LT(player.Money(), before + 10 * balance);
        player.Get<UISystem>().HideTopMostMenu();
        PlayedGame::Advance(3);
        player.GoOn();
        EXPECT_GE(player.Money(), before + 2 * hour / gameHour * balance);
    }
}

TEST(Absence, OfAMinuteIsPaidWithoutAWord) {
    Commuter player;
    player.Return();
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    player.Kill();
    engine::Clock::The().Pass(60);
    player.Return();
    EXPECT_GE(player.Money(), before + 4 * balance);
    EXPECT_FALSE(player.Get<WelcomeBackMenu>().IsVisible());
}

TEST(Absence, OfAMinuteEndsWithWhatIsReadyByNow) {
    Commuter player;
    player.Return();
    player.Get<ZonesSystem>().Find("C01_ENERGY")->build.LevelUp();
    player.SaveAndKill();
    engine::Clock::The().Pass(60);
    player.Return();
    EXPECT_TRUE(player.Get<QuillanUISystem>().IsConstructionNoticeShown());
}

TEST(Absence, OfAMomentLeavesNoCoinInTheInterrogationRoom) {
    Commuter player;
    player.Return();
    auto& room = *player.Get<ZonesSystem>().FindAll<ZoneInterrogationRoomController>().front();
    room.hierarchy.ParentZone()->build.LevelUpInstantly();
    room.build.LevelUpInstantly();
    for (const float interrogations : {0.01f, 1.0f}) {
        player.Get<AwayInterrogations>().Earn(interrogations);
        EXPECT_EQ(room.AccumulatedMoney() > 0, interrogations == 1);
    }
}

/// The clock shows the same hour in both cities, so it doesn't strike.
TEST(Absence, StaysPaidInTheNextCityOfADailyRound) {
    Commuter player;
    player.Return();
    const auto travel = [&player](int city) {
        player.Get<TravelService>().TravelToCity(city).Detach();
        PlayedGame::Advance(10);
    };
    travel(2);
    player.SaveAndKill();
    engine::Clock::The().Pass(2 * hour);
    player.Return();
    travel(1);
    ASSERT_TRUE(player.Get<WelcomeBackMenu>().IsVisible());
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    player.Kill();
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    EXPECT_GE(player.Money(), before + 2 * hour / gameHour * balance);
}

TEST(Absence, IsCreditedOnceAndOneOptionOnTopOfItAtOnce) {
    Commuter player;
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    const double before = player.Money();
    const double balance = player.Get<AwayService>().Result()->MoneyBalance();
    ASSERT_GT(balance, 0);
    const auto* time = player.Get<WelcomeBackMenu>().Host().Find("StationTime/Label");
    EXPECT_EQ(time->Get<engine::Label>()->Text(), "2 hours for you: 480 hours at the station");
    *player.Get<UserModel>().resources.Find("gems") = 1000;
    const engine::SceneObject& menu = player.Get<WelcomeBackMenu>().Host();
    auto& tripled = *menu.Find("MultiplyX3Button")->Get<ButtonBase>();
    tripled.SetInteractable(true);
    engine::Pointer other;
    static_cast<engine::PointerListener&>(tripled).OnPointerDown(other); // and holds it until it goes
    menu.Find("MultiplyX2Button")->Get<VideoButton>()->onVideoWatched.Raise();
    tripled.onClick.Raise();
    EXPECT_EQ(player.Money(), before + balance);
    EXPECT_EQ(player.Get<GemsService>().Gems(), 1000);
    const double doubled = player.Money();
    player.Kill();
    player.Return();
    EXPECT_GE(player.Money(), doubled);
    EXPECT_LT(player.Money(), doubled + balance / 2);
}

TEST(Absence, IsToldToTheMinuteSoThatItDiffersFromWhatTheStationWorkedAlone) {
    Commuter player;
    player.Return();
    for (const char* id : {"OFFLINE_01", "OFFLINE_03", "OFFLINE_07", "OFFLINE_12"})
        player.Get<SpecialWorkersSystem>().Hire(id);
    player.SaveAndKill();
    engine::Clock::The().Pass(25 * hour + 90);
    player.ReturnToSummary();
    EXPECT_EQ(player.Get<WelcomeBackMenu>().Host().Find("WarningLabel")->Get<engine::Label>()->Text(),
              "You were away for 1 day 1 hour 1 minute. The station only worked alone for 1 day 1 hour.");
}

TEST(Absence, IsTripledForGemsOrCostsNothingAfterAVideo) {
    Commuter player;
    const auto comeBack = [&player] {
        engine::Clock::The().Pass(2 * hour);
        player.ReturnToSummary();
        return player.Get<AwayService>().Result();
    };
    const auto button = [&player](const char* name) { return player.Get<WelcomeBackMenu>().Host().Find(name); };
    const double balance = comeBack()->MoneyBalance(), before = player.Money();
    auto& tripled = *button("MultiplyX3Button")->Get<ButtonBase>();
    for (const int gems : {0, 300}) {
        *player.Get<UserModel>().resources.Find("gems") = gems;
        tripled.onClick.Raise();
        EXPECT_EQ(player.Money(), before + (gems > 0 ? 2 * balance : 0));
    }
    EXPECT_EQ(player.Get<GemsService>().Gems(), 300 - WelcomeBackMenuController::MULTIPLY_GEMS_COST);
    player.Kill();

    player.Return();
    // They cost more than all others earn, until the last level.
    for (const char* id : {"C01_ENERGY", "C01_ENERGY_GENERATOR_01", "C01_ENERGY_GENERATOR_02"})
        for (auto& zone = *player.Get<ZonesSystem>().Find(id); zone.build.CanLevelUp() && zone.model.level < 9;)
            zone.build.LevelUpInstantly();
    player.SaveAndKill();
    const double spent = comeBack()->MoneySpent, left = player.Money();
    button("LiquidateButton")->Get<VideoButton>()->onVideoWatched.Raise();
    EXPECT_EQ(player.Money(), left + spent);
}

TEST(Absence, IsSummedUpToTheLastCoinAndCulprit) {
    Commuter player;
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    SimulationResult& result = *player.Get<AwayService>().Result();
    result.MoneyGenerated = 150.9;
    result.MoneySpent = 50.2;
    result.CriminalsCaptured.Clear();
    for (const auto& [id, crime] : player.Get<QuillanGameStaticModel>().criminalCases)
        if (id.starts_with("C04_")) result.CriminalsCaptured[ToCriminalCaseType(crime.type)] = 1;
    const size_t crimes = result.CriminalsCaptured.Size();
    player.CloseSummary();
    player.Get<WelcomeBackMenuController>().ShowMenu().Detach();
    PlayedGame::Advance(1);

    const engine::SceneObject& menu = player.Get<WelcomeBackMenu>().Host();
    const std::pair<const char*, const char*> amounts[] = {{"Income", "150"}, {"Expenses", "50"}, {"Balance", "+100"}};
    for (const auto& [label, amount] : amounts)
        EXPECT_EQ(menu.Find(label)->Need<engine::Label>().Text(), amount) << label;
    EXPECT_GT(crimes, 10);
    EXPECT_EQ(menu.Find("CriminalsCaptured/Row")->AllBelow<engine::Label>().size(), crimes);
}

TEST(Absence, WhatIsToldOfItMakesRoomForTheShop) {
    Commuter player;
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    const auto& summary = player.Get<WelcomeBackMenu>().Host().Need<engine::CanvasGroup>();
    player.Get<UISystem>().Open("ShopMenu");
    PlayedGame::Advance(1);
    EXPECT_EQ(summary.Alpha(), 0);
    EXPECT_TRUE(player.Get<QuillanMainMenu>().IsVisible()) << "with the player's gems";
    player.CloseSummary(); // the shop lies on it
    EXPECT_EQ(summary.Alpha(), 1);
    EXPECT_TRUE(player.Get<WelcomeBackMenu>().IsVisible());
}

TEST(Absence, ArrestsNobodyWhoseCaseNobodyStudies) {
    Commuter player;
    player.Return();
    const auto arrests = [&player] {
        return player.Get<AwaySimulatorService>().SimulateGame(2 * static_cast<int64_t>(hour)).CriminalsCaptured.Size();
    };
    EXPECT_GT(arrests(), 0);
    auto& detectives = player.Get<ZonesSystem>().Find("C01_DETECTIVES")->workers;
    while (detectives.WorkerGroupsHired() > 0) detectives.FireWorkers();
    EXPECT_EQ(arrests(), 0);
}

TEST(Absence, GoesOnWhileItsSummaryIsOpen) {
    Commuter player;
    player.Return();
    player.Get<ZonesSystem>().Find("C01_ENERGY")->build.LevelUp();
    player.SaveAndKill();
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    PlayedGame::Advance(60 * gameHour);
    player.Get<WelcomeBackMenu>().Host().Find("MultiplyX2Button")->Get<VideoButton>()->onVideoWatched.Raise(); // saves
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    player.CloseSummary();
    EXPECT_GE(player.Money(), before + 50 * balance);
    EXPECT_TRUE(player.Get<QuillanUISystem>().IsConstructionNoticeShown());
    player.Kill();
    player.Return();
    EXPECT_GE(player.Money(), before + 50 * balance);
}

TEST(Absence, GoesOnForWhoeverIsGoneBeforeTheyCloseItsSummary) {
    Commuter player;
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    PlayedGame::Advance(60 * gameHour);
    player.Get<WelcomeBackMenu>().Host().Find("MultiplyX2Button")->Get<VideoButton>()->onVideoWatched.Raise(); // saves
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    player.Kill();
    player.Return();
    EXPECT_GE(player.Money(), before + 50 * balance);
    EXPECT_LT(player.Money(), before + 80 * balance);
}

TEST(Absence, OffersTheSameToWhoeverIsCalledAwayFromItsSummary) {
    for (const int hours : {7, 50}) { // game hours: too few to be told of, and enough for a restart after other dialogs
        Commuter player;
        engine::Clock::The().Pass(2 * hour);
        player.ReturnToSummary();
        const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
        Viewer viewer;
        standin::AdNetwork::outcome = standin::AdvertOutcome::None;
        player.Get<IVideoService>().WatchVideo("", engine::Ref(viewer));
        PlayedGame::Advance(1);
        standin::AdNetwork::outcome = standin::AdvertOutcome::Ask;
        EXPECT_EQ(viewer.told, "not watched ");
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(hours * gameHour);
        engine::AppEvents::The().paused.Raise(false);
        PlayedGame::Advance(5);
        ASSERT_TRUE(player.Get<WelcomeBackMenu>().IsVisible());
        const double back = player.Money();
        EXPECT_GE(back, before + hours * balance);
        player.Get<WelcomeBackMenu>().Host().Find("MultiplyX2Button")->Get<VideoButton>()->onVideoWatched.Raise();
        const double doubled = player.Money();
        EXPECT_GE(doubled, back + hour / gameHour * balance);
        player.CloseSummary();
        EXPECT_FALSE(player.Get<RestartManager>().isOfferOpen) << "the next long absence starts the game anew";
        player.SaveAndKill();
        player.Return();
        EXPECT_LT(player.Money(), doubled + hours * balance);
    }
}

TEST(Absence, HasALimitOfItsOwnAlsoAfterAMomentAtTheSummaryOfTheLastOne) {
    Commuter player;
    engine::Clock::The().Pass(2 * hour);
    player.ReturnToSummary();
    const double before = player.Money(), balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
    constexpr double away = 1.5 * hour; // the station works alone for two
    engine::AppEvents::The().paused.Raise(true);
    engine::Clock::The().Pass(away);
    engine::AppEvents::The().paused.Raise(false);
    PlayedGame::Advance(1);
    player.Kill();
    engine::Clock::The().Pass(away);
    player.ReturnToSummary();
    EXPECT_GE(player.Money(), before + 2 * away / gameHour * balance);
}

TEST(Absence, HasASummaryOfItsOwnForWhoeverLeavesTheLastOneOpenForLongerOrWithoutAnOffer) {
    for (const double away : {2 * hour, hour / 2}) {
        Commuter player;
        engine::Clock::The().Pass(hour);
        player.ReturnToSummary();
        const double balance = player.Get<MoneyBalanceCalculatorService>().MoneyBalance();
        if (away < hour)
            player.Get<WelcomeBackMenu>().Host().Find("MultiplyX2Button")->Get<VideoButton>()->onVideoWatched.Raise();
        const double before = player.Money(), earned = 0.8 * away / gameHour * balance;
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(away);
        engine::AppEvents::The().paused.Raise(false);
        PlayedGame::Advance(15);
        ASSERT_TRUE(player.Get<WelcomeBackMenu>().IsVisible());
        EXPECT_GE(player.Get<AwayService>().Result()->MoneyBalance(), earned);
        EXPECT_GE(player.Money(), before + earned);
    }
}

TEST(Absence, UsesUpTheIncomeBonus) {
    Commuter player;
    player.Return();
    player.Get<IncomeBonusService>().AddTime(2 * hour);
    player.SaveAndKill();
    engine::Clock::The().Pass(hour);
    player.Return();
    EXPECT_NEAR(player.Get<IncomeBonusService>().BonusSecondsRemaining(), hour, 30);
}

TEST(Absence, IsNoneIfTheClockWasSetBack) {
    Commuter player;
    engine::Clock::The().SetUtc(engine::Clock::The().Utc() - 8 * hour);
    player.Return();
    EXPECT_FALSE(player.Get<AwayService>().Result());
}

TEST(Absence, IsPaidInEveryCityOnceAWrongClockIsSetRight) {
    Commuter player;
    const auto travel = [&player](int city) {
        player.Get<TravelService>().TravelToCity(city).Detach();
        player.GoOn();
    };
    const double today = engine::Clock::The().Utc();
    engine::Clock::The().SetUtc(today + 14 * 365 * 24 * hour);
    player.Return();
    player.Get<IncomeBonusService>().AddTime(2 * hour);
    travel(2);
    player.SaveAndKill();
    engine::Clock::The().SetUtc(today + hour);
    player.Return();
    player.SaveAndKill();
    engine::Clock::The().Pass(hour);
    player.Return();
    EXPECT_NEAR(player.Get<IncomeBonusService>().BonusSecondsRemaining(), hour, 30);
    travel(1);
    EXPECT_TRUE(player.Get<AwayService>().Result());
    const double now = engine::Clock::The().Utc();
    for (const double date : {hour, now + 1}) { // 1970, and right again
        player.SaveAndKill();
        engine::Clock::The().SetUtc(date);
        player.Return();
    }
    travel(2);
    EXPECT_FALSE(player.Get<AwayService>().Result()) << "that city was left a moment ago";
}

/// In the event's city its key takes away the limit on absences: they may last as long as the event.
TEST(Absence, OfThirtyDaysTakesNoLongerThanTheRestOfTheStart) {
    using Watch = std::chrono::steady_clock;
    Commuter player;
    const auto begin = Watch::now();
    player.Return();
    const auto started = Watch::now();
    const SimulationResult result =
        player.Get<AwaySimulatorService>().SimulateGame(static_cast<int64_t>(30 * 24 * hour));
    const auto simulated = Watch::now();
    EXPECT_GT(result.MoneyBalance(), 0);
    EXPECT_LT(simulated - started, started - begin);
}

} // namespace
} // namespace game
