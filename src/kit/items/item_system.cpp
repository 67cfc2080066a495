#include "kit/items/item_system.h"

#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "framework/start/restart_manager.h"

namespace game::kit {

ItemRules ItemSystem::Rules() const {
    return {*_gameData, *_data, *_player, *_items, *_inventories};
}

int ItemSystem::MoveOrSwap(const std::string& sourceInventoryId, int sourceSlotId, const std::string& targetInventoryId,
                           int targetSlotId) {
    const int code = Rules().Move(sourceInventoryId, sourceSlotId, targetInventoryId, targetSlotId);
    if (code != ErrorCodes::ItemsNone) return code;
    const bool isSwap = sourceInventoryId == targetInventoryId;
    const auto call = _calls->Create(isSwap ? CallSwap : CallMove);
    call->Set("time", _serverTime->GetServerTimestamp()).Set("dynamicInventoryId", sourceInventoryId);
    call->Set("sourceSlotId", sourceSlotId).Set("targetSlotId", targetSlotId);
    if (!isSwap) call->Set("targetInventoryId", targetInventoryId);
    const auto exchanged = [=, this] {
        return std::pair(IdAt(sourceInventoryId, sourceSlotId), IdAt(targetInventoryId, targetSlotId));
    };
    Send(*call, {}, [exchanged, expected = exchanged()] { return exchanged() == expected; });
    return code;
}

int ItemSystem::Remove(const std::string& inventoryId, int slotId, int quantity) {
    const std::string itemId = IdAt(inventoryId, slotId);
    const int code = Rules().Remove(inventoryId, slotId, quantity);
    if (code != ErrorCodes::ItemsNone) return code;
    const auto call = _calls->Create(CallRemove);
    call->Set("time", _serverTime->GetServerTimestamp()).Set("dynamicInventoryId", inventoryId);
    call->Set("dynamicItemId", itemId).Set("quantity", quantity);
    const ItemDynamicModel* rest = _data->GetItem(itemId);
    Send(*call, {}, [this, inventoryId, slotId, itemId, left = rest ? rest->quantity : 0] {
        if (left == 0) { // the answer to an earlier call may have brought it back
            if (_items->Find(itemId)) _items->Unregister(itemId);
            _data->RemoveItem(itemId);
        }
        const ItemDynamicModel* item = _data->GetItem(itemId);
        return IdAt(inventoryId, slotId) == (left == 0 ? "" : itemId) &&
               (item ? item->quantity : 0) >= left; // more if some were crafted just before
    });
    return code;
}

int ItemSystem::ImproveItem(const std::string& itemId, Inventory& resourcesInventory, OnFinish callback) {
    Item* item = _items->Find(itemId);
    if (!item) return ErrorCodes::ItemsInvalidInstanceId;
    const int code = Rules().ImproveItem(*item, resourcesInventory);
    if (code != ErrorCodes::ItemsNone) return code;
    const auto call = _calls->Create(CallImproveItem);
    call->Set("Time", _serverTime->GetServerTimestamp()).Set("Id", itemId);
    Send(*call, std::move(callback));
    return code;
}

int ItemSystem::CraftItem(const std::string& templateId, Inventory& resourcesInventory, OnFinish callback,
                          int quantity) {
    const Item* held = resourcesInventory.GetitemByTemplate(templateId);
    if (!held) held = Rules().CreateNewItem(templateId);
    return held ? CraftItem(*held, resourcesInventory, std::move(callback), quantity)
                : ErrorCodes::ItemsInvalidInstanceId;
}

int ItemSystem::CraftItem(const Item& item, Inventory& resourcesInventory, OnFinish callback, int quantity) {
    const int code = Rules().CraftItem(item, resourcesInventory);
    if (code != ErrorCodes::ItemsNone) return code;
    const auto call = _calls->Create(CallCraftItem);
    call->Set("Time", _serverTime->GetServerTimestamp()).Set("item", item.TemplateId()).Set("dynamic_id", item.Id());
    call->Set("craft_inventory", resourcesInventory.Id()).Set("quantity", quantity);
    Send(*call, std::move(callback), {}, {item.Template.crafting_currency});
    return code;
}

std::string ItemSystem::IdAt(const std::string& inventoryId, int slotId) const {
    const InventoryDynamicModel* inventory = _data->GetInventory(inventoryId);
    const Slot* slot = inventory ? inventory->slots.Find(slotId) : nullptr;
    return slot ? slot->itemId : "";
}

void ItemSystem::Send(CallBase& call, OnFinish callback, std::function<bool()> isSo,
                      const std::vector<std::string>& paid) {
    const auto onAnswer = [self = engine::Ref(*this), isSo = std::move(isSo),
                           callback = std::move(callback)](CallBase& answer) {
        if (!self) return;
        const bool isDone = answer.result == ErrorCodes::ResultOK, isExpected = isDone && (!isSo || isSo());
        self->FollowRecords();
        // Whoever crafts hears of a refusal after the error, all others before it.
        const bool isCrafted = answer.Kind().command == CallCraftItem.command;
        if (callback && !isCrafted) callback(isDone);
        if (!isExpected) self->_messageBus->Notify(SyncErrorEvent{.ErrorCode = answer.errorCode});
        if (callback && isCrafted) callback(isDone);
    };
    call.Call(onAnswer, onAnswer);
    _user->Predict(call, paid, [self = engine::Ref(*this), items = _data->items, inventories = _data->inventories] {
        if (!self) return;
        for (const auto& [id, item] : items)
            if (ItemDynamicModel* record = self->_data->GetItem(id)) *record = item;
        for (const auto& [id, inventory] : inventories)
            if (InventoryDynamicModel* record = self->_data->GetInventory(id)) *record = inventory;
        self->FollowRecords();
    });
}

void ItemSystem::FollowRecords() {
    for (Item& item : *_items) item.Refresh();
    for (Inventory& inventory : *_inventories) inventory.changed.Raise();
}

} // namespace game::kit
