#include "engine/scene/component.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/call_factory.h"
#include "framework/start/restart_manager.h"

namespace game::kit {
namespace {

/// Without an answer that can be read, nobody knows what the server has done, and the kit has no saved game that would
/// tell. So the game starts over with what the server has.
class LostCalls final : public engine::Component {
    void OnAwake() override {
        _messageBus->SubscribeToGlobalBus(engine::On<&LostCalls::OnError<CallServerErrorEvent>>(*this));
        _messageBus->SubscribeToGlobalBus(engine::On<&LostCalls::OnError<CallClientErrorEvent>>(*this));
        _messageBus->SubscribeToGlobalBus(engine::On<&LostCalls::OnError<CallProxyErrorEvent>>(*this));
    }
    template <class Event>
    void OnError(const Event& event) {
        if (event.Call.result == ErrorCodes::ResultFatalError && !event.Call.callId.empty())
            _messageBus->Notify(SyncErrorEvent{.ErrorCode = event.Call.errorCode});
    }

    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& lostCalls = engine::ComponentType::Of<LostCalls>("LostCalls");

} // namespace
} // namespace game::kit
