#include "game/hud/quillan_ui_system.h"

#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"

namespace game {
namespace {

const auto uiSystem = engine::ComponentType::Of<QuillanUISystem>("QuillanUISystem");

const engine::Installer installer("UIGameInstaller", [](engine::Container& container) {
    container.Bind<QuillanUISystem, UISystem>().From(&engine::InScene<QuillanUISystem>);
});

} // namespace

void QuillanUISystem::InitializeInternal() {
    _supportPopupController->Initialize();
    _loadingPopupController->Initialize();
    _binaryChoicePopupController->Initialize();
    _simplePopupController->Initialize();
}

void QuillanUISystem::DisposeInternal() {
    _supportPopupController->Dispose();
    _loadingPopupController->Dispose();
    _binaryChoicePopupController->Dispose();
    _simplePopupController->Dispose();
}

void QuillanUISystem::ShowCloseGamePopup() {
    _binaryChoicePopupController->ShowMenu(engine::Text("UI_WARNING"), engine::Text("UI_ARE_YOU_SURE"),
                                           [this] { OnQuitGameConfirmButtonClicked(); });
}

void QuillanUISystem::OnQuitGameConfirmButtonClicked() {
    engine::AppEvents::The().quitting.Raise();
}

void QuillanUISystem::OnMenuShowStarted(Menu&) {
    _soundService->PlaySound(Sounds::OpenMenu);
}

void QuillanUISystem::OnMenuHideStarted(Menu&) {
    _soundService->PlaySound(Sounds::CloseMenu);
}

} // namespace game
