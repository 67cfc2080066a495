#pragma once

#include "framework/server/accounts/user_controller.h"
#include "framework/server/calls/call_factory.h"
#include "kit/items/item_rules.h"

namespace game::kit {

/// The player's items. What may be done is done at once, and the server is asked to do the same; if it says no, or if
/// its records then say something else, the game starts over with those. Each answers with one of the ErrorCodes:
///
///     if (_items->MoveOrSwap("INV1", 4, "INV2", 0) == ErrorCodes::ItemsNone) …
class ItemSystem final : public engine::Object {
public:
    /// Whether the server has done it, too.
    using OnFinish = std::function<void(bool)>;

    int MoveOrSwap(const std::string& sourceInventoryId, int sourceSlotId, const std::string& targetInventoryId,
                   int targetSlotId);
    int Remove(const std::string& inventoryId, int slotId, int quantity);

    // Out of what lies in an inventory

    /// Raises the item's level, but not its Modifiers. The server takes the materials from the first inventory that has
    /// them all.
    int ImproveItem(const std::string& itemId, Inventory& resourcesInventory, OnFinish callback = {});
    /// Makes one item, whatever the quantity. A stack that is there already grows once the server has answered.
    int CraftItem(const std::string& templateId, Inventory& resourcesInventory, OnFinish callback = {},
                  int quantity = 1);
    int CraftItem(const Item& item, Inventory& resourcesInventory, OnFinish callback = {}, int quantity = 1);

    /// What it goes by.
    ItemRules Rules() const;
    /// Whoever wears or shows items hears of what an answer may have changed.
    void FollowRecords();

private:
    /// Of the item in a slot; empty if there is none.
    std::string IdAt(const std::string& inventoryId, int slotId) const;
    /// `isSo` tells whether the records that the answer has brought say what was expected; `paid` names the resources
    /// that it took.
    void Send(CallBase& call, OnFinish callback, std::function<bool()> isSo = {},
              const std::vector<std::string>& paid = {});

    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<UserModel> _player;
    engine::Injected<UserController> _user;
    engine::Injected<IWarehouse<Item>> _items;
    engine::Injected<IWarehouse<Inventory>> _inventories;
    engine::Injected<CallFactory> _calls;
    engine::Injected<ServerTimeController> _serverTime;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};

} // namespace game::kit
