#include "framework/server/accounts/authentication.h"

#include "engine/preferences.h"
#include "framework/analytics.h"
#include "framework/server/accounts/account_events.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"

namespace game {
namespace {

using engine::On;
using engine::Preferences;

constexpr std::string_view hasBeenAuthenticated = "HasBeenAuthenticated";
constexpr std::string_view hasTriedAuthentication = "HasTriedAuthentication";

/// Asks for the device's token for push notifications. Nobody has to answer.
class TaskDemandToken final : public Task {
    void DoStart() override {
        _messageBus->Notify(EventRequestToken());
        Complete();
    }
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};

const auto& authenticate = engine::ComponentType::Of<TaskAuthenticate>("TaskAuthenticate");
const auto& demandToken = engine::ComponentType::Of<TaskDemandToken>("TaskDemandToken");

} // namespace

// Where players have an account

bool PlatformAuthenticationSystem::IsAvailable() const {
    return _service->IsAvailable();
}

void PlatformAuthenticationSystem::Authenticate(Callback onSucceed, Callback onError) {
    _service->Activate();
    _service->Authenticate([self = engine::Ref(this), onSucceed, onError](bool isGood, const std::string& text) {
        if (!self) return;
        if (isGood || self->_platform.canGameSignOut) Preferences::The().SetInt(hasBeenAuthenticated, isGood);
        self->Report(isGood ? "Success" : "Fail");
        (isGood ? onSucceed : onError)(text);
    });
}

void PlatformAuthenticationSystem::Report(const char* outcome) {
    _analyticsProvider->SendEvent(DesignEvent(outcome, {}, {"Social", _platform.title, "Authentication"}));
}

bool PlatformAuthenticationSystem::IsAuthenticated() const {
    return _service->IsAuthenticated();
}

std::string PlatformAuthenticationSystem::GetUserId() const {
    return IsAuthenticated() ? _service->UserId() : "";
}

void PlatformAuthenticationSystem::SignOff() {
    if (!_platform.canGameSignOut) return;
    _service->SignOut();
    Preferences::The().SetInt(hasBeenAuthenticated, false);
}

void PlatformAuthenticationSystem::ShowAchievements() {
    _service->ShowAchievements([self = engine::Ref(this)] {
        if (self) Preferences::The().SetInt(hasBeenAuthenticated, self->IsAuthenticated());
    });
}

void EditorAuthenticationSystem::Authenticate(Callback onSucceed, Callback onError) {
    _authenticated = _forceEditorSocial;
    if (!_authenticated) return onError("Force user social is false, so authentication error");
    Preferences::The().SetInt(hasBeenAuthenticated, true);
    onSucceed(_forcedEditorSocialUserId);
}

// TaskAuthenticate

void TaskAuthenticate::DoStart() {
    auto& preferences = Preferences::The();
    const bool wasSignedOut = preferences.GetInt(hasBeenAuthenticated) == 1 && !_authenticateSystem->IsAuthenticated();
    const bool isOffered = wasSignedOut || preferences.GetInt(hasTriedAuthentication) != 1;
    if (_serverSettings->AvoidSocialLinking() || !isOffered) {
        Complete();
        return;
    }
    if (!wasSignedOut) preferences.SetInt(hasTriedAuthentication, true);
    _authenticateSystem->Authenticate(On<&TaskAuthenticate::OnAuthenticateSuccess>(*this),
                                      On<&TaskAuthenticate::OnAuthenticateError>(*this));
}

void TaskAuthenticate::OnAuthenticateSuccess(const std::string&) {
    _messageBus->Subscribe(On<&TaskAuthenticate::OnLoginOk>(*this));
    Complete();
}

void TaskAuthenticate::OnLoginOk(const LoginOkEvent&) {
    _messageBus->UnSubscribe(On<&TaskAuthenticate::OnLoginOk>(*this));
    if (_userModel->IsUserModelLinked() || !_authenticateSystem->IsAuthenticated()) return;
    const auto call = _callFactory->Create(CallCheckLink);
    call->Set("id", _authenticateSystem->GetUserId());
    call->Call({}, On<&TaskAuthenticate::OnNoLink>(*this));
}

void TaskAuthenticate::OnNoLink(CallBase& call) {
    const bool isSignedIn = _authenticateSystem->IsAuthenticated(); // the player may have thought better of it
    if (call.errorCode != ErrorCodes::SocialNetworkLinkDoesNotExist || !isSignedIn) return;
    const auto link = _callFactory->Create(CallUpdateLink);
    link->Set("idUser", _userModel->id_user).Set("id", _authenticateSystem->GetUserId());
    link->Set("socialNetwork", _authenticateSystem->SocialNetworkName());
    link->Call();
}

} // namespace game
