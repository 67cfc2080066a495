#include "kit/editor/server_calls.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call.h"
#include "framework/server/calls/call_analytics.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/core_server_settings.h"
#include "kit/editor/game_editor.h"

namespace game::kit {

using engine::Json;
using engine::On;

void ServerCallDebugEntry::SetResponse(std::string text) {
    _response = std::move(text);
    try {
        const Json reply = Json::Parse(_response);
        for (const auto& [member, code] : {std::pair("result", &resultCode), {"errorCode", &errorCode}})
            if (const Json* value = reply.Find(member)) engine::Codec<int>::Read(*value, *code);
    } catch (const engine::JsonError& error) {
        engine::log::Warning("Unable to deserialize server reply:\n{}", error.what());
    }
}

void ServerCallDebugModel::Listen() {
    if (!_messageBus) return;
    _messageBus->SubscribeToGlobalBus(On<&ServerCallDebugModel::OnCallStarted>(*this));
    _messageBus->SubscribeToGlobalBus(On<&ServerCallDebugModel::OnCallSuccess>(*this));
    _messageBus->SubscribeToGlobalBus(On<&ServerCallDebugModel::OnCallServerError>(*this));
    _messageBus->SubscribeToGlobalBus(On<&ServerCallDebugModel::OnCallClientError>(*this));
    _messageBus->SubscribeToGlobalBus(On<&ServerCallDebugModel::OnCallProxyError>(*this));
}

void ServerCallDebugModel::OnCallStarted(const CallStartedEvent& event) {
    ServerCallDebugEntry entry;
    entry.route = event.Call.Command();
    entry.url =
        SceneContainer().Get<CoreServerSettings>().serverURL() + entry.route.substr(entry.route.starts_with('/'));
    entry.time = engine::Clock::The().RealNow();
    entry.call = WithoutSecrets(Json(event.Call.callParameters()).Write(), SceneContainer().Get<UserModel>());
    entry.sent = event.Call;
    calls.insert(calls.begin(), std::move(entry));
    if (calls.size() > maxCalls) calls.pop_back();
}

void ServerCallDebugModel::Answer(const CallBase& call, const std::string& reply) {
    const auto asked = std::ranges::find(calls, &call, [](const auto& entry) { return entry.sent.Get(); });
    if (asked == calls.end()) return;
    if (!reply.empty()) asked->SetResponse(WithoutSecrets(reply, SceneContainer().Get<UserModel>()));
    if (asked->errorCode == ServerCallDebugEntry::unknown) asked->errorCode = call.errorCode; // the server said none
}

void ServerCallDebugModel::OnCallSuccess(const CallSuccessEvent& event) {
    Answer(event.Call, event.Reply);
}
void ServerCallDebugModel::OnCallServerError(const CallServerErrorEvent& event) {
    Answer(event.Call, event.Reply);
}
void ServerCallDebugModel::OnCallClientError(const CallClientErrorEvent& event) {
    Answer(event.Call, event.Reply);
}
void ServerCallDebugModel::OnCallProxyError(const CallProxyErrorEvent& event) {
    Answer(event.Call, "");
}

} // namespace game::kit
