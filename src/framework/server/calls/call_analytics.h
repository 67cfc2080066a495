#pragma once

#include "engine/inject/container.h"

namespace game {

struct CallClientErrorEvent;
struct CallProxyErrorEvent;
struct CallServerErrorEvent;
struct CallStartedEvent;
struct CallSuccessEvent;
struct IAnalyticsProvider;
class AssertionSystem;
class IMessageBusGlobalSubscriber;

/// What was sent or answered, with every session and every player's id empty. It needn't be JSON.
std::string WithoutSecrets(std::string_view from);

/// Tells analytics of every call.
class WebCallJsonEngineEventsHandler final : public engine::Object,
                                             public engine::Initializable,
                                             public engine::Disposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void ForEachHandler(auto&& act);
    void OnCallStarted(const CallStartedEvent& event);
    void OnCallSuccess(const CallSuccessEvent& event);
    void OnCallServerError(const CallServerErrorEvent& event);
    void OnCallClientError(const CallClientErrorEvent& event);
    void OnCallProxyError(const CallProxyErrorEvent& event);

    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<AssertionSystem> _assertion;
};

} // namespace game
