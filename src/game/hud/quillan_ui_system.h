#pragma once

#include "ui/menu/ui_system.h"
#include "ui/popups/popups.h"
#include "ui/sound/sound_service.h"

namespace game {

/// The game's menus: it initialises them all and says what happens when one comes or goes.
class QuillanUISystem final : public UISystem {
public:
    /// Leaves the game.
    void OnQuitGameConfirmButtonClicked();

private:
    void InitializeInternal() override { ForEachController(&MenuControllerBase::Initialize); }
    void DisposeInternal() override { ForEachController(&MenuControllerBase::Dispose); }
    void ShowCloseGamePopup() override;
    void OnMenuShowStarted(Menu& menu) override;
    void OnMenuHideStarted(Menu& menu) override;
    /// A menu whose file is broken doesn't take the others with it.
    void ForEachController(void (MenuControllerBase::*what)());

    engine::Injected<SupportPopupController> _supportPopupController;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<BinaryChoicePopupController> _binaryChoicePopupController;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<ISoundService> _soundService;
};

} // namespace game
