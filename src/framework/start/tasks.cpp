#include "framework/start/tasks.h"

#include <algorithm>

#include "engine/inject/installer.h"

namespace game {

using engine::Clock;
using engine::Ref;
using engine::SceneObject;

const engine::Installer installer("DITaskManagerInstaller", [](engine::Container& container) {
    container.Bind<TaskManagerSettings>().To<TaskManagerSettings>();
});

const auto& taskType = engine::ComponentType::Of<Task>("Task");
const auto& cacheableType = engine::ComponentType::Of<TaskCacheable>("TaskCacheable");
const auto& managerType = engine::ComponentType::Of<TaskManager>("TaskManager");

// Task

void Task::List(engine::Fields& f) {
    f("dependencies", dependencies)("isBoot", isBoot)("_completed", _completed);
    f("NodePosition", NodePosition)("Depth", Depth);
}

template <class... Args>
void Task::Log(fmt::format_string<Args...> format, Args&&... args) const {
    if (_settings->_enableTaskLogs) engine::log::Info("#Tasks# {}", fmt::format(format, std::forward<Args>(args)...));
}

void Task::WaitDependencies(TaskManager& taskManager) {
    _taskManager = &taskManager;
    Log("Task {} is now waiting for its dependencies to complete.", Name());
    StopTask();
    WaitAndStart().Detach();
}

void Task::StopTask() {
    _valueProgress = 0;
    _completed = false;
    engine::StopAllOf(*this);
    DoStop();
}

engine::Flow<> Task::WaitAndStart() {
    if (!DependenciesAreCompleted()) {
        Log("Task {} can't start because some dependencies have not completed.", Name());
        const float interval = _settings->_checkCompletedTaskInterval;
        do co_await engine::Seconds(interval);
        while (!DependenciesAreCompleted());
    }
    Log("Dependencies for task {} have completed and now can start.", Name());
    _startTime = Clock::The().RealNow();
    const bool cameThrough = engine::Guarded(Name(), [this] { TryStart(); });
    if (!cameThrough && _taskManager && _taskManager->goesOnAfterErrors) Complete();
}

bool Task::DependenciesAreCompleted() const {
    for (const Ref<Task>& dependency : dependencies) {
        if (!dependency || dependency->_completed) continue;
        Log("Task {} has not yet finished, and is a dependency for task {}", dependency->Name(), Name());
        return false;
    }
    return true;
}

void Task::TryStart() {
    Log("{} started at {}", Name(), static_cast<float>(_startTime));
    if (dontRunAgain)
        Complete();
    else
        DoStart();
}

void Task::Complete() {
    _valueProgress = _valueMaxProgress;
    _completed = true;
    if (!_settings->_enableTaskLogs) return;
    const double now = Clock::The().RealNow(), setStart = _taskManager ? _taskManager->StartTime() : 0;
    Log("{} completed. Start: {} Duration:{} IsBoot: {} Total duration: {}", Name(), static_cast<float>(_startTime),
        static_cast<float>(now - _startTime), isBoot ? "True" : "False", static_cast<float>(now - setStart));
}

bool Task::HasDependency(const Task& other) const {
    return std::find(dependencies.begin(), dependencies.end(), &other) != dependencies.end();
}

bool Task::AddDependency(Task& other) {
    if (HasDependency(other)) {
        engine::log::Warning("#Tasks Editor# Task {} already depends on {}. Ignoring dependency addition", Name(),
                             other.Name());
        return false;
    }
    dependencies.push_back(&other);
    engine::log::Info("#Tasks# Task {} now depends on {}", Name(), other.Name());
    return true;
}

bool Task::RemoveDependency(const Task& other) {
    if (!HasDependency(other)) {
        engine::log::Warning("#Tasks Editor# Task {} does not depend on {}. Ignoring remove.", Name(), other.Name());
        return false;
    }
    dependencies.erase(std::find(dependencies.begin(), dependencies.end(), &other));
    engine::log::Info("#Tasks# Task {} no longer depends on {}", Name(), other.Name());
    return true;
}

void TaskCacheable::Complete() {
    alreadyCompleted = true;
    Task::Complete();
}

// TaskManager

void TaskManager::StartTasks() {
    _bootCompleted = false;
    _isRunning = true;
    _startTime = Clock::The().RealNow();
    _bus->Notify(LoadingStartEvent{.startTime = _startTime});
    if (taskContainer) {
        _tasks.clear();
        for (Task* found : taskContainer->AllBelow<Task>()) _tasks.push_back(found);
    }
    StopTasks(); // else the first ones find complete what they have to wait for

    for (size_t i = 0; i < _tasks.size(); ++i) // a task may start the set anew
        if (_tasks[i]) _tasks[i]->WaitDependencies(*this);
    _bootWait = WaitForBoot();
    WaitForAll().Detach();
}

void TaskManager::StopTasks() {
    _bootWait.Stop();
    for (size_t i = 0; i < _tasks.size(); ++i)
        if (_tasks[i]) _tasks[i]->StopTask();
}

engine::Flow<> TaskManager::WaitForBoot() {
    const auto isOpen = [](const Ref<Task>& task) { return task && task->isBoot && !task->IsCompleted(); };
    do co_await engine::Seconds(_settings->_checkCompletedTaskInterval);
    while (std::any_of(_tasks.begin(), _tasks.end(), isOpen));
    _bootCompleted = true;
    const double now = Clock::The().RealNow();
    const SceneObject* scene = engine::Scenes::The().Active();
    _bus->Notify(LoadingEndEvent{.endTime = now, .delta = now - _startTime, .scene = scene ? scene->Name() : ""});
    OnBootTasksCompleted();
}

engine::Flow<> TaskManager::WaitForAll() {
    const auto isOpen = [](const Ref<Task>& task) { return task && !task->IsCompleted(); };
    do co_await engine::EndOfFrame();
    while (std::any_of(_tasks.begin(), _tasks.end(), isOpen));
    _isRunning = false;
}

float TaskManager::GetBootProgress() const {
    float progress = 0, whole = 0;
    for (const Ref<Task>& task : _tasks) {
        if (!task || !task->isBoot) continue;
        progress += task->Progress();
        whole += task->MaxProgress();
    }
    return progress == 0 ? 0 : progress / whole;
}

// CheckTaskSets

namespace {

/// Looks for what is wrong in one set.
struct SetCheck {
    const std::string& file;
    const SceneObject& scene;
    std::vector<const Task*> tasks; // those that take part
    std::vector<const Task*> done;  // those from which no circle starts
    std::vector<const Task*> path;

    void Report(const std::string& reason) const { engine::ReportContent(engine::ContentError(file, 0, reason)); }

    /// Whether it will be active once the scene is; the scene that is checked may be asleep.
    bool TakesPart(const Task& task) const {
        for (const SceneObject* object = &task.Host(); object != &scene; object = object->Parent())
            if (!object->IsActiveSelf()) return false;
        return true;
    }

    void Follow(const Task& task) {
        const auto begin = std::find(path.begin(), path.end(), &task);
        if (begin != path.end()) {
            std::string names;
            for (auto step = begin; step != path.end(); ++step) names += (*step)->Host().Path() + " → ";
            return Report("tasks wait in a circle: " + names + task.Host().Path());
        }
        if (std::find(done.begin(), done.end(), &task) != done.end()) return;
        path.push_back(&task);
        for (const Ref<Task>& dependency : task.dependencies) {
            if (!dependency)
                Report(task.Host().Path() + " waits for a task that is missing");
            else if (std::find(tasks.begin(), tasks.end(), dependency.Get()) != tasks.end())
                Follow(*dependency);
            else if (!dependency->IsCompleted())
                Report(task.Host().Path() + " waits for " + dependency->Host().Path() + ", which takes no part");
        }
        path.pop_back();
        done.push_back(&task);
    }
};

} // namespace

void CheckTaskSets(const SceneObject& scene, const std::string& file) {
    for (const TaskManager* manager : scene.AllBelow<TaskManager>(engine::Include::Inactive)) {
        SetCheck check{file, scene, {}, {}, {}};
        if (!manager->taskContainer) {
            check.Report(manager->Host().Path() + " has no taskContainer");
            continue;
        }
        for (const Task* task : manager->taskContainer->AllBelow<Task>(engine::Include::Inactive))
            if (check.TakesPart(*task)) check.tasks.push_back(task);
        for (const Task* task : check.tasks) check.Follow(*task);
    }
}

} // namespace game
