#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/scene/template.h"
#include "engine/text/localization.h"
#include "engine/tween/tween.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/menu/ui_system.h"
#include "game/city/cities_menu.h"
#include "game/city/city_loading_screen.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/station/menus/management_menu.h"
#include "game/station/zone_controller.h"
#include "game/station/zones_system.h"
#include "support/folder.h"
#include "support/planned_event.h"
#include "support/played_game.h"

namespace game {
namespace {

/// A game whose player travels.
struct Traveller : PlayedGame {
    CityController& City() const { return *Get<CitySystem>().CurrentCity(); }
    void SetOut(int level) const { Get<TravelService>().TravelToCity(level).Detach(); }
    /// Gives the seconds that it took.
    double Travel(int level) const {
        SetOut(level);
        return WaitUntilSeen();
    }
    double WaitUntilSeen() const {
        constexpr double frame = 1.0 / 30;
        double passed = 0;
        for (; !Get<GameSystem>().IsPlaying() || UISystem::IsCovered(); passed += frame) {
            if (passed > 60) throw std::runtime_error("the journey doesn't end");
            Advance(frame, frame);
        }
        return passed;
    }
    /// By id: what the player has built and bought.
    std::map<std::string, int> Levels() const {
        std::map<std::string, int> levels;
        for (const ZoneQuillanController* zone : City().zones.Zones()) levels[zone->model.id] = zone->model.level;
        for (const auto& district : City().districts.Districts()) levels[district->model.id] = district->model.level;
        return levels;
    }
    void BuyDistrict(int number) const {
        Get<MapMenuController>().OnCityDistrictExpandButtonClicked(*City().districts.FindCityDistrict(number));
    }
};

TEST(Travel, ItsScreenShowsWhereTheJourneyGoes) {
    PlayedGame game;
    auto& screen = game.Get<CityLoadingScreen>();
    const auto& title = *screen.Host().Find("Title", engine::Include::Inactive)->Get<engine::Label>();
    const auto& icon = *screen.Host().Find("CityIcon", engine::Include::Inactive)->Get<engine::Image>();
    screen.SetData(9999);
    EXPECT_EQ(title.Text(), "Lantern Pier");
    EXPECT_EQ(icon.Sprite().Name(), "icons/city_event");
    screen.SetData(2);
    screen.SetData(7); // nobody built it yet
    EXPECT_EQ(title.Text(), "Saltbutton");
    EXPECT_EQ(icon.Sprite().Name(), "icons/city_02");
    EXPECT_EQ(screen.TargetCity(), 2);
}

/// Its money is gone with it.
TEST(Travel, LeavesACityForGoodOnlyIfThePlayerSaysSo) {
    const Traveller game;
    CityController& city = game.City();
    auto& question = game.Get<BinaryChoicePopupController>();
    game.Get<UISystem>().Open("CitiesMenu");
    for (const auto answer :
         {&BinaryChoicePopupController::OnCancelButtonClicked, &BinaryChoicePopupController::OnConfirmButtonClicked}) {
        game.Advance(1);
        game.Get<CitiesMenuController>().OnCompleteButtonClicked(city);
        game.Advance(0.3);
        question.OnConfirmButtonClicked(); // they tapped twice
        game.Advance(1);
        EXPECT_FALSE(city.IsCompleted());
        (question.*answer)();
    }
    EXPECT_TRUE(city.IsCompleted());
    const auto& hint = *game.Get<CityLoadingScreen>().Host().Find("Money", engine::Include::Inactive);
    for (const bool isForGood : {true, false}) {
        game.Travel(game.City().Level() + 1);
        EXPECT_EQ(hint.Need<engine::Label>().Text(),
                  engine::Text(isForGood ? "UI_HINT_CITY_COMPLETED" : "UI_HINT_CITY_MONEY"));
    }
}

TEST(Travel, LeadsToAnotherCityAndBackToTheFirstAsItWas) {
    Traveller game;
    game.Get<MoneyService>().AddMoney(5000, "test");
    game.BuyDistrict(2);
    const auto first = game.Levels();
    const double money = game.Get<MoneyService>().Money();
    game.Travel(2);
    EXPECT_EQ(game.City().Level(), 2);
    EXPECT_EQ(game.Get<CitySystem>().PreviousCityLevel(), 1);
    game.BuyDistrict(1);
    const auto second = game.Levels();
    game.Advance(1);
    game.Travel(1);
    EXPECT_EQ(game.Levels(), first);
    EXPECT_GE(game.Get<MoneyService>().Money(), money);
    EXPECT_LT(game.Get<MoneyService>().Money(), money + 200) << "an hour's balance at most";
    game.Travel(2);
    EXPECT_EQ(game.Levels(), second);
}

TEST(Travel, RightAfterAPurchaseLeavesNobodyWaitingForItsEffect) {
    const Traveller game;
    game.Get<MoneyService>().AddMoney(10000, "test");
    game.Get<ManagementMenuController>().OnBuildButtonClicked(*game.Get<ZonesSystem>().Find("C01_ENERGY"));
    game.Advance(0.5);
    ASSERT_TRUE(game.Get<QuillanUISystem>().IsShowingConstruction());
    game.Travel(2);
    EXPECT_FALSE(game.Get<QuillanUISystem>().IsShowingConstruction());
}

/// Its time ran while another city was played, so an absence from this one takes nothing from it.
TEST(Travel, LeavesTheIncomeBonusAlone) {
    const Traveller game;
    game.Travel(2);
    auto& bonus = game.Get<IncomeBonusService>();
    bonus.AddTime(3600);
    engine::Clock::The().Pass(5400);
    game.SetOut(1);
    game.WaitUntilPlayed();
    EXPECT_GT(game.Get<MoneyService>().Money(), 0);
    EXPECT_NEAR(bonus.BonusSecondsRemaining(), 3600, 30);
}

/// There it doubles nothing, so its time stands still, also while the game is closed.
TEST(Travel, ToTheLiveEventSavesTheIncomeBonusForLater) {
    const PlannedEvent event(-100, 100 * 3600);
    TutorialProgressService::CompleteAll();
    auto game = std::make_unique<Traveller>();
    game->Get<IncomeBonusService>().AddTime(3600);
    game->Travel(EVENT_CITY_LEVEL);
    game->Advance(600);
    engine::AppEvents::The().quitting.Raise();
    game.reset();
    engine::Clock::The().Pass(5400);
    game = std::make_unique<Traveller>();
    ASSERT_TRUE(game->City().IsEventCity());
    EXPECT_NEAR(game->Get<IncomeBonusService>().BonusSecondsRemaining(), 3600, 5);
    game->SetOut(1);
    game->WaitUntilPlayed();
    game->Advance(600);
    EXPECT_NEAR(game->Get<IncomeBonusService>().BonusSecondsRemaining(), 3000, 10);
}

TEST(Travel, LeadsToACityThatWasUnlockedLongAgo) {
    double money = 0;
    {
        const Traveller game;
        game.Get<CitySystem>().FindCity(2)->progress.Unlock();
        money = game.Get<CitySystem>().FindCity(2)->money.CalculateInitialMoney();
        engine::AppEvents::The().quitting.Raise();
    }
    const Traveller game;
    EXPECT_TRUE(game.Get<CitySystem>().FindCity(2)->IsUnlocked());
    EXPECT_FALSE(game.Get<CitySystem>().FindCity(3)->IsUnlocked());
    game.Travel(2);
    EXPECT_GE(game.Get<MoneyService>().Money(), money) << "it begins like any new city";
}

TEST(Travel, TakesNoLongerThanStartingTheGame) {
    double start = engine::Clock::The().RealNow();
    const Traveller game;
    game.WaitUntilSeen();
    start = engine::Clock::The().RealNow() - start;
    EXPECT_LE(game.Travel(2), start);
}

size_t CountObjects(const engine::SceneObject& object) {
    size_t count = 1;
    for (const auto& child : object.Children()) count += CountObjects(*child);
    return count;
}

TEST(Travel, LeavesNothingBehindHoweverOften) {
    const Traveller game;
    const auto count = [&game] {
        game.Advance(3); // what was shown on arrival is over
        return std::tuple(CountObjects(engine::Scenes::The().Root()), engine::Flows::The().Count(),
                          engine::Tweens::The().Count());
    };
    std::optional<std::tuple<size_t, size_t, size_t>> before;
    for (int i = 0; i < 50; ++i) {
        game.Travel(2);
        game.Travel(1);
        if (i == 0) before = count();
    }
    EXPECT_EQ(count(), before);
}

/// As if the device had run out of power.
TEST(Travel, ACrashOnTheWayLosesNothing) {
    for (const double moment : {0.0, 0.1, 0.3, 0.5, 0.8}) {
        std::map<std::string, int> left;
        {
            const Traveller game;
            game.Get<MoneyService>().AddMoney(100000, "test");
            game.BuyDistrict(1);
            left = game.Levels();
            game.SetOut(2);
            game.Advance(moment, 0.05);
        }
        const Traveller game;
        if (game.City().Level() != 1) game.Travel(1);
        EXPECT_EQ(game.Levels(), left) << moment << " seconds after setting out";
    }
}

/// As when another device takes the session over.
TEST(Travel, GivesWayToAGameThatStartsAnew) {
    std::string errors;
    const Traveller game;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors += text;
    });
    for (const double moment : {0.0, 0.05, 0.1, 0.2, 0.3, 0.5, 0.8}) {
        game.Advance(1);
        game.SetOut(2);
        game.Advance(moment, 0.05);
        game.Get<RestartManager>().Restart();
        game.Advance(1);
        game.WaitUntilPlayed();
        EXPECT_EQ(errors, "") << moment << " seconds after setting out";
    }
    engine::log::Listen(before);
}

/// A city's scene whose model lacks all that cities have.
std::shared_ptr<const engine::Template> MakeBareCity() {
    const TestData data;
    engine::WriteFile(data.path / "scenes/Bare.txt",
                      "object City tag CityView\n    ModelView model street/monument_1\n    CityView\n");
    return engine::Template::Get("scenes/Bare");
}

TEST(Travel, WhoeverCantEnterACityGoesOnInTheLastOne) {
    const auto bareCity = MakeBareCity();
    const Traveller game;
    game.Travel(2);
    const auto left = game.Levels();
    for (const char* scene : {"Missing", "Bare"}) {
        game.Get<QuillanGameStaticModel>().cityLevels.Find("CITY_03")->sceneName = scene;
        game.Travel(3);
        EXPECT_EQ(game.City().Level(), 2);
        EXPECT_EQ(game.Levels(), left);
        EXPECT_FALSE(game.Get<CitySystem>().FindCity(3)->IsVisited());
        EXPECT_FALSE(engine::Scenes::The().IsLoaded(scene)) << "two cities in one place";
    }
    game.Get<ISaveService>().Save();
    game.Get<ISaveService>().Load();
    EXPECT_EQ(game.Get<ISaveService>().SaveModel().currentCityLevel, 2) << "where the next start leads";
}

/// With the tables as they are: what needs energy and tech finds them in its own city.
TEST(Travel, EveryCityCanBeBuiltToTheEnd) {
    const Traveller game;
    auto& money = game.Get<MoneyService>();
    for (const auto& city : game.Get<CitySystem>().Cities()) {
        game.Travel(city->Level());
        money.AddMoney(1e12, "test");
        bool hasGrown = true;
        while (std::exchange(hasGrown, false))
            for (ZoneQuillanController* zone : city->zones.Zones()) {
                if (!zone->HaveEnoughtToUpgrade()) continue;
                zone->build.LevelUp();
                if (zone->build.IsBuilding()) zone->build.FinishBuildingProcess();
                hasGrown = true;
            }
        for (const ZoneQuillanController* zone : city->zones.Zones())
            EXPECT_TRUE(zone->IsAtMaxLevel()) << zone->model.id;
        for (const auto& district : city->districts.Districts()) {
            for (int i = 0; i < district->model.MaxLevel(); ++i) game.BuyDistrict(district->model.number);
            EXPECT_TRUE(district->model.IsAtMaxLevel()) << district->model.id;
        }
        game.Advance(20);
        EXPECT_GT(money.Balance(), 0) << city->Level();
    }
}

} // namespace
} // namespace game
