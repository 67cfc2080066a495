#pragma once

#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/inject/container.h"
#include "framework/gamedata/static_records.h"

namespace engine {
struct Record;
}

namespace game {

struct IAnalyticsProvider;

/// All that the game is made of, as the server's game-data document says: a table for each kind of record, by id and in
/// the document's order. Reading a document adds its records and replaces those of the same id. The device keeps the
/// last document, so that one that hasn't changed isn't downloaded again.
///
/// The game derives its own tables from this.
class GameStaticModel : public engine::Object {
public:
    template <class T>
    using Table = engine::OrderedMap<std::string, T>;
    using Ids = std::vector<std::string>;

    Table<std::string> crcList;
    Table<InAppStaticModel> inApps;
    Table<InGameStaticModel> inGames;
    Table<ResourceStaticModel> resources;
    Table<CharacterStaticModel> characters;
    Table<LevelingStaticModel> leveling;
    Table<ItemStaticModel> items;
    Table<BuildingStaticModel> buildings;
    Table<InventoryStaticModel> inventories;
    Table<ConfigurationStaticModel> config;
    Table<GachaSpinStaticModel> spins;
    Table<BundleModel> bundles;
    Table<ArenaStaticModel> arenas;
    Table<QuestGroupStaticModel> questGroups;
    Table<QuestStaticModel> quests;
    Table<ChestStaticModel> chests;

    virtual void List(engine::Fields& f);
    void Clear();

    // The ids of each table

    Ids Crcs() const { return crcList.Keys(); }
    Ids InApps() const { return inApps.Keys(); }
    Ids InGames() const { return inGames.Keys(); }
    Ids Resources() const { return resources.Keys(); }
    Ids Characters() const { return characters.Keys(); }
    Ids Levelings() const { return leveling.Keys(); }
    Ids Items() const { return items.Keys(); }
    Ids Buildings() const { return buildings.Keys(); }
    Ids Inventories() const { return inventories.Keys(); }
    Ids Configurations() const { return config.Keys(); }
    Ids GachaSpins() const { return spins.Keys(); }
    Ids Bundles() const { return bundles.Keys(); }
    Ids Arenas() const { return arenas.Keys(); }
    Ids QuestGroups() const { return questGroups.Keys(); }
    Ids Quests() const { return quests.Keys(); }
    Ids Chests() const { return chests.Keys(); }

    // For records that have to be there: a missing one is reported, and null.

    /// Empty if it is missing.
    std::string GetCrc(std::string_view id) const;
    const InAppStaticModel* GetInApp(std::string_view id) const { return Get(inApps, "InApp", id); }
    const InGameStaticModel* GetInGame(std::string_view id) const { return Get(inGames, "InGame", id); }
    const ResourceStaticModel* GetResource(std::string_view id) const { return Get(resources, "Resource", id); }
    const CharacterStaticModel* GetCharacter(std::string_view id) const { return Get(characters, "Character", id); }
    const Table<LevelingStaticModel>& GetLeveling() const { return leveling; }
    const ItemStaticModel* GetItem(std::string_view id) const { return Get(items, "Item", id); }
    const BuildingStaticModel* GetBuilding(std::string_view id) const { return Get(buildings, "Building", id); }
    const InventoryStaticModel* GetInventory(std::string_view id) const { return Get(inventories, "Inventory", id); }
    const ConfigurationStaticModel* GetConfiguration() const { return Get(config, "Configuration", "config"); }
    const GachaSpinStaticModel* GetGachaSpin(std::string_view id) const { return Get(spins, "Spin", id); }
    const BundleModel* GetBundleModel(std::string_view id) const { return Get(bundles, "Bundle", id); }
    const ArenaStaticModel* GetArena(std::string_view id) const { return Get(arenas, "Arena", id); }
    const QuestGroupStaticModel* GetQuestGroup(std::string_view id) const { return Get(questGroups, "QuestGroup", id); }
    const QuestStaticModel* GetQuest(std::string_view id) const { return Get(quests, "Quest", id); }
    const ChestStaticModel* GetChest(std::string_view id) const { return Get(chests, "Chest", id); }

    std::vector<const ResourceStaticModel*> GetResourcesArray() const;
    /// The currency that is bought for money.
    std::optional<std::string> GetPremiumResourceId() const;

    // Adding and replacing

    void SetCrc(const std::string& id, std::string value) { crcList.Set(id, std::move(value)); }
    void SetInApp(const std::string& id, InAppStaticModel record) { inApps.Set(id, std::move(record)); }
    void SetInGame(const std::string& id, InGameStaticModel record) { inGames.Set(id, std::move(record)); }
    void SetResource(const std::string& id, ResourceStaticModel record) { resources.Set(id, std::move(record)); }
    void SetCharacter(const std::string& id, CharacterStaticModel record) { characters.Set(id, std::move(record)); }
    void SetLeveling(const std::string& id, LevelingStaticModel record) { leveling.Set(id, std::move(record)); }
    void SetItem(const std::string& id, ItemStaticModel record) { items.Set(id, std::move(record)); }
    void SetBuilding(const std::string& id, BuildingStaticModel record) { buildings.Set(id, std::move(record)); }
    void SetInventory(const std::string& id, InventoryStaticModel record) { inventories.Set(id, std::move(record)); }
    void SetGachaSpin(const std::string& id, GachaSpinStaticModel record) { spins.Set(id, std::move(record)); }
    void SetArena(const std::string& id, ArenaStaticModel record) { arenas.Set(id, std::move(record)); }
    void SetQuestGroup(const std::string& id, QuestGroupStaticModel record) { questGroups.Set(id, std::move(record)); }
    void SetQuest(const std::string& id, QuestStaticModel record) { quests.Set(id, std::move(record)); }
    void SetChest(const std::string& id, ChestStaticModel record) { chests.Set(id, std::move(record)); }

    // A table as JSON

    std::string GetSerializedInAppData() const { return Serialized("inApps"); }
    std::string GetSerializedInGameData() const { return Serialized("inGames"); }
    std::string GetSerializedResourceData() const { return Serialized("resources"); }
    std::string GetSerializedCharacterData() const { return Serialized("characters"); }
    std::string GetSerializedLevelingData() const { return Serialized("leveling"); }
    std::string GetSerializedItemData() const { return Serialized("items"); }
    std::string GetSerializedBuildingData() const { return Serialized("buildings"); }
    std::string GetSerializedInventoryData() const { return Serialized("inventories"); }
    std::string GetSerializedConfigurationData() const { return Serialized("config"); }
    std::string GetSerializedGachaSpinData() const { return Serialized("spins"); }
    std::string GetSerializedArenaData() const { return Serialized("arenas"); }
    std::string GetSerializedQuestGroupData() const { return Serialized("questGroups"); }
    std::string GetSerializedQuestData() const { return Serialized("quests"); }
    std::string GetSerializedChestData() const { return Serialized("chests"); }

    // Between runs

    /// The player's id at the server; empty until the first registration.
    std::string LocalUserId() const;
    /// There is one, but it can't be read for the moment.
    bool IsLocalUserIdOutOfReach() const;
    void SetLocalUserId(std::string_view id);

    /// Reads a document into the target as a whole. One that can't be read is refused with an error in the log, and
    /// changes nothing.
    static bool Set(engine::Record& target, std::string_view content);
    /// Reads the document that the device keeps into the target, if it is the one of this name and MD5 and still whole.
    /// False: download it.
    bool UseBundleInCache(engine::Record& target, std::string_view bundleName, std::string_view crc);
    /// Reads a downloaded document into the target and keeps it for the next run. One that can't be read is refused as
    /// a whole: the target, the tables and what the device keeps stay as they were.
    bool SetAndSave(engine::Record& target, std::string_view bundleName, std::string_view content);

private:
    template <class T>
    const T* Get(const Table<T>& table, std::string_view elementType, std::string_view id) const {
        const T* record = table.Find(id);
        if (!record) SendMissingDefinitionError(elementType, id);
        return record;
    }
    std::string Serialized(std::string_view table) const;
    void SendMissingDefinitionError(std::string_view elementType, std::string_view templateId) const;

    engine::MaybeInjected<IAnalyticsProvider> _analytics;
};

using IGameStaticModel = GameStaticModel;

} // namespace game
