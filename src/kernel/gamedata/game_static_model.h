#pragma once

#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/inject/container.h"
#include "kernel/gamedata/static_records.h"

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

    // For records that have to be there: a missing one is reported, and null.

    /// Empty if it is missing.
    std::string GetCrc(std::string_view id) const;
    const InAppStaticModel* GetInApp(std::string_view id) const { return Get(inApps, "InApp", id); }
    const InGameStaticModel* GetInGame(std::string_view id) const { return Get(inGames, "InGame", id); }
    const ResourceStaticModel* GetResource(std::string_view id) const { return Get(resources, "Resource", id); }
    const CharacterStaticModel* GetCharacter(std::string_view id) const { return Get(characters, "Character", id); }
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

    /// The currency that is bought for money.
    std::optional<std::string> GetPremiumResourceId() const;

    // Between runs

    /// The player's id at the server; empty until the first registration.
    std::string LocalUserId() const;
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
    void SendMissingDefinitionError(std::string_view elementType, std::string_view templateId) const;

    engine::Injected<IAnalyticsProvider> _analytics;
};

using IGameStaticModel = GameStaticModel;

} // namespace game
