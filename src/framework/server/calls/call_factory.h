#pragma once

#include <map>

#include "engine/flow/flow.h"
#include "framework/server/calls/call.h"
#include "framework/server/error_codes.h"

namespace game {

/// Makes calls. Each asks once.
class CallFactory final : public engine::Object {
public:
    std::shared_ptr<CallBase> Create(const CallKind& kind) {
        const auto instead = _overwrites.find(kind.command);
        return instead == _overwrites.end() ? _container->Make<CallBase>(kind) : instead->second(*_container, kind);
    }
    /// One that does more with its answer than to tell whoever asked.
    template <std::derived_from<CallBase> T, class... Args>
    std::shared_ptr<T> Create(Args&&... args) {
        return _container->Make<T>(std::forward<Args>(args)...);
    }

    /// From now on, calls of this kind are made as a T. Logins and registrations never are.
    template <std::derived_from<CallBase> T>
    void Overwrite(const CallKind& kind) {
        _overwrites[kind.command] = [](engine::Container& container, const CallKind& asked) {
            return std::shared_ptr<CallBase>(container.Make<T>(asked));
        };
    }

    /// Asks, and waits for the answer. True if it worked; the call has what the answer brought, or what went wrong.
    /// Waits for ever if the game starts over meanwhile, or if another device takes the session over.
    engine::Flow<bool> Ask(std::shared_ptr<CallBase> call);
    /// The same, but gives the answer's error code: ErrorCodes::None if it worked.
    engine::Flow<int> AskForError(std::shared_ptr<CallBase> call) {
        co_return co_await Ask(call) ? ErrorCodes::None : call->errorCode;
    }

private:
    using Maker = std::shared_ptr<CallBase> (*)(engine::Container&, const CallKind&);
    std::map<std::string_view, Maker> _overwrites; // by command
    engine::Injected<engine::Container> _container;
};

inline engine::Flow<bool> CallFactory::Ask(std::shared_ptr<CallBase> call) {
    const auto isDone = std::make_shared<std::optional<bool>>(); // the answer may come when nobody waits any more
    call->Call([isDone](CallBase&) { *isDone = true; }, [isDone](CallBase&) { *isDone = false; });
    co_await engine::Until([isDone] { return isDone->has_value(); });
    co_return **isDone;
}

} // namespace game
