#include "framework/start/micro_task.h"

#include <gtest/gtest.h>

#include "engine/frame.h"

namespace game {
namespace {

std::string told;
const auto tell = [](const char* what) { return [what] { told += what; }; };
const auto onError = [](const std::exception& error) { told += error.what(); };
void Fail() {
    throw std::runtime_error("!");
}

TEST(MicroTask, RunsItsFollowUpsUnlessItFails) {
    told.clear();
    auto task = MicroTaskFactory::CreateMicroTask(tell("a"));
    task->Then(tell("b")).Then(tell("c"));
    task->Run();
    EXPECT_EQ(told, "abc");

    auto failing = MicroTaskFactory::CreateMicroTask(Fail, onError);
    failing->Then(tell("d")).Run();
    EXPECT_EQ(told, "abc!");
    EXPECT_THROW(MicroTaskFactory::CreateMicroTask(Fail)->Run(), std::runtime_error);
}

TEST(MicroTask, OneThatRunsByItselfEndsNobodyByFailing) {
    told.clear();
    auto task = MicroTaskFactory::CreateAsyncMicroTask(tell("a")),
         failing = MicroTaskFactory::CreateAsyncMicroTask(Fail);
    task->Run();
    failing->Run();
    EXPECT_EQ(told, "");
    engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(told, "a");
}

engine::Flow<> Download(bool works, MicroTaskError fail) {
    co_await engine::NextFrame();
    if (!works) fail(std::runtime_error("lost "));
}

TEST(MicroTask, AFlowTellsWhetherItFailed) {
    told.clear();
    engine::Object owner;
    for (const bool works : {false, true}) {
        auto task = MicroTaskFactory::CreateCoroutineMicroTask(
            owner, [works](MicroTaskError fail) { return Download(works, std::move(fail)); }, onError);
        task->Then(tell("done")).Run();
        for (int i = 0; i < 3; ++i) engine::FrameLoop::The().Step(0.1);
    }
    EXPECT_EQ(told, "lost done");
    const auto broken = [](MicroTaskError) -> engine::Flow<> { throw std::runtime_error(" broken"); };
    MicroTaskFactory::CreateCoroutineMicroTask(owner, broken, onError)->Run();
    EXPECT_EQ(told, "lost done broken");
}

} // namespace
} // namespace game
