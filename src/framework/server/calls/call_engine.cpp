#include "framework/server/calls/call_engine.h"

#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/crypt/signing.h"
#include "framework/server/error_codes.h"

namespace game {
namespace {

/// Reads the answer as a whole or not at all: the player's records are never left half changed.
void Populate(CallBase& call, std::string_view reply) {
    const engine::Json document = engine::Json::Parse(reply);
    if (!document.Is<engine::Json::Object>()) throw engine::JsonError("no object");
    engine::Check(document, call);
    engine::Read(document, call);
}

bool IsPage(std::string_view text) {
    return text.find("<html") != text.npos || text.find("<HTML") != text.npos;
}

} // namespace

CallPointer WebCallDefaultScheduler::GetNextCallToProcess() {
    for (auto& [priority, queue] : _queues) {
        if (queue.empty()) continue;
        CallPointer next = std::move(queue.front());
        queue.pop_front();
        return next;
    }
    return nullptr;
}

void WebCallJsonEngine::InitEngine() {
    _sendCalls.Stop();
    _sendCalls = SendCalls();
}

void WebCallJsonEngine::Stop() {
    _scheduler.Clear();
    engine::StopAllOf(*this);
    InitEngine();
}

void WebCallJsonEngine::AddNewCall(CallPointer call) {
    const bool wouldCountTwice = call->callId.empty() && (call->Kind().isCumulative || !call->Kind().changes.empty());
    call->leftTries = wouldCountTwice ? 1 : triesOfACall;
    if (call->Kind().priority == PRIORITY_NOW)
        Send(std::move(call)).Detach();
    else
        _scheduler.AddRequest(std::move(call));
}

engine::Flow<> WebCallJsonEngine::SendCalls() {
    while (true) {
        co_await engine::NextFrame();
        if (CallPointer call = _scheduler.GetNextCallToProcess()) co_await Send(std::move(call));
    }
}

engine::Flow<> WebCallJsonEngine::Send(CallPointer call) {
    std::string command = call->Command();
    if (command.starts_with('/')) command.erase(0, 1);
    const std::string url = _settings->serverURL() + command;
    engine::FormFields form;
    if (!engine::Guarded("signing " + command, [&] { form = Form(*call); })) {
        Fail(*call, ErrorCodes::UnexpectedException);
        co_return;
    }
    engine::log::Info("{}", url);
    engine::WebReply reply;
    do { // nobody overtakes it
        --call->leftTries;
        _messageBus->Notify(CallStartedEvent{.Call = *call});
        reply = co_await engine::Web::The().PostForm(url, form);
        if (!reply.IsNetworkError() && OnReply(*call, reply.body)) {
            // If the answer had no error, whoever asked has failed, not the server.
            if (call->result == ErrorCodes::ResultFatalError && !ErrorCodes::IsNoError(call->errorCode))
                engine::log::Warning("{} gives no answer that can be used: HTTP status {}", url, reply.status);
            co_return;
        }
    } while (call->leftTries > 0);
    engine::log::Warning("{} is out of reach: {}", url, reply.error);
    Fail(*call, ErrorCodes::ConnectionError);
    _messageBus->Notify(
        CallServerErrorEvent{.Call = *call, .ErrorCode = ErrorCodes::ConnectionError, .Reply = reply.body});
}

engine::FormFields WebCallJsonEngine::Form(const CallBase& call) const {
    engine::Json asked = call.callParameters();
    if (!call.callId.empty()) asked["call_id"] = call.callId;
    const std::string data = asked.Write();
    return {{"data", data}, {"data2", _signer->Sign(data)}};
}

bool WebCallJsonEngine::OnReply(CallBase& call, const std::string& reply) {
    try {
        Populate(call, reply);
    } catch (const std::exception& error) {
        if (!call.callId.empty() && call.leftTries > 0) return false;
        OnUnreadable(call, error, reply);
        return true;
    }
    try {
        call.ProcessResult();
    } catch (const std::exception& error) { // of whoever asked
        _messageBus->Notify(CallClientErrorEvent{.Call = call, .Exception = error, .Reply = reply});
        Fail(call, call.errorCode);
        return true;
    }
    if (call.result == ErrorCodes::ResultOK || ErrorCodes::IsNoError(call.errorCode))
        _messageBus->Notify(CallSuccessEvent{.Call = call, .Reply = reply});
    else
        _messageBus->Notify(CallServerErrorEvent{.Call = call, .ErrorCode = call.errorCode, .Reply = reply});
    return true;
}

void WebCallJsonEngine::OnUnreadable(CallBase& call, const std::exception& error, const std::string& reply) {
    int code = call.errorCode;
    if (engine::Trimmed(reply).starts_with('{')) {
        _messageBus->Notify(CallClientErrorEvent{.Call = call, .Exception = error, .Reply = reply});
    } else if (IsPage(reply)) {
        code = call.errorCode = ErrorCodes::ProxyError;
        _messageBus->Notify(CallProxyErrorEvent{.Call = call});
    } else {
        code = call.errorCode = ErrorCodes::ConnectionError;
        _messageBus->Notify(CallServerErrorEvent{.Call = call, .ErrorCode = code, .Reply = reply});
    }
    Fail(call, code);
}

void WebCallJsonEngine::Fail(CallBase& call, int errorCode) {
    call.result = ErrorCodes::ResultFatalError;
    call.errorCode = errorCode;
    engine::Guarded("the end of " + call.Command(), [&] { call.ProcessResult(); });
}

} // namespace game
