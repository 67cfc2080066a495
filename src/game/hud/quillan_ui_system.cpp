#include "game/hud/quillan_ui_system.h"

#include "engine/base/log.h"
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

void QuillanUISystem::ForEachController(void (MenuControllerBase::*what)()) {
    const auto call = [what](auto&... controllers) {
        (engine::Guarded("menu", [&] { ((*controllers).*what)(); }), ...);
    };
    call(_supportPopupController, _loadingPopupController, _binaryChoicePopupController, _simplePopupController);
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
