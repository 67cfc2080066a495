#include "game/hud/quillan_ui_system.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/input/input.h"
#include "engine/scene/scenes.h"
#include "installed.h"

namespace game {
namespace {

TEST(QuillanUISystemTest, TheBackKeyAsksEvenIfAnotherMenuIsMissing) {
    const auto container = Installed(
        {"AudioInstaller", "DIEventSystemInstaller", "PopupsInstaller", "UIGameInstaller", "ClockGameInstaller"});
    engine::SceneObject& scene = engine::Scenes::The().Make("Screen", *container);
    engine::SceneObject& screen = engine::Create("ui/game_screen", scene);
    screen.Find("SupportPopup", engine::Include::Inactive)->Destroy();
    auto& ui = container->Get<QuillanUISystem>();
    ui.Initialize();
    engine::Input::The().Press(engine::Key::Escape);
    for (int i = 0; i < 5; ++i) {
        engine::FrameLoop::The().Step(0.1);
        ui.Tick(0.1f);
    }
    const Menu* question = ui.TopMostMenu();
    ASSERT_TRUE(question);
    EXPECT_TRUE(question->IsVisible());
    EXPECT_EQ(question->Host().Name(), "BinaryChoicePopup");
    engine::Scenes::The().Clear();
}

} // namespace
} // namespace game
