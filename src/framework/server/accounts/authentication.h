#pragma once

#include "framework/server/calls/call_factory.h"
#include "framework/start/tasks.h"

namespace game {

struct IGamesService;
struct LoginOkEvent;

/// Signs the player in at the platform's games service.
class AndroidAuthenticationSystem final : public engine::Object {
public:
    static constexpr const char* SocialNetworkName = "GooglePlay"; ///< as the game server knows it
    using Callback = std::function<void(const std::string& text)>;

    /// Whether players of this device can sign in.
    bool IsAvailable() const;
    /// Calls one of them, with the user's id there or with what went wrong.
    void Authenticate(Callback onSucceed, Callback onError);
    bool IsAuthenticated() const;
    /// Empty when nobody is signed in.
    std::string GetUserId() const;
    void SignOff();
    /// The player may sign in or out there, too.
    void ShowAchievements();

private:
    void Report(const char* outcome);

    engine::Injected<IGamesService> _service;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};
using IAuthenticationSystem = AndroidAuthenticationSystem;

/// Offers the sign-in once on every device, and again to whoever was signed in before. After the login it links the
/// account to the player, if nobody has it.
class TaskAuthenticate final : public Task {
    void DoStart() override;
    void OnAuthenticateSuccess();
    void OnLoginOk(const LoginOkEvent&);
    void OnNoLink(CallBase& call);

    engine::Injected<IAuthenticationSystem> _authenticateSystem;
    engine::Injected<UserModel> _userModel;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<CoreServerSettings> serverSettings;
};

} // namespace game
