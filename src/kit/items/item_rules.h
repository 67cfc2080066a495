#pragma once

#include "framework/gamedata/game_static_model.h"
#include "kit/items/items.h"

namespace game {
class UserModel;
}

namespace game::kit {

/// What may be done with a player's items. The game does it to its own records and asks the server, which does the same
/// to its own. Each answers with one of the ErrorCodes; what is refused has changed nothing.
struct ItemRules {
    const GameStaticModel& gameData;
    GameDynamicModel& data;
    UserModel& player;
    IWarehouse<Item>& items;
    IWarehouse<Inventory>& inventories;

    /// Makes models of all records that have a template and none yet.
    void FillItems() const;
    void FillInventories() const;

    /// Others, such as materials, can neither be made nor improved.
    static bool IsCrafted(const ItemStaticModel& item);

    /// Exchanges what lies in two slots, of one inventory or of two.
    int Move(const std::string& sourceInventoryId, int sourceSlotId, const std::string& targetInventoryId,
             int targetSlotId) const;
    int Remove(const std::string& inventoryId, int slotId, int quantity) const;
    /// Uses up the same materials as crafting the item. A stack that is used up stays in its slot.
    int ImproveItem(Item& item, Inventory& resources) const;
    /// Pays, uses up the materials, and puts the item beside them if it lies nowhere yet.
    int CraftItem(const Item& product, Inventory& resources) const;
    /// A new one that lies nowhere. Without an id it gets one; null if there is no such template.
    Item* CreateNewItem(const std::string& templateId, std::string id = {}) const;

    // Whether an item came out as it should, with so many left of each stack of materials

    using Quantities = std::map<std::string, int>; ///< by the stacks' ids
    bool ValidateImproveItem(const std::string& itemId, int newLevel, const Quantities& usedMaterials,
                             const Inventory& resources) const;
    bool ValidateCraftItem(const std::string& templateId, const Quantities& usedMaterials, const Inventory& resources,
                           int newResourceAmount) const;

private:
    struct Material {
        Item* held;
        int amount;
    };
    /// ItemsNone if the inventory has all that a template asks for.
    static int FindMaterials(const ItemStaticModel& item, const Inventory& resources, std::vector<Material>& found);
    static bool HasMaterials(const ItemStaticModel& item, const Inventory& resources, const Quantities& quantities);
};

} // namespace game::kit
