#include "framework/start/tasks.h"

#include <gmock/gmock.h>

#include "engine/frame.h"
#include "engine/inject/installer.h"

namespace game {
namespace {

using engine::On;
using engine::SceneObject;
using engine::Scenes;
using testing::ElementsAre;

std::vector<std::string> told;

/// Tells when it starts and stops; complete at once, or when somebody says so.
class Work : public Task {
public:
    using Task::Complete;
    using Task::dontRunAgain;
    bool isLong = false;
    std::function<void()> does;

private:
    void DoStart() override {
        told.push_back(Name());
        if (does) does();
        if (!isLong) Complete();
    }
};

class TasksTest : public testing::Test {
protected:
    TasksTest() {
        told.clear();
        Scenes::The().Clear();
        engine::Installer::Run("DIMessageBusInstaller", *container);
        container->Bind<TaskManagerSettings>().To(settings);
        container->Start();
        scene = &Scenes::The().Make("Scene", *container);
        tasks = &scene->Add<TaskManager>();
        tasks->taskContainer = scene;
        bus = &container->Get<IMessageBus>();
        bus->Subscribe(On<&TasksTest::OnStart>());
        bus->Subscribe(On<&TasksTest::OnEnd>());
    }
    ~TasksTest() override { Scenes::The().Clear(); }
    static void OnStart(const LoadingStartEvent&) { told.push_back("start"); }
    static void OnEnd(const LoadingEndEvent& event) {
        told.push_back("end");
        lastDelta = event.delta;
    }

    Work& Add(const char* name, std::vector<Work*> dependencies = {}, bool isBoot = true) {
        Work& work = scene->AddChild(name).Add<Work>();
        work.isBoot = isBoot;
        for (Work* dependency : dependencies) work.dependencies.push_back(dependency);
        return work;
    }
    static void Frame(int count = 1) {
        while (count-- > 0) engine::FrameLoop::The().Step(0.01);
    }

    static inline double lastDelta;
    TaskManagerSettings settings;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    SceneObject* scene;
    TaskManager* tasks;
    IMessageBus* bus;
};

TEST_F(TasksTest, ReadyTasksRunInsideTheStartAndTheBootEndsAnIntervalLater) {
    Work& a = Add("a");
    Add("b", {&a});
    tasks->StartTasks();
    EXPECT_THAT(told, ElementsAre("start", "a", "b"));
    EXPECT_TRUE(tasks->IsRunning());
    Frame();
    EXPECT_FALSE(tasks->IsRunning()) << "looked at the end of the frame";
    EXPECT_FALSE(tasks->BootCompleted());
    Frame(); // 0.02 seconds: the interval of 0.016 is over
    EXPECT_TRUE(tasks->BootCompleted());
    EXPECT_EQ(told.back(), "end");
    EXPECT_GE(lastDelta, 0.016);
}

TEST_F(TasksTest, ATaskBeforeItsDependencyStartsAnIntervalLater) {
    Work& b = Add("b");
    Work& a = Add("a");
    b.dependencies = {&a, nullptr};
    for (const char* start : {"first", "second"}) {
        told.clear();
        tasks->StartTasks();
        EXPECT_THAT(told, ElementsAre("start", "a")) << start;
        Frame(2);
        EXPECT_THAT(told, ElementsAre("start", "a", "b", "end")) << "and the boot waits for it, in the same frame";
    }
}

TEST_F(TasksTest, TheBootWaitsForBootTasksOnly) {
    Work& slow = Add("slow", {}, false);
    slow.isLong = true;
    Work& boot = Add("boot");
    boot.isLong = true;
    Add("after", {&slow}, false);
    tasks->StartTasks();
    Frame(10);
    EXPECT_FALSE(tasks->BootCompleted());
    EXPECT_EQ(tasks->GetBootProgress(), 0);
    boot.Complete();
    Frame(2);
    EXPECT_TRUE(tasks->BootCompleted());
    EXPECT_EQ(tasks->GetBootProgress(), 1);
    EXPECT_TRUE(tasks->IsRunning());
    slow.Complete();
    Frame(3);
    EXPECT_EQ(told.back(), "after");
    EXPECT_FALSE(tasks->IsRunning());
}

TEST_F(TasksTest, WhoIsSwitchedOffTakesNoPartAndHoldsBackWhoNeedsHim) {
    Work& off = Add("off");
    off.Host().SetActive(false);
    Add("waits", {&off}, false);
    tasks->StartTasks();
    Frame(5);
    EXPECT_THAT(told, ElementsAre("start", "end"));
    EXPECT_TRUE(tasks->IsRunning());
}

TEST_F(TasksTest, AFailingTaskStaysOpenAndTheOthersGoOn) {
    Add("bad").does = [] { throw std::runtime_error("broken"); };
    Add("good");
    tasks->StartTasks();
    Frame(5);
    EXPECT_THAT(told, ElementsAre("start", "bad", "good"));
    EXPECT_FALSE(tasks->BootCompleted());
}

TEST_F(TasksTest, StoppingResetsEveryTaskAndEndsTheWaitForTheBoot) {
    Work& done = Add("done");
    Work& slow = Add("slow");
    slow.isLong = true;
    Add("after", {&slow});
    tasks->StartTasks();
    tasks->StopTasks();
    EXPECT_FALSE(done.IsCompleted());
    EXPECT_EQ(done.Progress(), 0);
    slow.Complete();
    Frame(5);
    EXPECT_THAT(told, ElementsAre("start", "done", "slow")) << "nobody waits any more";
    EXPECT_TRUE(tasks->IsRunning()) << "until all its tasks are complete again";
    tasks->StartTasks();
    slow.Complete();
    Frame(5);
    EXPECT_TRUE(tasks->BootCompleted());
    EXPECT_FALSE(tasks->IsRunning());
}

TEST_F(TasksTest, ATaskMayAskNotToRunAgain) {
    Work& once = Add("once");
    once.does = [&once] { once.dontRunAgain = true; };
    tasks->StartTasks();
    tasks->StartTasks();
    EXPECT_THAT(told, ElementsAre("start", "once", "start"));
    EXPECT_TRUE(once.IsCompleted());
}

TEST_F(TasksTest, DependenciesCanBeEdited) {
    Work &a = Add("a"), &b = Add("b");
    EXPECT_TRUE(b.AddDependency(a));
    EXPECT_FALSE(b.AddDependency(a)) << "it has it already";
    EXPECT_TRUE(b.HasDependency(a));
    EXPECT_TRUE(b.RemoveDependency(a));
    EXPECT_FALSE(b.RemoveDependency(a));
    EXPECT_TRUE(b.dependencies.empty());
}

TEST_F(TasksTest, TheCheckFindsWhatWouldWaitForever) {
    Work &a = Add("a"), &b = Add("b", {&a}), &off = Add("off");
    a.dependencies = {&b};
    off.Host().SetActive(false);
    Add("c", {&off});
    Add("d").dependencies = {nullptr};
    std::vector<std::string> reports;
    engine::log::Listen([&reports](engine::LogLevel, std::string_view text) { reports.emplace_back(text); });
    CheckTaskSets(*scene, "x.txt");
    engine::log::Listen({});
    EXPECT_THAT(reports, ElementsAre("x.txt: tasks wait in a circle: Scene/a → Scene/b → Scene/a",
                                     "x.txt: Scene/c waits for Scene/off, which takes no part",
                                     "x.txt: Scene/d waits for a task that is missing"));
}

} // namespace
} // namespace game
