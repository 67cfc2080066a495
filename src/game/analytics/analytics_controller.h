#pragma once

#include "game/analytics/providers.h"

namespace game {

/// Decides which service is told what. Where analytics are off, events are taken and forgotten.
class AnalyticsController final : public engine::Object, public IAnalyticsProvider {
public:
    void Initialize() override;
    void SetUserId(const std::string& userId) override { AttributionAnalytics->SetUserId(userId); }
    void SetCurrencyCode(const std::string& currencyCode) override {
        AttributionAnalytics->SetCurrencyCode(currencyCode);
    }
    void Resume() override { SocialAnalytics->Resume(); }
    /// What happened in the game stays with the game's own metrics; everything else goes to the others, too.
    bool SendEvent(const IEvent& event) override;

private:
    engine::Injected<GameMetricsAnalyticsProvider> GameMetricsAnalytics;
    engine::Injected<SocialAnalyticsProvider> SocialAnalytics;
    engine::Injected<AttributionAnalyticsProvider> AttributionAnalytics;
    engine::Injected<AnalyticsSettings> _analyticsSettings;
};

} // namespace game
