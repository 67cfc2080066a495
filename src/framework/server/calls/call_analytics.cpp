#include "framework/server/calls/call_analytics.h"

#include <algorithm>

#include "engine/base/log.h"
#include "framework/analytics.h"
#include "framework/assertion_system.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/error_codes.h"
#include "framework/text/words.h"

namespace game {
namespace {

using engine::On;
using Severity = ErrorEvent::ESeverity;

/// With any of them somebody could play in the player's name, or get what the player has paid for.
constexpr std::string_view secrets[] = {"\"session\"", "\"id_user\"", "\"idUser\"", "\"receipt\""};

const std::string proxyReply = "Your ISP or proxy is blocking the connection to the game servers.";

/// "/Spin/Launch" is SPIN_LAUNCH.
std::string EventName(const CallBase& call) {
    std::string name = ToUpper(call.Command());
    std::ranges::replace(name, '/', '_');
    if (name.starts_with('_')) name.erase(0, 1);
    return name;
}

/// The same text with every value of this member empty.
std::string Without(std::string_view key, std::string_view from) {
    std::string text;
    for (size_t found; (found = from.find(key)) != from.npos;) {
        size_t at = std::min(from.find_first_not_of(" \t\r\n:", found + key.size()), from.size());
        text += from.substr(0, at);
        from.remove_prefix(at);
        if (!from.starts_with('"')) continue;
        for (at = 1; at < from.size() && from[at] != '"'; ++at)
            if (from[at] == '\\') ++at;
        from.remove_prefix(std::min(at + 1, from.size()));
        text += "\"\"";
    }
    return text.append(from);
}

/// The same text without this player's id, also where it is a part of another name.
std::string WithoutId(const std::string& id, std::string text) {
    for (size_t at = 0; !id.empty() && (at = text.find(id, at)) != text.npos;) text.erase(at, id.size());
    return text;
}

/// The states of an account's link are no failures either.
bool IsExpected(int errorCode) {
    return ErrorCodes::IsNoError(errorCode) ||
           (errorCode >= ErrorCodes::SocialNetworkLinkNone && errorCode <= ErrorCodes::SocialNetworkLinkDoesNotExist);
}

} // namespace

std::string WithoutSecrets(std::string_view from, const UserModel& player) {
    std::string text(from);
    for (const std::string_view key : secrets) text = Without(key, text);
    return WithoutId(player.id_user, std::move(text));
}

std::string WebCallJsonEngineEventsHandler::Hide(std::string_view text) const {
    // Until a login's answer can be read, only the device knows who plays.
    return WithoutId(_player->id_user.empty() ? _gameData->LocalUserId() : "", WithoutSecrets(text, *_player));
}

std::string WebCallJsonEngineEventsHandler::SentText(const CallBase& call) const {
    engine::Json::Object parameters = call.callParameters();
    std::erase_if(parameters, [](const auto& parameter) { return parameter.first == "session"; });
    return Hide(engine::Json(std::move(parameters)).Write());
}

std::string WebCallJsonEngineEventsHandler::Reason(const CallClientErrorEvent& event) const {
    const std::string reason = event.Exception.what();
    // An answer that breaks off may end with half a secret.
    const size_t end = Hide(event.Reply) == event.Reply ? reason.find("; last read") : reason.find_first_of("\"'");
    return Hide(reason.substr(0, end));
}

void WebCallJsonEngineEventsHandler::Initialize() {
    _messageBus->SubscribeToGlobalBus(On<&WebCallJsonEngineEventsHandler::OnCallStarted>(*this));
    _messageBus->SubscribeToGlobalBus(On<&WebCallJsonEngineEventsHandler::OnCallSuccess>(*this));
    _messageBus->SubscribeToGlobalBus(On<&WebCallJsonEngineEventsHandler::OnCallServerError>(*this));
    _messageBus->SubscribeToGlobalBus(On<&WebCallJsonEngineEventsHandler::OnCallClientError>(*this));
    _messageBus->SubscribeToGlobalBus(On<&WebCallJsonEngineEventsHandler::OnCallProxyError>(*this));
}

void WebCallJsonEngineEventsHandler::OnCallStarted(const CallStartedEvent& event) {
    _analyticsProvider->SendEvent(
        DesignEvent(EventName(event.Call), {{"Sent", SentText(event.Call)}}, {"Server", "Calls", "Started"}));
}

void WebCallJsonEngineEventsHandler::OnCallSuccess(const CallSuccessEvent& event) {
    _analyticsProvider->SendEvent(
        DesignEvent(EventName(event.Call), {{"Received", Hide(event.Reply)}}, {"Server", "Calls", "Success"}));
}

void WebCallJsonEngineEventsHandler::OnCallClientError(const CallClientErrorEvent& event) {
    engine::log::Warning("The answer to {} can't be used: {}", event.Call.Command(), Reason(event));
    _analyticsProvider->SendEvent(
        ErrorEvent("CLIENT_ERROR_" + event.Call.Command(), Severity::Critical,
                   fmt::format("Client failed to process reply for call {}.\nException:{}\nStack Trace:\n\nReply:\n{}",
                               event.Call.Command(), Reason(event), Hide(event.Reply))));
    _analyticsProvider->SendEvent(DesignEvent(EventName(event.Call), {{"Received", Hide(event.Reply)}},
                                              {"Server", "Calls", "Client Critical Failure"}));
}

void WebCallJsonEngineEventsHandler::OnCallServerError(const CallServerErrorEvent& event) {
    if (IsExpected(event.ErrorCode)) return;
    _assertion->IsEqual(0, event.ErrorCode,
                        fmt::format("Server call {} failed with error {}.", event.Call.Command(), event.ErrorCode));
    _analyticsProvider->SendEvent(DesignEvent(ErrorCodesInverse::GetStringFromCode(event.ErrorCode, "Unknown"),
                                              {{"Received", Hide(event.Reply)}},
                                              {"Server", "Calls", "Server Failure", EventName(event.Call)}));
}

void WebCallJsonEngineEventsHandler::OnCallProxyError(const CallProxyErrorEvent& event) {
    _assertion->IsEqual(0, ErrorCodes::ConnectionError,
                        fmt::format("Server call {} failed due to proxy or ISP error.", event.Call.Command()));
    _analyticsProvider->SendEvent(DesignEvent("PROXY_ERROR", {{"Received", proxyReply}},
                                              {"Server", "Calls", "Proxy Error", EventName(event.Call)}));
}

} // namespace game
