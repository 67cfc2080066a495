#include "engine/scene/component.h"
#include "framework/server/accounts/login.h"
#include "framework/server/calls/call_events.h"
#include "game/gamedata/quillan_game_models.h"

namespace game::kit {
namespace {

/// A login tells what the player has, but not what they have no more: what was made here and refused, or what belongs
/// to whom the developer was before. No scene refers to the records by then.
class ForgetfulLogin final : public engine::Component {
    void OnAwake() override { _messageBus->SubscribeToGlobalBus(engine::On<&ForgetfulLogin::OnCallStarted>(*this)); }
    void OnCallStarted(const CallStartedEvent& event) {
        const std::string_view command = event.Call.Kind().command;
        if (command != CallUserLogin.command && command != CallUserRegister.command) return;
        _data->Clear();
        _data->cards.Clear();
        _data->SetCharacter(_data->main_player_id, {});
    }

    engine::Injected<QuillanGameDynamicModel> _data;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& forgetfulLogin = engine::ComponentType::Of<ForgetfulLogin>("ForgetfulLogin");

} // namespace
} // namespace game::kit
