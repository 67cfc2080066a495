#include "framework/ui/menu/menu_controller.h"

#include "engine/base/log.h"
#include "engine/machine/machine.h"
#include "framework/start/kernel.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/screen.h"

namespace game {
namespace {

std::string told;

/// Tells what happens to it. It takes 0.2 s to come and to go.
struct TestMenu : Menu {
    void SubscribeToEventsInternal() override { Tell("hears"); }
    void UnSubscribeToEventsInternal() override { Tell("deaf"); }
    engine::Tween ShowInternal() override { return engine::Sequence(*this).AppendInterval(0.2f); }
    engine::Tween HideInternal() override { return engine::Sequence(*this).AppendInterval(0.2f); }
    void PreShow() override { Tell("preshow"); }
    void PostShow() override { Tell("postshow"); }
    void PreHide() override { Tell("prehide"); }
    void PostHide() override { Tell("posthide"); }
    void Refresh() override { ++refreshed; }
    void Tell(const char* what) { told += Host().Name() + ":" + what + " "; }
    int refreshed = 0;
};

struct TellingUISystem : UISystem {
    void InitializeInternal() override {
        for (TestMenu* menu : menus) {
            menu->Initialize();
            menu->HideInstantly();
        }
    }
    void DisposeInternal() override {
        for (TestMenu* menu : menus) menu->Dispose();
    }
    void OnMenuShowStarted(Menu& menu) override { Tell("showing:", menu); }
    void OnMenuShowFinished(Menu& menu) override { Tell("shown:", menu); }
    void OnMenuHideStarted(Menu& menu) override { Tell("hiding:", menu); }
    void OnMenuHideFinished(Menu& menu) override { Tell("hidden:", menu); }
    void OnLastMenuClosed() override { told += "last "; }
    void ShowCloseGamePopup() override { told += "quit? "; }
    void Tell(const char* what, const Menu& menu) { told += what + menu.Host().Name() + " "; }
    std::vector<TestMenu*> menus;
};

struct TestController : MenuController<TestMenu> {
    void PreShow() override { told += "C:preshow "; }
    void PostShow() override { told += "C:postshow "; }
    void PreHide() override { told += "C:prehide "; }
    void PostHide() override { told += "C:posthide "; }
    void SubscribeToEventsInternal() override { told += "C:hears "; }
    void UnSubscribeToEventsInternal() override { told += "C:deaf "; }
};

class MenuTest : public ScreenTest<TellingUISystem> {
protected:
    MenuTest() : ScreenTest({"DIEventSystemInstaller", "DIUIInstaller"}) {
        container->Bind<TestMenu>().To(a);
        ui.menus = {&a, &b};
        ui.Initialize();
        told.clear();
    }

    TestMenu& Make(const char* name) {
        engine::SceneObject& object = scene.AddChild(name);
        object.Add<engine::Canvas>();
        object.Add<engine::CanvasGroup>();
        return object.Add<TestMenu>();
    }
    /// What is told meanwhile.
    std::string Pass(double seconds) {
        told.clear();
        ScreenTest::Pass(seconds);
        return std::move(told);
    }
    void Open(Menu& menu) {
        ui.ShowMenu(menu);
        Pass(0.4);
    }

    TestMenu &a = Make("A"), &b = Make("B");
};

TEST_F(MenuTest, TheStackChangesAtOnceAndTheLooksFromTheNextFrameOn) {
    ui.ShowMenu(a);
    EXPECT_EQ(ui.TopMostMenu(), &a);
    EXPECT_EQ(told, "");
    EXPECT_FALSE(a.Host().IsActive());
    EXPECT_EQ(Pass(0.1), "showing:A A:preshow ");
    EXPECT_TRUE(a.IsTransitioning() && a.Host().IsActive() && !a.IsVisible());
    EXPECT_EQ(Pass(0.3), "A:postshow A:hears shown:A ");
    EXPECT_TRUE(a.IsVisible() && a.HasFocus());

    ui.ShowMenu(b);
    EXPECT_EQ(Pass(0.4), "showing:B B:preshow B:postshow B:hears shown:B "); // A stays as it is
    EXPECT_TRUE(a.HasFocus());
    EXPECT_EQ(a.SortingOrder(), 100);
    EXPECT_EQ(b.SortingOrder(), 200);

    ui.HideTopMostMenu();
    EXPECT_EQ(ui.TopMostMenu(), &a);
    EXPECT_EQ(Pass(0.4), "B:deaf hiding:B B:prehide B:posthide hidden:B A:deaf A:hears ");
    ui.HideTopMostMenu();
    EXPECT_EQ(told, "last ");
    EXPECT_EQ(Pass(0.4), "A:deaf hiding:A A:prehide A:posthide hidden:A ");
}

TEST_F(MenuTest, ShowsWhatIsNewEverySecondUnlessItIsCovered) {
    const auto refreshed = [this](double seconds) {
        a.refreshed = 0;
        Pass(seconds);
        return a.refreshed;
    };
    ui.ShowMenu(a);
    EXPECT_EQ(refreshed(0.1), 1) << "before it appears";
    Pass(0.4);
    EXPECT_EQ(refreshed(3), 3);
    Open(b);
    EXPECT_EQ(refreshed(3), 0);
    ui.HideTopMostMenu();
    EXPECT_EQ(refreshed(0.4), 1) << "nobody waits for a second then";
}

/// Two fingers can do that. Else the one that nobody can close yet covers the other.
TEST_F(MenuTest, OfTwoMenusOpenedTogetherTheTopOneIsDrawnLast) {
    ui.ShowMenu(a);
    ui.ShowMenu(b);
    Pass(0.4);
    EXPECT_EQ(ui.TopMostMenu(), &b);
    EXPECT_LT(a.SortingOrder(), b.SortingOrder());
}

TEST_F(MenuTest, WhatIsRefusedStillCompletes) {
    Open(a);
    Open(b);
    int completed = 0;
    const auto count = [&completed] { ++completed; };
    ui.ShowMenu(a).OnComplete(count); // it is there
    ui.HideMenu(a).OnComplete(count); // it isn't on top
    a.Show().OnComplete(count);       // it is visible
    EXPECT_EQ(Pass(0.1), "");
    ui.HideMenu(b);
    Pass(0.1);
    b.Show().OnComplete(count); // it is on its way out
    b.Hide().OnComplete(count);
    ui.HideMenu(b).OnComplete(count); // it isn't on the stack any more
    Pass(0.4);
    EXPECT_EQ(completed, 6);
    EXPECT_TRUE(a.IsVisible() && !b.IsVisible());
}

TEST_F(MenuTest, AMenuAskedToGoInTheFrameInWhichItWasAskedToComeGoesAfterItHasCome) {
    const auto owned = container->Make<TestController>();
    TestController& controller = *owned;
    controller.ShowMenu().Detach();
    controller.HideMenu().Detach();
    EXPECT_EQ(told, "C:preshow C:hears ");
    Pass(1);
    EXPECT_FALSE(a.IsVisible() || a.Host().IsActive());
    EXPECT_EQ(ui.TopMostMenu(), nullptr);
    controller.ShowMenu().Detach();
    Pass(0.4);
    EXPECT_TRUE(a.IsVisible());
    // And the other way round.
    controller.HideMenu().Detach();
    controller.ShowMenu().Detach();
    Pass(1);
    EXPECT_TRUE(a.IsVisible());
}

TEST_F(MenuTest, AMenuClosedTwiceTakesNoneWithIt) {
    const auto controller = container->Make<TestController>();
    Open(b);
    Open(a);
    controller->HideMenu().Detach();
    controller->HideMenu().Detach();
    Pass(1);
    EXPECT_EQ(ui.TopMostMenu(), &b);
}

TEST_F(MenuTest, AMenuDestroyedWhileItIsOpenShutsNoneIn) {
    TestMenu& c = Make("C");
    c.Initialize();
    c.HideInstantly();
    Open(a);
    Open(c);
    c.Host().Destroy();
    Pass(0.1);
    ui.HideTopMostMenu();
    Pass(0.4);
    EXPECT_FALSE(a.IsVisible());
}

TEST_F(MenuTest, AMenuThatWaitsToOpenDoesNotOpenAfterAJourney) {
    const auto controller = container->Make<TestController>();
    Open(a);
    controller->HideMenu().Detach();
    controller->ShowMenu().Detach();
    ui.Dispose();
    controller->Dispose();
    EXPECT_EQ(Pass(1), "");
    EXPECT_EQ(ui.TopMostMenu(), nullptr);
}

TEST_F(MenuTest, TravelWithAMenuOpenLeavesNothingBehind) {
    Open(a);
    ui.ShowMenu(b);
    Pass(0.1); // half way up
    ui.Dispose();
    ui.Initialize();
    EXPECT_EQ(ui.TopMostMenu(), nullptr);
    Pass(1);
    EXPECT_FALSE(a.Host().IsActive() || b.Host().IsActive());
    EXPECT_FALSE(a.IsVisible() || a.HasFocus() || b.IsVisible() || b.IsTransitioning() || b.IsSubscribedToEvents());
    Open(b);
    EXPECT_TRUE(b.IsVisible());
    EXPECT_EQ(b.SortingOrder(), 100);
    Open(a);
    std::string complaints;
    const auto before = engine::log::Listen([&complaints](engine::LogLevel level, std::string_view text) {
        if (level != engine::LogLevel::Info) complaints += text;
    });
    a.OnAndroidBackButtonClicked();
    engine::log::Listen(before);
    EXPECT_EQ(complaints, "") << "its close button is heard once";
    EXPECT_EQ(ui.TopMostMenu(), &b);
}

TEST_F(MenuTest, TheBackKeyClosesTheTopMenuOrAsksToQuitUnlessTheFilterForbidsIt) {
    const auto back = [this] {
        engine::Input::The().Press(engine::Key::Escape);
        return Pass(0.5);
    };
    auto& filter = container->Get<FilteredInputModule>();
    Open(a);
    filter.clickableObject = "MapButton";
    EXPECT_EQ(back(), "");
    filter.clickableObject = "BackButton";
    EXPECT_EQ(back(), "last A:deaf hiding:A A:prehide A:posthide hidden:A ");
    filter.clickableObject = "";
    EXPECT_EQ(back(), "quit? ");
}

TEST_F(MenuTest, TheBackKeyReachesNothingBehindALoadingScreen) {
    struct Cover : engine::Component, ICover {};
    engine::SceneObject& cover = scene.AddChild("Cover");
    cover.Add<Cover>();
    for (const char* expected : {"", "quit? "}) {
        engine::Input::The().Press(engine::Key::Escape);
        EXPECT_EQ(Pass(0.1), expected);
        cover.SetActive(false);
    }
}

TEST_F(MenuTest, WithoutANotchTheTopBarMovesIntoItsRoom) {
    const auto& topBar = *scene.Children()[2]->GetRect();
    EXPECT_EQ(topBar.Position(), glm::vec2(0, 80));
    engine::Screen::The().SetTopInset(100);
    ui.Initialize();
    engine::Screen::The().SetTopInset(0);
    EXPECT_EQ(topBar.Position(), glm::vec2(0, 0));
}

TEST_F(MenuTest, InnerCanvasesKeepTheirDistance) {
    auto& inner = a.Host().AddChild("Inner").Add<engine::Canvas>();
    inner.SetSorting("UI", 5);
    a.ChangeSortOrder("UI", 100);
    EXPECT_EQ(inner.SortingOrder(), 105);
    a.ChangeSortOrder("UI", 300);
    EXPECT_EQ(inner.SortingOrder(), 305);
}

TEST_F(MenuTest, MachinesOpenMenusAndWriteOnThem) {
    auto& label = b.Host().AddChild("Line").Add<engine::Label>();
    label.Host().Add<engine::CanvasGroup>();
    const auto& bar = b.Host().AddChild("Bar").Add<engine::Image>();
    auto& machine = scene.AddChild("Lesson").Add<engine::Machine>(engine::MachineFile::Read("test", R"(
Start: ShowMenuUIAction("B") | F -> Write
Write: UIAnimateTextAction("B/Line", "Good morning", 12) | F -> Fade
Fade:  UIAnimationFadeOutAction(0.2, "B/Line"); UIAnimateSliderValue("B/Line", 5, 1)
       ; UIAnimatedImageFill("B/Bar", 0.5, 0.1) | F -> Close
Close: HideMenuUIAction("B") | F -> Over
Over:  | end)"));
    machine.Enable();
    const auto state = [&] { return machine.CurrentState()->name; };
    Pass(0.2);
    EXPECT_EQ(state(), "Start");
    EXPECT_EQ(ui.TopMostMenu(), &b);
    Pass(0.6);
    EXPECT_EQ(state(), "Write");
    EXPECT_GT(label.VisibleCharacters(), 2);
    EXPECT_LT(label.VisibleCharacters(), 9);
    Pass(0.6);
    EXPECT_EQ(state(), "Fade"); // there is no slider to wait for
    EXPECT_GT(label.VisibleCharacters(), 1000) << "a longer text may follow";
    Pass(0.3);
    EXPECT_FALSE(label.Host().IsActive());
    EXPECT_EQ(bar.FillAmount(), 0.5f);
    Pass(0.5);
    EXPECT_EQ(state(), "Over");
    EXPECT_EQ(ui.TopMostMenu(), nullptr);
}

} // namespace
} // namespace game
