#include "framework/server/calls/call.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/crypto.h"
#include "framework/analytics.h"
#include "framework/game_settings.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_analytics.h"
#include "framework/server/calls/call_engine.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/payments.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "framework/start/kernel.h"

namespace game {
namespace {

constexpr int protocolVersion = 2;

} // namespace

bool HasWord(std::string_view words, std::string_view word) {
    const std::string spaced = " " + std::string(words) + " ";
    return spaced.find(" " + std::string(word) + " ") != std::string::npos;
}

void CallBase::OnMade() {
    if (_kind.session == CallKind::AtCreation) AddParameter("session", _serverSettings->session);
    if (HasWord(_kind.parameters, "platform")) // a device is made known for a player
        Set("id_user", _player->id_user).Set("platform", "ANDROID");
}

CallBase& CallBase::Set(std::string_view name, engine::Json value) {
    const bool isDigits = HasWord(_kind.parameters, std::string(name) + "#");
    if (!isDigits && !HasWord(_kind.parameters, name))
        throw std::logic_error(Command() + " has no parameter " + std::string(name));
    if (isDigits) value = value.Write();
    AddParameter(name, std::move(value));
    return *this;
}

void CallBase::AddParameter(std::string_view name, engine::Json value) {
    const auto known = std::ranges::find(_parameters, name, &engine::Json::Object::value_type::first);
    if (known == _parameters.end())
        _parameters.emplace_back(name, std::move(value));
    else
        known->second = std::move(value);
}

void CallBase::Call(Callback actionOnOk, Callback actionOnFail) {
    if (_kind.session == CallKind::AtStart) AddParameter("session", _serverSettings->session);
    AddParameter("version", engine::Write(_gameSettings->APP_VERSION));
    AddParameter("protocol_version", protocolVersion);
    AddParameter("os", "ANDROID");
    AddParameter("time_zone_diff", _serverTimeController->GetHoursDifferenceWithServer());
    if (_kind.session != CallKind::NoSession && _serverSettings->keepsAnswers)
        callId = engine::ToHex(engine::RandomBytes(16));
    _actionOnOk = std::move(actionOnOk);
    _actionOnFail = std::move(actionOnFail);
    _kind.changes.empty() ? _callEngine->AddNewCall(shared_from_this()) : _payments->Ask(shared_from_this());
}

void CallBase::List(engine::Fields& f) {
    const auto read = [&](const char* name, auto& member) {
        if (HasWord(_kind.reply, name)) f(name, member);
    };
    f("result", result)("errorCode", errorCode);
    read("player", *_player);
    read("model", *_player);
    read("dynamicData", *_dynamicData);
    read("gameData", *_gameData);
    read("prizes", prizes);
    read("questGachaReward", questGachaReward);
    read("message", message);
    read("session", session);
    read("body", body);
    read("tid", tid);
    read("id", id);
    read("buildingId", buildingId);
    read("inventoryId", inventoryId);
    read("productionValue", productionValue);
    read("playerLevel", playerLevel);
    read("noSales", noSales);
    read("noIncrementalSales", noIncrementalSales);
    read("characters_created", characters_created);
    read("items_created", items_created);
    read("chat_history", chat_history);
    read("clanIds", clanIds);
    if (_rankingData) read("rankingData", *_rankingData.Get());
}

void CallBase::ProcessResult() {
    if (_payments->HoldsBack(*this)) return;
    _isOver = true;
    if (result == ErrorCodes::ResultOK) {
        OnTerminatedOk();
        return;
    }
    const bool isAnotherDevice = errorCode == ErrorCodes::ResultSessionAnotherDevice;
    engine::Guarded("analytics of " + Command(), [&] { ReportFailure(isAnotherDevice); });
    if (!isAnotherDevice || !_kernelSettings->BlockCallOnInvalidSession()) OnTerminatedFail();
}

void CallBase::ReportFailure(bool isAnotherDevice) {
    if (isAnotherDevice) _messageBus->Notify(OnCallAnotherDeviceError{.CallObject = *this});
    engine::Json::Object sent;
    for (const auto& [name, value] : _parameters) {
        const auto* text = value.As<std::string>();
        if (name != "session") sent.emplace_back(name, text ? *text : value.Write());
    }
    _analyticsProvider->SendEvent(
        ErrorEvent(isAnotherDevice ? "RESULT 2 ANOTHER DEVICE SESSION" : "RESULT 2 ON CALL " + Command(),
                   ErrorEvent::ESeverity::Warning, WithoutSecrets(engine::Json(std::move(sent)).Write(), *_player)));
}

void CallBase::OnTerminatedOk() {
    if (_kind.drawsCards) _messageBus->Notify(EventGachaCallSuccessful{.prizes = prizes});
    if (noSales) _dynamicData->sales.Clear();
    if (noIncrementalSales) _dynamicData->incrementalSales.Clear();
    _messageBus->Notify(OnCallBaseOk{.CallObject = *this});
    if (_actionOnOk) _actionOnOk(*this);
}

void CallBase::OnTerminatedFail() {
    if (_actionOnFail) _actionOnFail(*this);
}

} // namespace game
