#pragma once

#include "engine/record/json.h"

namespace game {

class GameStaticModel;

/// The authored game data as the document that the game downloads: {"gameData": {table: {id: record}}}, a table from
/// each file in data/gamedata. A file that can't be used is reported and left out. Records of another folder, if there
/// is one, are added to the tables or stand in place of those of their ids.
engine::Json AuthoredGameData(const std::string& more = {});

/// Fills the tables, and reports whatever in data/gamedata they don't know or can't hold, and every record, text, file
/// and word that is named there and doesn't exist (references.txt says what is a name). False if they can't be read at
/// all.
bool CheckGameData(GameStaticModel& tables);

} // namespace game
