#pragma once

#include <deque>
#include <map>

#include "engine/flow/flow.h"
#include "engine/web/web.h"
#include "framework/server/calls/call.h"

namespace game {

using CallPointer = std::shared_ptr<CallBase>;

/// How often a call is sent until it counts as lost.
constexpr int triesOfACall = 3;

/// The calls that wait: urgent ones first, each kind in the order in which it came.
class WebCallDefaultScheduler {
public:
    void AddRequest(CallPointer call) { _queues[call->Kind().priority].push_back(std::move(call)); }
    /// Null if none waits.
    CallPointer GetNextCallToProcess();
    void Clear() { _queues.clear(); }

private:
    std::map<ePriority, std::deque<CallPointer>, std::greater<>> _queues;
};

/// Sends calls one after another, each again when the connection breaks, and writes each answer into its call. What
/// happens to a call is told on the message bus, too (call_events.h).
class WebCallJsonEngine final : public engine::Object, public engine::Initializable {
public:
    void Initialize() override { InitEngine(); }
    void InitEngine();
    void AddNewCall(CallPointer call);
    /// Forgets every call, also those under way: nobody hears of them again. Later calls are sent.
    void Stop();

private:
    engine::Flow<> SendCalls();
    engine::Flow<> Send(CallPointer call);
    /// What is posted: the parameters as a document, and its signature.
    engine::FormFields Form(const CallBase& call) const;
    /// False if that is no answer, and the call may be sent again.
    bool OnReply(CallBase& call, const std::string& reply);
    void OnUnreadable(CallBase& call, const std::exception& error, const std::string& reply);
    /// Ends a call that the server didn't end.
    static void Fail(CallBase& call, int errorCode);

    WebCallDefaultScheduler _scheduler;
    engine::Flow<> _sendCalls;
    engine::Injected<class CallSecuritySigner> _signer;
    engine::Injected<CoreServerSettings> _settings;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
using IWebCallEngine = WebCallJsonEngine;

} // namespace game
