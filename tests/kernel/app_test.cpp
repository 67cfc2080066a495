#include "kernel/app.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "kernel/restart_manager.h"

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

    std::vector<std::string> told;
    std::optional<App> app;
};

TEST_F(AppTest, GetsFromTheStartSceneIntoTheGame) {
    Advance(5);
    EXPECT_FALSE(engine::Scenes::The().IsLoaded("Start"));
    EXPECT_TRUE(engine::Scenes::The().IsLoaded("Quillan - Game"));
    const auto& kernel = app->Project().Get<Kernel>();
    EXPECT_FALSE(kernel.ChangingMainScene());
    EXPECT_EQ(kernel.CurrentScene()->id, 1);
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    for (auto& line : told) printf("%s\n", line.c_str());
}

TEST(Scenes, AreFreeOfMistakes) {
    CheckScenes();
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

} // namespace
} // namespace game
