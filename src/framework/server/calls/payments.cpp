#include "framework/server/calls/payments.h"

#include <algorithm>

#include "engine/base/log.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_engine.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"

namespace game {
namespace {

using engine::Json;

/// What tells a call from others of its kind, and not when or where it was asked.
Json Question(const CallBase& call) {
    constexpr std::string_view circumstances =
        "session version protocol_version os idfa time_zone_diff price "
        "quantity quantityStrign currencyCode time";
    Json::Object question = call.callParameters();
    std::erase_if(question, [&](const auto& parameter) { return HasWord(circumstances, parameter.first); });
    return question;
}

auto IsQuestionOf(const CallBase& call) {
    return [command = call.Command(), question = Question(call)](const SentCall& sent) {
        return sent.command == command && sent.parameters == question;
    };
}

/// Only the player's record can tell.
bool IsUnknown(const SentCall& sent) {
    return sent.callId.empty() && !sent.isDone;
}

/// Refused before the server looked at what is asked: an earlier try may still have been carried out.
bool IsTurnedAway(const CallBase& call) {
    using namespace ErrorCodes;
    constexpr int reasons[] = {ClientVersionRequireUpdate, ServerUnderMaintenance, ResultSessionNotFound,
                               ResultSessionAnotherDevice};
    return std::ranges::count(reasons, call.errorCode) > 0;
}

/// Servers name members in any order.
void Sort(Json& json) {
    auto* members = json.As<Json::Object>();
    if (!members) return;
    for (auto& [name, value] : *members) Sort(value);
    std::ranges::sort(*members, {}, &Json::Object::value_type::first);
}

} // namespace

void SentCall::List(engine::Fields& f) {
    f("command", command)("parameters", parameters)("callId", callId);
    f("before", before)("isDone", isDone)("prizes", prizes);
}

void Payments::Ask(std::shared_ptr<CallBase> call) {
    if (!keeper) return _engine->AddNewCall(std::move(call)); // there is no saved game to remember it
    Settle(std::move(call)).Detach();
}

void Payments::Stop() {
    engine::StopAllOf(*this);
    _sent.clear();
    _underWay = nullptr;
    _isRemembered = false;
}

void Payments::Remember(const std::vector<SentCall>& sent) {
    if (std::exchange(_isRemembered, true)) return;
    _sent = sent;
    LookIntoRecord(); // it is as new as the login
}

engine::Flow<> Payments::Settle(std::shared_ptr<CallBase> call) {
    const engine::Ref<IPaymentKeeper> game = keeper;
    co_await engine::NextFrame(); // behind whoever waits already
    // The store may ask before the game is loaded.
    co_await engine::Until([this] { return _isRemembered && !_work.IsUnderWay(); });
    if (!game) co_return; // it has begun anew, and a call with the old session would throw the player out
    const auto work = _work.Begin();
    call->errorCode = ErrorCodes::ConnectionError;
    for (int tries = triesOfACall;; --tries) {
        if (std::ranges::any_of(_sent, IsUnknown) && !co_await FetchRecord()) break;
        const auto known = std::ranges::find_if(_sent, IsQuestionOf(*call));
        if (known != _sent.end() && known->isDone) {
            call->result = ErrorCodes::ResultOK;
            call->errorCode = ErrorCodes::None;
            call->prizes = known->prizes;
            _sent.erase(known);
            break;
        }
        if (tries == 0) break;
        if (known != _sent.end())
            call->callId = known->callId;
        else
            _sent.push_back({call->Command(), Question(*call), call->callId,
                             call->callId.empty() ? Record(call->Kind().changes) : Json()});
        // What was bought for gems is in the saved game alone: another device would go on without it.
        if (!co_await keeper->KeepPayments() && call->Command() == CallUsePremium.command) break;
        _underWay = call.get();
        _engine->AddNewCall(call);
        co_await engine::Until([this] { return !_underWay; });
        if (_isAnswered) co_return;
        if (!call->callId.empty()) break; // whoever asks again gets the same answer
    }
    engine::Guarded("the end of " + call->Command(), [&] { call->ProcessResult(); });
}

/// "Done" and "refused" are answers. After anything else, nobody knows whether the server did what it was asked.
bool Payments::HoldsBack(const CallBase& call) {
    if (&call != _underWay) return false;
    _underWay = nullptr;
    _isAnswered = call.result != ErrorCodes::ResultFatalError;
    if (_isAnswered && !IsTurnedAway(call)) std::erase_if(_sent, IsQuestionOf(call));
    if (call.result == ErrorCodes::ResultOK) // with a newer record
        for (SentCall& sent : _sent) sent.isOlderThanRecord = true;
    return !_isAnswered;
}

// A server that doesn't keep its answers

engine::Flow<bool> Payments::FetchRecord() {
    const bool isRead = co_await _callFactory->Ask(_callFactory->Create(CallQuestsRefresh));
    if (isRead) LookIntoRecord();
    co_return isRead;
}

/// Calls that pay or give come one after another, and only one device has the session. So whatever such a call changes
/// was changed by it.
void Payments::LookIntoRecord() {
    std::erase_if(_sent, [this](SentCall& sent) {
        sent.isOlderThanRecord = true;
        if (!IsUnknown(sent)) return false;
        std::string members;
        if (const auto* before = sent.before.As<Json::Object>())
            for (const auto& [name, value] : *before) members += name + " ";
        sent.isDone = !members.empty() && Record(members) != sent.before;
        if (sent.isDone) sent.prizes = _dynamicData->DrawnSince(std::exchange(sent.before, {}));
        return !sent.isDone;
    });
}

Json Payments::Record(std::string_view members) const {
    const Json player = engine::Write(*_player), things = engine::Write(*_dynamicData);
    Json record = Json::Object();
    for (const Json* part : {&player, &things})
        for (const auto& [name, value] : *part->As<Json::Object>())
            if (HasWord(members, name)) record[name] = value;
    Sort(record);
    return record;
}

} // namespace game
