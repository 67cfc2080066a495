#include <gmock/gmock.h>

#include <chrono>
#include <map>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/input/pointer.h"
#include "engine/preferences.h"
#include "engine/reports.h"
#include "engine/text/localization.h"
#include "engine/web/web.h"
#include "framework/server/accounts/user_model.h"
#include "game/cards/card_packs.h"
#include "game/cards/cards_system.h"
#include "game/cards/pack_opening_menu.h"
#include "game/city/city_loading_screen.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/events/event_entry.h"
#include "game/events/rotating_events_rewards.h"
#include "game/events/rotating_events_service.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/interrogation/confession_service.h"
#include "game/lessons/tutorial_service.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/offers/offers.h"
#include "game/quests/statistics.h"
#include "game/reminders/local_push_notifications.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/shop/shop_menu.h"
#include "game/station/zone_cells.h"
#include "game/wanted/film/criminal_arrested_menu.h"
#include "game/wanted/special_criminals.h"
#include "kit/editor/cheats.h"
#include "standin/server_service.h"
#include "support/planned_event.h"
#include "support/played_game.h"

namespace game {
namespace {

using testing::ElementsAre;

constexpr int minute = 60, hour = 3600, boss = 2;

/// A game at a live event of two minions and a boss.
class LiveEvent : public testing::Test {
protected:
    /// As if the program had been killed.
    void StartAgain() {
        game.reset();
        game = std::make_unique<PlayedGame>();
    }
    void Travel(int level = EVENT_CITY_LEVEL) const {
        game->Get<TravelService>().TravelToCity(level).Detach();
        game->Advance(1);
        game->WaitUntilPlayed();
    }
    /// The one whose turn it is, unless another is named.
    void Begin(int seconds = 24 * hour, const char* event = "") {
        PlannedEvent::Plan(0, seconds);
        standin::GameServer::plannedEvent->event = event;
        StartAgain();
        Travel();
    }

    const RotatingEventProgressSubController& Goals() const {
        return game->Get<RotatingEventsService>().CurrentEvent()->Goals;
    }
    CityController& City() const { return *game->Get<CitySystem>().CurrentCity(); }
    int Gems() const { return game->Get<UserModel>().resources.Find("gems")->Get(); }
    std::string Claimed() const { return game->Get<QuillanUserModel>().rotating_events_claimed_rewards; }
    SpecialCriminalController& Criminal(int index) const {
        return *game->Get<SpecialCriminalSystem>().Find(Goals().GetCriminalStaticId(index));
    }
    /// All that somebody's goals count has been done.
    void Reach(int criminal) const {
        for (int goal = 0; goal < Goals().GetArrestGoalIndex(criminal); ++goal)
            game->Get<StatisticsSystem>().SetInt(Goals().GetGoalType(criminal, goal),
                                                 Goals().GetGoalTargetAmount(criminal, goal));
    }
    /// If there are some among the prizes.
    void LookAtCards() const {
        auto& cards = game->Get<CardsPackOpeningMenu>();
        for (; cards.IsVisible() && !cards.IsHiding(); game->Advance(0.6)) cards.OnAndroidBackButtonClicked();
        game->Advance(0.5);
    }
    void Claim(int criminal, int goal) const {
        Goals().ClaimGoal(criminal, goal).Detach();
        game->Advance(4);
        LookAtCards();
    }
    void ClaimAll(int criminal) const {
        Reach(criminal);
        for (int goal = 0; goal < Goals().GetArrestGoalIndex(criminal); ++goal) Claim(criminal, goal);
    }
    void BuildCells() const {
        for (ZoneQuillanController* zone : City().zones.Zones())
            if (zone->ZoneType() == "CellSpecial") zone->build.LevelUpInstantly();
    }
    void Arrest(int criminal) const {
        game->Get<RotatingEventsRewardsService>().ArrestCriminal(criminal).Detach();
        game->Advance(15);
        if (game->Get<CriminalArrestedMenu>().IsVisible()) game->Get<UISystem>().HideTopMostMenu();
        game->Advance(8);
        LookAtCards();
    }

    engine::SceneObject& OnScreen(std::string_view name) const {
        return *game->Get<QuillanUISystem>().Host().Find(name, engine::Include::Inactive);
    }
    /// Whether it could be pressed. What it is on may be named.
    bool Press(std::string_view place, std::string_view name = {}) const {
        const engine::SceneObject* button = name.empty() ? &OnScreen(place) : OnScreen(place).Find(name);
        if (!button || !button->IsActive() || !button->Need<ButtonBase>().IsInteractable()) return false;
        button->Need<ButtonBase>().onClick.Raise();
        game->Advance(1.5);
        return true;
    }

    const PlannedEvent _event{0, hour};
    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
};

TEST_F(LiveEvent, IsWonByItsGoalsOneCriminalAfterTheOther) {
    Begin(24 * hour, "REGATTA"); // nothing counts for two of them
    Reach(1);
    EXPECT_FALSE(Goals().HasGoalToClaim()) << "who comes later is still hidden";
    EXPECT_FALSE(Criminal(1).IsRevealed());
    for (int criminal = 0; criminal <= boss; ++criminal) {
        SCOPED_TRACE(criminal);
        EXPECT_TRUE(Criminal(criminal).IsRevealed());
        const int gems = Gems(), arrest = Goals().GetArrestGoalIndex(criminal);
        int promised = 0;
        for (int goal = 0; goal <= arrest; ++goal)
            if (Goals().GetGoalReward(criminal, goal)->type == "Gems")
                promised += Goals().GetGoalReward(criminal, goal)->amount;
        ClaimAll(criminal);
        EXPECT_TRUE(Goals().IsGoalClaimable(criminal, arrest));
        ASSERT_TRUE(Press("Button_eventSummary"));
        EXPECT_EQ(engine::Pointers::FindTapPlace(*OnScreen("EventSummaryMenu").Find("ArrestButton")).trouble, "");
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(1);
        if (criminal == 0) {
            Arrest(criminal);
            EXPECT_FALSE(Criminal(criminal).IsArrested()) << "there is no cell for them";
            game->Get<UISystem>().HideTopMostMenu();
            game->Advance(1);
            BuildCells();
        }
        Arrest(criminal);
        EXPECT_TRUE(Criminal(criminal).IsArrested());
        EXPECT_EQ(Gems(), gems + promised);
        ASSERT_TRUE(Criminal(criminal).sentence.Cell());
        EXPECT_TRUE(Criminal(criminal).sentence.Cell()->IsSpecial());
    }
    EXPECT_FALSE(Goals().HasGoalToClaim());
    game->Get<ISaveService>().Save();
    StartAgain();
    EXPECT_TRUE(City().IsEventCity());
    for (int criminal = 0; criminal <= boss; ++criminal) EXPECT_TRUE(Criminal(criminal).sentence.Cell()) << criminal;
}

TEST_F(LiveEvent, IsFoundOnTheScreenAndLeadsThereAndHomeAgain) {
    constexpr int announced = 20;
    PlannedEvent::Plan(announced, hour);
    StartAgain();
    game->Advance(2);
    EXPECT_TRUE(OnScreen("RotatingEventWidget").IsActive());
    EXPECT_FALSE(Press("RotatingEventWidget"));
    game->Advance(announced);
    for (const auto& [button, other, level] : {std::tuple("TravelButton", "ReturnButton", EVENT_CITY_LEVEL),
                                               std::tuple("ReturnButton", "TravelButton", 1)}) {
        ASSERT_TRUE(Press("RotatingEventWidget"));
        EXPECT_FALSE(Press("GoToEventMenu", other));
        EXPECT_TRUE(Press("GoToEventMenu", button));
        game->Advance(4);
        game->WaitUntilPlayed();
        EXPECT_EQ(City().Level(), level);
    }
    for (const char* told : {"Shown", "Play"})
        EXPECT_TRUE(engine::Preferences::The().Has(
            fmt::format("RotatingEvent/{}/{}", told, game->Get<RotatingEventsService>().CurrentEvent()->UniqueId())));
    engine::Clock::The().Pass(hour);
    game->Advance(2);
    EXPECT_FALSE(OnScreen("RotatingEventWidget").IsActive());
}

TEST_F(LiveEvent, IsWonOnItsSummary) {
    Begin();
    BuildCells();
    ASSERT_TRUE(Press("Button_eventSummary"));
    EXPECT_FALSE(Press("EventSummaryMenu", "ClaimButton"));
    Reach(0);
    game->Advance(1);
    EXPECT_FALSE(Press("EventSummaryMenu", "ArrestButton"));
    for (int goal = 0; goal < Goals().GetArrestGoalIndex(0); ++goal) {
        EXPECT_TRUE(Press("EventSummaryMenu", "ClaimButton"));
        game->Advance(3);
        LookAtCards();
        game->Advance(1);
    }
    EXPECT_FALSE(Press("EventSummaryMenu", "ClaimButton"));
    ASSERT_TRUE(Press("EventSummaryMenu", "ArrestButton"));
    game->Advance(15);
    ASSERT_TRUE(game->Get<CriminalArrestedMenu>().IsVisible());
    game->Get<UISystem>().HideTopMostMenu();
    game->Advance(8);
    EXPECT_TRUE(Criminal(0).IsArrested());
    EXPECT_FALSE(game->Get<UISystem>().TopMostMenu());

    const engine::SceneObject& reward = engine::Create("ui/parts/event/slider_reward", OnScreen("Menus"));
    for (int criminal : {0, 1}) {
        reward.Need<EventSliderRewardWidget>().SetData(*game->Get<RotatingEventsService>().CurrentEvent(), criminal);
        EXPECT_EQ(reward.Find("Illustration")->Need<engine::Image>().IsGrey(), criminal > 0);
    }
}

TEST_F(LiveEvent, PaysOnceHoweverQuicklyItsButtonIsPressedAgain) {
    Begin();
    Reach(0);
    ASSERT_TRUE(Press("Button_eventSummary"));
    const engine::Ref<ButtonBase> claim = OnScreen("EventSummaryMenu").Find("ClaimButton")->Need<ButtonBase>();
    claim->onClick.Raise();
    for (int i = 0; i < 200 && game->Get<RotatingEventsRewardsService>().IsBusy(); ++i) game->Advance(0.05);
    ASSERT_TRUE(Goals().IsRewardClaimed(0, 0));
    if (claim) claim->onClick.Raise(); // the reward track still moves
    game->Advance(4);
    EXPECT_FALSE(game->Get<SimplePopup>().IsVisible());
}

/// The journey and the message that it is over don't get in each other's way.
TEST_F(LiveEvent, MayBeLeftInTheMomentInWhichItEnds) {
    for (const double late : {0.0, 0.1, 0.3}) {
        SCOPED_TRACE(late);
        Begin(hour);
        ASSERT_TRUE(Press("RotatingEventWidget"));
        engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish());
        if (late > 0) game->Advance(late);
        OnScreen("ReturnButton").Need<ButtonBase>().onClick.Raise();
        game->Advance(8);
        if (game->Get<SimplePopup>().IsVisible()) game->Get<UISystem>().HideTopMostMenu();
        game->Advance(5);
        game->WaitUntilPlayed();
        EXPECT_EQ(City().Level(), 1);
        EXPECT_FALSE(game->Get<UISystem>().TopMostMenu());
    }
}

TEST_F(LiveEvent, EndsWhileAnyOfItsScreensIsOpenOrOnItsWay) {
    for (const char* menu : {"EventBoosterInfoMenu", "GoToEventMenu", "EventSummaryMenu"}) {
        for (const double open : {0.1, 1.5}) {
            SCOPED_TRACE(fmt::format("{} {}", menu, open));
            Begin(hour);
            auto& ui = game->Get<QuillanUISystem>();
            ui.Open(menu);
            game->Advance(open);
            engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish());
            game->Advance(5);
            ASSERT_TRUE(game->Get<SimplePopup>().IsVisible());
            EXPECT_TRUE(City().IsEventCity());
            ui.HideTopMostMenu();
            game->Advance(5);
            game->WaitUntilPlayed();
            EXPECT_EQ(City().Level(), 1);
            const auto& hint = *game->Get<CityLoadingScreen>().Host().Find("Money", engine::Include::Inactive);
            EXPECT_EQ(hint.Need<engine::Label>().Text(), engine::Text("UI_HINT_CITY_COMPLETED"))
                << "its money doesn't wait";
            EXPECT_FALSE(ui.IsAnyMenuVisible());
        }
    }
}

TEST_F(LiveEvent, GivesWhatWasClaimedInTimeAlsoIfItsAnswerIsLateOrLost) {
    for (const auto& [delay, lost] : {std::pair(5, 0), std::pair(0, 3)}) {
        SCOPED_TRACE(lost);
        Begin(hour);
        Reach(0);
        const int gems = Gems();
        engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish() - 3);
        ASSERT_TRUE(Press("Button_eventSummary"));
        engine::Web::The().faults.delay = delay;
        standin::GameServer::faults = {standin::ServerFaults::Lose, lost};
        ASSERT_TRUE(Press("EventSummaryMenu", "ClaimButton"));
        for (int i = 0; i < 60 && game->Get<CitySystem>().IsInEventCity(); ++i) {
            game->Advance(1);
            if (game->Get<SimplePopup>().IsVisible()) game->Get<UISystem>().HideTopMostMenu();
        }
        engine::Web::The().faults.delay = 0;
        standin::GameServer::faults = {};
        game->WaitUntilPlayed();
        game->Advance(10);
        EXPECT_EQ(City().Level(), 1);
        EXPECT_TRUE(Goals().IsRewardClaimed(0, 0));
        EXPECT_FALSE(Goals().IsRewardClaimed(0, 1)) << "nobody has claimed it";
        EXPECT_EQ(Gems(), gems + Goals().GetGoalReward(0, 0)->amount);
    }
}

TEST_F(LiveEvent, HasTheCrimesOfItsCriminalsAndAsksForTheirConfessions) {
    Begin(24 * hour, "REGATTA"); // all three confess
    const auto crimeOf = [this](int criminal) {
        return ToCriminalCaseType(Criminal(criminal).StaticModel().criminalCaseType);
    };
    for (const auto& district : City().districts.Districts())
        EXPECT_THAT(district->model.criminalCaseTypes, ElementsAre(crimeOf(district->model.Index())));
    EXPECT_EQ(City().districts.GetUnlockedCriminalCases().front()->type, Criminal(0).StaticModel().criminalCaseType);
    EXPECT_TRUE(City().model.criminalCasesUnlocked.Has(Criminal(0).StaticModel().criminalCaseType));

    auto& confessions = game->Get<ConfessionService>();
    ASSERT_TRUE(confessions.FindGoal(crimeOf(0)));
    EXPECT_EQ(confessions.FindGoal(crimeOf(0))->VisualProgress(), "0/1");
    EXPECT_FALSE(confessions.FindGoal(crimeOf(1))) << "nobody knows of them yet";
    confessions.Promise(crimeOf(0));
    EXPECT_TRUE(confessions.IsPromised(crimeOf(0))) << "whoever has come already doesn't leave at a restart";
    Reach(0);
    EXPECT_FALSE(confessions.CanGenerateConfession(crimeOf(0)));

    game->Get<QuillanGameDynamicModel>().cards["EVENT_INTERROGATOR_01"].level = 5;
    game->Get<CardsSystem>().Refresh();
    EXPECT_GE(confessions.CalculateTimeForConfession(crimeOf(boss)),
              confessions.GetMinDelayForConfession(crimeOf(boss)) - minute)
        << "none is promised while there can't be one";
}

TEST_F(LiveEvent, CanStillBeWonByWhoeverComesOnItsFourthDay) {
    PlannedEvent::Plan(-80 * hour, 40 * hour);
    StartAgain();
    Travel();
    kit::BuildEverything(City());
    const CriminalCaseType crime = ToCriminalCaseType(Criminal(boss).StaticModel().criminalCaseType);
    auto& confessions = game->Get<ConfessionService>();
    EXPECT_EQ(confessions.CalculateTimeForConfession(crime), 0);
    confessions.GenerateConfession(crime);
    confessions.RemoveConfession(crime);
    EXPECT_EQ(confessions.CalculateTimeForConfession(crime), 0) << "also by whoever has lost one";
}

/// That takes longer than the station works alone.
TEST_F(LiveEvent, CallsThePlayerBackWhenSomebodyTalksOfItsBoss) {
    Begin(114 * hour, "REGATTA");
    kit::BuildEverything(City());
    for (const int minion : {0, 1}) {
        ClaimAll(minion);
        Arrest(minion);
    }
    const auto due = [] {
        LocalTime due;
        engine::AppEvents::The().paused.Raise(true);
        const engine::Json reminders = engine::Reports::The().Ask("due");
        engine::AppEvents::The().paused.Raise(false);
        for (const auto& [time, text] : *reminders.As<engine::Json::Object>())
            if (text.As<std::string>()->starts_with("Commodore Bathtub")) engine::Codec<LocalTime>::Read(time, due);
        return due;
    };
    const LocalTime first = due();
    EXPECT_GT(first, LocalTime());
    CardDynamicModel& key = game->Get<QuillanGameDynamicModel>().cards["MASTER_KEY_EVENT"];
    key.level = 1;
    key.eventId = game->Get<RotatingEventsService>().CurrentEvent()->UniqueId();
    game->Get<CardsSystem>().Refresh();
    ASSERT_TRUE(game->Get<RotatingEventsService>().HasEventMasterKey());
    engine::Clock::The().Pass(20 * hour);
    EXPECT_LT(std::chrono::abs(due() - first), std::chrono::minutes(1))
        << "however often they leave, also with the key";
    game->WaitUntilPlayed();
    engine::Clock::The().Pass(40 * hour);
    EXPECT_EQ(due(), LocalTime()) << "it was before they left";
}

TEST_F(LiveEvent, EndsOnceWhateverIsOpenAndLeadsHome) {
    enum Doing { Nothing, Reading, Shopping, Claiming, Filming };
    for (const Doing doing : {Nothing, Reading, Shopping, Claiming, Filming}) {
        SCOPED_TRACE(doing);
        Begin(hour);
        ClaimAll(0);
        BuildCells();
        engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish() - 2);
        auto& ui = game->Get<QuillanUISystem>();
        if (doing == Reading || doing == Shopping) {
            game->Get<MapMenuController>().ShowMenu().Detach();
            game->Advance(0.7);
            ui.Open(doing == Shopping ? "ShopMenu" : "SettingsMenu"); // it has yet to appear when the event is over
        }
        if (doing == Claiming) Goals().ClaimGoal(0, Goals().GetArrestGoalIndex(0)).Detach();
        if (doing == Filming) game->Get<RotatingEventsRewardsService>().ArrestCriminal(0).Detach();
        game->Advance(2);
        if (doing == Filming) {
            game->Advance(14);
            EXPECT_TRUE(game->Get<CriminalArrestedMenu>().IsVisible());
            ui.HideTopMostMenu();
        }
        game->Advance(4);
        LookAtCards();
        game->Advance(8);
        EXPECT_EQ(Goals().IsCriminalArrested(0), doing >= Claiming) << "what was won in time counts";
        ASSERT_TRUE(game->Get<SimplePopup>().IsVisible());
        EXPECT_TRUE(City().IsEventCity());
        ui.HideTopMostMenu();
        game->Advance(5);
        game->WaitUntilPlayed();
        EXPECT_EQ(City().Level(), 1);
        game->Advance(5);
        EXPECT_FALSE(ui.IsAnyMenuVisible());
        EXPECT_EQ(game->Get<MapMenu>().Host().Need<engine::CanvasGroup>().Alpha(), 1) << "the shop had hidden it";
    }
}

TEST_F(LiveEvent, EndsWhenABoughtPackHasBeenLookedThrough) {
    Begin(hour);
    const auto& cards = game->Get<CardsPackOpeningMenu>();
    game->Get<CardPacksOpenerService>().OpenCardsPack("BASIC_GACHA_SPIN").Detach();
    game->Advance(3);
    engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish());
    game->Advance(10);
    EXPECT_TRUE(cards.IsVisible());
    EXPECT_FALSE(game->Get<SimplePopup>().IsVisible());
    LookAtCards();
    game->Advance(3);
    EXPECT_FALSE(cards.IsVisible());
    EXPECT_TRUE(game->Get<SimplePopup>().IsVisible());
}

/// An offer that is already open closes, too: its reward would be gone with the event, and the video watched in vain.
TEST_F(LiveEvent, OffersNothingInItsLastMinutesThatIsGoneWithIt) {
    Begin(hour);
    auto& visitor = game->Get<VipService>();
    for (int i = 0; i < 10 && !visitor.IsAvailable(); ++i) visitor.Tick(1000);
    game->Advance(1);
    ASSERT_TRUE(Press("VipWidget"));
    ASSERT_EQ(game->Get<UISystem>().TopMostMenu()->Host().Name(), "VipPopup");
    const auto& way =
        OnScreen("EventBoosterInfoMenu").Find("CardPackButton", engine::Include::Inactive)->Need<ButtonBase>();
    const auto isPackSold = [&] {
        game->Get<ShopMenu>().Refresh();
        game->Get<EventBoosterInfoMenu>().Refresh();
        const bool isSold = OnScreen("EventGacha").IsActiveSelf();
        EXPECT_EQ(way.IsInteractable(), isSold) << "nothing leads to what isn't there";
        return isSold;
    };
    EXPECT_TRUE(isPackSold());
    engine::Clock::The().Pass(game->Get<RotatingEventsService>().CurrentEvent()->TimeToFinish() - 60);
    game->Advance(2);
    EXPECT_FALSE(game->Get<UISystem>().TopMostMenu());
    EXPECT_EQ(visitor.CurrentStage(), OfferService::Stage::Available) << "they come along";
    EXPECT_FALSE(Press("VipWidget"));
    EXPECT_FALSE(isPackSold());
}

/// The player does it again until it is done.
TEST_F(LiveEvent, GivesEachPrizeOnceWhateverHappensOnTheWay) {
    Begin();
    BuildCells();
    Reach(0);
    game->Get<ISaveService>().Save();
    const int arrest = Goals().GetArrestGoalIndex(0);
    int gems = Gems() + Criminal(0).GetArrestReward("gems");
    for (int goal = 0; goal <= arrest; ++goal) {
        if (goal < arrest && Goals().GetGoalReward(0, goal)->type == "Gems")
            gems += Goals().GetGoalReward(0, goal)->amount;
        for (int interruption = 0; !Goals().IsRewardClaimed(0, goal); ++interruption) {
            ASSERT_LT(interruption, 40);
            standin::GameServer::faults = {standin::ServerFaults::Lose, interruption % 3};
            if (goal == arrest) {
                game->Get<RotatingEventsRewardsService>().ArrestCriminal(0).Detach();
                game->Advance(2 * interruption);
                if (game->Get<CriminalArrestedMenu>().IsVisible()) game->Get<UISystem>().HideTopMostMenu();
            } else {
                Goals().ClaimGoal(0, goal).Detach();
            }
            game->Advance(0.3 * interruption);
            standin::GameServer::faults = {};
            StartAgain();
        }
    }
    EXPECT_EQ(Gems(), gems);
    EXPECT_TRUE(Criminal(0).sentence.Cell());
}

TEST_F(LiveEvent, CountsForNothingOnceTheNextOneIsOn) {
    Begin();
    ClaimAll(0);
    BuildCells();
    const std::string first = game->Get<RotatingEventsService>().CurrentEvent()->UniqueId();
    const auto hasCells = [this] { return City().zones.FindZone("C9999_DUNGEON_SPECIAL_01")->IsBuilt(); };
    game->Get<ISaveService>().Save();
    StartAgain();
    EXPECT_EQ(City().Level(), EVENT_CITY_LEVEL);
    EXPECT_TRUE(hasCells());
    EXPECT_TRUE(Goals().IsRewardClaimed(0, 0));

    PlannedEvent::Plan(0, hour);
    StartAgain();
    EXPECT_EQ(City().Level(), 1) << "nobody stands in a bare city unasked";
    game->Advance(1);
    EXPECT_TRUE(game->Get<SimplePopup>().IsVisible()) << "they are told why";
    game->Get<UISystem>().HideTopMostMenu();
    game->Advance(1);
    EXPECT_NE(game->Get<RotatingEventsService>().CurrentEvent()->UniqueId(), first);
    Travel();
    EXPECT_FALSE(hasCells());
    EXPECT_EQ(Goals().GetGoalCurrentAmount(0, 0), 0);
    EXPECT_EQ(Claimed(), "");
    game->Get<ISaveService>().Save();

    PlannedEvent::Plan(hour, 2 * hour);
    StartAgain();
    EXPECT_EQ(City().Level(), 1) << "it has yet to begin";
}

TEST_F(LiveEvent, WasPlayedWhileAllOtherCitiesWaited) {
    Begin();
    game->Get<IncomeBonusService>().LoadRemainingTime(hour);
    engine::Clock::The().Pass(2 * hour);
    game->Get<ISaveService>().Save();
    PlannedEvent::Plan(0, hour);
    StartAgain();
    ASSERT_EQ(City().Level(), 1);
    EXPECT_GT(game->Get<IncomeBonusService>().BonusSecondsRemaining(), hour - 60) << "only the closed game uses it up";
}

TEST_F(LiveEvent, IsWhereItsPlayerIsFoundAgainUntilItEnds) {
    Begin();
    StartAgain();
    EXPECT_TRUE(City().IsEventCity()) << "killed just after they had come";

    game->Get<ISaveService>().ForceSaveInRemote();
    game->Advance(1);
    const std::string player = game->Get<UserModel>().id_user;
    standin::ServerService::folder = engine::SaveFolder() / "server";
    game.reset();
    engine::SetSaveFolder(engine::SaveFolder() / "tablet"); // it knows of no lesson
    engine::ProtectedPreferences::The().Set("lpid", player);
    StartAgain();
    EXPECT_TRUE(City().IsEventCity());

    game->Get<CitySystem>().FindCity(1)->progress.Complete();
    game->Get<ISaveService>().Save();
    engine::Clock::The().Pass(24 * hour);
    StartAgain();
    EXPECT_EQ(City().Level(), 1) << "no other is open";
    standin::ServerService::folder.clear();
}

TEST_F(LiveEvent, EndsAndLeadsBackToTheCityBeforeAlsoWhileNobodyPlays) {
    StartAgain();
    Travel(2);
    for (const bool isCompleted : {false, true}) {
        Begin(hour);
        if (isCompleted) game->Get<CitySystem>().FindCity(2)->progress.Complete();
        game->Get<ISaveService>().Save();
        engine::Clock::The().Pass(2 * hour);
        StartAgain();
        EXPECT_EQ(City().Level(), isCompleted ? 1 : 2);
    }
}

/// A computer with an empty battery begins each day with a date of its own, until somebody sets it right.
TEST_F(LiveEvent, AndAllCitiesOutlastAWrongClock) {
    using namespace std::chrono_literals;
    standin::GameServer::plannedEvent.reset(); // each time has its own
    StartAgain();
    for (const int level : {2, 3, 4, EVENT_CITY_LEVEL}) {
        game->Get<MoneyService>().AddMoney(20000, "test");
        game->Get<MoneyService>().SpendMoney(1000, "test");
        Travel(level);
    }
    const std::string event = game->Get<RotatingEventsService>().CurrentEvent()->UniqueId();
    ClaimAll(0);
    BuildCells();
    game->Get<MoneyService>().AddMoney(50000, "test");
    game->Get<MoneyService>().SpendMoney(1000, "test");
    auto& server = game->Get<standin::ServerService>().Server();
    standin::Account& account = *server.FindAccount(game->Get<UserModel>().id_user);
    account.cards.Set("MASTER_KEY_EVENT", {.id = "MASTER_KEY_EVENT", .level = 1, .eventId = event});
    server.Keep(account);
    const std::string claimed = Claimed();
    ASSERT_NE(claimed, "");

    std::map<int, std::string> built; // by city
    std::map<int, double> money;
    const auto look = [&] {
        for (const int level : {1, 2, 3, 4, EVENT_CITY_LEVEL}) {
            const CitySaveModel* station = game->Get<ISaveService>().SaveModel().GetCitySaveModel(level);
            ASSERT_TRUE(station) << level;
            std::string levels;
            for (const auto& zone : station->zones) levels += fmt::format("{} {} ", zone->id, zone->level);
            EXPECT_EQ(levels, built.emplace(level, levels).first->second);
            EXPECT_GE(station->money.currentMoney, std::exchange(money[level], station->money.currentMoney)) << level;
        }
    };
    engine::AppEvents::The().focused.Raise(false); // saves
    StartAgain();
    look();
    EXPECT_NE(built[EVENT_CITY_LEVEL].find("C9999_DUNGEON_SPECIAL_01 1"), std::string::npos);

    const struct {
        std::chrono::year_month_day date;
        int city; ///< in which the game was left
    } wrong[] = {{1970y / 1 / 1, EVENT_CITY_LEVEL},
                 {1980y / 1 / 1, 1},
                 {1999y / 12 / 31, 2},
                 {2010y / 6 / 15, 3},
                 {2019y / 1 / 1, 4},
                 {2026y / 1 / 10, EVENT_CITY_LEVEL},
                 {2027y / 1 / 1, 1},
                 {2038y / 1 / 18, 2},
                 {2038y / 1 / 20, 3},
                 {2040y / 2 / 29, 4}};
    double today = engine::Clock::The().Utc();
    for (const auto& [date, city] : wrong) {
        SCOPED_TRACE(static_cast<int>(date.year()));
        if (City().Level() != city) Travel(city);
        engine::AppEvents::The().focused.Raise(false);
        game.reset();
        const auto days = std::chrono::sys_days(date).time_since_epoch();
        engine::Clock::The().SetUtc(static_cast<double>(days.count()) * 24 * hour + 60);
        StartAgain();
        game->Advance(20); // it is saved
        EXPECT_NE(game->Get<RotatingEventsService>().CurrentEvent()->UniqueId(), event);
        EXPECT_EQ(Claimed(), "");
        EXPECT_FALSE(game->Get<RotatingEventsService>().HasEventMasterKey());
        game.reset();
        engine::Clock::The().SetUtc(today += 60);
        StartAgain();
        EXPECT_EQ(game->Get<RotatingEventsService>().CurrentEvent()->UniqueId(), event);
        EXPECT_EQ(Claimed(), claimed);
        EXPECT_TRUE(game->Get<RotatingEventsService>().HasEventMasterKey());
        look();
    }
}

/// It has a second district and wanted criminals, too.
TEST_F(LiveEvent, LeavesTheLessonsForHome) {
    Begin();
    for (const char* lesson : {"UnlockDistrict", "SpecialCriminal"}) engine::Preferences::The().Erase(lesson);
    game->Get<MoneyService>().AddMoney(100000, "test");
    EXPECT_FALSE(game->Get<TutorialService>().IsAnyTutorialRunning());
    const auto& known = game->Get<TutorialProgressService>();
    EXPECT_FALSE(known.IsCompleted(EQuillanTutorial::UnlockDistrict));
    EXPECT_FALSE(known.IsCompleted(EQuillanTutorial::SpecialCriminal));
}

TEST_F(LiveEvent, MayLockRooms) {
    const auto& data = game->Get<QuillanGameStaticModel>();
    const standin::GameServer server({.secret = "any"});
    for (; server.CurrentEvent().templateID != "ICECREAM"; PlannedEvent::Plan(0, hour))
        engine::Clock::The().Pass(7 * 24 * hour);
    ASSERT_THAT(data.rotatingEvents.Find("ICECREAM")->lockedZones, ElementsAre("Coffee"));
    Begin();
    EXPECT_TRUE(City().zones.FindZone("C9999_DETECTIVES"));
    EXPECT_FALSE(City().zones.FindZone("C9999_DETECTIVES_COFFEE_01"));
}

} // namespace
} // namespace game
