#include "game/gamedata/quillan_game_models.h"

#include "engine/inject/installer.h"
#include "engine/record/fields.h"

namespace game {

const engine::Installer installer("GameDataInstaller", [](engine::Container& container) {
    container.Bind<QuillanGameStaticModel, IGameStaticModel>().To<QuillanGameStaticModel>();
    container.Bind<QuillanGameDynamicModel, IGameDynamicModel>().To<QuillanGameDynamicModel>();
    container.Bind<QuillanUserModel, UserModel>().To<QuillanUserModel>();
});

void QuillanGameStaticModel::List(engine::Fields& f) {
    GameStaticModel::List(f);
    f("cityLevels", cityLevels)("zones", zones)("people", people)("criminalCases", criminalCases);
    f("specialWorkers", specialWorkers)("specialCriminals", specialCriminals)("vip", vip)("tip", tip);
    f("districts", districts)("incomeBonus", incomeBonus)("interrogations", interrogations);
    f("rotatingEvents", rotatingEvents)("rotatingEventsRewards", rotatingEventsRewards)("premiumResearches", cards);
}

void QuillanGameDynamicModel::List(engine::Fields& f) {
    GameDynamicModel::List(f);
    f("premiumResearches", cards)("rotatingEvent", rotatingEvent, engine::Replace | engine::KeepOnNull);
}

std::vector<std::string> QuillanUserModel::RotatingEventsClaimedRewards() const {
    std::vector<std::string> ids;
    if (rotating_events_claimed_rewards.empty()) return ids;
    for (size_t begin = 0, end; begin != std::string::npos; begin = end == std::string::npos ? end : end + 1) {
        end = rotating_events_claimed_rewards.find(',', begin);
        ids.push_back(rotating_events_claimed_rewards.substr(begin, end - begin));
    }
    return ids;
}

void QuillanUserModel::List(engine::Fields& f) {
    UserModel::List(f);
    f("rotating_event_id", rotating_event_id);
    f("rotating_events_claimed_rewards", rotating_events_claimed_rewards);
}

} // namespace game
