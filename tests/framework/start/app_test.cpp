#include "framework/start/app.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/start/restart_manager.h"

namespace game {
namespace {

/// Boots the real game.
class AppTest : public testing::Test {
protected:
    AppTest() {
        engine::log::Listen([this](engine::LogLevel, std::string_view text) { told.emplace_back(text); });
        app.emplace();
    }
    ~AppTest() override {
        app.reset();
        engine::log::Listen({});
    }
    static void Advance(double seconds) {
        for (; seconds > 0; seconds -= 0.02) engine::FrameLoop::The().Step(0.02);
    }

    static void StayAway(double seconds) {
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(seconds);
        engine::AppEvents::The().paused.Raise(false);
        Advance(5);
    }
    bool HasBooted() {
        const auto found = std::find(told.begin(), told.end(), "#Kernel# Starting kernel initial tasks.");
        const bool has = found != told.end();
        told.clear();
        return has;
    }
    static bool IsInGame() {
        return engine::Scenes::The().IsLoaded("Quillan - Game") && !engine::Scenes::The().IsLoaded("Start");
    }

    std::vector<std::string> told;
    std::optional<App> app;
};

TEST_F(AppTest, GetsFromTheStartSceneIntoTheGame) {
    EXPECT_TRUE(HasBooted());
    Advance(5);
    EXPECT_TRUE(IsInGame());
    const auto& kernel = app->Project().Get<Kernel>();
    EXPECT_FALSE(kernel.ChangingMainScene());
    EXPECT_EQ(kernel.CurrentScene()->id, 1);
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

TEST_F(AppTest, AMinuteAwayRestartsTheGame) {
    Advance(5);
    HasBooted();
    StayAway(59);
    EXPECT_FALSE(HasBooted());
    const engine::Ref<engine::SceneObject> game = engine::Scenes::The().Find("Quillan - Game");
    StayAway(60);
    EXPECT_TRUE(HasBooted());
    EXPECT_FALSE(game) << "everything is loaded anew";
    EXPECT_TRUE(IsInGame());
    EXPECT_FALSE(app->Project().Get<RestartManager>().IsRestarting());
}

TEST_F(AppTest, AMinuteAwayDuringTheStartGivesOneCity) {
    Advance(0.3);
    StayAway(60);
    const auto isCity = [](const auto& scene) { return scene->Name() == "City_01"; };
    EXPECT_EQ(std::ranges::count_if(engine::Scenes::The().Root().Children(), isCity), 1);
    EXPECT_TRUE(IsInGame());
}

/// Else it would go on with what it knew, though another device may have played since.
TEST_F(AppTest, AMinuteAwayWhileTheGameIsBeingEnteredBeginsANewOneToo) {
    while (!engine::Scenes::The().IsLoaded("Quillan - Game")) Advance(0.02);
    EXPECT_TRUE(engine::Scenes::The().IsLoaded("Start"));
    const engine::Ref<engine::SceneObject> game = engine::Scenes::The().Find("Quillan - Game");
    StayAway(60);
    EXPECT_FALSE(game);
    EXPECT_TRUE(IsInGame());
}

TEST_F(AppTest, APaymentOrVideoMayTakeLongerThanThat) {
    Advance(5);
    HasBooted();
    auto& restart = app->Project().Get<RestartManager>();
    restart.SetChecksDisabled(true);
    StayAway(100);
    EXPECT_FALSE(HasBooted());
    restart.SetChecksDisabled(false);
    StayAway(100);
    EXPECT_TRUE(HasBooted());
}

TEST_F(AppTest, ASynchronisationErrorRestartsTheGameIfItIsGlobal) {
    Advance(5);
    HasBooted();
    app->Project().Get<IMessageBus>().Notify(SyncErrorEvent{.ErrorCode = 5});
    Advance(5);
    EXPECT_FALSE(HasBooted());
    app->Project().Get<IMessageBusGlobalSubscriber>().Notify(SyncErrorEvent{.ErrorCode = 5});
    Advance(5);
    EXPECT_TRUE(HasBooted());
    EXPECT_TRUE(IsInGame());
}

} // namespace
} // namespace game
