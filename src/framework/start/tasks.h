#pragma once

#include "engine/base/log.h"
#include "engine/record/settings.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "framework/message_bus.h"

/// Whatever has an order in time, such as starting up, changing scenes and restarting, is a set of small tasks below
/// one object of a scene. Their order isn't written in code: each starts as soon as the tasks it names are complete.
///
///     object Boot
///         TaskManager taskContainer self
///         object TaskInitLocale
///             TaskInitLocale isBoot true
///         object TaskLoginOrRegister
///             TaskLoginOrRegister isBoot true dependencies TaskInitLocale
namespace game {

class TaskManager;

struct TaskManagerSettings : engine::Settings<TaskManagerSettings> {
    float _checkCompletedTaskInterval = 0.016f; ///< seconds between two looks at what a task or a boot waits for
    bool _enableTaskLogs = false;
    void List(engine::Fields& f) {
        f("_checkCompletedTaskInterval", _checkCompletedTaskInterval)("_enableTaskLogs", _enableTaskLogs);
    }
};

/// One unit of work. A subclass does it in DoStart and calls Complete when it is done, at once or later. What takes
/// time is a flow of the task, so that it ends when the task is started anew or stopped.
class Task : public engine::Component {
public:
    bool IsCompleted() const { return _completed; }
    float Progress() const { return _valueProgress; }
    float MaxProgress() const { return _valueMaxProgress; }
    const std::string& Name() const { return Host().Name(); }

    /// Starts over: the task runs as soon as its dependencies are complete, which may be within this call.
    void WaitDependencies(TaskManager& manager);
    /// Abandons what it is doing; it is not complete any more.
    void StopTask();

    bool HasDependency(const Task& task) const;
    /// Both tell whether they changed anything.
    bool AddDependency(Task& task);
    bool RemoveDependency(const Task& task);

    void List(engine::Fields& f) override;

    std::vector<engine::Ref<Task>> dependencies; ///< one that is missing counts as complete
    bool isBoot = false;                         ///< its set is not up before this task is complete
    glm::vec2 NodePosition{0};                   ///< where an editor draws it in the graph of its set …
    int Depth = 0;                               ///< … and how deep in it

protected:
    virtual void DoStart() { Complete(); }
    virtual void DoStop() {}
    virtual void Complete();

    bool dontRunAgain = false; ///< later starts complete it at once
    float _valueProgress = 0;
    float _valueMaxProgress = 1;

private:
    engine::Flow<> WaitAndStart();
    bool DependenciesAreCompleted() const;
    void TryStart();
    template <class... Args>
    void Log(fmt::format_string<Args...> format, Args&&... args) const;

    engine::Injected<TaskManagerSettings> _settings;
    engine::Ref<TaskManager> _taskManager;
    double _startTime = 0;
    bool _completed = false;
};

/// Complete as soon as it starts; remembers that it once was.
class TaskCacheable : public Task {
protected:
    void Complete() override;
    /// For what later starts would do instead. Nothing calls it.
    virtual void DoStartCache() {}

    bool alreadyCompleted = false;
};

/// A task that calls one method of a service and is complete:
///
///     const auto& pause = ComponentType::Of<TaskCalling<&GameSystem::Pause>>("TaskPauseGame");
template <auto Method>
class TaskCalling;
template <class Service, class Result, Result (Service::*Method)()>
class TaskCalling<Method> final : public Task {
    void DoStart() override {
        (*_service.*Method)();
        Complete();
    }
    engine::Injected<Service> _service;
};

/// A set began to run.
struct LoadingStartEvent : IMessageBusEvent {
    double startTime; ///< seconds since the application started
};
/// All boot tasks of a set are complete.
struct LoadingEndEvent : IMessageBusEvent {
    double endTime;
    double delta; ///< seconds since the set began
    std::string scene;
};

/// Runs the tasks on one object and below it. Tasks on objects that are switched off take no part.
class TaskManager : public engine::Component {
public:
    /// Starts every task of the set, those that are ready within this call.
    void StartTasks();
    /// Abandons every task. The set still counts as running until all its tasks are complete.
    void StopTasks();

    /// All boot tasks are complete; found out one check interval after the start at the earliest.
    bool BootCompleted() const { return _bootCompleted; }
    /// From the start until every task is complete, boot or not.
    bool IsRunning() const { return _isRunning; }
    /// 0 to 1, over the boot tasks.
    float GetBootProgress() const;
    double StartTime() const { return _startTime; }
    const std::vector<engine::Ref<Task>>& Tasks() const { return _tasks; }

    void List(engine::Fields& f) override { f("taskContainer", taskContainer); }
    engine::Ref<engine::SceneObject> taskContainer;
    bool goesOnAfterErrors = false; ///< a task that fails as it starts counts as complete, so that it holds nobody up

protected:
    virtual void OnBootTasksCompleted() {}

private:
    engine::Flow<> WaitForBoot();
    engine::Flow<> WaitForAll();

    engine::Injected<IMessageBus> _bus;
    engine::Injected<TaskManagerSettings> _settings;
    std::vector<engine::Ref<Task>> _tasks;
    engine::Flow<> _bootWait;
    double _startTime = 0;
    bool _bootCompleted = false;
    bool _isRunning = false;
};
using ITaskManager = TaskManager;

/// Reports what would keep a set from ever getting ready, or hides a slip: tasks that wait in a circle, for one that
/// takes no part, or for nothing. Looks at every set below this object, awake or not; `file` is named in the reports.
void CheckTaskSets(const engine::SceneObject& scene, const std::string& file);

} // namespace game
