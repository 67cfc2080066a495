#pragma once

#include "engine/inject/container.h"

namespace game {

class CallBase;
class GameStaticModel;
struct CallClientErrorEvent;
struct CallProxyErrorEvent;
struct CallServerErrorEvent;
struct CallStartedEvent;
struct CallSuccessEvent;
struct IAnalyticsProvider;
class AssertionSystem;
class IMessageBusGlobalSubscriber;
class UserModel;

/// What was sent or answered, with every session and every player's id empty, also where this player's is a part of
/// another name. It needn't be JSON.
std::string WithoutSecrets(std::string_view from, const UserModel& player);

/// Tells analytics of every call.
class WebCallJsonEngineEventsHandler final : public engine::Object, public engine::Initializable {
public:
    void Initialize() override;

private:
    std::string Hide(std::string_view text) const;
    std::string SentText(const CallBase& call) const;
    /// An error's text may quote what stands in the answer: where that has a secret, the quotation is left out.
    std::string Reason(const CallClientErrorEvent& event) const;
    void OnCallStarted(const CallStartedEvent& event);
    void OnCallSuccess(const CallSuccessEvent& event);
    void OnCallServerError(const CallServerErrorEvent& event);
    void OnCallClientError(const CallClientErrorEvent& event);
    void OnCallProxyError(const CallProxyErrorEvent& event);

    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<AssertionSystem> _assertion;
    engine::Injected<UserModel> _player;
    engine::Injected<GameStaticModel> _gameData;
};

} // namespace game
