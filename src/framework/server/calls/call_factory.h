#pragma once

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

private:
    engine::Injected<engine::Container> _container;
};

} // namespace game
