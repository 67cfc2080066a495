#pragma once

#include "engine/record/json.h"
#include "framework/gamedata/dynamic_records.h"

namespace game {

/// A call that pays or gives, as the saved game knows it until its answer has come.
struct SentCall {
    std::string command;
    engine::Json parameters;
    std::string callId; ///< whoever asks again asks by this one

    // Where the server doesn't keep its answers

    engine::Json before; ///< what the player had, as far as such a call changes it
    bool isDone = false; ///< as it turned out, but nobody was there to be told
    std::vector<GachaPrizesModel> prizes;

    /// Asked before the player's record was last read: if the server did it, the record shows it.
    bool isOlderThanRecord = false;
    void List(engine::Fields& f);
};

} // namespace game
