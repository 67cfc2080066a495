#pragma once

#include "engine/base/object.h"
#include "engine/record/json.h"
#include "framework/gamedata/dynamic_records.h"

namespace game {

/// What the server knows of the player: a table for each kind of thing, by id, the inbox and the friends. It comes with
/// the game data and with replies.
///
/// Reading updates the records that are there, so that others may refer to them, and adds new ones; what the document
/// doesn't name stays. Only sales, the inbox and the friends are replaced as a whole. The game derives its own tables
/// from this.
class GameDynamicModel : public engine::Object {
public:
    template <class T>
    using Table = engine::OrderedMap<std::string, T>;
    using Ids = std::vector<std::string>;

    GameDynamicModel();

    std::string main_player_id = "MAIN_PLAYER";
    Table<PlayerDynamicModel> players;
    Table<CharacterDynamicModel> characters; ///< the main character among them
    Table<ItemDynamicModel> items;
    Table<SharedBuilding> buildings;
    Table<InventoryDynamicModel> inventories;
    Table<ProgressDynamicModel> progress;
    Table<QuestDynamicModel> quests;
    Table<QuestGroupDynamicModel> questGroups;
    Table<StatisticsDynamicModel> statistics;
    Table<SaleDynamicModel> sales;
    Table<IncrementalSaleDynamicModel> incrementalSales;
    Table<ChestDynamicModel> playerChests;
    Table<ChestDynamicModel> freeChests;
    Table<ClanDynamicModel> clans; ///< those that the player asked for
    // None until the server sends them.
    std::optional<InBoxModel> inbox;
    std::optional<FriendModel> friends;
    std::optional<SuggestedFriendsModel> suggested_friends;

    virtual void List(engine::Fields& f);
    /// Empties the tables, but not the inbox and the friends. The main character goes, too: add an empty one by
    /// SetCharacter, or the next `main_player` isn't read.
    virtual void Clear();
    /// The cards that came since these members were written. The framework knows none.
    virtual std::vector<GachaPrizesModel> DrawnSince(const engine::Json& /*members*/) const { return {}; }
    /// The device keeps none of this: the server has it.
    void Save() {}

    // The ids of each table

    Ids Players() const { return players.Keys(); }
    /// All but the main character.
    Ids Characters() const;
    Ids Items() const { return items.Keys(); }
    Ids Buildings() const { return buildings.Keys(); }
    Ids Inventories() const { return inventories.Keys(); }
    Ids Progress() const { return progress.Keys(); }
    Ids Quests() const { return quests.Keys(); }
    Ids QuestsGroups() const { return questGroups.Keys(); }
    Ids Statistics() const { return statistics.Keys(); }
    Ids Sales() const { return sales.Keys(); }
    Ids IncrementalSales() const { return incrementalSales.Keys(); }
    Ids PlayerChests() const { return playerChests.Keys(); }
    Ids FreeChests() const { return freeChests.Keys(); }
    Ids Clans() const { return clans.Keys(); }

    // Null where there is none

    PlayerDynamicModel* GetPlayer(std::string_view id) { return players.Find(id); }
    CharacterDynamicModel* GetCharacter(std::string_view id) { return characters.Find(id); }
    ItemDynamicModel* GetItem(std::string_view id) { return items.Find(id); }
    SharedBuilding GetBuilding(std::string_view id) const;
    InventoryDynamicModel* GetInventory(std::string_view id) { return inventories.Find(id); }
    /// The first one made from that template.
    InventoryDynamicModel* GetInventoryByTemplateId(std::string_view templateId);
    ProgressDynamicModel* GetProgressByTemplateId(std::string_view templateId) { return progress.Find(templateId); }
    /// -1 where nothing is known.
    int GetProgressLevel(std::string_view templateId) const;
    QuestDynamicModel* GetQuest(std::string_view id) { return quests.Find(id); }
    QuestGroupDynamicModel* GetQuestGroup(std::string_view id) { return questGroups.Find(id); }
    StatisticsDynamicModel* GetStatistic(std::string_view id) { return statistics.Find(id); }
    InBoxModel* GetInbox() { return inbox ? &*inbox : nullptr; }
    SaleDynamicModel* GetSale(std::string_view id) { return sales.Find(id); }
    IncrementalSaleDynamicModel* GetIncrementalSale(std::string_view id) { return incrementalSales.Find(id); }
    ChestDynamicModel* GetPlayerChest(std::string_view id) { return playerChests.Find(id); }
    ChestDynamicModel* GetFreeChest(std::string_view id) { return freeChests.Find(id); }
    ClanDynamicModel* GetClan(std::string_view id) { return clans.Find(id); }
    CharacterDynamicModel* GetMainCharacter() { return characters.Find(main_player_id); }
    std::vector<SharedBuilding> GetBuildingsArray() const;

    // Adding and replacing

    void SetPlayer(const std::string& id, PlayerDynamicModel record) { players.Set(id, std::move(record)); }
    void SetCharacter(const std::string& id, CharacterDynamicModel record) { characters.Set(id, std::move(record)); }
    void SetItem(const std::string& id, ItemDynamicModel record) { items.Set(id, std::move(record)); }
    void SetBuilding(const std::string& id, SharedBuilding record) { buildings.Set(id, std::move(record)); }
    void SetInventory(const std::string& id, InventoryDynamicModel record) { inventories.Set(id, std::move(record)); }
    void SetProgress(const std::string& id, ProgressDynamicModel record) { progress.Set(id, std::move(record)); }
    void SetQuest(const std::string& id, QuestDynamicModel record) { quests.Set(id, std::move(record)); }
    void SetQuestsGroup(const std::string& id, QuestGroupDynamicModel record) {
        questGroups.Set(id, std::move(record));
    }
    void SetStatistic(const std::string& id, StatisticsDynamicModel record) { statistics.Set(id, std::move(record)); }
    void SetSale(const std::string& id, SaleDynamicModel record) { sales.Set(id, std::move(record)); }
    void SetIncrementalSale(const std::string& id, IncrementalSaleDynamicModel record) {
        incrementalSales.Set(id, std::move(record));
    }
    void SetPlayerChest(const std::string& id, ChestDynamicModel record) { playerChests.Set(id, std::move(record)); }
    void SetFreeChest(const std::string& id, ChestDynamicModel record) { freeChests.Set(id, std::move(record)); }

    // Removing, if it is there

    void RemovePlayer(std::string_view id) { players.Remove(id); }
    void RemoveCharacter(std::string_view id) { characters.Remove(id); }
    void RemoveItem(std::string_view id) { items.Remove(id); }
    void RemoveBuilding(std::string_view id) { buildings.Remove(id); }
    void RemoveInventory(std::string_view id) { inventories.Remove(id); }
    void RemoveProgress(std::string_view id) { progress.Remove(id); }
    void RemoveQuest(std::string_view id) { quests.Remove(id); }
    void RemoveQuestsGroup(std::string_view id) { questGroups.Remove(id); }
    void RemoveStatistic(std::string_view id) { statistics.Remove(id); }
    void RemoveSale(std::string_view id) { sales.Remove(id); }
    void RemoveIncrementalSale(std::string_view id) { incrementalSales.Remove(id); }
    void RemovePlayerChest(std::string_view id) { playerChests.Remove(id); }
    void RemoveFreeChest(std::string_view id) { freeChests.Remove(id); }

    // How many there are; the main character counts

    size_t GetPlayerCount() const { return players.Size(); }
    size_t GetCharacterCount() const { return characters.Size(); }
    size_t GetItemCount() const { return items.Size(); }
    size_t GetBuildingCount() const { return buildings.Size(); }
    size_t GetInventoryCount() const { return inventories.Size(); }
    size_t GetProgressCount() const { return progress.Size(); }
    size_t GetQuestsCount() const { return quests.Size(); }
    size_t GetQuestsGroupsCount() const { return questGroups.Size(); }
    size_t GetStatisticsCount() const { return statistics.Size(); }
    size_t GetSalesCount() const { return sales.Size(); }
    size_t GetIncrementalSalesCount() const { return incrementalSales.Size(); }
    size_t GetPlayerChestsCount() const { return playerChests.Size(); }
    size_t GetFreeChestsCount() const { return freeChests.Size(); }

    // A table as JSON

    std::string GetSerializedPlayerData() const { return Serialized("players"); }
    std::string GetSerializedCharacterData() const { return Serialized("characters"); }
    std::string GetSerializedItemsData() const { return Serialized("items"); }
    std::string GetSerializedBuildingsData() const { return Serialized("buildings"); }
    std::string GetSerializedInventoryData() const { return Serialized("inventories"); }
    std::string GetSerializedProgressData() const { return Serialized("progress"); }
    std::string GetSerializedQuestsData() const { return Serialized("quests"); }
    std::string GetSerializedQuestsGroupsData() const { return Serialized("questGroups"); }
    std::string GetSerializedStatisticsData() const { return Serialized("statistics"); }
    std::string GetSerializedSalesData() const { return Serialized("sales"); }
    std::string GetSerializedIncrementalSalesData() const { return Serialized("incrementalSales"); }
    std::string GetSerializedPlayerChestData() const { return Serialized("playerChests"); }
    std::string GetSerializedFreeChestData() const { return Serialized("freeChests"); }

private:
    std::string Serialized(std::string_view table) const;
};

using IGameDynamicModel = GameDynamicModel;

} // namespace game
