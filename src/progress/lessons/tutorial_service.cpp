#include "progress/lessons/tutorial_service.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "progress/lessons/lessons.h"

namespace game {
namespace {

const engine::ComponentType& settingsType = engine::ComponentType::Of<TutorialSettings>("TutorialSettings");

const engine::Installer installer("TutorialGameInstaller", [](engine::Container& container) {
    container.Bind<TutorialSettings>().From(&engine::InScene<TutorialSettings>);
    container.Bind<TutorialProgressService>().To<TutorialProgressService>();
    container.Bind<Lessons>().To<Lessons>();
    container.Bind<TutorialService, ITutorialService, GamePart<ITutorialService>>().To<TutorialService>();
});

} // namespace

EQuillanTutorial TutorialService::FindTutorialToStart() {
    for (const TutorialSetting& tutorial : _settings->Tutorials()) {
        if (_progressService->IsCompleted(tutorial._id)) continue;
        if (_lessons->ShouldBeCompleted(tutorial._id))
            _progressService->Complete(tutorial._id);
        else if (_lessons->ShouldStart(tutorial._id))
            return tutorial._id;
    }
    return EQuillanTutorial::Unknown;
}

bool TutorialService::TryStart(std::initializer_list<EQuillanTutorial> allowed) {
    if (IsAnyTutorialRunning()) return false;
    const EQuillanTutorial due = FindTutorialToStart();
    if (due == EQuillanTutorial::Unknown) return false;
    if (allowed.size() > 0 && std::ranges::find(allowed, due) == allowed.end()) return false;
    StartTutorial(due);
    return true;
}

void TutorialService::StartTutorial(EQuillanTutorial id) {
    TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    engine::log::Info("#Tutorial# Starting tutorial {}", tutorial->Id());
    if (_current) Stop(*_current);
    _current = tutorial;
    engine::Machine& machine = *tutorial->sceneView;
    machine.Initialize(*_container);
    machine.ResetVariables();
    machine.Host().SetActive(true);
    _lessons->SetVariables(id, machine);
}

void TutorialService::FinishTutorial(EQuillanTutorial id) {
    TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    engine::log::Info("#Tutorial# Finishing tutorial {}", tutorial->Id());
    Stop(*tutorial);
    _progressService->Complete(id);
    _current = nullptr;
}

void TutorialService::Stop(TutorialSetting& tutorial) const {
    tutorial.sceneView->Host().SetActive(false);
}

void TutorialService::OnGameplayEventOccurred(std::string_view event) {
    if (_current) _current->sceneView->SendEvent(event);
}

void TutorialService::Dispose() {
    if (_current) Stop(*_current);
    _current = nullptr;
}

} // namespace game
