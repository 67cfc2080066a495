#include "framework/ui/menu/popups.h"

#include "engine/text/localization.h"
#include "framework/ui/screen.h"

namespace game {
namespace {

class PopupsTest : public ScreenTest<UISystem> {
protected:
    PopupsTest() : ScreenTest({"AudioInstaller", "DIEventSystemInstaller", "DIUIInstaller", "PopupsInstaller"}) {
        for (const char* name : {"binary_choice_popup", "simple_popup", "loading_popup", "support_popup"})
            engine::Create(std::string("ui/") + name, scene);
        ui.Initialize();
        choice.Initialize();
        simple.Initialize();
        loading.Initialize();
        support.Initialize();
    }

    std::function<void()> Tell(const char* what) {
        return [this, what] { told += what; };
    }
    engine::Flow<> ReadModal() {
        co_await simple.ShowModalMenu("The fair is over", "See you next time!");
        told += "read ";
    }
    std::string Shown() const {
        const Menu* top = ui.TopMostMenu();
        return top ? top->Host().Find("Message")->Get<engine::Label>()->Text() : "";
    }

    BinaryChoicePopupController& choice = container->Get<BinaryChoicePopupController>();
    SimplePopupController& simple = container->Get<SimplePopupController>();
    LoadingPopupController& loading = container->Get<LoadingPopupController>();
    SupportPopupController& support = container->Get<SupportPopupController>();
    std::string told;
};

TEST_F(PopupsTest, YesLeavesTheQuestionOpenAndNoClosesIt) {
    choice.ShowMenu("Hold on!", "Leave?", Tell("yes "), Tell("no "));
    Pass(0.4);
    Tap("YesButton");
    Pass(0.4);
    EXPECT_EQ(told, "yes ");
    Tap("NoButton");
    Pass(0.5);
    EXPECT_EQ(told, "yes no ");
    EXPECT_EQ(Shown(), "");
}

TEST_F(PopupsTest, ADoubleClickOnWhatAsksAQuestionIsNoAnswer) {
    const auto ask = [this] {
        choice.ShowMenu("Hold on!", "Leave?", Tell("yes "), Tell("no "));
        Pass(0.4);
    };
    ask();
    const glm::vec2 yes = engine::Pointers::FindTapPlace("YesButton").place;
    Tap("NoButton");
    Pass(1);
    const auto tap = [&] {
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up}) Touch(kind, yes);
        Pass(0.05, 0.05);
    };
    tap();
    ask();
    tap();
    EXPECT_EQ(told, "no ");
    Pass(0.6);
    tap();
    EXPECT_EQ(told, "no yes ");
}

TEST_F(PopupsTest, OneMessageMayFollowAnother) {
    const auto next = [this] { simple.ShowMenu("2", "second", Tell("two ")).Detach(); };
    simple.ShowMenu("1", "first", next).Detach();
    Pass(0.4);
    EXPECT_EQ(Shown(), "first");
    for (const char* expected : {"", "two ", "two "}) { // each callback runs once
        Tap("CloseButton");
        Pass(0.8);
        EXPECT_EQ(told, expected);
        if (told.empty()) continue;
        EXPECT_EQ(Shown(), "");
        simple.ShowMenu("3", "third").Detach();
        Pass(0.4);
    }
}

TEST_F(PopupsTest, AModalMessageHoldsItsFlowUntilItHasDisappeared) {
    ReadModal().Detach();
    Pass(2);
    EXPECT_EQ(told, "");
    engine::Input::The().Press(engine::Key::Escape);
    Pass(0.2);
    EXPECT_EQ(told, "");
    Pass(0.3);
    EXPECT_EQ(told, "read ");
}

TEST_F(PopupsTest, TheEndOfAWaitClosesNoOtherMenu) {
    loading.ShowMenu("Connecting", "One moment.").Detach();
    Pass(0.4);
    engine::Input::The().Press(engine::Key::Escape); // the player closes it before the answer comes
    Pass(0.4);
    support.ShowMenu("Purchase failed", "Write to us.");
    Pass(0.4);
    loading.HideMenu().Detach();
    Pass(0.4);
    EXPECT_EQ(Shown(), "Write to us.");

    loading.ShowMenu("Connecting", "One moment.").Detach();
    Pass(0.4);
    simple.ShowMenu("Hello", "Covers the wait.").Detach();
    Pass(0.4);
    loading.HideMenu().Detach();
    Pass(0.4);
    EXPECT_EQ(Shown(), "Covers the wait.");
    Tap("CloseButton");
    Pass(1);
    EXPECT_EQ(Shown(), "Write to us.") << "the wait went as soon as it could be seen";
}

TEST_F(PopupsTest, AWaitThatIsOverBeforeItCouldBeShownNeverIs) {
    loading.ShowMenu("Connecting", "the first").Detach();
    Pass(0.4);
    loading.HideMenu().Detach();
    loading.ShowMenu("Connecting", "the second").Detach(); // waits until the first has gone
    loading.HideMenu().Detach();
    Pass(2);
    EXPECT_EQ(Shown(), "");
    EXPECT_FALSE(scene.Find("LoadingPopup"));
}

TEST_F(PopupsTest, AQuestionIsAnsweredOnce) {
    support.ShowMenu("Purchase failed", "Write to us.");
    Pass(0.4);
    choice.ShowMenu("Hold on!", "Leave?", Tell("yes "), Tell("no "));
    Pass(0.4);
    choice.OnCancelButtonClicked();
    choice.OnCancelButtonClicked();
    choice.OnConfirmButtonClicked();
    Pass(1);
    EXPECT_EQ(told, "no ");
    EXPECT_EQ(Shown(), "Write to us.") << "the menu below stays";
}

TEST_F(PopupsTest, AMessageKeepsItsTextAndCallbackUntilItHasGone) {
    simple.ShowMenu("1", "first", Tell("one ")).Detach();
    Pass(0.4);
    Tap("CloseButton");
    Pass(0.1);
    simple.ShowMenu("2", "second", Tell("two ")).Detach();
    const engine::SceneObject* popup = scene.Find("SimplePopup");
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->Find("Message")->Get<engine::Label>()->Text(), "first");
    Pass(1);
    EXPECT_EQ(told, "one ");
    EXPECT_EQ(Shown(), "second");
    Tap("CloseButton");
    Pass(1);
    EXPECT_EQ(told, "one two ");
}

TEST_F(PopupsTest, OpenOnesFollowTheLanguage) {
    auto& texts = engine::Localization::The();
    simple.ShowMenu("Mochi", engine::Text("UI_ARE_YOU_SURE")).Detach();
    Pass(0.4);
    texts.SwitchLanguage("DE");
    EXPECT_EQ(Shown(), engine::Text("UI_ARE_YOU_SURE"));
    EXPECT_EQ(scene.Find("Title")->Get<engine::Label>()->Text(), "Mochi") << "nobody knows another word for it";
    texts.SwitchLanguage("EN");
    EXPECT_EQ(Shown(), engine::Text("UI_ARE_YOU_SURE"));
}

TEST_F(PopupsTest, TheGameBehindIsDimmedSlowlyEvenTheFirstTime) {
    simple.ShowMenu("1", "first").Detach();
    Pass(0.1);
    const auto& dimming = *scene.Find("SimplePopup/BlackBackground")->Get<engine::CanvasGroup>();
    EXPECT_LT(dimming.Alpha(), 0.9f);
    Pass(0.4);
    EXPECT_EQ(dimming.Alpha(), 1);
}

} // namespace
} // namespace game
