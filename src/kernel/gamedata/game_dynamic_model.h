#pragma once

#include "engine/base/object.h"
#include "kernel/gamedata/dynamic_records.h"

namespace game {

/// What the server knows of the player: a table for each kind of thing, by id, the inbox and the friends. It comes with
/// the game data and with replies.
///
/// Reading updates the records that are there, so that others may refer to them, and adds new ones; what the document
/// doesn't name stays. Only sales are replaced as a whole. The game derives its own tables from this.
class GameDynamicModel : public engine::Object {
public:
    template <class T>
    using Table = engine::OrderedMap<std::string, T>;

    GameDynamicModel();

    std::string main_player_id = "MAIN_PLAYER";
    Table<PlayerDynamicModel> players;
    Table<CharacterDynamicModel> characters; ///< the main character among them
    Table<ItemDynamicModel> items;
    Table<BuildingDynamicModel> buildings;
    Table<InventoryDynamicModel> inventories;
    Table<ProgressDynamicModel> progress;
    Table<QuestDynamicModel> quests;
    Table<QuestGroupDynamicModel> questGroups;
    Table<StatisticsDynamicModel> statistics;
    Table<SaleDynamicModel> sales;
    Table<IncrementalSaleDynamicModel> incrementalSales;
    Table<ChestDynamicModel> playerChests;
    Table<ChestDynamicModel> freeChests;
    // None until the server sends them.
    std::optional<InBoxModel> inbox;
    std::optional<FriendModel> friends;
    std::optional<SuggestedFriendsModel> suggested_friends;

    virtual void List(engine::Fields& f);
    /// Empties the tables; the main character goes, too.
    virtual void Clear();

    CharacterDynamicModel* GetMainCharacter() { return characters.Find(main_player_id); }
    /// The ids of all others.
    std::vector<std::string> Characters() const;
    const InventoryDynamicModel* GetInventoryByTemplateId(std::string_view templateId) const;
    /// -1 where nothing is known.
    int GetProgressLevel(std::string_view templateId) const;
};

using IGameDynamicModel = GameDynamicModel;

} // namespace game
