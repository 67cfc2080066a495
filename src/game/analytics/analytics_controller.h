#pragma once

#include "game/analytics/providers.h"

namespace game {

/// Decides which service is told what. Where analytics are off, events are taken and forgotten.
class AnalyticsController final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override;
    void SetUserId(const std::string& userId) override { _attributionAnalytics->SetUserId(userId); }
    void SetCurrencyCode(const std::string& currencyCode) override {
        _attributionAnalytics->SetCurrencyCode(currencyCode);
    }
    void Resume() override { _socialAnalytics->Resume(); }
    /// What happened in the game stays with the game's own metrics; everything else goes to the others, too.
    bool SendEvent(const IEvent& event) override;

private:
    engine::Injected<GameMetricsAnalyticsProvider> _gameMetricsAnalytics;
    engine::Injected<SocialAnalyticsProvider> _socialAnalytics;
    engine::Injected<AttributionAnalyticsProvider> _attributionAnalytics;
    engine::Injected<AnalyticsSettings> _analyticsSettings;
};

} // namespace game
