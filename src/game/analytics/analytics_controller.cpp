#include "game/analytics/analytics_controller.h"

#include "engine/crypto.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/scene/scenes.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/start/tasks.h"

namespace game {

const engine::Installer installer("DIAnalyticsControllerInstaller", [](engine::Container& container) {
    container.Bind<GameMetricsAnalyticsProvider>().To<GameMetricsAnalyticsProvider>();
    container.Bind<SocialAnalyticsProvider>().To<SocialAnalyticsProvider>();
    container.Bind<AttributionAnalyticsProvider>().To<AttributionAnalyticsProvider>();
    container.Bind<AttributionSettings>().To<AttributionSettings>();
    container.Bind<AttributionCallbacks>().To<AttributionCallbacks>();
    container.Bind<CloudAnalyticsProvider>().To<CloudAnalyticsProvider>();
    container.Bind<EditorAnalyticsProvider>().To<EditorAnalyticsProvider>();
    container.Bind<AnalyticsController, IAnalyticsProvider>().To<AnalyticsController>();
    container.Bind<AnalyticsSettings>().To<AnalyticsSettings>();
});

const auto settingsHack = engine::ComponentType::Of<SettingsHack>("SettingsHack");

void AnalyticsSettings::OnMade() {
    Settings::OnMade();
    if (!Debug::isDebugBuild) return;
    const auto* hack = engine::Scenes::The().Root().GetBelow<SettingsHack>(engine::Include::Inactive);
    if (hack && !hack->analyticsSettings.empty()) engine::ReadFileInto(hack->analyticsSettings, *this);
}

void AnalyticsController::Initialize() {
    _gameMetricsAnalytics->Initialize();
    _socialAnalytics->Initialize();
    _attributionAnalytics->SetupAndroid();
}

bool AnalyticsController::SendEvent(const IEvent& event) {
    if (!_analyticsSettings->areAnalyticsEnabled()) return true;
    _gameMetricsAnalytics->SendEvent(event);
    if (dynamic_cast<const DesignEvent*>(&event)) return true;
    const bool isDelivered = _socialAnalytics->SendEvent(event);
    _attributionAnalytics->SendEvent(event);
    return isDelivered;
}

class TaskInitAnalytics final : public Task {
    void OnEnable() override { engine::AppEvents::The().paused.Add(engine::On<&TaskInitAnalytics::OnPause>(*this)); }
    void OnDisable() override {
        engine::AppEvents::The().paused.Remove(engine::On<&TaskInitAnalytics::OnPause>(*this));
    }
    void DoStart() override {
        dontRunAgain = true;
        _analyticsController->Initialize();
        Complete();
    }
    void OnPause(bool isPaused) {
        if (!isPaused) _analyticsController->Resume();
    }
    engine::Injected<IAnalyticsProvider> _analyticsController;
};
const auto& initAnalytics = engine::ComponentType::Of<TaskInitAnalytics>("TaskInitAnalytics");

/// Tells who plays and, once a day, what they own.
class TaskTrackAppLaunch final : public Task {
    void DoStart() override {
        // The id itself is all that a login needs, and too short to be hidden by its hash alone.
        _analyticsController->SetUserId(
            engine::ToHex(engine::Sha256(DeviceSecret() + _gameStaticModel->LocalUserId())));
        if (_user->isfirstSessionOfDay) {
            DesignEvent::Texts amounts;
            for (const std::string& resource : _gameStaticModel->Resources())
                amounts[resource] = std::to_string(_userController->GetResourceAmount(resource));
            _attribution->SendEvent(DesignEvent("SESSION", std::move(amounts), {}, 0.0f));
        }
        Complete();
    }
    static std::string DeviceSecret() {
        constexpr std::string_view preference = "analytics_secret";
        auto& preferences = engine::ProtectedPreferences::The();
        std::string secret = preferences.Get(preference);
        if (secret.empty()) preferences.Set(preference, secret = engine::ToHex(engine::RandomBytes(16)));
        return secret;
    }
    engine::Injected<IAnalyticsProvider> _analyticsController;
    engine::Injected<GameStaticModel> _gameStaticModel;
    engine::Injected<UserController> _userController;
    engine::Injected<UserModel> _user;
    engine::Injected<AttributionAnalyticsProvider> _attribution;
};
const auto& trackAppLaunch = engine::ComponentType::Of<TaskTrackAppLaunch>("TaskTrackAppLaunch");

} // namespace game
