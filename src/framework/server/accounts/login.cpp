#include "framework/server/accounts/login.h"

#include <sstream>

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/analytics.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/account_events.h"
#include "framework/server/accounts/authentication.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/calls/downloader.h"
#include "framework/server/calls/geo_ip.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "framework/text/words.h"

namespace game {
namespace {

using engine::On;

const auto& loginOrRegister = engine::ComponentType::Of<TaskLoginOrRegister>("TaskLoginOrRegister");

constexpr int downloadTries = 3;
constexpr std::string_view letIn = "lpids"; // a protected preference: ids with blanks between them

/// A file name from the server must not lead to another folder.
bool IsFileName(std::string_view name) {
    constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-.";
    return !name.empty() && name.find_first_not_of(allowed) == name.npos && name.find("..") == name.npos;
}

/// "PT_BR" is "PT".
std::string Language() {
    const std::string& code = engine::Localization::The().Current().code;
    return code.substr(0, code.find('_'));
}

void Remember(const std::string& player) {
    std::vector<std::string> players = PlayersOfThisDevice();
    auto& preferences = engine::ProtectedPreferences::The();
    const bool isKnown = !players.empty() && players.front() == player;
    if (player.empty() || isKnown || preferences.IsOutOfReach(letIn)) return; // the others would be forgotten
    std::erase(players, player);
    players.insert(players.begin(), player);
    preferences.Set(letIn, ToReadableString(players, " "));
}

} // namespace

std::vector<std::string> PlayersOfThisDevice() {
    std::istringstream words(engine::ProtectedPreferences::The().Get(letIn));
    return {std::istream_iterator<std::string>(words), {}};
}

// CallUserRegisterLogin

void CallUserRegisterLogin::List(engine::Fields& f) {
    CallBase::List(f);
    f("gameDataBundle", gameDataBundle)("time_reference", time_reference);
    f("first_session_of_day", first_session_of_day)("keepsAnswers", keepsAnswers);
}

void CallUserRegisterLogin::OnTerminatedOk() {
    if (session.empty() || _player->id_user.empty() || time_reference <= 0) {
        engine::log::Error("The server lets the player in, but doesn't say who they are, by which session or when.");
        return FailWith(ErrorCodes::UnexpectedException);
    }
    _serverSettings->session = session;
    _serverSettings->keepsAnswers = keepsAnswers;
    _serverTime->SetServerReferenceTime(time_reference);
    if (_gameData->UseBundleInCache(*this, gameDataBundle.bundleName, gameDataBundle.crc))
        Finish();
    else if (IsFileName(gameDataBundle.bundleName))
        Download();
    else
        AskForGameData(0);
}

void CallUserRegisterLogin::Download() {
    const auto self = std::static_pointer_cast<CallUserRegisterLogin>(shared_from_this());
    _genericDownloader->DownloadText(
        _serverSettings->S3URL() + gameDataBundle.bundleName, downloadTries,
        [self](const std::string& text) { self->OnDownloaded(text); },
        [self](int status) { self->AskForGameData(status); });
}

void CallUserRegisterLogin::OnDownloaded(const std::string& text) {
    if (_gameData->SetAndSave(*this, gameDataBundle.bundleName, text))
        Finish();
    else
        AskForGameData(0);
}

void CallUserRegisterLogin::AskForGameData(int status) {
    const auto self = std::static_pointer_cast<CallUserRegisterLogin>(shared_from_this());
    _callFactory->Create(CallGameDataRefresh)
        ->Call([self](CallBase&) { self->Finish(); },
               [self, status](CallBase&) {
                   engine::log::Error(
                       "FATAL ERROR: Unable to download gameData bundle {}{} error code {} and unable "
                       "to get from server",
                       self->_serverSettings->S3URL(), self->gameDataBundle.bundleName, status);
                   self->FailWith(ErrorCodes::ErrorDownloadingGameData);
               });
}

void CallUserRegisterLogin::FailWith(int code) {
    result = ErrorCodes::ResultFatalError;
    errorCode = code;
    OnTerminatedFail();
}

void CallUserRegisterLogin::Finish() {
    const bool isRegistration = Kind().command == CallUserRegister.command;
    if (isRegistration) _gameData->SetLocalUserId(_player->id_user);
    Remember(_gameData->LocalUserId());
    _player->isfirstSessionOfDay = isRegistration || first_session_of_day;
    CallBase::OnTerminatedOk();
}

// TaskLoginOrRegister

void TaskLoginOrRegister::OnMade() {
    _messageBus->SubscribeToGlobalBus(On<&TaskLoginOrRegister::OnAnotherDevice>(*this));
    _messageBus->SubscribeToGlobalBus(On<&TaskLoginOrRegister::OnServerError>(*this));
}

void TaskLoginOrRegister::OnAnotherDevice(const OnCallAnotherDeviceError& event) {
    _serverSettings->session.clear();
    OnFail(event.CallObject);
}

void TaskLoginOrRegister::OnServerError(const CallServerErrorEvent& event) {
    if (event.ErrorCode != ErrorCodes::ResultSessionNotFound || _serverSettings->session.empty()) return;
    EndSession(event.Call.result).Detach();
}

/// A server that has forgotten the session refuses whatever is asked until the next login. First whoever was refused
/// goes on, as an arrest counts all the same; then LoginErrorEvent has the game saved, as no other device plays.
engine::Flow<> TaskLoginOrRegister::EndSession(int result) {
    for (int frame = 0; frame < 3; ++frame) co_await engine::NextFrame(); // callers wait for each other
    if (_serverSettings->session.empty()) co_return;
    _messageBus->Notify(LoginErrorEvent{.result = result, .errorCode = ErrorCodes::ResultSessionNotFound});
    _serverSettings->session.clear();
}

void TaskLoginOrRegister::DoStart() {
    _callGeoIp->Localize(On<&TaskLoginOrRegister::AfterGeoIp>(*this));
}

void TaskLoginOrRegister::AfterGeoIp() {
    // Whoever is known here must not become somebody else because the disk is busy.
    if (_gameData->LocalUserId().empty() && _gameData->IsLocalUserIdOutOfReach()) {
        _messageBus->Notify(LoginErrorEvent{.errorCode = ErrorCodes::UnableToLoadUser});
        return;
    }
    Ask(_gameData->LocalUserId().empty() ? CallUserRegister : CallUserLogin);
}

void TaskLoginOrRegister::Ask(const CallKind& kind) {
    const auto call = _callFactory->Create<CallUserRegisterLogin>(kind);
    if (&kind == &CallUserLogin)
        call->Set("id_user", _gameData->LocalUserId());
    else
        call->Set("device", _device->Name() + " " + _device->Model());
    call->Set("lang", Language()).Set("country", _callGeoIp->geoData().geoplugin_countryCode);
    call->Set("IDFA", _device->AdvertisingId().value_or(_device->Model())).Set("IDFV", _device->UniqueId());
    if (&kind == &CallUserRegister && _authenticationSystem->IsAuthenticated())
        call->Set("socialNetworkId", _authenticationSystem->GetUserId())
            .Set("socialNetwork", _authenticationSystem->SocialNetworkName());
    call->Call(On<&TaskLoginOrRegister::OnOk>(*this), On<&TaskLoginOrRegister::OnFail>(*this));
}

void TaskLoginOrRegister::OnOk(CallBase& call) {
    if (call.Kind().command == CallUserRegister.command) ReportRegistration();
    _messageBus->Notify(LoginOkEvent());
    Complete();
    _messageBus->Notify(EventUserLoaded());
}

void TaskLoginOrRegister::ReportRegistration() {
    for (const auto& [id, resource] : _gameData->resources)
        if (const auto* amount = _userModel->resources.Find(id); amount && *amount > 0)
            _analyticsProvider->SendEvent(ResourceEvent(ResourceEvent::EType::Addition, "START", "START", *amount, id));
    _analyticsProvider->SendEvent(CompleteRegistrationEvent());
}

void TaskLoginOrRegister::OnFail(CallBase& call) {
    const bool isUnknown =
        call.Kind().command == CallUserLogin.command && call.errorCode == ErrorCodes::UnableToLoadUser;
    if (isUnknown && GoBackToLastPlayer()) return Ask(CallUserLogin);
    _messageBus->Notify(LoginErrorEvent{.result = call.result, .errorCode = call.errorCode});
}

/// False if there is none, or if that player is the one who wasn't let in.
bool TaskLoginOrRegister::GoBackToLastPlayer() {
    const std::vector<std::string> players = PlayersOfThisDevice();
    if (players.empty() || players.front() == _gameData->LocalUserId()) return false;
    engine::log::Warning("The server doesn't know that player. The last one plays on.");
    _gameData->SetLocalUserId(players.front());
    return _gameData->LocalUserId() == players.front();
}

} // namespace game
