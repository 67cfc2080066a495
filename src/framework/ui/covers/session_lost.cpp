#include "engine/scene/scenes.h"
#include "framework/server/error_codes.h"
#include "framework/ui/covers/login_popups.h"

namespace game {

/// While the city is played the start scene is gone, and its popups with it: this shows the player why nothing is
/// answered any more.
class SessionLost final : public engine::Component {
    void List(engine::Fields& f) override { f("popup", _popup)("otherDevicePopup", _otherDevicePopup); }
    void OnMade() override {
        for (const auto& popup : {_popup, _otherDevicePopup}) {
            popup->Initialize();
            popup->HideInstantly();
        }
        _messageBus->Subscribe(engine::On<&SessionLost::OnLoginError>(*this));
    }
    void OnLoginError(const LoginErrorEvent& event) {
        for (const auto& popup : {_popup, _otherDevicePopup})
            if (popup->IsVisible() || popup->IsShowing()) return;
        if (engine::Scenes::The().IsLoaded("Start")) return;
        const bool isElsewhere = event.errorCode == ErrorCodes::ResultSessionAnotherDevice;
        if (!isElsewhere) _popup->SetData(event.errorCode);
        const auto& popup = isElsewhere ? _otherDevicePopup : _popup;
        popup->Show();
        popup->GainFocus();
    }

    engine::Ref<LoginErrorPopup> _popup, _otherDevicePopup;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& sessionLost = engine::ComponentType::Of<SessionLost>("SessionLost");

} // namespace game
