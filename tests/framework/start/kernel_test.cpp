#include "framework/start/kernel.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/frame.h"
#include "framework/start/app.h"
#include "framework/start/injection_system.h"
#include "support/folder.h"

namespace game {
namespace {

using engine::Scenes;

std::string told;

/// Tells its name and is complete.
class TaskTell final : public Task {
    void DoStart() override {
        told += Name() + " ";
        Complete();
    }
};
const auto& tell = engine::ComponentType::Of<TaskTell>("TaskTell");

struct Cover final : engine::Object, ILoadingScreen {
    bool IsVisible() const override { return isVisible; }
    void Show() override {
        told += "show ";
        isVisible = true;
    }
    void Hide() override {
        told += "hide ";
        isVisible = false;
    }
    void SetProgress(float value) override { progress = value; }
    bool isVisible = false;
    float progress = -1;
};

/// Scenes A (the first), B and C, each with tasks "in A" and "out A"; D has no controller and E is entered by a task of
/// the scene that it takes over from.
class KernelTest : public testing::Test {
protected:
    KernelTest() {
        engine::Template::ForgetAll();
        Write("settings/TaskManagerSettings.txt", "_enableTaskLogs false\n");
        Write("settings/GameSettings.txt", "APP_VERSION 1\n");
        Write("settings/KernelSettings.txt", R"(scenes
    - sceneName A id 7 sceneControllerName "Control A"
    - sceneName B id 1 sceneControllerName "Control B" loadType ADDITIVE_ASYNC
    - sceneName C id 2 sceneControllerName "Control C" loadType SYNC
    - sceneName D id 3 loadType ADDITIVE_ASYNC
    - sceneName Detour id 4 sceneControllerName "Control Detour" loadType SYNC
initialSceneId 7
)");
        Write("scenes/Project.txt", R"(
install DIKernelInstaller DIMessageBusInstaller DITaskManagerInstaller DICoreServerInstaller
object Kernel
    Kernel tasks Kernel
    TaskManager taskContainer self
    object boot
        TaskTell isBoot true
object RestartManager
    RestartManager
)");
        for (const std::string name : {"A", "B", "C"}) Write("scenes/" + name + ".txt", Scene(name, "TaskTell"));
        Write("scenes/D.txt", "object D\n");
        Write("scenes/Detour.txt", Scene("Detour", "TaskEnterScene sceneId 2"));
        told.clear();
        app.emplace();
        kernel = &app->Project().Get<Kernel>();
    }
    ~KernelTest() override {
        app.reset();
        engine::Template::ForgetAll();
    }
    void Write(const std::string& name, std::string_view text) { engine::WriteFile(data.path / name, text); }
    static std::string Scene(const std::string& name, const std::string& entering) {
        return "object \"Control " + name + "\"\n    SceneController enterTasks Enter exitTasks Exit\n" +
               "    object Enter\n        TaskManager taskContainer self\n        object \"in-" + name +
               "\"\n            " + entering + " isBoot true\n" +
               "    object Exit\n        TaskManager taskContainer self\n        object \"out-" + name +
               "\"\n            TaskTell isBoot true\n";
    }
    static std::string Frames(int count = 10) {
        while (count-- > 0) engine::FrameLoop::The().Step(0.02);
        return std::exchange(told, "");
    }

    const TestData data;
    std::optional<App> app;
    Kernel* kernel;
    Cover cover;
};

TEST_F(KernelTest, BootsThenEntersTheSceneThatStands) {
    EXPECT_EQ(Frames(), "boot in-A ");
    EXPECT_EQ(kernel->CurrentScene()->id, 7);
}

TEST_F(KernelTest, ChangesScenesBehindTheCover) {
    Frames();
    kernel->EnterScene(1, &cover);
    EXPECT_EQ(Frames(), "show ") << "nothing moves before the cover hides it";
    kernel->MarksLoadingScreenAsShown();
    EXPECT_EQ(Frames(3), "out-A ");
    EXPECT_TRUE(kernel->EnterMainSceneLocked());
    EXPECT_EQ(Frames(), "in-B hide ");
    EXPECT_EQ(cover.progress, 1);
    EXPECT_FALSE(kernel->ChangingMainScene());
    EXPECT_TRUE(Scenes::The().IsLoaded("A")) << "B was only added";
    EXPECT_EQ(kernel->PreviousScene()->sceneName, "A");

    kernel->EnterScene(1); // it is there already
    EXPECT_EQ(Frames(), "out-B in-B ");
    kernel->EnterScene(7);
    EXPECT_EQ(Frames(), "out-B ") << "the start scene's tasks run only when the kernel boots";
}

TEST_F(KernelTest, RefusesAChangeUntilTheOtherOneHasItsScene) {
    Frames();
    kernel->EnterScene(1);
    kernel->EnterScene(2);
    EXPECT_EQ(Frames(), "out-A in-B ");
}

TEST_F(KernelTest, ATaskMayEnterTheNextSceneFromWithinTheChange) {
    Frames();
    cover.isVisible = true;
    kernel->EnterScene(4, &cover);
    EXPECT_EQ(Frames(), "out-A out-Detour in-C ") << "the superseded change never gets to lift its cover";
    EXPECT_FALSE(kernel->ChangingMainScene());
    EXPECT_TRUE(Scenes::The().IsLoaded("C"));
    EXPECT_FALSE(Scenes::The().IsLoaded("Detour"));
}

TEST_F(KernelTest, AddsASceneWithoutControllerEvenWhileChanging) {
    Frames();
    kernel->EnterScene(1);
    kernel->EnterScene(3);
    EXPECT_EQ(Frames(), "out-A in-B ");
    EXPECT_TRUE(Scenes::The().IsLoaded("D"));
    EXPECT_EQ(kernel->CurrentScene()->sceneName, "B");
}

TEST_F(KernelTest, ACoverMayEndWithItsScene) {
    Frames();
    auto passing = engine::MakeOwned<Cover>();
    passing->isVisible = true;
    kernel->EnterScene(1, passing.get());
    Frames(2);
    passing.reset();
    EXPECT_EQ(Frames(), "in-B ");
    EXPECT_FALSE(kernel->ChangingMainScene());
}

TEST_F(KernelTest, AChangeThatFailsLeavesTheKernelFreeForTheNext) {
    for (const char* lost : {"Control A", "Exit"}) { // the scene's controller, or the tasks for which the change waits
        Frames();
        cover.isVisible = true;
        kernel->EnterScene(1, &cover);
        Scenes::The().Find("A")->Find(lost)->Destroy();
        Frames();
        EXPECT_FALSE(cover.isVisible);
        EXPECT_FALSE(kernel->ChangingMainScene());
        kernel->EnterScene(2);
        Frames();
        EXPECT_TRUE(Scenes::The().IsLoaded("C"));
        app.reset();
        app.emplace();
        kernel = &app->Project().Get<Kernel>();
    }
}

/// Never gets ready.
class TaskFail final : public Task {
    void DoStart() override { throw std::runtime_error("it broke"); }
};
const auto& fail = engine::ComponentType::Of<TaskFail>("TaskFail");

TEST_F(KernelTest, TheGameCanRestartAfterATaskFailed) {
    Write("scenes/B.txt", Scene("B", "TaskFail"));
    Write("templates/restart.txt",
          "object Restart\n    TaskManager taskContainer self\n    TaskEnterInitialScene isBoot true\n");
    engine::Template::ForgetAll();
    Frames();
    kernel->EnterScene(1);
    Frames();
    EXPECT_TRUE(kernel->ChangingMainScene()) << "it waits for the task";
    auto& restart = engine::Create("restart", Scenes::The().Persistent()).Need<TaskManager>();
    restart.StartTasks();
    Frames();
    EXPECT_TRUE(restart.BootCompleted());
    EXPECT_EQ(kernel->CurrentScene()->sceneName, "A");
}

TEST_F(KernelTest, ASceneCanBeLeftThoughATaskFailsAtThat) {
    std::string scene = Scene("B", "TaskTell");
    scene.replace(scene.rfind("TaskTell"), 8, "TaskFail");
    Write("scenes/B.txt", scene);
    engine::Template::ForgetAll();
    Frames();
    kernel->EnterScene(1);
    Frames();
    kernel->EnterScene(2);
    EXPECT_EQ(Frames(), "in-C ");
    EXPECT_FALSE(kernel->EnterMainSceneLocked());
}

TEST_F(KernelTest, AnUnknownSceneChangesNothing) {
    Frames();
    kernel->EnterScene(99);
    kernel->EnterScene(nullptr);
    EXPECT_EQ(Frames(), "");
    EXPECT_FALSE(kernel->ChangingMainScene());
}

/// Of these, the game's own scenes have only TaskLoadBundles.
TEST_F(KernelTest, MoreTasksThanTheGameNeedsDoWhatTheirNamesSay) {
    Frames();
    kernel->EnterScene(3);
    Frames();
    const auto always = [] { return true; };
    const struct {
        const char* task;
        double seconds; ///< that it takes at least
        std::function<bool()> isDone;
    } cases[] = {
        {"TaskWait secondsToWait 0.5", 0.5, always},
        {"TaskUnloadScene sceneName D", 0, [] { return !Scenes::The().IsLoaded("D"); }},
        {"TaskSetSceneContext sceneContext self", 0, [] { return bool{InjectionSystem::Wirrel}; }},
        {"TaskSetSceneContext", 0, [] { return !InjectionSystem::Wirrel; }},
        {"TaskEnterScene sceneName C", 0, [] { return Frames() == "out-A in-C "; }},
        {"TaskEnterScene sceneId 7", 0, [] { return Frames() == "out-C "; }},
        {"TaskLoadBundles", 0, always},
        {"Kernel.TaskInitControllers", 0, always},
        {"TaskDemandToken", 0, always},
    };
    for (const auto& [task, seconds, isDone] : cases) {
        Write("templates/set.txt",
              fmt::format("object Set\n    TaskManager taskContainer self\n    {} isBoot true\n", task));
        engine::Template::ForgetAll();
        engine::SceneObject& object = engine::Create("set", Scenes::The().Persistent());
        auto& set = object.Need<TaskManager>();
        const double start = engine::Clock::The().Now();
        set.StartTasks();
        for (int i = 0; i < 100 && !set.BootCompleted(); ++i) engine::FrameLoop::The().Step(0.02);
        EXPECT_TRUE(set.BootCompleted()) << task;
        EXPECT_GE(engine::Clock::The().Now() - start, seconds) << task;
        EXPECT_TRUE(isDone()) << task;
        object.Destroy();
    }
}

TEST_F(KernelTest, AToolGetsItsSettingsAndASceneItsFrameRateAndThePreviousSceneCanBeEnteredAgain) {
    Write("scenes/C.txt",
          "object Tool\n    KernelHack\n    SetupTargetFrameRate _frameRate 30\n" + Scene("C", "TaskTell"));
    engine::Template::ForgetAll();
    Frames();
    for (const int scene : {1, 2}) {
        kernel->EnterScene(scene);
        Frames();
    }
    const auto* tool = Scenes::The().Root().GetBelow<KernelHack>();
    ASSERT_TRUE(tool);
    EXPECT_EQ(tool->_settings->initialSceneId, 7);
    EXPECT_EQ(engine::FrameLoop::The().targetRate, 30);
    kernel->RestartScene();
    Frames();
    EXPECT_EQ(kernel->CurrentScene()->sceneName, "B");
    engine::FrameLoop::The().targetRate = Kernel::FRAME_RATE;
}

} // namespace
} // namespace game
