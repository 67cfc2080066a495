#include "ui/popups/popups.h"

#include "ui/screen.h"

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

} // namespace
} // namespace game
