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
    f("premiumResearches", cards, engine::KeepOnNull); // the station refers to them
    f("rotatingEvent", rotatingEvent, engine::Replace | engine::KeepOnNull);
}

std::vector<GachaPrizesModel> QuillanGameDynamicModel::DrawnSince(const engine::Json& members) const {
    std::vector<GachaPrizesModel> drawn;
    const engine::Json* written = members.Find("premiumResearches");
    if (!written) return drawn;
    Table<CardDynamicModel> before;
    engine::Codec<Table<CardDynamicModel>>::Read(*written, before);
    for (const auto& [id, card] : cards) {
        const CardDynamicModel* old = before.Find(id);
        const int had = old && old->eventId == card.eventId ? FragmentsOf(*old) : 0;
        if (FragmentsOf(card) > had) drawn.push_back({.type = "ITEMS", .json = id, .value = FragmentsOf(card) - had});
    }
    return drawn;
}

/// All that the player ever got of it.
int QuillanGameDynamicModel::FragmentsOf(const CardDynamicModel& card) const {
    int all = card.tokens;
    if (const CardStaticModel* kind = _gameData->cards.Find(card.templateId))
        for (size_t level = 0; level < kind->fragmentsToLevelUp.size() && std::cmp_less(level, card.level); ++level)
            all += kind->fragmentsToLevelUp[level];
    return all;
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
