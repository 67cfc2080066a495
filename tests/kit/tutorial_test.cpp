#include "kit/tutorial/tutorial.h"

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/input/pointer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/ui/menu/ui_system.h"
#include "game/lessons/pointers.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

TutorialController& Demo() {
    return KitGame::Scene().Get<TutorialController>("tutorial_DEMO");
}

bool CanTap(const char* name) {
    engine::Pointers& pointers = engine::Pointers::The();
    return pointers.allows(*KitGame::SceneObject().Find(name, engine::Include::Inactive));
}

void Tap(const char* name) {
    const auto place = engine::Pointers::FindTapPlace(name).place;
    for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
        engine::Input::The().Add({.kind = kind, .position = place});
    KitGame::Advance(1);
}

TEST(TutorialTest, LetsOnlyOneButtonReact) {
    const std::filesystem::path folder = engine::SaveFolder();
    std::optional<KitGame> game(std::in_place, KitGame::Tutorial::Running);
    UserModel& user = game->app->Project().Get<UserModel>();
    EXPECT_TRUE(Demo().IsRunning());
    EXPECT_EQ(user.currentTutorialId, "DEMO");
    EXPECT_TRUE(CanTap("Button - Gacha"));
    EXPECT_FALSE(CanTap("Button - Sales"));
    EXPECT_TRUE(CanTap("CloseButton")) << "the page \"Services\" opens menus meanwhile";
    Tap("Button - Sales");
    EXPECT_EQ(KitGame::Scene().Get<TutorialPointer>().Element(), "Button - Gacha");
    Tap("Button - Gacha");
    EXPECT_FALSE(Demo().IsRunning());
    EXPECT_FALSE(user.isTutorialRunning);
    EXPECT_TRUE(CanTap("Button - Sales"));
    EXPECT_TRUE(Demo().IsTutorialCompleted());
    EXPECT_EQ(Demo().GetTrackingProgress(), 1);
    EXPECT_FALSE(Demo().SetProgress(7) || Demo().SetProgress(TutorialController::COMPLETED_PROGRESS_LEVEL));

    game.reset();
    engine::SetSaveFolder(folder);
    game.emplace(KitGame::Tutorial::Running);
    EXPECT_FALSE(Demo().IsRunning()) << "the server remembers it";
}

TEST(TutorialTest, EndsWhenSomethingElseIsOpened) {
    KitGame game(KitGame::Tutorial::Running);
    KitGame::Scene().Get<UISystem>().Open("InventoryMenu");
    KitGame::Advance(1);
    EXPECT_FALSE(Demo().IsRunning());
    EXPECT_TRUE(Demo().IsTutorialCompleted()) << "else it would begin again at the next entry";
    EXPECT_TRUE(CanTap("Button - Sales"));
    Tap("CloseButton");
    EXPECT_EQ(KitGame::Scene().Get<TutorialPointer>().Element(), "");
}

TEST(TutorialTest, CanBeSkippedWithoutAnythingToSkip) {
    KitGame game(KitGame::Tutorial::Running);
    Demo().Disable();
    EXPECT_TRUE(CanTap("Button - Sales"));
    Demo().Enable();
    EXPECT_TRUE(Demo().SetProgress(5));
    KitGame::Advance(0.5);
    EXPECT_FALSE(Demo().SetProgress(3));
    Demo().SkipTutorial();
    EXPECT_FALSE(Demo().IsRunning());
    EXPECT_TRUE(CanTap("Button - Sales"));
    EXPECT_TRUE(Demo().CanBeEnabled());

    auto& machine = *Demo().Host().Get<engine::Machine>();
    machine.SetFile(engine::MachineFile::Read("test", "bool isOver\nStart: | GO -> End\nEnd: isOver = true | end\n"));
    Demo().Enable();
    EXPECT_EQ(machine.CurrentState()->name, "Start") << "the end does something";
}

} // namespace
} // namespace game::kit
