#pragma once

#include <functional>

#include "engine/flow/flow.h"

/// One-shot work with an error action and follow-ups. Who creates a micro-task owns it, and has to keep it until
/// all of that has run.
namespace game {

class Promise : public engine::Object {
public:
    virtual void Run() = 0;
    /// Runs after the work, unless that failed.
    virtual Promise& Then(std::function<void()> action) = 0;
};

using MicroTaskError = std::function<void(const std::exception&)>;

/// Runs in place. An error that its error action throws again reaches whoever ran it.
class MicroTask : public Promise {
public:
    MicroTask(std::function<void()> taskToRun, MicroTaskError taskOnError)
        : _taskOnError(std::move(taskOnError)), _taskToRun(std::move(taskToRun)) {}
    void Run() override { SafeExecution(); }
    Promise& Then(std::function<void()> action) override;
    virtual void SafeExecution();
    /// Lets go of the actions. Every run ends with it.
    virtual void Dispose();

protected:
    MicroTaskError _taskOnError;

private:
    std::function<void()> _taskToRun;
};

/// Runs by itself in the next frame: everything of the game belongs to the main thread.
class AsyncMicroTask final : public MicroTask {
public:
    using MicroTask::MicroTask;
    void Run() override { RunLater().Detach(); }

private:
    engine::Flow<> RunLater();
};

/// Runs a flow of another object. The flow reports failure by calling the error action that it is given; what it throws
/// only reaches the log.
class CoroutineMicroTask final : public MicroTask {
public:
    using Routine = std::function<engine::Flow<>(MicroTaskError)>;

    CoroutineMicroTask(engine::Object& monob, Routine taskToRun, MicroTaskError taskOnError)
        : MicroTask({}, std::move(taskOnError)), _taskToRun(std::move(taskToRun)), _monob(&monob) {}
    Promise& Then(std::function<void()> action) override;
    void SafeExecution() override;
    void Dispose() override;

private:
    static engine::Flow<> Drive(engine::Object& monob, engine::Ref<CoroutineMicroTask> task, engine::Flow<> work);
    void Fail(const std::exception& error);

    Routine _taskToRun;
    engine::Ref<engine::Object> _monob;
    std::vector<std::function<void()>> _thenActions;
    bool _fail = false;
};

/// Without an error action, a failure is thrown as "task failed".
struct MicroTaskFactory {
    static engine::Owned<Promise> CreateMicroTask(std::function<void()> task, MicroTaskError onError = {});
    static engine::Owned<Promise> CreateAsyncMicroTask(std::function<void()> task, MicroTaskError onError = {});
    static engine::Owned<Promise> CreateCoroutineMicroTask(engine::Object& monob, CoroutineMicroTask::Routine task,
                                                           MicroTaskError onError = {});
};

} // namespace game
