#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/input/pointer.h"
#include "engine/preferences.h"
#include "engine/scene/scenes.h"
#include "engine/web/web.h"
#include "framework/gamedata/authored.h"
#include "framework/server/accounts/device.h"
#include "framework/server/calls/call_engine.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/sound/music_service.h"
#include "game/city/city_progress_widget.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/hud/badges.h"
#include "game/hud/quillan_ui_system.h"
#include "game/hud/settings_menu.h"
#include "game/hud/values.h"
#include "game/money/gems.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/money/resources.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

using engine::Include;
using engine::SceneObject;

/// A games service that signs somebody in if it is told so, and counts.
struct GamesService final : engine::Object, IGamesService {
    void Activate() override {}
    void Authenticate(std::function<void(bool, const std::string&)> onDone) override {
        ++asked;
        isSignedIn = works;
        onDone(works, works ? "player" : "no");
    }
    bool IsAuthenticated() const override { return isSignedIn; }
    std::string UserId() const override { return "player"; }
    void SignOut() override {
        ++left;
        isSignedIn = false;
    }
    void ShowAchievements(std::function<void()> onClosed) override { onClosed(); }

    bool works = false, isSignedIn = false;
    int asked = 0, left = 0;
};

/// The HUD with all of the game's services, but with no city behind it.
class HudTest : public testing::Test {
protected:
    HudTest() {
        engine::Read(*AuthoredGameData().Find("gameData"), container->Get<QuillanGameStaticModel>());
        ui.Initialize();
        ui.ShowMainMenu();
        Pass(1);
    }
    ~HudTest() override {
        ui.Dispose();
        engine::Scenes::The().Clear();
    }

    engine::Owned<engine::Container> Everything() {
        auto all = engine::MakeOwned<engine::Container>();
        for (const char* name : {"DIKernelInstaller", "DIMessageBusInstaller", "DIJsonInstaller", "AudioInstaller",
                                 "GameDataInstaller", "DICoreServerInstaller", "DIUserControllerInstaller",
                                 "DIAuthenticationSystemInstaller", "DIAnalyticsControllerInstaller"})
            engine::Installer::Run(name, *all);
        all->Bind<IGamesService>().To(service);
        engine::Template::Get("scenes/Quillan - Game")->Install(*all);
        return all;
    }

    void Pass(double seconds) {
        constexpr double frame = 0.05;
        for (double left = seconds; left > 1e-9; left -= frame) {
            engine::FrameLoop::The().Step(frame);
            ui.Tick(static_cast<float>(frame));
        }
    }
    void Tap(const char* name) {
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        ASSERT_EQ(trouble, "");
        engine::Input::The().Add({.kind = engine::InputEvent::Kind::Down, .position = place});
        Pass(0.05);
        engine::Input::The().Add({.kind = engine::InputEvent::Kind::Up, .position = place});
        Pass(0.05);
    }
    template <class Event>
    void Tell(const Event& event) {
        container->Get<IMessageBus>().Notify(event);
    }
    SceneObject& At(const char* path) const { return *screen.Find(path, Include::Inactive); }
    const std::string& Text(const char* path) const { return At(path).Need<engine::Label>().Text(); }

    GamesService service;
    engine::Owned<engine::Container> container = Everything();
    SceneObject& screen = engine::Create("ui/game_screen", engine::Scenes::The().Make("Screen", *container));
    SceneObject& lessons = engine::Create("lessons", *screen.Parent());
    QuillanUISystem& ui = container->Get<QuillanUISystem>();
    QuillanMainMenu& hud = *ui.quillanMainMenu;
};

TEST_F(HudTest, CountsToNewValues) {
    Tell(MoneyBusEvent{.totalMoney = 5000});
    Tell(MoneyBalanceEvent{.balance = -300});
    Tell(GemsBusEvent{.total = 100});
    Pass(0.5);
    EXPECT_NE(Text("MoneyWidget/Label"), "5,000");
    Tell(GemsBusEvent{.total = 40});
    Pass(1.1);
    EXPECT_EQ(Text("MoneyWidget/Label"), "5,000");
    EXPECT_EQ(Text("MoneyBalanceWidget/Label"), "-300");
    EXPECT_EQ(Text("GemsWidget/Label"), "40");
}

TEST_F(HudTest, WhoeverReadsThatTheyHaveEnoughDoesHaveIt) {
    for (const double price : {697.25, 1.3e8, 2.25e9, 3e9}) { // cards make odd ones
        Tell(MoneyBusEvent{.totalMoney = price - 0.1});
        Pass(1.1);
        EXPECT_NE(Text("MoneyWidget/Label"), MoneyUtils::ToReadablePrice(price));
    }
}

TEST_F(HudTest, EnergyIsOnlyThereWhileThereIsSome) {
    const SceneObject& energy = At("EnergyWidget");
    EXPECT_FALSE(energy.IsActive());
    Tell(EnergyBusEvent{.used = 0, .capacity = 0});
    Tell(EnergyBusEvent{.used = 2, .capacity = 5});
    Pass(0.3);
    EXPECT_TRUE(energy.IsActive());
    EXPECT_EQ(Text("EnergyWidget/Label"), "3");
    Tell(EnergyBusEvent{.used = 0, .capacity = 0});
    Pass(0.1);
    Tell(EnergyBusEvent{.used = 0, .capacity = 4}); // while it slides out
    Pass(0.5);
    EXPECT_TRUE(energy.IsActive());
    EXPECT_EQ(energy.GetRect()->Corners(), At("EnergyArea").GetRect()->Corners());
    Tell(EnergyBusEvent{.used = 0, .capacity = 0});
    Pass(0.3);
    EXPECT_FALSE(energy.IsActive());
}

TEST_F(HudTest, ItsStarsAndItsBarShowHowFarTheCityIs) {
    constexpr struct {
        int steps;
        float from, to;
        int stars;
        float bar;
    } cases[] = {
        {0, 0, 0.7f, 0, 1},       // a city without steps is complete
        {4, 0, 1, 4, 1},          //
        {5, 0.3f, 0.8f, 4, 0},    // a new step was just reached
        {4, 1, 0.5f, 2, 0},       // lost again
        {5, 0.5f, 0.5f, 2, 0.5f}, //
    };
    auto& widget = At("ProgressWidget").Need<CityProgressWidget>();
    for (const auto& [steps, from, to, stars, bar] : cases) {
        widget.SetData(steps);
        widget.ShowProgress(from, false);
        Pass(0.3);
        Tell(CityProgressEvent{.progress = to});
        Pass(6);
        EXPECT_EQ(widget.UnlockedStepsCount(), stars) << steps << " steps, to " << to;
        EXPECT_NEAR(At("ProgressWidget/ProgressBar").Need<engine::Slider>().Value(), bar, 1e-5) << steps;
    }
}

TEST_F(HudTest, IsDrawnFromMemoryWhileNothingOnItChanges) {
    engine::Canvases::The().Refresh();
    for (int i = 0; i < 60; ++i) {
        Pass(0.05);
        EXPECT_EQ(engine::Canvases::The().Refresh(), 0) << "frame " << i;
    }
    Tell(GameMinuteEvent{.unifiedTime = 1305});
    EXPECT_EQ(engine::Canvases::The().Refresh(), 1);
    Tell(GameMinuteEvent{.unifiedTime = 1305});
    EXPECT_EQ(engine::Canvases::The().Refresh(), 0);
    At("VipWidget").SetActive(true); // which breathes
    engine::Canvases::The().Refresh();
    Pass(0.05);
    EXPECT_EQ(engine::Canvases::The().Refresh(), 1) << "its picture, not the HUD";
}

TEST_F(HudTest, ItsSidesLeaveForMenusAndComeBack) {
    const SceneObject& buttons = At("MainMenuBottomGroup");
    Tap("Button_settings");
    Pass(0.5);
    EXPECT_TRUE(ui.IsAnyMenuVisible());
    EXPECT_FALSE(buttons.IsActive());
    ui.Open("ManagementMenu"); // over the settings
    Pass(0.5);
    ui.HideTopMostMenu();
    Pass(0.5);
    EXPECT_FALSE(buttons.IsActive());
    Tap("CloseButton");
    Pass(0.5);
    EXPECT_TRUE(buttons.IsActive());
    EXPECT_EQ(buttons.GetRect()->Position(), glm::vec2(0));
}

TEST_F(HudTest, AButtonThatIsHeldOpensNothingWhenItsSideLeaves) {
    const glm::vec2 settings = engine::Pointers::FindTapPlace("Button_settings").place;
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Down, .position = settings, .finger = 1});
    Tap("Button_management");
    Pass(1);
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Up, .position = settings, .finger = 1});
    Pass(1);
    EXPECT_EQ(ui.TopMostMenu()->Host().Name(), "ManagementMenu");
    ui.HideTopMostMenu();
    Pass(1);
    Tap("Button_settings");
    Pass(1);
    EXPECT_EQ(ui.TopMostMenu()->Host().Name(), "SettingsMenu");
}

TEST_F(HudTest, LivesOnAfterItWasDisposed) {
    for (int i = 0; i < 2; ++i) {
        ui.Dispose();
        hud.RefreshAlertIndicators();
        ui.Initialize();
        ui.ShowMainMenu();
        Pass(0.5);
        At("ProgressWidget").Need<CityProgressWidget>().SetData(3);
        Tell(CityProgressEvent{.progress = 1});
        Tell(MoneyBusEvent{.totalMoney = 12});
        Pass(4);
        EXPECT_EQ(Text("MoneyWidget/Label"), "12");
        EXPECT_EQ(At("ProgressWidget").Need<CityProgressWidget>().UnlockedStepsCount(), 3);
        Tap("Button_settings");
        Pass(0.5);
        EXPECT_TRUE(ui.IsAnyMenuVisible());
    }
}

TEST_F(HudTest, TheBackKeyAsksEvenIfAnotherMenuIsMissing) {
    ui.Dispose();
    At("SupportPopup").Destroy();
    ui.Initialize();
    engine::Input::The().Press(engine::Key::Escape);
    Pass(0.5);
    const Menu* question = ui.TopMostMenu();
    ASSERT_TRUE(question);
    EXPECT_TRUE(question->IsVisible());
    EXPECT_EQ(question->Host().Name(), "BinaryChoicePopup");
}

TEST_F(HudTest, AQuestionIsAnsweredThoughALessonBeginsInTheSameMoment) {
    engine::Input::The().Press(engine::Key::Escape);
    Pass(0.5);
    container->Get<FilteredInputModule>().clickableObject = "Button_settings";
    Tap("NoButton");
    Pass(1);
    EXPECT_FALSE(ui.IsAnyMenuVisible());
}

// Notices

TEST_F(HudTest, EachReachedGoalIsTold) {
    const SceneObject& notice = At("QuestNotificationWidget");
    const auto face = [&] {
        return notice.Find("Icon/CriminalIcon", Include::Inactive)->Need<engine::Image>().Sprite();
    };
    ui.ShowQuestNotification({0, "C01_WANTED_THEFT"});
    Pass(1);
    EXPECT_TRUE(notice.IsActive());
    const engine::Sprite first = face();
    Pass(2.1); // now it slides away
    ui.ShowQuestNotification({1, "C01_WANTED_FORGERY"});
    Pass(1);
    EXPECT_TRUE(notice.IsActive());
    EXPECT_NE(face().Name(), first.Name());
    Pass(4);
    EXPECT_FALSE(notice.IsActive());

    ui.ShowQuestNotification({0, "C01_WANTED_THEFT"});
    ui.Open("SettingsMenu");
    Pass(10);
    ui.HideTopMostMenu();
    Pass(2);
    EXPECT_TRUE(notice.IsActive()) << "nobody has seen it behind the menu";
    Pass(2);
    EXPECT_FALSE(notice.IsActive());

    ui.ShowQuestNotification({0, "C01_WANTED_THEFT"});
    ui.Open("SpecialCriminalMenu");
    Pass(2);
    ui.HideTopMostMenu();
    Pass(1);
    EXPECT_FALSE(notice.IsActive()) << "it stood in that menu";
}

TEST_F(HudTest, TellsOfADepartmentOnceNoMenuIsOpenAndAsItIsByThen) {
    auto& zones = container->Get<ZonesSystem>();
    ZoneQuillanController& zone = *zones.Create("C01_ENERGY", "C01_ENERGY");
    const SceneObject& notice = At("ConstructionNotificationWidget");
    ui.Open("SettingsMenu");
    Pass(0.5);
    ui.AddNewDepartmentBuiltNotification(zone);
    ui.AddNewDepartmentBuiltNotification(zone);
    ui.ShowPendingContructionNotifications();
    Pass(0.5);
    EXPECT_FALSE(notice.IsActive());
    zone.model.level = 1;
    ui.HideTopMostMenu();
    Pass(0.5);
    EXPECT_TRUE(notice.IsActive());
    EXPECT_TRUE(At("ConstructionNotificationWidget/Built").IsActive());
    EXPECT_FALSE(At("ConstructionNotificationWidget/Building").IsActive());
    Pass(3.6);
    EXPECT_TRUE(notice.IsActive()) << "the second one";
    Pass(3.6);
    EXPECT_FALSE(notice.IsActive());
}

// Badges

TEST_F(HudTest, BadgesTellWhereThereIsSomethingToDo) {
    const SceneObject& badge = At("Button_management/Badge");
    const auto isSeen = [&] {
        hud.RefreshAlertIndicators();
        return badge.Need<engine::Image>().IsEnabled();
    };
    auto& zones = container->Get<ZonesSystem>();
    auto& money = container->Get<MoneyService>();
    ZoneQuillanController& department = *zones.Create("C01_ENERGY", "C01_ENERGY");
    EXPECT_FALSE(isSeen()) << "no elements";
    department.hierarchy.Add(*zones.Create("C01_ENERGY_GENERATOR_01", "C01_ENERGY_GENERATOR"));
    EXPECT_FALSE(isSeen()) << "no money";
    money.AddMoney(department.money.CalculateBuildCost(1), "test");
    EXPECT_TRUE(isSeen());
    department.model.level = 1;
    EXPECT_FALSE(isSeen()) << "built";
}

TEST_F(HudTest, AButtonWithoutAMenuHasNoBadge) {
    auto& cities = container->Get<CitySystem>();
    cities.Initialize();
    cities.FindCity(2)->progress.Unlock();
    auto& button = At("Button_cities").Need<ButtonBase>();
    for (const bool hasMenu : {false, true}) {
        button.SetInteractable(hasMenu);
        hud.RefreshAlertIndicators();
        EXPECT_EQ(At("Button_cities/Badge").Need<engine::Image>().IsEnabled(), hasMenu);
    }
    cities.FindCity(2)->progress.Visit();
    hud.RefreshAlertIndicators();
    EXPECT_FALSE(At("Button_cities/Badge").Need<engine::Image>().IsEnabled());
}

TEST_F(HudTest, ABadgeMayStandAnywhere) {
    struct Always final : IBadgeConditional {
        bool ShouldBadgeBeVisible() const override { return true; }
    };
    SceneObject& badge = engine::Create("ui/parts/badge", At("MoneyWidget"));
    badge.Add<Always>();
    auto& indicator = badge.Need<AlertIndicator>();
    indicator.Initialize();
    indicator.Refresh();
    EXPECT_TRUE(badge.Need<engine::Image>().IsEnabled());
}

// Settings

TEST_F(HudTest, SettingsMuteMusicAndSounds) {
    const IVolume* const volumes[] = {&container->Get<IMusicService>(), &container->Get<ISoundService>()};
    Tap("Button_settings");
    Pass(0.5);
    for (const bool isMuted : {true, false}) {
        Tap("MusicCheckbox");
        Tap("SoundCheckbox");
        Pass(0.5);
        for (const IVolume* volume : volumes) EXPECT_EQ(volume->IsMuted(), isMuted);
    }
}

TEST_F(HudTest, TheAccountsSwitchShowsWhatCameOfIt) {
    const auto isOn = [&] { return At("GameCenterWidget/Toggle").Need<ToggleButton>().isOn; };
    service.isSignedIn = true;
    Tap("Button_settings");
    Pass(1);
    EXPECT_TRUE(isOn());
    EXPECT_EQ(service.asked, 0) << "it only shows who is signed in";
    Tap("Toggle");
    Pass(1);
    EXPECT_FALSE(isOn());
    EXPECT_EQ(service.left, 1);
    Tap("Toggle"); // which fails
    Pass(2);
    EXPECT_FALSE(isOn());
    EXPECT_EQ(service.asked, 1);
    EXPECT_EQ(service.left, 1);
}

TEST_F(HudTest, WhoeverSignsInTakesTheStationAlong) {
    constexpr const char* server = "https://server.invalid/";
    std::string asked;
    engine::Web::The().AnswerFrom(server, [&asked](const engine::WebRequest& request) {
        asked += request.url.substr(request.url.find("User/")) + " ";
        const bool isLinked = asked != "User/CheckLink "; // at first nobody has that account
        return engine::WebReply{.body = isLinked ? R"({"result":1})" : R"({"result":2,"errorCode":1902})"};
    });
    container->Get<IWebCallEngine>().Initialize();
    service.works = true;
    Tap("Button_settings");
    Pass(1);
    Tap("Toggle");
    Pass(1);
    engine::Web::The().AnswerFrom(server, nullptr);
    EXPECT_EQ(asked, "User/CheckLink User/UpdateLink ");
    EXPECT_EQ(ui.TopMostMenu()->Host().Name(), "SimplePopup");
}

// Values in menus

TEST_F(HudTest, AValueIsShownWithWhatChangesIt) {
    SceneObject& row = engine::Create("ui/parts/zone/stat", screen);
    auto& stat = row.Need<StatDisplayerWidget>();
    const auto read = [&row]() -> std::string {
        if (!row.IsActive()) return "hidden";
        const SceneObject* change = row.Find("Values/DeltaValueLabel");
        return row.Find("Values/CurrentValueLabel")->Need<engine::Label>().Text() +
               (change ? " " + change->Need<engine::Label>().Text() : "");
    };
    stat.ShowInt(3, 3);
    EXPECT_EQ(read(), "3");
    stat.ShowInt(0, 0);
    EXPECT_EQ(read(), "hidden");
    stat.ShowInt(1200, 1000);
    EXPECT_EQ(read(), "1,200 -200");
    stat.ShowPercentage(0.25f, 0.3f);
    EXPECT_EQ(read(), "25% +5%");
    stat.ShowMoney(0.5, 0.9);
    EXPECT_EQ(read(), "hidden");
    stat.ShowMoney(100, 250);
    EXPECT_EQ(read(), "100 +150");
}

} // namespace
} // namespace game
