#pragma once

#include "framework/start/tasks.h"

/// The root of the application: it boots, and changes scenes behind a cover.
namespace game {

/// The two sets of tasks that a scene runs when it is entered and left. Either may be absent.
class SceneController final : public engine::Component {
public:
    void StopTasks();
    void Enter() { Start(enterTasks); }
    void Exit() { Start(exitTasks); }
    /// The same, until the set's boot tasks are complete.
    engine::Flow<> EnterAndWait() { return StartAndWait(enterTasks); }
    engine::Flow<> ExitAndWait() { return StartAndWait(exitTasks); }

    void List(engine::Fields& f) override { f("enterTasks", enterTasks)("exitTasks", exitTasks); }
    engine::Ref<TaskManager> enterTasks, exitTasks;

private:
    /// Whatever fails while a scene is left, the next one can be entered.
    void OnMade() override {
        if (exitTasks) exitTasks->goesOnAfterErrors = true;
    }
    void Start(const engine::Ref<TaskManager>& tasks);
    engine::Flow<> StartAndWait(engine::Ref<TaskManager> tasks);
};

/// A scene that the kernel can enter.
struct SceneModel {
    /// SYNC and ASYNC replace all scenes, the others add one. The asynchronous ones take several frames.
    enum class LOAD_TYPE { SYNC, ADDITIVE_SYNC, ASYNC, ADDITIVE_ASYNC };

    std::string sceneName;
    int id = 0;
    std::string sceneControllerName; ///< of the object with the scene's SceneController; empty: it has none
    LOAD_TYPE loadType = LOAD_TYPE::ASYNC;
    float loadProgress = 0; ///< 0 to 1 while it is being loaded

    bool IsAdditive() const { return loadType == LOAD_TYPE::ADDITIVE_SYNC || loadType == LOAD_TYPE::ADDITIVE_ASYNC; }
    bool IsAsync() const { return loadType == LOAD_TYPE::ASYNC || loadType == LOAD_TYPE::ADDITIVE_ASYNC; }
    SceneController* FindSceneController() const;

    void List(engine::Fields& f) {
        f("sceneName", sceneName)("id", id)("sceneControllerName", sceneControllerName)("loadType", loadType);
    }
};

struct SceneLoad {
    /// Loads it as its loadType says. What it needs, this container answers.
    static engine::Flow<> LoadScene(engine::Container& container, SceneModel* scene);
};

struct KernelSettings : engine::Settings<KernelSettings> {
    static constexpr bool autoStartTasks = true; ///< the kernel boots by itself

    std::vector<SceneModel> scenes;
    int initialSceneId = 0;                  ///< the start scene's
    int gameSceneId = 1;                     ///< of the scene that it leads to
    std::string defaultLoadingScreenName;    ///< has no effect
    float maxMinimizedDuration = 60;         ///< seconds in the background that restart the game
    float maxInactivityDuration = 60;        ///< seconds without a touch that run the inactivity set
    bool _blockCallOnInvalidSession = true;  ///< such a call's answer is dropped
    std::string forcedLanguage = "DISABLED"; ///< a folder of data/texts; DISABLED: the device's

    bool BlockCallOnInvalidSession() const { return _blockCallOnInvalidSession; }
    /// The first of that name or id; null if there is none.
    SceneModel* GetSceneByName(std::string_view name);
    SceneModel* GetSceneById(int id);
    /// 0 if there is none.
    int GetSceneIndexById(int id) const;

    void List(engine::Fields& f);
};

/// Hands the settings to tools that look for them in a scene.
class KernelHack final : public engine::Component {
public:
    engine::Injected<KernelSettings> _settings;
};

/// What hides a change of scenes. Show and Hide take frames; once nothing behind it can be seen any more, it calls
/// Kernel::MarksLoadingScreenAsShown.
struct ILoadingScreen {
    virtual ~ILoadingScreen() = default;
    virtual bool IsVisible() const = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void SetProgress(float progress) = 0;
};

class Kernel final : public engine::Component, public engine::Initializable {
public:
    static constexpr int FRAME_RATE = 60;

    /// Runs the boot set and then the tasks of the scene that stands.
    void Initialize() override;
    void StartTasks();
    /// Abandons the boot set and the tasks of the current scene.
    void StopTasks();

    /// Leaves the current scene by its exit tasks, loads the other one unless it is there already, and runs its enter
    /// tasks, all behind the loading screen if there is one. Refused while another change is on its way to its scene.
    /// An error ends the change where it is, so that the next one is possible.
    /// A scene that is added and has no controller is only loaded beside the others.
    void EnterScene(int id, engine::Ref<ILoadingScreen> loadingScreen = {});
    void EnterScene(SceneModel* scene, engine::Ref<ILoadingScreen> loadingScreen = {});
    /// Enters the previous scene again, whatever change is running.
    void RestartScene();
    void MarksLoadingScreenAsShown() { _hasLoadingScreenFinishedShowing = true; }

    /// The one entered last, from the first step of the change on; null if the settings don't know it.
    SceneModel* CurrentScene() const { return _currentScene; }
    SceneModel* PreviousScene() const { return _previousScene; }
    /// From a change's first step to its last.
    bool ChangingMainScene() const { return _changingMainScene; }
    /// Other changes are refused: from a change's first step until its scene is loaded.
    bool EnterMainSceneLocked() const { return _enterMainSceneLocked; }

    void List(engine::Fields& f) override { f("tasks", tasks); }
    engine::Ref<TaskManager> tasks; ///< the boot set

private:
    void OnMade() override;
    void Report(engine::Json& scene);
    engine::Flow<> StartTasksAndWait();
    engine::Flow<> ExitAndEnterScene(SceneModel* scene, engine::Ref<ILoadingScreen> loadingScreen);
    engine::Flow<> TakeStepsTo(SceneModel* scene, engine::Ref<ILoadingScreen> loadingScreen);

    engine::Injected<KernelSettings> _settings;
    engine::Injected<engine::Container> _container;
    SceneModel* _currentScene = nullptr;
    SceneModel* _previousScene = nullptr;
    bool _changingMainScene = false;
    bool _enterMainSceneLocked = false;
    bool _hasLoadingScreenFinishedShowing = false;
    int _starts = 0; // how often it booted: every restart adds one
    engine::Flow<> _exitAndEnterSceneCoroutine;
    engine::Flow<> _startTasksAndWaitCoroutine;
};

} // namespace game
