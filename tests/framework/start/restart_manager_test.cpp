#include "framework/start/restart_manager.h"

#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/input/input.h"
#include "installed.h"

namespace game {
namespace {

using engine::InputEvent;
using engine::Scenes;

struct Player : engine::Object, IPlayerActivity {
    bool IsTutorialRunning() const override { return inTutorial; }
    bool inTutorial = false;
};

/// What happens to a player who does nothing for long. Restarting the whole game is tested with the whole game.
class InactivityTest : public testing::Test {
protected:
    InactivityTest() {
        Scenes::The().Clear();
        for (const char* name : {"DIMessageBusInstaller", "DITaskManagerInstaller", "DICoreServerInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<KernelSettings>().To(settings);
        container->Bind<IPlayerActivity>().To(player);
        container->Start();
        auto& scene = Scenes::The().Make("Scene", *container);
        manager = &scene.Add<RestartManager>();
        for (auto* tasks : {&manager->restartTasks, &manager->inactivityTasks}) {
            auto& set = scene.AddChild("Set");
            *tasks = set.Add<TaskManager>();
            (*tasks)->taskContainer = set;
        }
    }
    ~InactivityTest() override { Scenes::The().Clear(); }

    static void Touch(InputEvent::Kind kind) {
        engine::Input::The().Add({.kind = kind});
        engine::FrameLoop::The().Step(0);
    }
    /// How often the inactivity set was started while so many seconds passed.
    int Idle(int seconds) {
        int starts = 0;
        for (; seconds > 0; --seconds) {
            const double before = manager->inactivityTasks->StartTime();
            engine::FrameLoop::The().Step(1);
            starts += manager->inactivityTasks->StartTime() != before;
        }
        return starts;
    }

    KernelSettings settings;
    Player player;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    RestartManager* manager;
};

TEST_F(InactivityTest, RunsItsSetOnceAndOnlyWhenSwitchedOn) {
    EXPECT_EQ(Idle(100), 0);
    manager->EnableInactivityCheck();
    EXPECT_EQ(Idle(59), 0);
    EXPECT_EQ(Idle(200), 1);
    manager->EnableInactivityCheck();
    EXPECT_EQ(Idle(59), 0) << "the countdown begins anew";
    EXPECT_EQ(Idle(1), 1);
}

TEST_F(InactivityTest, AFingerOnTheScreenIsActivity) {
    manager->EnableInactivityCheck();
    Idle(50);
    Touch(InputEvent::Kind::Down);
    EXPECT_EQ(Idle(100), 0) << "while it is held";
    Touch(InputEvent::Kind::Up);
    EXPECT_EQ(Idle(59), 0);
    EXPECT_EQ(Idle(1), 1);
}

TEST_F(InactivityTest, AFingerLiftedInTheBackgroundIsNoActivity) {
    manager->EnableInactivityCheck();
    engine::Input::The().Add({.kind = InputEvent::Kind::Down, .finger = 5}); // devices number them as they like
    EXPECT_EQ(Idle(100), 0);
    engine::AppEvents::The().paused.Raise(true);
    engine::AppEvents::The().paused.Raise(false);
    EXPECT_EQ(Idle(60), 0);
    EXPECT_EQ(Idle(1), 1);
}

TEST_F(InactivityTest, NeverDisturbsATutorial) {
    manager->EnableInactivityCheck();
    player.inTutorial = true;
    EXPECT_EQ(Idle(100), 0);
    player.inTutorial = false;
    EXPECT_EQ(Idle(1), 1);
}

TEST_F(InactivityTest, WhoComesBackHasAllHisTime) {
    manager->EnableInactivityCheck();
    engine::AppEvents::The().paused.Raise(false); // without having left
    Idle(50);
    engine::AppEvents::The().paused.Raise(true);
    engine::Clock::The().Pass(59);
    engine::AppEvents::The().paused.Raise(false);
    EXPECT_EQ(Idle(59), 0);
    EXPECT_EQ(Idle(1), 1);
    engine::AppEvents::The().paused.Raise(false); // again without having left
    EXPECT_EQ(manager->restartTasks->StartTime(), 0);
    engine::Clock::The().Pass(60); // the device slept, and the game hears of it when it wakes
    engine::AppEvents::The().paused.Raise(false);
    EXPECT_GT(manager->restartTasks->StartTime(), 0);
}

} // namespace
} // namespace game
