#include "game/gamedata/quillan_game_models.h"

#include "engine/inject/installer.h"
#include "engine/record/fields.h"

namespace game {

const engine::Installer installer("GameDataInstaller", [](engine::Container& container) {
    container.Bind<QuillanGameStaticModel, IGameStaticModel>().To<QuillanGameStaticModel>();
    container.Bind<QuillanGameDynamicModel, IGameDynamicModel>().To<QuillanGameDynamicModel>();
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

} // namespace game
