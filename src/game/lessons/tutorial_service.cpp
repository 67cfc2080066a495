#include "game/lessons/tutorial_service.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_system.h"
#include "game/lessons/dialog_menu.h"
#include "game/lessons/lessons.h"
#include "game/lessons/pointers.h"
#include "game/wanted/special_criminal_menu.h"

namespace game {
namespace {

const engine::ComponentType& settingsType = engine::ComponentType::Of<TutorialSettings>("TutorialSettings");

const engine::Installer installer("TutorialGameInstaller", [](engine::Container& container) {
    container.Bind<TutorialSettings>().From(&engine::InScene<TutorialSettings>);
    container.Bind<TutorialProgressService>().To<TutorialProgressService>();
    BindMenu<DialogMenu, DialogMenuController>(container);
    container.Bind<TutorialPointer>().From(&engine::InScene<TutorialPointer>);
    container.Bind<TutorialWorldPointer>().From(&engine::InScene<TutorialWorldPointer>);
    container.Bind<Lessons>().To<Lessons>();
    container.Bind<TutorialService, ITutorialService, GamePart<ITutorialService>, AfterMenus<ITutorialService>>()
        .To<TutorialService>();
});

} // namespace

void TutorialService::Initialize() {
    for (const TutorialSetting& tutorial : _settings->Tutorials())
        if (!tutorial.sceneView) engine::log::Error("Missing scene view for tutorial {} in settings.", tutorial.Id());
}

EQuillanTutorial TutorialService::FindTutorialToStart() {
    if (_citySystem->IsInEventCity()) return EQuillanTutorial::Unknown; // they all tell of home
    for (const TutorialSetting& tutorial : _settings->Tutorials()) {
        if (!tutorial.sceneView || _progressService->IsCompleted(tutorial._id)) continue;
        if (_lessons->ShouldBeCompleted(tutorial._id))
            _progressService->Complete(tutorial._id);
        else if (_lessons->ShouldStart(tutorial._id))
            return tutorial._id;
    }
    return EQuillanTutorial::Unknown;
}

/// Menus are also closed and money is credited while a city is being entered or an arrest is shown: then it is too
/// early.
bool TutorialService::TryStart(std::initializer_list<EQuillanTutorial> allowed) {
    const bool isBusy = !_gameSystem->IsPlaying() || _specialCriminalMenuController->IsArresting();
    if (isBusy || IsAnyTutorialRunning()) return false;
    const EQuillanTutorial due = FindTutorialToStart();
    if (due == EQuillanTutorial::Unknown) return false;
    if (allowed.size() > 0 && std::ranges::find(allowed, due) == allowed.end()) return false;
    StartTutorial(due);
    return true;
}

void TutorialService::StartTutorial(EQuillanTutorial id) {
    const TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial || !tutorial->sceneView) return;
    engine::log::Info("#Tutorial# Starting tutorial {}", tutorial->Id());
    Stop();
    _current = tutorial;
    _inputFilter->clickableWithoutCallbackObjects = {"CloseButton"}; // else a popup over a lesson would be its end
    engine::Machine& machine = *tutorial->sceneView;
    machine.Initialize(*_container);
    machine.ResetVariables();
    machine.Host().SetActive(true);
    _lessons->SetVariables(id, machine);
    _selectService->Lock(ISelectService::nothing); // the machine begins in the next frame, and says what reacts
}

void TutorialService::FinishTutorial(EQuillanTutorial id) {
    engine::log::Info("#Tutorial# Finishing tutorial {}", engine::EnumName(id));
    Stop();
    _progressService->Complete(id);
}

void TutorialService::Stop() {
    if (!_current) return;
    _current->sceneView->Host().SetActive(false);
    _current = nullptr;
    _inputFilter->clickableWithoutCallbackObjects.clear();
    _screenPointer->Hide();
    _worldPointer->Hide();
}

void TutorialService::OnGameplayEventOccurred(std::string_view event) {
    if (_current) _current->sceneView->SendEvent(event);
}

// For whoever plays without hands

void TutorialService::OnMade() {
    engine::Reports::The().Add("tutorial", engine::On<&TutorialService::Report>(*this));
}

void TutorialService::Report(engine::Json& tutorial) {
    const engine::State* state = _current ? _current->sceneView->CurrentState() : nullptr;
    tutorial["chapter"] = _current ? _current->Id() : "";
    tutorial["step"] = state ? state->name : "";
    tutorial["tap"] = WantedTap();
}

std::string TutorialService::WantedTap() const {
    if (_dialogMenu->HasFocus()) return std::string(DialogMenu::continueButton);
    const engine::SceneObject* inWorld = _worldPointer->Element();
    const std::string onScreen = _screenPointer->Element();
    return onScreen.empty() && inWorld ? inWorld->Name() : onScreen;
}

} // namespace game
