#pragma once

#include "engine/flow/flow.h"
#include "framework/server/calls/call.h"

namespace game {

/// Makes calls. Each asks once.
class CallFactory final : public engine::Object {
public:
    std::shared_ptr<CallBase> Create(const CallKind& kind) { return _container->Make<CallBase>(kind); }
    /// One that does more with its answer than to tell whoever asked.
    template <std::derived_from<CallBase> T, class... Args>
    std::shared_ptr<T> Create(Args&&... args) {
        return _container->Make<T>(std::forward<Args>(args)...);
    }

    /// Asks, and waits for the answer. True if it worked; the call has what the answer brought, or what went wrong.
    engine::Flow<bool> Ask(std::shared_ptr<CallBase> call);

private:
    engine::Injected<engine::Container> _container;
};

inline engine::Flow<bool> CallFactory::Ask(std::shared_ptr<CallBase> call) {
    const auto isDone = std::make_shared<std::optional<bool>>(); // the answer may come when nobody waits any more
    call->Call([isDone](CallBase&) { *isDone = true; }, [isDone](CallBase&) { *isDone = false; });
    co_await engine::Until([isDone] { return isDone->has_value(); });
    co_return **isDone;
}

} // namespace game
