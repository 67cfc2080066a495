#include "engine/scene/scenes.h"
#include "framework/ui/covers/login_popups.h"

namespace game {

/// While the city is played the start scene is gone, and its popups with it: this shows the player why nothing is
/// answered any more.
class SessionLost final : public engine::Component {
    void List(engine::Fields& f) override { f("popup", _popup); }
    void OnMade() override {
        _popup->Initialize();
        _popup->HideInstantly();
        _messageBus->Subscribe(engine::On<&SessionLost::OnLoginError>(*this));
    }
    void OnDestroy() override { _messageBus->UnSubscribe(engine::On<&SessionLost::OnLoginError>(*this)); }
    void OnLoginError(const LoginErrorEvent& event) {
        if (_popup->IsVisible() || _popup->IsShowing() || engine::Scenes::The().IsLoaded("Start")) return;
        _popup->SetData(event.errorCode);
        _popup->Show();
        _popup->GainFocus();
    }

    engine::Ref<LoginErrorPopup> _popup;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& sessionLost = engine::ComponentType::Of<SessionLost>("SessionLost");

} // namespace game
