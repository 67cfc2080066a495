#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/input/pointer.h"
#include "engine/text/localization.h"
#include "framework/game_settings.h"
#include "framework/server/error_codes.h"
#include "framework/start/app.h"
#include "framework/ui/covers/login_popups.h"
#include "framework/ui/covers/second_window.h"
#include "framework/ui/screen.h"

namespace game {
namespace {

using engine::Text;

/// The start scene of the real game.
class StartTest : public testing::Test {
protected:
    static void Pass(double seconds) {
        for (; seconds > 1e-9; seconds -= 0.05) engine::FrameLoop::The().Step(0.05);
    }
    template <class T>
    static T* Find() {
        return engine::Scenes::The().Root().GetBelow<T>(engine::Include::Inactive);
    }
    static std::string Seen(const char* label) {
        const auto* object = engine::Scenes::The().Root().Find(label);
        return object ? object->Get<engine::Label>()->Text() : "";
    }
    void FailLogin(int errorCode) {
        app.Project().Get<IMessageBusGlobalSubscriber>().Notify(LoginErrorEvent{.result = 0, .errorCode = errorCode});
        Pass(0.4);
    }

    App app;
};

TEST_F(StartTest, TheSplashScreenStaysUntilTheGameCanBeSeen) {
    Pass(0.1);
    const engine::Ref<SplashScreen> splash = Find<SplashScreen>();
    bool hasFilled = false;
    for (int frame = 0; splash && frame < 100; ++frame) {
        const bool isGameThere = engine::Scenes::The().Find("City_01") != nullptr;
        EXPECT_TRUE(isGameThere || splash->Host().IsActive());
        hasFilled |= splash->Progress() == 1;
        Pass(0.05);
    }
    EXPECT_TRUE(hasFilled);
    EXPECT_FALSE(splash) << "it has gone with its scene";
}

TEST_F(StartTest, TheSplashScreenGoesEvenIfItIsAskedToWhileItComes) {
    Pass(0.1);
    const engine::Ref<SplashScreen> splash = Find<SplashScreen>();
    app.Project().Get<Kernel>().MarksLoadingScreenAsShown(); // as when another one was faster
    Pass(3);
    EXPECT_FALSE(splash);
}

TEST_F(StartTest, ABrokenSplashScreenKeepsNobodyOut) {
    engine::Scenes::The().Root().Find("Tip", engine::Include::Inactive)->Destroy();
    Pass(5);
    EXPECT_TRUE(engine::Scenes::The().Find("City_01"));
    EXPECT_FALSE(engine::Scenes::The().Find("Start"));
}

TEST_F(StartTest, AFailedLoginIsAnsweredByItsPopup) {
    FailLogin(ErrorCodes::None);
    EXPECT_EQ(Seen("ErrorCode"), "");
    FailLogin(4);
    EXPECT_EQ(Seen("ErrorCode"), "Error 4");
    EXPECT_EQ(Seen("LoginErrorPopup/Container/Message"), Text("UI_LOGIN_ERROR_MESSAGE"));
    Find<LoginErrorPopup>()->SetData(ErrorCodes::ProxyError);
    EXPECT_EQ(Seen("LoginErrorPopup/Container/Message"), Text("UI_PROXY_ERROR"));
    Pass(1);
    EXPECT_FALSE(Find<LoginErrorPopup>()->HasJustOpened()) << "its button wouldn't answer whoever taps on and on";
}

TEST_F(StartTest, ANewerVersionIsOfferedInTheStore) {
    app.Project().Get<GameSettings>().URL_GOOGLE_PLAY = "https://example.com";
    Pass(0.5);
    FailLogin(ErrorCodes::ClientVersionRequireUpdate);
    EXPECT_EQ(Seen("ErrorCode"), "");
    std::string opened;
    const auto before = engine::log::Listen([&opened](engine::LogLevel, std::string_view text) {
        if (text.starts_with("Opening ")) opened = text;
    });
    Find<NewVersionPopup>()->OnAndroidBackButtonClicked(); // there is no way round it
    const auto [place, trouble] = engine::Pointers::FindTapPlace("DownloadButton");
    EXPECT_EQ(trouble, "");
    for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
        engine::Input::The().Add({.kind = kind, .position = place});
    Pass(0.1);
    engine::log::Listen(before);
    EXPECT_THAT(opened, testing::StartsWith("Opening https://"));
}

TEST(SecondWindowTest, SaysThatTheGameIsOpenAndEnds) {
    ASSERT_TRUE(engine::LockSaveFolder());
    EXPECT_FALSE(engine::LockSaveFolder());
    struct Program : engine::Object {
        void End() { hasEnded = true; }
        bool hasEnded = false;
    } program;
    engine::AppEvents::The().quitting.Add(engine::On<&Program::End>(program));
    SecondWindow message;
    engine::FrameLoop::The().Step(0.1);
    using Kind = engine::InputEvent::Kind;
    for (const Kind kind : {Kind::Down, Kind::Up}) {
        const auto button = engine::Pointers::FindTapPlace("CloseButton");
        engine::Input::The().Add({.kind = kind, .position = button.place});
        engine::FrameLoop::The().Step(0.1);
    }
    EXPECT_TRUE(program.hasEnded);
}

} // namespace
} // namespace game
