#include "framework/start/kernel.h"

#include "engine/base/log.h"
#include "engine/base/memory.h"
#include "engine/frame.h"
#include "engine/reports.h"

namespace game {

using engine::Flow;
using engine::NextFrame;
using engine::Ref;
using engine::Scenes;
using engine::Until;

const auto& controllerType = engine::ComponentType::Of<SceneController>("SceneController");
const auto& kernelType = engine::ComponentType::Of<Kernel>("Kernel");
const auto& kernelHackType = engine::ComponentType::Of<KernelHack>("KernelHack");

/// Gives its scene another frame rate than the kernel's.
class SetupTargetFrameRate final : public engine::Component {
    void List(engine::Fields& f) override { f("_frameRate", _frameRate); }
    void OnAwake() override { engine::FrameLoop::The().targetRate = _frameRate; }
    int _frameRate = Kernel::FRAME_RATE;
};
const auto& frameRateType = engine::ComponentType::Of<SetupTargetFrameRate>("SetupTargetFrameRate");

// SceneController

void SceneController::StopTasks() {
    if (enterTasks) enterTasks->StopTasks();
    if (exitTasks) exitTasks->StopTasks();
}

void SceneController::Start(const Ref<TaskManager>& tasks) {
    StopTasks();
    if (tasks) tasks->StartTasks();
}

Flow<> SceneController::StartAndWait(Ref<TaskManager> tasks) {
    Start(tasks);
    if (tasks) co_await Until([&tasks] { return tasks->BootCompleted(); });
}

// SceneModel, KernelSettings

SceneController* SceneModel::FindSceneController() const {
    if (sceneControllerName.empty()) return nullptr;
    const engine::SceneObject* object = Scenes::The().Root().Find(sceneControllerName);
    return object ? object->Get<SceneController>() : nullptr;
}

SceneModel* KernelSettings::GetSceneByName(std::string_view name) {
    for (SceneModel& scene : scenes)
        if (scene.sceneName == name) return &scene;
    return nullptr;
}

SceneModel* KernelSettings::GetSceneById(int id) {
    for (SceneModel& scene : scenes)
        if (scene.id == id) return &scene;
    return nullptr;
}

int KernelSettings::GetSceneIndexById(int id) const {
    for (size_t i = 0; i < scenes.size(); ++i)
        if (scenes[i].id == id) return static_cast<int>(i);
    return 0;
}

void KernelSettings::List(engine::Fields& f) {
    f("scenes", scenes)("initialSceneId", initialSceneId)("gameSceneId", gameSceneId);
    f("defaultLoadingScreenName", defaultLoadingScreenName);
    f("maxMinimizedDuration", maxMinimizedDuration)("maxInactivityDuration", maxInactivityDuration);
    f("_blockCallOnInvalidSession", _blockCallOnInvalidSession)("forcedLanguage", forcedLanguage);
}

// Kernel: booting

void Kernel::OnMade() {
    engine::Reports::The().Add("scene", engine::On<&Kernel::Report>(*this));
}

void Kernel::Report(engine::Json& scene) {
    scene["name"] = _currentScene ? _currentScene->sceneName : "";
    scene["isChanging"] = _changingMainScene;
    scene["starts"] = _starts;
}

void Kernel::Initialize() {
    engine::FrameLoop::The().targetRate = FRAME_RATE;
    const engine::SceneObject* scene = Scenes::The().Active();
    _currentScene = _settings->GetSceneByName(scene ? scene->Name() : "");
    if (!_currentScene)
        engine::log::Warning("The initial scene isn't defined in KernelSettings. Add it to fix the error.");
    StartTasks();
}

void Kernel::StartTasks() {
    engine::log::Info("#Kernel# Kernel initialized. Start tasks can now be started.");
    ++_starts;
    _startTasksAndWaitCoroutine = StartTasksAndWait();
}

Flow<> Kernel::StartTasksAndWait() {
    engine::log::Info("#Kernel# Starting kernel initial tasks.");
    tasks->StartTasks();
    co_await Until([this] { return tasks->BootCompleted(); });
    try {
        if (!_currentScene) throw std::runtime_error("it isn't defined in KernelSettings");
        SceneController* controller = _currentScene->FindSceneController();
        if (!controller) throw std::runtime_error("it has no SceneController");
        controller->Enter();
    } catch (const std::exception& error) {
        engine::log::Warning("Unable to enter current scene from kernel: {}", error.what());
    }
}

void Kernel::StopTasks() {
    _startTasksAndWaitCoroutine.Stop();
    if (tasks) tasks->StopTasks();
    SceneController* controller = _currentScene ? _currentScene->FindSceneController() : nullptr;
    if (controller) controller->StopTasks();
}

// Kernel: changing scenes

void Kernel::EnterScene(int id, Ref<ILoadingScreen> loadingScreen) {
    if (SceneModel* scene = _settings->GetSceneById(id))
        EnterScene(scene, loadingScreen);
    else
        engine::log::Error("The scene doesn't exist, id: {}", id);
}

void Kernel::EnterScene(SceneModel* scene, Ref<ILoadingScreen> loadingScreen) {
    if (!scene) return engine::log::Error("The scene doesn't exist");
    if (scene->IsAdditive() && scene->sceneControllerName.empty())
        return SceneLoad::LoadScene(*_container, scene).Detach();
    if (_enterMainSceneLocked) return engine::log::Error("EnterScene ignored, already changing scene");
    _exitAndEnterSceneCoroutine.Stop(); // it may be waiting for the very task that calls this
    _exitAndEnterSceneCoroutine = ExitAndEnterScene(scene, loadingScreen);
}

void Kernel::RestartScene() {
    _exitAndEnterSceneCoroutine.Stop();
    _changingMainScene = false;
    _enterMainSceneLocked = false;
    EnterScene(_previousScene);
}

Flow<> Kernel::ExitAndEnterScene(SceneModel* scene, Ref<ILoadingScreen> loadingScreen) {
    _changingMainScene = true;
    _enterMainSceneLocked = true;
    _hasLoadingScreenFinishedShowing = false; // of a change that this one supersedes
    _previousScene = _currentScene;
    if (_previousScene) _previousScene->loadProgress = 0;
    _currentScene = scene;
    try {
        co_await TakeStepsTo(scene, loadingScreen);
    } catch (const std::exception& error) {
        engine::log::Error("Entering {} failed: {}", scene->sceneName, error.what());
    } catch (const engine::FlowStopped&) {
        engine::log::Error("Entering {} failed: a scene went before its tasks were complete", scene->sceneName);
    }
    // One that is superseded doesn't come here: cover and flags are the next one's.
    scene->loadProgress = 0;
    _enterMainSceneLocked = false;
    _changingMainScene = false;
    if (loadingScreen) loadingScreen->Hide(); // the scene that it was a part of may be gone
}

Flow<> Kernel::TakeStepsTo(SceneModel* scene, Ref<ILoadingScreen> loadingScreen) {
    if (loadingScreen && !loadingScreen->IsVisible()) {
        loadingScreen->Show();
        co_await Until([&] { return _hasLoadingScreenFinishedShowing || !loadingScreen; });
    }

    SceneController* left = _previousScene ? _previousScene->FindSceneController() : nullptr;
    if (left) co_await left->ExitAndWait();
    engine::ReleaseUnusedAssets();

    // The start scene stays for a while beside the game. Starting over then loads it all the same, to end that game.
    const bool mayStay = scene->IsAdditive() || scene == _previousScene;
    const bool isThere = mayStay && Scenes::The().IsLoaded(scene->sceneName);
    if (!isThere) {
        Flow<> loading = SceneLoad::LoadScene(*_container, scene);
        while (loading.IsRunning()) {
            if (loadingScreen) loadingScreen->SetProgress(scene->loadProgress);
            co_await NextFrame();
        }
        co_await loading; // for its error
        if (loadingScreen) loadingScreen->SetProgress(1);
    }
    _enterMainSceneLocked = false;

    SceneController* entered = scene->id != _settings->initialSceneId ? scene->FindSceneController() : nullptr;
    if (!entered) co_return;
    Flow<> entering = entered->EnterAndWait();
    while (entering.IsRunning()) {
        if (isThere && loadingScreen) loadingScreen->SetProgress(entered->enterTasks->GetBootProgress());
        co_await NextFrame();
    }
    co_await entering; // for its error
    if (loadingScreen) loadingScreen->SetProgress(1);
}

Flow<> SceneLoad::LoadScene(engine::Container& container, SceneModel* scene) {
    scene->loadProgress = 0;
    const auto mode = scene->IsAdditive() ? Scenes::Mode::Add : Scenes::Mode::Replace;
    if (scene->IsAsync()) {
        const auto loading = Scenes::The().LoadAsync(scene->sceneName, mode, container);
        while (!loading->isDone) {
            co_await NextFrame();
            scene->loadProgress = loading->progress;
        }
    } else {
        Scenes::The().Load(scene->sceneName, mode, container);
    }
    scene->loadProgress = 1;
}

} // namespace game
