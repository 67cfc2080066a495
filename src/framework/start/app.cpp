#include "framework/start/app.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/localization.h"
#include "framework/start/kernel.h"

namespace game {

using engine::Container;
using engine::SceneObject;
using engine::Scenes;
using engine::Template;

App::App() : _project(engine::MakeOwned<Container>()) {
    if (!engine::HasDataFile("scenes/Project.txt"))
        throw std::runtime_error(fmt::format("there is no game data in {}", engine::DataFolder().string()));
    SceneObject& persistent = Scenes::The().Persistent();
    persistent.SetHome(*_project);
    for (const std::string& name : persistentScenes) {
        if (const auto scene = Template::Get("scenes/" + name)) {
            scene->Install(*_project);
            scene->CreateAll(persistent);
        }
    }
    auto& settings = _project->Get<KernelSettings>();
    const SceneModel* start = settings.GetSceneById(settings.initialSceneId);
    if (!start) throw std::runtime_error("KernelSettings has no scene with the initialSceneId");
    Scenes::The().Load(start->sceneName, Scenes::Mode::Replace, *_project);
    _project->Start();
}

App::~App() {
    Scenes::The().UnloadAll();
    _project->Dispose();
    Scenes::The().Clear();
    _project.reset();
    engine::FreeDestroyed();
}

namespace {

/// Builds a scene's objects asleep and looks them over. The machines of people and vehicles run in the game's scene, so
/// the actions of all machines are checked there.
void CheckScene(const std::string& name, Container& container, bool isGame = false) {
    const std::string file = "scenes/" + name + ".txt";
    const auto scene = Template::Get("scenes/" + name);
    if (!scene) return;
    scene->Install(container);
    SceneObject& holder = Scenes::The().Make(name, container);
    holder.SetActive(false);
    const auto missingNeeds = container.Check([&] {
        scene->CreateAll(holder);
        if (isGame) Container::MakeProbes(container);
    });
    CheckTaskSets(holder, file);
    for (const std::string& missing : missingNeeds)
        engine::ReportContent(engine::ContentError(file, 0, missing + ", which nothing provides"));
}

void ReportSettings(const std::string& fault) {
    engine::ReportContent(engine::ContentError("settings/KernelSettings.txt", 0, fault));
}

void CheckSceneController(const SceneModel& model) {
    const SceneObject* scene = Scenes::The().Find(model.sceneName);
    if (!scene) return ReportSettings("there is no scene " + model.sceneName + " that can be used");
    if (model.sceneControllerName.empty()) return;
    const SceneObject* controller = scene->Find(model.sceneControllerName, engine::Include::Inactive);
    if (!controller || !controller->Get<SceneController>())
        ReportSettings(model.sceneName + " has no SceneController " + model.sceneControllerName);
}

/// All of them, also those that only a member names or that nothing uses yet.
void CheckTemplates(Container& container) {
    SceneObject& holder = Scenes::The().Make("templates", container);
    holder.SetActive(false);
    for (const std::string& file : engine::DataFiles("templates", ".txt"))
        if (const auto each = Template::Get(file.substr(0, file.size() - 4))) each->CreateAll(holder);
}

/// What the kernel can enter, and what the game loads beside itself. Their containers have to outlive the scenes.
void CheckOtherScenes(KernelSettings& settings, Container& project, std::vector<engine::Owned<Container>>& containers,
                      void (*others)(Container& game)) {
    Container* game = &project;
    for (const SceneModel& scene : settings.scenes) {
        containers.push_back(engine::MakeOwned<Container>(&project));
        CheckScene(scene.sceneName, *containers.back(), scene.IsAdditive());
        if (scene.IsAdditive()) game = containers.back().get();
    }
    for (const std::string& file : engine::DataFiles("scenes", ".txt")) {
        const std::string name = std::filesystem::path(file).stem();
        if (Scenes::The().IsLoaded(name)) continue;
        containers.push_back(engine::MakeOwned<Container>(game));
        CheckScene(name, *containers.back());
    }
    if (others) others(*game);
    CheckTemplates(*game);
    for (const SceneModel& scene : settings.scenes) CheckSceneController(scene);
    if (!settings.GetSceneById(settings.initialSceneId)) ReportSettings("no scene has the initialSceneId");
    const std::string& language = settings.forcedLanguage;
    if (language != "DISABLED" && engine::Localization::Load(language).empty())
        ReportSettings("there is no language " + language);
}

} // namespace

void CheckScenes(void (*others)(Container& game)) {
    auto project = engine::MakeOwned<Container>();
    std::vector<engine::Owned<Container>> containers;
    for (const std::string& name : App::persistentScenes) CheckScene(name, *project);
    if (auto* settings = project->Find<KernelSettings>()) CheckOtherScenes(*settings, *project, containers, others);
    Scenes::The().Clear();
    containers.clear();
    project.reset();
    engine::FreeDestroyed();
}

} // namespace game
