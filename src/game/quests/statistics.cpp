#include "game/quests/statistics.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "game/quests/gameplay_events.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/goals.h"

namespace game {

const engine::Installer installer("StatisticsGameInstaller", [](engine::Container& container) {
    container.Bind<StatisticsSystem, CityPart<StatisticsSystem>>().To<StatisticsSystem>();
    container.Bind<GameplayStatisticsService, CityPart<GameplayStatisticsService>>().To<GameplayStatisticsService>();
    container.Bind<GoalSystem>().To<GoalSystem>();
    container.Bind<GameplayEventsListener>().To<GameplayEventsListener>();
});

void StatisticsSystem::OnValueChanged(std::string_view id, double value) {
    if (engine::log::IsTraced("statistics")) engine::log::Traced("#Statistics# {} {}", id, value);
    if (_messageBus) _messageBus->Notify(StatisticBusEvent());
}

} // namespace game
