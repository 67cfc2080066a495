#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/canvas/label.h"
#include "engine/input/pointer.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/server/accounts/user_model.h"
#include "framework/ui/menu/ui_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_loading_screen.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/notices.h"
#include "game/money/money_service.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/quests.h"
#include "game/quests/statistics.h"
#include "game/save/save_service.h"
#include "game/station/menus/management_menu.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "game/wanted/film/criminal_arrested_menu.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"
#include "kit/editor/cheats.h"
#include "standin/game_server.h"
#include "support/hunt.h"

namespace game {
namespace {

class WantedTest : public testing::Test {
protected:
    ~WantedTest() override { standin::GameServer::faults = {}; }
    /// As if the program had been killed.
    void StartAgain(const std::string& id = "C01_WANTED_TRAFFIC") {
        game.reset();
        game = std::make_unique<Hunt>(id);
    }
    std::unique_ptr<Hunt> game = std::make_unique<Hunt>();
};

TEST_F(WantedTest, WhoeverOpensNoMenuHearsOfAGoalWithinAnHourOfTheGame) {
    game->Criminal().Detect();
    game->Criminal().Reveal();
    const QuestStaticModel& quest = game->Criminal().progress.FindQuest(0)->GetStaticModel();
    game->Get<StatisticsSystem>().SetInt(quest.goal_parameter[0], quest.goal_value[0]);
    EXPECT_FALSE(game->Criminal().IsWaiting(1));
    Hunt::Advance(16);
    EXPECT_TRUE(game->Criminal().IsWaiting(1));
}

TEST_F(WantedTest, AChainOfQuestsLeadsToAnArrest) {
    const auto refresh = [&] { game->Get<SpecialCriminalSystem>().Refresh(); };
    refresh();
    EXPECT_FALSE(game->Criminal().IsDetected()) << "their crime is known too short a time";
    Hunt::Advance(game->Criminal().StaticModel().minTimeToDetect + 1);
    game->Menu().ShowMenu().Detach();
    refresh();
    EXPECT_FALSE(game->Criminal().IsDetected()) << "the player is busy";
    game->CloseMenus();
    for (int taps = 0; taps < 4; ++taps) {
        EXPECT_FALSE(game->Criminal().IsDetected()) << "their next tap is meant for the station";
        engine::Pointers::The().tapped.Raise(true);
        Hunt::Advance(1);
    }
    Hunt::Advance(2);
    EXPECT_TRUE(game->Criminal().IsDetected());
    EXPECT_FALSE(game->Criminal().IsRevealed());

    const double cost = game->Criminal().StaticModel().revealMoneyCost;
    game->Get<MoneyService>().SpendMoney(game->Money(), "test");
    game->Menu().OnRevealCriminalButtonClicked(game->Criminal());
    EXPECT_FALSE(game->Criminal().IsRevealed());
    game->Get<MoneyService>().AddMoney(2 * cost, "test");
    for (int taps = 0; taps < 2; ++taps) game->Menu().OnRevealCriminalButtonClicked(game->Criminal());
    EXPECT_TRUE(game->Criminal().IsRevealed());
    EXPECT_EQ(game->Money(), cost) << "it is paid once";

    const SpecialCriminalProgressSubController& chain = game->Criminal().progress;
    EXPECT_EQ(chain.QuestsCount(), 3);
    EXPECT_FALSE(chain.IsQuestCompleted(0));
    game->MeetGoals();
    Hunt::Advance(1); // other calls are over
    const int gems = game->Gems();
    standin::GameServer::faults = {standin::ServerFaults::Refuse, 1, 1101, "Quests/Claim"};
    game->Claim(0);
    EXPECT_FALSE(chain.IsQuestClaimed(0)) << "the server has said no";
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(chain.CanBeArrested());
        game->Menu().OnClaimQuestClicked(game->Criminal(), i);
        EXPECT_FALSE(chain.CanBeArrested()) << "the server may still say no";
        Hunt::Advance(3);
        EXPECT_TRUE(chain.IsQuestClaimed(i));
    }
    EXPECT_EQ(game->Gems(), gems + 4 + 6 + 8);
    EXPECT_TRUE(chain.CanBeArrested());

    game->Arrest();
    EXPECT_FALSE(game->Criminal().IsArrested()) << "there is no cell for them";
    game->Get<UISystem>().HideTopMostMenu(); // the message
    Hunt::Advance(1);
    EXPECT_EQ(game->Get<UISystem>().TopMostMenu()->Host().Name(), "ZoneMenu") << "where one can be built";
    game->CloseMenus();
    game->BuildCells();
    const float progress = game->Get<CitySystem>().CurrentCity()->progress.Progress();
    const double balance = game->Get<MoneyService>().Balance();
    game->Arrest();
    for (const bool isStartedAgain : {false, true}) {
        EXPECT_TRUE(game->Criminal().IsArrested());
        ASSERT_TRUE(game->Criminal().sentence.Cell());
        EXPECT_EQ(game->Criminal().sentence.Cell()->model.id, "C01_DUNGEON_SPECIAL_01");
        EXPECT_TRUE(game->Criminal().Slots.AssignedSlot()) << "nobody else takes their place";
        EXPECT_GT(game->Get<CitySystem>().CurrentCity()->progress.Progress(), progress);
        EXPECT_EQ(game->Get<MoneyService>().Balance(), balance + game->Criminal().StaticModel().moneyGenerated);
        if (isStartedAgain) break;
        game->Get<ISaveService>().Save();
        StartAgain();
    }
}

TEST_F(WantedTest, TheListOpensWhereItIsThePlayersTurn) {
    StartAgain("C01_WANTED_FORGERY"); // the last one
    for (SpecialCriminalController* criminal : game->Get<SpecialCriminalSystem>().All()) {
        criminal->Detect();
        if (criminal != &game->Criminal()) criminal->Reveal();
    }
    const auto scrolled = [this] {
        auto& list = *game->Get<SpecialCriminalMenu>().Host().GetBelow<engine::ScrollView>(engine::Include::Inactive);
        list.SetOffset(glm::vec2(0));
        game->Menu().ShowMenu().Detach();
        Hunt::Advance(1);
        const float offset = list.Offset().y;
        game->CloseMenus();
        return offset;
    };
    EXPECT_EQ(scrolled(), 0);
    game->Get<MoneyService>().AddMoney(game->Criminal().StaticModel().revealMoneyCost, "test");
    EXPECT_GT(scrolled(), 500) << "the file can be opened";
    game->Criminal().Reveal();
    EXPECT_EQ(scrolled(), 0);
    game->MeetGoals();
    EXPECT_GT(scrolled(), 500);
}

TEST_F(WantedTest, TheListKeepsUpWithThePlayerWhoLooksAtIt) {
    game->Criminal().Detect();
    game->Criminal().Reveal();
    game->Menu().ShowMenu().Detach();
    Hunt::Advance(1);
    const engine::SceneObject& list = game->Get<SpecialCriminalMenu>().Host();
    const engine::Ref<ButtonBase> claim = list.Find("ClaimButton")->Need<ButtonBase>();
    EXPECT_FALSE(claim->IsInteractable());
    const auto& goal = game->Criminal().progress.FindQuest(0)->GetStaticModel();
    game->Get<StatisticsSystem>().SetInt(goal.goal_parameter[0], goal.goal_value[0]);
    Hunt::Advance(1.1);
    ASSERT_TRUE(claim) << "it stays below the finger that is about to press it";
    EXPECT_TRUE(claim->IsInteractable());
}

/// However many adverts they have seen.
TEST_F(WantedTest, WhoeverReadsOfSomebodyNewIsLedToThem) {
    engine::Preferences::The().SetInt("TOTAL_VIDEOS_WATCHED", 10);
    Hunt::Advance(game->Criminal().StaticModel().minTimeToDetect + 1);
    game->Get<SpecialCriminalSystem>().Refresh();
    Hunt::Advance(2);
    for (const char* menu : {"SimplePopup", "SpecialCriminalMenu", "ShopMenu"}) {
        ASSERT_TRUE(game->Get<UISystem>().TopMostMenu());
        EXPECT_EQ(game->Get<UISystem>().TopMostMenu()->Host().Name(), menu);
        game->Get<UISystem>().HideTopMostMenu();
        Hunt::Advance(1);
    }
}

TEST_F(WantedTest, AGoalLeadsToWhereThePlayerGetsOnWithIt) {
    const struct {
        const char *goal, *menu, *chosen;
    } cases[] = {
        {"ZONE_LEVEL_RECEPTION_SEAT", "ZoneMenu", "Waiting seats"},
        {"CRIMINAL_CASES_FINISHED_TRAFFIC", "ZoneMenu", "Locker"},
        {"CRIMINAL_CASES_FINISHED_FORGERY", "MapMenu", "Print Yard"}, // nobody has reported any yet
        {"CONFESSIONS_TRAFFIC", "ManagementMenu", ""},                // the room has yet to be built
        {"CITY_DISTRICT_03_LEVEL", "MapMenu", "Bakers’ Hill"},
        {"WANTED_CAUGHT", "SpecialCriminalMenu", ""},
    };
    game->Get<CriminalCasesSystem>().Create(CriminalCaseType::Traffic);
    for (const auto& c : cases) {
        game->Menu().ShowMenu().Detach();
        Hunt::Advance(1);
        game->Menu().OnGoalClicked(c.goal);
        Hunt::Advance(1);
        const engine::SceneObject& menu = game->Get<UISystem>().TopMostMenu()->Host();
        EXPECT_EQ(menu.Name(), c.menu) << c.goal;
        const engine::SceneObject* chosen = menu.Find("BuildWidget/Title");
        if (!chosen) chosen = menu.Find("DistrictNameLabel");
        EXPECT_EQ(chosen ? chosen->Need<engine::Label>().Text() : "", c.chosen) << c.goal;
        game->CloseMenus();
    }
    game->Travel(2); // there another department that fetches thieves can be built
    const auto* patrol = game->Get<GameplayStatisticsService>().FindPlace("CRIMINAL_CASES_FINISHED_THEFT");
    EXPECT_EQ(patrol->ZoneType(), "UrbanSecurity");
}

TEST_F(WantedTest, AConfessionIsPromisedOnceSomebodyAsksForOne) {
    const auto isPromised = [this] {
        game->Menu().ShowMenu().Detach();
        Hunt::Advance(1);
        const auto labels = game->Get<SpecialCriminalMenu>().Host().AllBelow<engine::Label>();
        const bool is = std::ranges::any_of(
            labels, [](const auto* label) { return label->Text().find("within") != std::string::npos; });
        game->CloseMenus();
        return is;
    };
    game->Criminal().Detect();
    game->Criminal().Reveal();
    const ZonesSystem& zones = game->Get<ZonesSystem>();
    for (const char* zone : {"C01_INTERROGATION", "C01_INTERROGATION_ROOM_01"})
        zones.Find(zone)->build.LevelUpInstantly();
    EXPECT_FALSE(isPromised());
    zones.Find("C01_INTERROGATION")->workers.HireWorkers();
    EXPECT_TRUE(isPromised());
}

TEST_F(WantedTest, AnArrestIsRewardedOnceWhateverHappensAtThatMoment) {
    struct Case {
        const char *what, *criminal;
        standin::ServerFaults faults;
        bool isSaved;
    };
    const Case cases[] = {
        {"killed before the next save", "C01_WANTED_TRAFFIC", {}, false},
        {"saved", "C01_WANTED_VANDALISM", {}, true},
        {"refused and saved", "C01_WANTED_THEFT", {standin::ServerFaults::Refuse, 1, 1101}, true},
        {"refused, and killed before the next save",
         "C01_WANTED_FORGERY",
         {standin::ServerFaults::Refuse, 1, 1101},
         false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        StartAgain(c.criminal);
        game->CatchUp();
        game->Get<ISaveService>().Save();
        Hunt::Advance(1); // and so is the copy for the server
        const double money = game->Money(), reward = game->Criminal().GetArrestReward("money");
        const int gems = game->Gems();
        standin::GameServer::faults = c.faults;
        game->Arrest();
        EXPECT_TRUE(game->Criminal().IsArrested());
        EXPECT_GE(game->Money(), money + reward);
        if (c.isSaved) game->Get<ISaveService>().Save();
        StartAgain(c.criminal);
        Hunt::Advance(1);
        if (!game->Criminal().IsArrested()) game->Arrest(); // nobody knows of the first one
        EXPECT_TRUE(game->Criminal().IsArrested());
        EXPECT_GE(game->Money(), money + reward);
        EXPECT_LT(game->Money(), money + 2 * reward) << "the reward, and what the station earns";
        EXPECT_EQ(game->Gems(), gems + game->Criminal().progress.CalculateReward(3, "gems"));
    }
}

TEST_F(WantedTest, AGoalThatTheArrestSharesWithTheChainIsToldOfOnce) {
    game->Criminal().Detect();
    game->Criminal().Reveal();
    game->Get<StatisticsSystem>().SetInt("CONFESSIONS_TRAFFIC", 1);
    game->Get<SpecialCriminalSystem>().Refresh();
    const auto* notice = engine::Scenes::The().Root().GetBelow<QuestNotificationWidget>(engine::Include::Inactive);
    ASSERT_TRUE(notice);
    EXPECT_TRUE(notice->IsVisible());
    Hunt::Advance(5);
    EXPECT_FALSE(notice->IsVisible());
}

TEST_F(WantedTest, AreFoundAsSoonAsEverAfterTheClockWasSetBack) {
    constexpr double month = 30 * 24 * 3600;
    engine::AppEvents::The().quitting.Raise();
    engine::Clock::The().SetUtc(engine::Clock::The().Utc() - month);
    StartAgain();
    Hunt::Advance(game->Criminal().StaticModel().minTimeToDetect + 1);
    game->Get<SpecialCriminalSystem>().Refresh();
    Hunt::Advance(2);
    EXPECT_TRUE(game->Criminal().IsDetected());
}

TEST_F(WantedTest, WhoeverIsDueIsDetectedWhenAnArrestIsOver) {
    const SpecialCriminalController& other = *game->Get<SpecialCriminalSystem>().Find("C01_WANTED_VANDALISM");
    game->CatchUp();
    game->Menu().ShowMenu().Detach();
    Hunt::Advance(other.StaticModel().minTimeToDetect + 1, 1);
    game->Get<StatisticsSystem>().SetInt("CRIMINAL_CASES_FINISHED_VANDALISM", 100);
    game->Menu().OnArrestCriminalButtonClicked(game->Criminal());
    for (int i = 0; i < 600 && game->Menu().IsArresting(); ++i) {
        EXPECT_FALSE(other.IsDetected());
        game->CloseReward();
        Hunt::Advance(0.1);
    }
    Hunt::Advance(3);
    EXPECT_TRUE(game->Criminal().IsArrested());
    EXPECT_TRUE(other.IsDetected());
}

TEST_F(WantedTest, WhoeverTurnsToSomethingElseIsNotLedAwayToTheWanted) {
    const auto top = [&] {
        const Menu* menu = game->Get<UISystem>().TopMostMenu();
        return menu ? menu->Host().Name() : "";
    };
    Hunt::Advance(game->Criminal().StaticModel().minTimeToDetect + 1);
    game->Get<SpecialCriminalSystem>().Refresh();
    Hunt::Advance(2);
    ASSERT_EQ(top(), "SimplePopup");
    game->Get<UISystem>().HideTopMostMenu();
    game->Get<UISystem>().Open("ManagementMenu");
    Hunt::Advance(3);
    EXPECT_EQ(top(), "ManagementMenu");
}

TEST_F(WantedTest, WhoeverTurnsFromTheStationToADepartmentGetsThereFirst) {
    game->Get<UISystem>().Open("ManagementMenu");
    Hunt::Advance(game->Criminal().StaticModel().minTimeToDetect + 1);
    game->Get<ManagementMenuController>().OnDepartmentClicked(*game->Get<ZonesSystem>().Find("C01_DETECTIVES"));
    Hunt::Advance(3);
    EXPECT_EQ(game->Get<UISystem>().TopMostMenu(), &game->Get<ZoneQuillanMenu>());
    game->Get<UISystem>().HideTopMostMenu();
    Hunt::Advance(2);
    EXPECT_TRUE(game->Criminal().IsDetected()) << "it was only put off";
}

/// Builds and expands all there is, and finishes every case and questioning that the quests ask for, of the city's
/// crimes.
void PlayToTheEnd(const Hunt& game) {
    CityController& city = *game.Get<CitySystem>().CurrentCity();
    kit::BuildEverything(city);
    for (const CriminalCaseType crime : city.districts.GetUnlockedCriminalCaseTypes())
        for (const std::string& counter :
             {StatisticNames::GenerateCriminalCasesFinished(crime), StatisticNames::GenerateConfession(crime)})
            game.Get<StatisticsSystem>().SetInt(counter, 100000);
}

TEST_F(WantedTest, EveryCityCanBeCompletedAndOpensTheNext) {
    for (int level = 1; level <= 4; ++level) {
        SCOPED_TRACE(level);
        EXPECT_TRUE(game->Get<ProgressService>().CanBeUnlocked(level));
        if (level > 1) game->Travel(level);
        PlayToTheEnd(*game);
        auto& criminals = game->Get<SpecialCriminalSystem>();
        EXPECT_GE(criminals.All().size(), 4u);
        for (int quest = 0; quest < 3; ++quest) {
            criminals.Refresh();
            for (SpecialCriminalController* criminal : criminals.All()) {
                EXPECT_TRUE(criminal->progress.IsQuestCompleted(quest)) << criminal->Id() << " " << quest;
                criminal->ClaimQuestReward(quest).Detach();
            }
            game->WaitForAll([quest](const auto& criminal) { return !criminal.progress.FindQuest(quest); });
        }
        for (SpecialCriminalController* criminal : criminals.All()) {
            EXPECT_TRUE(criminal->progress.CanBeArrested()) << criminal->Id();
            criminal->Arrest().Detach();
        }
        game->WaitForAll(&SpecialCriminalController::IsArrested);
        for (const SpecialCriminalController* criminal : criminals.All())
            EXPECT_TRUE(criminal->sentence.Cell()) << criminal->Id();
        CityProgressSubController& progress = game->Get<CitySystem>().CurrentCity()->progress;
        EXPECT_EQ(progress.Progress(), 1);
        EXPECT_EQ(progress.CanBeCompleted(), level < 4) << "one city always stays open";
        auto& journey = game->Get<CityLoadingScreen>();
        journey.SetData(level % 4 + 1);
        const auto& hint = journey.Host().Find("Money", engine::Include::Inactive)->Need<engine::Label>();
        EXPECT_EQ(hint.Text() == engine::Text("UI_HINT_CITY_COMPLETED"), level < 4) << "no journey leads back there";
        if (progress.CanBeCompleted()) progress.Complete();
    }
}

TEST_F(WantedTest, WithoutTheirQuestsTheyStayWhereTheyAreUntilTheServerHasThem) {
    game->CatchUp();
    auto& quests = game->Get<QuestSystem>();
    quests.Dispose();
    EXPECT_FALSE(game->Criminal().progress.CanBeArrested());
    EXPECT_FALSE(game->Criminal().progress.IsQuestClaimed(0));
    game->Claim(0);
    quests.Initialize();
    EXPECT_TRUE(game->Criminal().progress.CanBeArrested());
}

} // namespace
} // namespace game
