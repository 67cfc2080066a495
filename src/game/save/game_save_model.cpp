#include "game/save/game_save_model.h"

#include <algorithm>

#include "game/save/saved_features.h"

namespace game {
namespace {

constexpr size_t maxOtherEvents = 2;

bool IsBuiltIn(const RotatingEventSaveModel& event) {
    return event.city && event.city->money.moneySpentAllTime != 0;
}

} // namespace

void SpecialWorkerSaveModel::List(engine::Fields& f) {
    f("staticModelId", staticModelId)("isUnlocked", isUnlocked);
}

void RotatingEventSaveModel::List(engine::Fields& f) {
    f("eventId", eventId)("inAppsPurchased", inAppsPurchased)("city", city, engine::OmitZero);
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

void GameSaveModel::ForgetFuture(int64_t now) {
    for (const auto& [level, city] : cities)
        if (city) city->timeLastPlay = std::min(city->timeLastPlay, now);
    for (const RotatingEventSaveModel& event : otherEvents)
        if (event.city) event.city->timeLastPlay = std::min(event.city->timeLastPlay, now);
}

int64_t GameSaveModel::LastPlayedAt() const {
    int64_t last = 0;
    for (const auto& [level, city] : cities)
        if (city) last = std::max(last, city->timeLastPlay);
    for (const RotatingEventSaveModel& event : otherEvents)
        if (event.city) last = std::max(last, event.city->timeLastPlay);
    return last;
}

void GameSaveModel::TurnToEvent(const std::string& eventId) {
    if (rotatingEvent.eventId == eventId) return;
    RotatingEventSaveModel last = std::exchange(rotatingEvent, {.eventId = eventId});
    if (const auto* city = cities.Find(EVENT_CITY_LEVEL)) last.city = *city;
    cities.Remove(EVENT_CITY_LEVEL);
    if (!last.eventId.empty()) otherEvents.push_back(std::move(last));

    const auto known = std::ranges::find(otherEvents, eventId, &RotatingEventSaveModel::eventId);
    if (known != otherEvents.end()) {
        rotatingEvent = std::move(*known);
        otherEvents.erase(known);
        if (rotatingEvent.city) cities.Set(EVENT_CITY_LEVEL, std::exchange(rotatingEvent.city, nullptr));
    }
    if (otherEvents.size() <= maxOtherEvents) return;
    const auto unbuilt = std::ranges::find_if_not(otherEvents, IsBuiltIn);
    otherEvents.erase(unbuilt == otherEvents.end() ? otherEvents.begin() : unbuilt);
}

void GameSaveModel::List(engine::Fields& f) {
    f("currentCityLevel", currentCityLevel)("time", time)("timestamp", timestamp)("device", device)(
        "copiedAt", copiedAt)("cities", cities);
    f("quests", quests)("specialWorkers", specialWorkers);
    f("incomeBonusRemainingSeconds", incomeBonusRemainingSeconds)("rotatingEvent", rotatingEvent);
    f("otherEvents", otherEvents, engine::OmitZero);
    f("unpaidGems", unpaidGems)("sentCalls", sentCalls);
}

} // namespace game
