#pragma once

#include "engine/inject/container.h"

namespace game {

struct CallClientErrorEvent;
struct CallProxyErrorEvent;
struct CallServerErrorEvent;
struct CallStartedEvent;
struct CallSuccessEvent;
class CallBase;
class IMessageBusGlobalSubscriber;

namespace kit {

/// A call to the game server, as a developer sees it: without sessions and players' ids.
class ServerCallDebugEntry {
public:
    std::string url, route;
    double time = 0;  ///< when it was sent, in seconds since the program began
    std::string call; ///< what was asked
    static constexpr int unknown = -99;
    int errorCode = unknown, resultCode = unknown; ///< as the answer says; without one, what went wrong

    const std::string& response() const { return _response; }
    void SetResponse(std::string text);

    engine::Ref<const CallBase> sent;
    bool isOpen = false; ///< on the developers' page

private:
    std::string _response;
};

/// The latest calls, the last one first.
class ServerCallDebugModel final : public engine::Object {
public:
    static constexpr size_t maxCalls = 30;

    std::vector<ServerCallDebugEntry> calls;

    void Clear() { calls.clear(); }
    /// Notes all calls from now on.
    void Listen();

private:
    void OnCallStarted(const CallStartedEvent& event);
    void OnCallSuccess(const CallSuccessEvent& event);
    void OnCallServerError(const CallServerErrorEvent& event);
    void OnCallClientError(const CallClientErrorEvent& event);
    void OnCallProxyError(const CallProxyErrorEvent& event);
    void Answer(const CallBase& call, const std::string& reply);

    engine::MaybeInjected<IMessageBusGlobalSubscriber> _messageBus;
};

} // namespace kit
} // namespace game
