#pragma once

#include "engine/preferences.h"
#include "framework/analytics.h"

namespace game {

/// Tells analytics something that they should hear once from this device, which remembers it under the key.
inline void SendOnce(IAnalyticsProvider& analytics, const std::string& key, const IEvent& event) {
    auto& preferences = engine::Preferences::The();
    if (!preferences.Has(key) && analytics.SendEvent(event)) preferences.SetInt(key, 1);
}

} // namespace game
