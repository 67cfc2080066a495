#pragma once

#include "framework/server/calls/call_factory.h"
#include "framework/start/tasks.h"

namespace game {

struct IGamesService;
struct LoginOkEvent;

/// Signs the player in where they have an account for all their games.
class IAuthenticationSystem : public engine::Object {
public:
    using Callback = std::function<void(const std::string& text)>;

    /// As the game server knows it.
    virtual const char* SocialNetworkName() const = 0;
    /// Whether players of this device can sign in.
    virtual bool IsAvailable() const { return true; }
    /// Calls one of them, with the user's id there or with what went wrong.
    virtual void Authenticate(Callback onSucceed, Callback onError) = 0;
    virtual bool IsAuthenticated() const = 0;
    /// Empty when nobody is signed in.
    virtual std::string GetUserId() const = 0;
    virtual void SignOff() = 0;
    /// The player may sign in or out there, too.
    virtual void ShowAchievements() {}
};

/// The platform's games service.
class PlatformAuthenticationSystem : public IAuthenticationSystem {
public:
    const char* SocialNetworkName() const final { return _platform.network; }
    bool IsAvailable() const final;
    void Authenticate(Callback onSucceed, Callback onError) final;
    bool IsAuthenticated() const final;
    std::string GetUserId() const final;
    void SignOff() final;
    void ShowAchievements() final;

protected:
    struct Platform {
        const char* network;
        const char* title;           ///< for analytics
        bool canGameSignOut = false; ///< else only the player's device can sign them out
    };
    explicit PlatformAuthenticationSystem(const Platform& platform) : _platform(platform) {}

private:
    void Report(const char* outcome);

    const Platform _platform;
    engine::Injected<IGamesService> _service;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};
struct AndroidAuthenticationSystem final : PlatformAuthenticationSystem {
    AndroidAuthenticationSystem() : PlatformAuthenticationSystem({"GooglePlay", "Google Play Game Services", true}) {}
};
struct IOsAuthenticationSystem final : PlatformAuthenticationSystem {
    IOsAuthenticationSystem() : PlatformAuthenticationSystem({"GameCenter", "Game Center"}) {}
};

/// Somebody made up, for whoever tries out what a signed-in player gets.
class EditorAuthenticationSystem final : public IAuthenticationSystem {
public:
    bool _forceEditorSocial = false; ///< else nobody can sign in
    std::string _forcedEditorSocialUserId = "forcedSocialUserId000001";

    const char* SocialNetworkName() const override { return "Editor"; }
    void Authenticate(Callback onSucceed, Callback onError) override;
    bool IsAuthenticated() const override { return _forceEditorSocial && _authenticated; }
    std::string GetUserId() const override { return IsAuthenticated() ? _forcedEditorSocialUserId : ""; }
    void SignOff() override { _authenticated = false; }

private:
    bool _authenticated = false;
};

/// Offers the sign-in once on every device, and again to whoever was signed in before. After the login it links the
/// account to the player, if nobody has it.
class TaskAuthenticate final : public Task {
    void DoStart() override;
    void OnAuthenticateSuccess(const std::string&);
    void OnAuthenticateError(const std::string&) { Complete(); }
    void OnLoginOk(const LoginOkEvent&);
    void OnNoLink(CallBase& call);

    engine::Injected<IAuthenticationSystem> _authenticateSystem;
    engine::Injected<UserModel> _userModel;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<CoreServerSettings> _serverSettings;
};

} // namespace game
