#include "framework/start/micro_task.h"

namespace game {

Promise& MicroTask::Then(std::function<void()> action) {
    _taskToRun = [first = std::move(_taskToRun), next = std::move(action)] {
        first();
        next();
    };
    return *this;
}

void MicroTask::SafeExecution() {
    try {
        _taskToRun();
    } catch (const std::exception& error) {
        if (_taskOnError) _taskOnError(error);
    }
    Dispose();
}

void MicroTask::Dispose() {
    _taskToRun = nullptr;
    _taskOnError = nullptr;
}

engine::Flow<> AsyncMicroTask::RunLater() {
    co_await engine::NextFrame();
    SafeExecution();
}

Promise& CoroutineMicroTask::Then(std::function<void()> action) {
    _thenActions.push_back(std::move(action));
    return *this;
}

void CoroutineMicroTask::SafeExecution() {
    try {
        const engine::Ref<CoroutineMicroTask> task = this;
        Drive(*_monob, task, _taskToRun([task](const std::exception& error) { task->Fail(error); })).Detach();
    } catch (const std::exception& error) {
        Fail(error);
    }
}

engine::Flow<> CoroutineMicroTask::Drive(engine::Object&, engine::Ref<CoroutineMicroTask> task, engine::Flow<> work) {
    co_await std::move(work);
    if (!task->_fail)
        for (const auto& action : task->_thenActions) action();
    task->Dispose();
}

void CoroutineMicroTask::Fail(const std::exception& error) {
    _fail = true;
    if (_taskOnError) _taskOnError(error);
}

void CoroutineMicroTask::Dispose() {
    MicroTask::Dispose();
    _taskToRun = nullptr;
    _thenActions.clear();
    _monob = nullptr;
}

namespace {
MicroTaskError OrThrow(MicroTaskError onError) {
    if (onError) return onError;
    return [](const std::exception&) { throw std::runtime_error("task failed"); };
}
} // namespace

engine::Owned<Promise> MicroTaskFactory::CreateMicroTask(std::function<void()> task, MicroTaskError onError) {
    return engine::MakeOwned<MicroTask>(std::move(task), OrThrow(std::move(onError)));
}
engine::Owned<Promise> MicroTaskFactory::CreateAsyncMicroTask(std::function<void()> task, MicroTaskError onError) {
    return engine::MakeOwned<AsyncMicroTask>(std::move(task), OrThrow(std::move(onError)));
}
engine::Owned<Promise> MicroTaskFactory::CreateCoroutineMicroTask(engine::Object& monob,
                                                                  CoroutineMicroTask::Routine task,
                                                                  MicroTaskError onError) {
    return engine::MakeOwned<CoroutineMicroTask>(monob, std::move(task), OrThrow(std::move(onError)));
}

} // namespace game
