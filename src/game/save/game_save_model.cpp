#include "game/save/game_save_model.h"

namespace game {

void SpecialWorkerSaveModel::List(engine::Fields& f) {
    f("staticModelId", staticModelId)("isUnlocked", isUnlocked);
}

void RotatingEventSaveModel::List(engine::Fields& f) {
    f("eventId", eventId)("inAppsPurchased", inAppsPurchased);
}

CitySaveModel* GameSaveModel::GetCitySaveModel(int cityLevel) const {
    const auto* city = cities.Find(cityLevel);
    if (!city || !*city) return nullptr;
    const bool isOnlyUnlocked = (*city)->isUnlocked && !(*city)->isVisited;
    return isOnlyUnlocked ? nullptr : city->get();
}

std::optional<int> GameSaveModel::LastPlayedCity(int except) const {
    const CitySaveModel* last = nullptr;
    for (const int level : cities.Keys()) {
        const CitySaveModel* city = GetCitySaveModel(level);
        if (city && level != except && (!last || city->timeLastPlay > last->timeLastPlay)) last = city;
    }
    return last ? std::optional(last->level) : std::nullopt;
}

void GameSaveModel::List(engine::Fields& f) {
    f("currentCityLevel", currentCityLevel)("time", time)("timestamp", timestamp)("device", device)(
        "copiedAt", copiedAt)("cities", cities);
    f("quests", quests)("specialWorkers", specialWorkers);
    f("incomeBonusRemainingSeconds", incomeBonusRemainingSeconds)("rotatingEvent", rotatingEvent);
    f("unpaidGems", unpaidGems)("sentCalls", sentCalls);
}

} // namespace game
