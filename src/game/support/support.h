#pragma once

#include "engine/inject/container.h"
#include "engine/record/settings.h"

/// Help for players. It comes from a support service, which brings screens of its own.
namespace game {

struct GameSettings;
struct IDeviceInfo;
class UserModel;

struct IHelpSystem {
    virtual ~IHelpSystem() = default;
    virtual void ShowConversation() = 0;
    virtual void ShowFAQS() = 0;
};

/// What the game asks of the service. Options are named and valued as the service knows them.
struct ISupportService {
    virtual ~ISupportService() = default;
    virtual void Install(const std::string& apiKey, const std::string& domainName, const std::string& appId,
                         const engine::Json& options) = 0;
    virtual void Login(const std::string& identifier, const std::string& name) = 0;
    virtual void RegisterDeviceToken(const std::string& token) = 0;
    virtual void ShowConversation(const engine::Json& options) = 0;
    /// The list of articles, or one section of it.
    virtual void ShowFAQs(const std::string& section, const engine::Json& options) = 0;
    virtual void HandlePushNotification(const engine::Json& data) = 0;
};

/// Messages that reach the device from outside. A desktop gets none.
struct PushMessaging final : engine::Object {
    engine::Event<const std::string&> tokenReceived; ///< the address of this device
    engine::Event<const engine::Json&> messageReceived;
};

struct SupportSettings : engine::Settings<SupportSettings> {
    std::string _apiKey, _domainName, _appIdAndroid, _appIdIos;
    std::string supportAddress; ///< for e-mails; empty: nobody reads them

    struct InstallOptions {
        bool enableInAppNotification = true;
        bool enableDefaultFallbackLanguage = true;
        bool disableEntryExitAnimations = false;
        bool enableInboxPolling = false;
        bool enableLogging = true;
        bool enableAutomaticThemeSwitching = true;
        bool disableErrorReporting = false;
        int screenOrientation = 1; ///< -1: any, 0: landscape, 1: portrait
        std::vector<std::string> supportedFileFormats{"token"};
        void List(engine::Fields& f);
    } install;

    struct ScreenOptions {
        /// always, never, after_viewing_faqs, after_marking_answer_unhelpful
        std::string enableContactUs = "after_viewing_faqs";
        bool gotoConversationAfterContactUs = false;
        bool requireEmail = false;
        bool hideNameAndEmail = false;
        bool enableFullPrivacy = false;
        bool showSearchOnNewConversation = false;
        bool showConversationResolutionQuestion = true;
        bool enableTypingIndicator = true;
        bool showConversationInfoScreen = true;
        void List(engine::Fields& f);
    } screens;

    void List(engine::Fields& f);
};

/// Introduces the player to the service anew before each of its screens, as they may be somebody else by then.
class SupportSystem final : public engine::Object, public IHelpSystem, public engine::Initializable {
public:
    void Initialize() override;
    void ShowConversation() override;
    void ShowFAQS() override { ShowFAQS(""); }
    void ShowFAQS(const std::string& section);
    /// Begins an e-mail that tells who writes, and on what.
    void OpenMail() const;

private:
    void ConfigureUser();
    void OnTokenReceived(const std::string& token) { _service->RegisterDeviceToken(token); }
    void OnMessageReceived(const engine::Json& data);

    engine::Injected<SupportSettings> _settings;
    engine::Injected<ISupportService> _service;
    engine::Injected<PushMessaging> _messages;
    engine::Injected<UserModel> _userModel;
    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<IDeviceInfo> _device;
};

} // namespace game
