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

/// The two halves of that, for tables of another folder. This one reports whatever isn't the same in `written`, which
/// was written from the tables after they were read.
void CheckRead(const engine::Json& tables, const engine::Json& written, const std::string& folder);
/// Reports every name that stands for nothing; the folder's references.txt says what is a name.
void CheckReferences(const engine::Json& tables, const std::string& folder);

} // namespace game
