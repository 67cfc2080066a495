#pragma once

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/static_records.h"
#include "kit/items/stats.h"
#include "kit/warehouses/data_warehouse.h"

/// What the player has and where it lies. Each thing here joins a template of the game data with a record of the
/// player's.
namespace game::kit {

class ItemType final : public EnumBaseType {
public:
    using EnumBaseType::EnumBaseType;
    static const ItemType NONE, ITEM, CRAFTING, PETFRAGMENT, SLOTITEM, CHEST;
    static std::vector<const ItemType*> Members() { return {&NONE, &ITEM, &CRAFTING, &PETFRAGMENT, &SLOTITEM, &CHEST}; }
    const ItemType& GetDefaultValue() const override { return NONE; }
};

/// What an item is good for, and what a slot takes.
class ItemCategory final : public EnumBaseType {
public:
    using EnumBaseType::EnumBaseType;
    static const ItemCategory NONE, WEAPON, SHIELD, HEAD, CHEST, FEET, ONE_HAND, EQUIPPABLE, CONSUMABLE, CRAFTING,
        FRAGMENTS, ALL; ///< a slot for ALL takes everything
    static std::vector<const ItemCategory*> Members() {
        return {&NONE,     &WEAPON,     &SHIELD,     &HEAD,     &CHEST,     &FEET,
                &ONE_HAND, &EQUIPPABLE, &CONSUMABLE, &CRAFTING, &FRAGMENTS, &ALL};
    }
    const ItemCategory& GetDefaultValue() const override { return NONE; }
};

/// An item, or a stack of them.
class Item final : public engine::Object {
public:
    Item(const ItemStaticModel& theTemplate, ItemDynamicModel& data);

    const ItemStaticModel& Template;
    ItemDynamicModel& Data;
    const ItemType& Type;
    const std::vector<ItemCategory> Categories;

    const std::string& Id() const { return Data.id; }
    const std::string& TemplateId() const { return Template.id; }
    int Level() const { return Data.level + 1; } ///< a new one has 1
    void LevelUp() { ++Data.level; }
    int Quantity() const { return Data.quantity; }
    void SetQuantity(int quantity) { Data.quantity = quantity; }
    int SellPrice() const { return Template.sell_price.empty() ? 0 : Template.sell_price.front(); }

    /// What it does to whoever wears it.
    const kit::Modifiers& Modifiers() const { return _modifiers; }
    /// Makes them anew, once the record says something else.
    void Refresh();

private:
    kit::Modifiers _modifiers;
};
using ItemWarehouse = DataWarehouse<Item>;

/// Numbered slots with items in them. It knows only their ids; the items themselves are in the warehouse.
class Inventory final : public engine::Object {
public:
    /// With the items that there are, and the records of the player who has them.
    Inventory(const InventoryStaticModel& theTemplate, InventoryDynamicModel& data, IWarehouse<Item>& items,
              GameDynamicModel& player);

    const InventoryStaticModel& Template;
    InventoryDynamicModel& Data;
    /// What each slot takes, of as many as there are at the highest level.
    std::vector<ItemCategory> CategoriesAllowed;
    /// Something else lies in it, or more or less of it.
    engine::Event<> changed;

    const std::string& Id() const { return Data.id; }
    const std::string& TemplateId() const { return Template.id; }
    bool IsOwnerAffected() const { return Template.affect_owner; } ///< what lies in it is worn
    int Size() const { return Template.size.at(static_cast<size_t>(Data.level)); }
    int UpgradeCost() const { return Template.upgrade_cost.at(static_cast<size_t>(Data.level)); }

    // Looking. What isn't there is null, or at -1

    Item* GetItemBySlotPosition(int position) const;
    Item* GetItemById(std::string_view itemId) const { return Contains(itemId) ? _items->Find(itemId) : nullptr; }
    /// One that is used up only if there is no other.
    Item* GetitemByTemplate(std::string_view templateId) const;
    std::vector<Item*> GetItems() const;
    bool Contains(std::string_view itemId) const { return GetSlotPostion(itemId) >= 0; }
    int GetSlotPostion(std::string_view itemId) const;
    /// Of any item of the same template. One that nobody knows yet is registered.
    int GetSlotPostion(const Item& item) const;

    // Putting in. An item joins one of the same template, wherever that lies, and is then itself in no slot

    /// Whether a slot takes such items at all.
    bool Admits(int position, const Item& item) const;
    /// Whether it takes this one now: it is empty, or holds the same.
    bool IsValidSlot(int position, const Item& item) const;
    int FindFreeValidSlotForItem(const Item& item) const;
    bool CanStoreItem(const Item& item) const { return FindFreeValidSlotForItem(item) >= 0; }
    /// False if there is no room, or if it lies here already.
    bool AddItem(const Item& item);
    bool AddItemAtSlot(int position, const Item& item);

    // Slots

    /// Writes what lies there; no id empties the slot.
    void SetOrRemoveSlot(int position, const std::string& itemId);
    /// The item itself is gone, too.
    void RemoveSlot(int position);
    /// The item lies nowhere then, but is still there.
    void Remove(const Item& item) { SetOrRemoveSlot(GetSlotPostion(item.Id()), ""); }

private:
    bool DoAddItemAtSlot(int position, const Item& item);

    engine::Ref<IWarehouse<Item>> _items;
    engine::Ref<GameDynamicModel> _player;
};
using InventoryWarehouse = DataWarehouse<Inventory>;

} // namespace game::kit
