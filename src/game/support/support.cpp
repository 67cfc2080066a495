#include "game/support/support.h"

#include "engine/application.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "framework/game_settings.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/user_model.h"

namespace game {
namespace {

constexpr std::string_view origin = "support"; // of messages that are meant for the service

const engine::Installer installer("SupportCoreInstaller", [](engine::Container& container) {
    container.Bind<SupportSettings>().To<SupportSettings>();
    container.Bind<PushMessaging>().To<PushMessaging>();
    container.Bind<IHelpSystem, SupportSystem>().To<SupportSystem>();
});

/// The service wants "yes" and "no".
template <class Options>
engine::Json ToMap(const Options& options) {
    engine::Json map = engine::Write(options);
    for (auto& [name, value] : *map.As<engine::Json::Object>())
        if (const bool* flag = value.template As<bool>()) value = *flag ? "yes" : "no";
    return map;
}

std::string EscapeForAddress(std::string_view text) {
    constexpr std::string_view plain = "-_.~0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string escaped;
    for (const char letter : text)
        if (plain.find(letter) != std::string_view::npos)
            escaped += letter;
        else
            escaped += fmt::format("%{:02X}", static_cast<unsigned char>(letter));
    return escaped;
}

} // namespace

void SupportSettings::InstallOptions::List(engine::Fields& f) {
    f("enableInAppNotification", enableInAppNotification);
    f("enableDefaultFallbackLanguage", enableDefaultFallbackLanguage);
    f("disableEntryExitAnimations", disableEntryExitAnimations)("enableInboxPolling", enableInboxPolling);
    f("enableLogging", enableLogging)("enableAutomaticThemeSwitching", enableAutomaticThemeSwitching);
    f("disableErrorReporting", disableErrorReporting)("screenOrientation", screenOrientation);
    f("supportedFileFormats", supportedFileFormats, engine::Replace);
}

void SupportSettings::ScreenOptions::List(engine::Fields& f) {
    f("enableContactUs", enableContactUs)("gotoConversationAfterContactUs", gotoConversationAfterContactUs);
    f("requireEmail", requireEmail)("hideNameAndEmail", hideNameAndEmail)("enableFullPrivacy", enableFullPrivacy);
    f("showSearchOnNewConversation", showSearchOnNewConversation);
    f("showConversationResolutionQuestion", showConversationResolutionQuestion);
    f("enableTypingIndicator", enableTypingIndicator)("showConversationInfoScreen", showConversationInfoScreen);
}

void SupportSettings::List(engine::Fields& f) {
    f("_apiKey", _apiKey)("_domainName", _domainName)("_appIdAndroid", _appIdAndroid)("_appIdIos", _appIdIos);
    f("supportAddress", supportAddress)("install", install)("screens", screens);
}

void SupportSystem::Initialize() {
    ConfigureUser();
    _messages->tokenReceived.Add(engine::On<&SupportSystem::OnTokenReceived>(*this));
    _messages->messageReceived.Add(engine::On<&SupportSystem::OnMessageReceived>(*this));
}

void SupportSystem::ConfigureUser() {
    _service->Install(_settings->_apiKey, _settings->_domainName, _settings->_appIdAndroid, ToMap(_settings->install));
    _service->Login(_userModel->id_user, _userModel->id_user);
    const std::string token = engine::Preferences::The().GetString("last_token");
    if (!token.empty()) _service->RegisterDeviceToken(token);
}

void SupportSystem::ShowConversation() {
    ConfigureUser();
    _service->ShowConversation(ToMap(_settings->screens));
}

void SupportSystem::ShowFAQS(const std::string& section) {
    ConfigureUser();
    _service->ShowFAQs(section, ToMap(_settings->screens));
}

void SupportSystem::OnMessageReceived(const engine::Json& data) {
    const engine::Json* sender = data.Find("origin");
    if (sender && *sender == engine::Json(origin)) _service->HandlePushNotification(data);
}

void SupportSystem::OpenMail() const {
    if (_settings->supportAddress.empty()) return;
    const std::string subject = _gameSettings->APP_NAME + ", support";
    const std::string body = fmt::format(
        "\n \n \n \n\n{:-<53}\nUser id: {}\n Nick: {}\n Platform: {}\n Device: {}\n Version: {}", "",
        _userModel->id_user, _userModel->nick.Get(), _device->Name(), _device->Model(), engine::application::Version());
    engine::application::OpenAddress(fmt::format("mailto:{}?subject={}&body={}", _settings->supportAddress,
                                                 EscapeForAddress(subject), EscapeForAddress(body)));
}

} // namespace game
