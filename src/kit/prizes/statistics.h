#pragma once

#include "engine/inject/container.h"
#include "engine/record/settings.h"

namespace game {
class GameDynamicModel;
}

/// Counters that the server makes and the game goes on counting.
namespace game::kit {

struct StatisticsSettings : engine::Settings<StatisticsSettings> {
    std::vector<std::string> keys; ///< of those that there are
    void List(engine::Fields& f) { f("keys", keys); }
};

class StatisticsSystem final : public engine::Object {
public:
    /// Nothing is ever taken away. The server isn't told, so its next answer may bring the old number back. Throws
    /// std::invalid_argument for a statistic that it never sent.
    void AddProgress(const std::string& statisticId, int amount);
    int GetProgressValue(std::string_view statisticId, int defaultvalue) const;
    /// Its text, not its number.
    std::string GetProgressMessage(std::string_view statisticId, const std::string& defaultvalue) const;
    std::string GetProgressValueAsString(std::string_view statisticId, const std::string& defaultvalue) const {
        return GetProgressMessage(statisticId, defaultvalue);
    }

private:
    engine::Injected<GameDynamicModel> _data;
};
using IStatisticsProvider = StatisticsSystem;

} // namespace game::kit
