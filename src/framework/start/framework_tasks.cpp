#include "engine/base/log.h"
#include "engine/base/memory.h"
#include "framework/start/injection_system.h"
#include "framework/start/kernel.h"
#include "framework/start/restart_manager.h"
#include "framework/text/language_util.h"
#include "framework/views/controllers.h"

/// The small tasks of which every set is built, beside those of the subsystems.
namespace game {

using engine::Flow;
using engine::Injected;
using engine::Scenes;
using engine::Until;

class TaskEnterInitialScene final : public Task {
    void DoStart() override { Enter().Detach(); }
    Flow<> Enter() {
        // It doesn't wait for the end of the last change: a scene with a task that failed never gets there.
        co_await Until([this] { return !_kernel->EnterMainSceneLocked(); });
        _kernel->EnterScene(_settings->initialSceneId);
        co_await Until([this] { return !_kernel->ChangingMainScene(); });
        Complete();
    }
    Injected<Kernel> _kernel;
    Injected<KernelSettings> _settings;
};

/// Complete at once: the change goes on by itself.
class TaskEnterScene final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("sceneName", _scene)("sceneId", _sceneId);
    }
    void DoStart() override {
        if (_scene.name.empty())
            _kernel->EnterScene(_sceneId);
        else
            _kernel->EnterScene(_settings->GetSceneByName(_scene.name));
        Complete();
    }
    engine::SceneName _scene;
    int _sceneId = 0;
    Injected<Kernel> _kernel;
    Injected<KernelSettings> _settings;
};

/// Only when the game starts for the first time: the controllers outlive a restart.
class TaskInitControllers final : public Task {
    void DoStart() override {
        dontRunAgain = true;
        _controllers->Initialize();
        Complete();
    }
    Injected<PooledByTypeController> _controllers;
};

/// Only when the game starts for the first time: a restart keeps the language.
class TaskInitLocale final : public Task {
    void DoStart() override {
        dontRunAgain = true;
        try {
            if (!engine::Localization::The().SwitchLanguage(Wanted()))
                engine::log::Error("Local localization loading failed");
        } catch (const std::exception& error) {
            engine::log::Error("Local localization loading exception: {}", error.what());
        }
        Complete();
    }
    const std::string& Wanted() const {
        const std::string& forced = _settings->forcedLanguage;
        return forced == "DISABLED" ? GetDeviceLanguage().code : forced;
    }
    Injected<KernelSettings> _settings;
};

class TaskSetSceneContext final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("sceneContext", _sceneContext);
    }
    void DoStart() override {
        InjectionSystem::UpdateContext(_sceneContext.Get());
        Complete();
    }
    engine::Ref<engine::SceneObject> _sceneContext;
};

/// Unloads a scene if it is there, and frees what only that one needed.
class TaskUnloadScene final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("sceneName", _scene);
    }
    void DoStart() override {
        if (Scenes::The().IsLoaded(_scene.name)) {
            Scenes::The().Unload(_scene.name);
            FreeMemory().Detach();
        }
        Complete();
    }
    Flow<> FreeMemory() {
        co_await engine::EndOfFrame();
        engine::ReleaseUnusedAssets();
    }
    engine::SceneName _scene;
};

class TaskWait final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("secondsToWait", _secondsToWait);
    }
    void DoStart() override { WaitAndComplete().Detach(); }
    Flow<> WaitAndComplete() {
        co_await engine::Seconds(_secondsToWait);
        Complete();
    }
    float _secondsToWait = 0;
};

using engine::ComponentType;
const ComponentType* const types[] = {
    &ComponentType::Of<TaskCalling<&RestartManager::EnableInactivityCheck>>("TaskEnableInactivityCheck"),
    &ComponentType::Of<TaskEnterInitialScene>("TaskEnterInitialScene"),
    &ComponentType::Of<TaskEnterScene>("TaskEnterScene"),
    &ComponentType::Of<TaskInitControllers>("TaskInitControllers"),
    &ComponentType::Of<Task>("Kernel.TaskInitControllers"), // the kernel has none that would have to be initialised
    &ComponentType::Of<TaskInitLocale>("TaskInitLocale"),
    &ComponentType::Of<Task>("TaskLoadBundles"), // nothing that the start needs comes in bundles
    &ComponentType::Of<TaskCalling<&RestartManager::Restart>>("TaskRestart"),
    &ComponentType::Of<TaskSetSceneContext>("TaskSetSceneContext"),
    &ComponentType::Of<TaskCalling<&Kernel::StartTasks>>("TaskStartKernel"),
    &ComponentType::Of<TaskCalling<&Kernel::StopTasks>>("TaskStopKernel"),
    &ComponentType::Of<TaskUnloadScene>("TaskUnloadScene"),
    &ComponentType::Of<TaskWait>("TaskWait"),
};

} // namespace game
