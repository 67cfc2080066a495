#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/popups.h"
#include "game/hud/quillan_ui_system.h"
#include "game/save/save_service.h"

namespace game {
namespace {

/// Tells the player once that nothing is saved, as soon as nothing else is in the way.
class NotSavedNotice final : public engine::Object, public engine::Initializable {
    void Initialize() override { _messageBus->Subscribe(engine::On<&NotSavedNotice::OnNotSaved>(*this)); }
    void OnNotSaved(const GameNotSavedEvent&) {
        if (!std::exchange(_isTold, true)) Tell().Detach();
    }
    engine::Flow<> Tell() {
        co_await _uiSystem->WaitForLastTap();
        co_await _popup->ShowMenu(engine::Text("UI_DISK_FULL_TITLE"), engine::Text("UI_DISK_FULL_MESSAGE"));
    }

    bool _isTold = false;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<SimplePopupController> _popup;
    engine::Injected<IMessageBus> _messageBus;
};

const engine::Installer installer("SaveNoticeInstaller", [](engine::Container& container) {
    container.Bind<NotSavedNotice>().To<NotSavedNotice>();
});

} // namespace
} // namespace game
