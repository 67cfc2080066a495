#pragma once

#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "engine/scene/template.h"
#include "framework/debug.h"
#include "game/analytics/analytics_service.h"
#include "game/analytics/events.h"

/// One class for each analytics service. Each tells its service of the events that it has a name for, and takes all
/// others without a word.
namespace game {

class GameStaticModel;

struct AnalyticsSettings : engine::Settings<AnalyticsSettings> {
    bool analyticsInDevelopmentEnabled = false;
    bool isDebugBuild = Debug::isDebugBuild;       ///< for developers
    std::vector<std::string> resourceCurrencies{}; ///< that the game metrics know
    bool areAnalyticsEnabled() const { return !isDebugBuild || analyticsInDevelopmentEnabled; }
    void List(engine::Fields& f) {
        f("analyticsInDevelopmentEnabled", analyticsInDevelopmentEnabled)("isDebugBuild", isDebugBuild);
        f("resourceCurrencies", resourceCurrencies, engine::Replace);
    }

private:
    void OnMade() override;
};

/// Gives analytics other settings while a scene is tried out. Only a developer's game looks for it.
struct SettingsHack final : engine::Component {
    std::string analyticsSettings; ///< a file below the data folder; empty: the usual ones
    void List(engine::Fields& f) override { f("analyticsSettings", analyticsSettings); }
};

/// How the game goes: everything that happens in it.
class GameMetricsAnalyticsProvider final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override;
    bool SendEvent(const IEvent& event) override;

private:
    engine::Injected<AnalyticsSettings> _analyticsSettings;
    AnalyticsService _service{"game_metrics"};
};

/// What a social network's adverts brought: purchases and milestones.
class SocialAnalyticsProvider final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override;
    void Resume() override;
    bool SendEvent(const IEvent& event) override;

private:
    engine::Injected<GameStaticModel> _gameStaticModel;
    engine::Injected<AnalyticsSettings> _analyticsSettings;
    AnalyticsService _service{"social"};
};

struct AttributionSettings : engine::Settings<AttributionSettings> {
    std::string AndroidId, AppleId; ///< of the game in the stores
    std::string AppKey;             ///< the service's own; never written anywhere
    void List(engine::Fields& f) { f("AndroidId", AndroidId)("AppKey", AppKey)("AppleId", AppleId); }
};

/// What the attribution service has to say. The game has no use for it.
class AttributionCallbacks final : public engine::Object {
public:
    void OnConversionData(std::string_view data) { engine::log::Info("#Analytics# conversion: {}", data); }
    void OnConversionDataFailed(std::string_view error) { engine::log::Warning("#Analytics# conversion: {}", error); }
    void OnAppOpenAttribution(std::string_view data) { engine::log::Info("#Analytics# opened by: {}", data); }
    void OnAppOpenAttributionFailed(std::string_view error) {
        engine::log::Warning("#Analytics# opened by: {}", error);
    }
};

/// Where players come from, and what they do later. All values are texts.
class AttributionAnalyticsProvider final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override { SetupAndroid(); }
    void SetupAndroid() { Setup(_settings->AndroidId); }
    void SetupiOS() { Setup(_settings->AppleId); }
    void SetupDebug() const { _service.Tell("debug mode"); }
    void SetUserId(const std::string& userId) override;
    void SetCurrencyCode(const std::string& currencyCode) override;
    bool SendEvent(const IEvent& event) override;

private:
    void Setup(const std::string& applicationId);

    engine::Injected<AttributionSettings> _settings;
    engine::Injected<AttributionCallbacks> _callbacks;
    engine::Injected<AnalyticsSettings> _analyticsSettings;
    engine::Injected<GameStaticModel> _gameStaticModel;
    AnalyticsService _service{"attribution"};
};

/// A fourth service, which the controller leaves alone.
class CloudAnalyticsProvider final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override;
    bool SendEvent(const IEvent& event) override;
    bool IsInitialized = false;

private:
    AnalyticsService _service{"cloud"};
};

/// Writes events into the log, for whoever looks for a fault.
class EditorAnalyticsProvider final : public engine::Object, public IAnalyticsProvider {
public:
    /// False for events that it has no words for.
    bool SendEvent(const IEvent& event) override;
};

} // namespace game
