#pragma once

#include <algorithm>

#include "framework/server/calls/sent_call.h"
#include "game/save/city_records.h"

namespace game {

struct SpecialWorkerSaveModel {
    std::string staticModelId;
    bool isUnlocked = false;
    void List(engine::Fields& f);
};

/// What the player has of a live event.
struct RotatingEventSaveModel {
    std::string eventId;                      ///< its UniqueId; empty: no event
    std::vector<std::string> inAppsPurchased; ///< the store's ids
    std::shared_ptr<CitySaveModel> city;      ///< null if it was never entered, or stands among all cities
    void List(engine::Fields& f);
};

/// The whole game as one document.
struct GameSaveModel {
    int currentCityLevel = 1; ///< of the city that opens at the next start
    int64_t time = 0;         ///< when it was written, in seconds since 1970
    int64_t timestamp = 0;    ///< the same in older documents; stays 0 in new ones
    std::string device;       ///< that wrote it
    int64_t copiedAt = 0;     ///< when the server got the copy from which this game goes on, as far as the device knew
    /// By level. Those of the cities that aren't played are handed on from document to document as they are. One that
    /// is unlocked and was never entered has a record that says only that.
    engine::OrderedMap<int, std::shared_ptr<CitySaveModel>> cities;
    QuestSaveModels quests;
    engine::OrderedMap<std::string, SpecialWorkerSaveModel> specialWorkers; ///< by staticModelId
    float incomeBonusRemainingSeconds = 0;
    RotatingEventSaveModel rotatingEvent;            ///< the one whose city stands among all cities
    std::vector<RotatingEventSaveModel> otherEvents; ///< in the order in which they were left
    std::vector<int> unpaidGems;                     ///< prices of what the player has already
    std::vector<SentCall> sentCalls;                 ///< that pay or give, and whose answer was still missing

    /// Null if that city was never entered.
    CitySaveModel* GetCitySaveModel(int cityLevel) const;
    /// Of those that were entered, apart from one; none if there is no other.
    std::optional<int> LastPlayedCity(int except) const;
    /// What was saved of this event takes the place of what belongs to another one. That is put aside: a wrong clock
    /// may have ended it.
    void TurnToEvent(const std::string& eventId);
    /// Whoever has played by a clock that was ahead would earn nothing in that city until then.
    void ForgetFuture(int64_t now);
    /// In any city.
    int64_t LastPlayedAt() const;
    /// When it was written, be it an older document or not. Always later than the one that was loaded, whatever the
    /// clock says.
    int64_t WrittenAt() const { return std::max(time, timestamp); }

    void List(engine::Fields& f);
};

} // namespace game
