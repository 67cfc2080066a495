#include "framework/gamedata/game_dynamic_model.h"

#include "engine/record/fields.h"

namespace game {

using engine::MergeRecords;
using engine::Replace;

namespace {
constexpr const char* mainPlayer = "MAIN_PLAYER";
}

GameDynamicModel::GameDynamicModel() {
    characters[mainPlayer];
}

void GameDynamicModel::List(engine::Fields& f) {
    const auto listMainPlayer = [this, &f] {
        if (CharacterDynamicModel* main = characters.Find(mainPlayer))
            f("main_player", *main, engine::ReadOnly | engine::KeepOnNull);
    };
    // The main player is one of the characters, too: if a document has both records, the later one counts.
    const bool mainPlayerIsLast = f.IsAfter("main_player", "characters");
    f("main_player_id", main_player_id);
    if (!mainPlayerIsLast) listMainPlayer();
    f("players", players, MergeRecords)("characters", characters, MergeRecords);
    if (mainPlayerIsLast) listMainPlayer();
    f("items", items, MergeRecords);
    f("buildings", buildings, MergeRecords)("inventories", inventories, MergeRecords);
    f("progress", progress, MergeRecords)("quests", quests, MergeRecords)("questGroups", questGroups, MergeRecords);
    f("statistics", statistics, MergeRecords)("sales", sales, Replace)("incrementalSales", incrementalSales, Replace);
    f("playerChests", playerChests, MergeRecords)("freeChests", freeChests, MergeRecords);
    f("clans", clans, MergeRecords);
    f("inbox", inbox)("friends", friends)("suggested_friends", suggested_friends);
}

void GameDynamicModel::Clear() {
    players.Clear();
    characters.Clear();
    items.Clear();
    buildings.Clear();
    inventories.Clear();
    progress.Clear();
    quests.Clear();
    questGroups.Clear();
    statistics.Clear();
    sales.Clear();
    incrementalSales.Clear();
    playerChests.Clear();
    freeChests.Clear();
    clans.Clear();
}

GameDynamicModel::Ids GameDynamicModel::Characters() const {
    Ids ids = characters.Keys();
    std::erase(ids, mainPlayer);
    return ids;
}

SharedBuilding GameDynamicModel::GetBuilding(std::string_view id) const {
    const SharedBuilding* found = buildings.Find(id);
    return found ? *found : nullptr;
}

std::vector<SharedBuilding> GameDynamicModel::GetBuildingsArray() const {
    std::vector<SharedBuilding> records;
    for (const auto& [id, building] : buildings) records.push_back(building);
    return records;
}

std::string GameDynamicModel::Serialized(std::string_view table) const {
    return engine::Write(*this).Find(table)->Write();
}

InventoryDynamicModel* GameDynamicModel::GetInventoryByTemplateId(std::string_view templateId) {
    for (auto& [id, inventory] : inventories)
        if (inventory.templateId == templateId) return &inventory;
    return nullptr;
}

int GameDynamicModel::GetProgressLevel(std::string_view templateId) const {
    const ProgressDynamicModel* found = progress.Find(templateId);
    return found ? found->currentLevel : -1;
}

} // namespace game
