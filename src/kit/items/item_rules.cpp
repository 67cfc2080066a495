#include "kit/items/item_rules.h"

#include <algorithm>

#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "framework/text/words.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

void ItemRules::FillItems() const {
    FillFrom(data.items, items, [this](ItemDynamicModel& record) {
        const ItemStaticModel* known = gameData.GetItem(record.templateId);
        return known ? engine::MakeOwned<Item>(*known, record) : nullptr;
    });
}

void ItemRules::FillInventories() const {
    FillFrom(data.inventories, inventories, [this](InventoryDynamicModel& record) {
        const InventoryStaticModel* known = gameData.GetInventory(record.templateId);
        return known ? engine::MakeOwned<Inventory>(*known, record, items, data) : nullptr;
    });
}

int ItemRules::Move(const std::string& sourceInventoryId, int sourceSlotId, const std::string& targetInventoryId,
                    int targetSlotId) const {
    Inventory *source = inventories.Find(sourceInventoryId), *target = inventories.Find(targetInventoryId);
    if (!source || !target) return ErrorCodes::InventoryInvalidInstanceId;
    const Item* moved = source->GetItemBySlotPosition(sourceSlotId);
    if (!moved) return ErrorCodes::InventoryInvalidSlot;
    if (moved->Quantity() <= 0) return ErrorCodes::ItemsNoQuantity;
    const Item* other = target->GetItemBySlotPosition(targetSlotId);
    const bool isAdmitted = target->Admits(targetSlotId, *moved) && (!other || source->Admits(sourceSlotId, *other));
    if (!isAdmitted) return ErrorCodes::InventoryInvalidSlot;
    source->SetOrRemoveSlot(sourceSlotId, other ? other->Id() : "");
    target->SetOrRemoveSlot(targetSlotId, moved->Id());
    return ErrorCodes::ItemsNone;
}

int ItemRules::Remove(const std::string& inventoryId, int slotId, int quantity) const {
    Inventory* inventory = inventories.Find(inventoryId);
    if (!inventory) return ErrorCodes::InventoryInvalidInstanceId;
    Item* item = inventory->GetItemBySlotPosition(slotId);
    if (!item) return ErrorCodes::InventoryInvalidSlot;
    if (quantity < 0 || item->Quantity() < quantity) return ErrorCodes::ItemsNoQuantity;
    if (quantity == item->Quantity()) {
        inventory->RemoveSlot(slotId);
    } else {
        item->SetQuantity(item->Quantity() - quantity);
        inventory->changed.Raise();
    }
    return ErrorCodes::ItemsNone;
}

bool ItemRules::IsCrafted(const ItemStaticModel& item) {
    const auto& materials = item.crafting_materials;
    return !materials.empty() && ToLower(materials.front()).find("none") == std::string::npos;
}

int ItemRules::FindMaterials(const ItemStaticModel& item, const Inventory& resources, std::vector<Material>& found) {
    const auto& materials = item.crafting_materials;
    if (!IsCrafted(item)) return ErrorCodes::ItemsInvalidOperation;
    for (size_t i = 0; i < materials.size(); ++i) {
        const Material material{resources.GetitemByTemplate(materials[i]), item.crafting_amount.at(i)};
        if (!material.held) return ErrorCodes::ItemsSourceItemNotFound;
        if (material.held->Quantity() < material.amount) return ErrorCodes::ItemsCraftingInsufficientItems;
        found.push_back(material);
    }
    return ErrorCodes::ItemsNone;
}

int ItemRules::ImproveItem(Item& item, Inventory& resources) const {
    std::vector<Material> materials;
    const int code = FindMaterials(item.Template, resources, materials);
    if (code != ErrorCodes::ItemsNone) return code;
    for (const auto& [held, amount] : materials) held->SetQuantity(held->Quantity() - amount);
    item.LevelUp();
    resources.changed.Raise();
    return ErrorCodes::ItemsNone;
}

int ItemRules::CraftItem(const Item& product, Inventory& resources) const {
    const std::string& currency = product.Template.crafting_currency;
    const int cost = product.Template.crafting_cost, left = player.AmountOf(currency) - cost;
    if (left < 0) return ErrorCodes::ItemsCraftingNotEnoughResources;
    std::vector<Material> materials;
    const int code = FindMaterials(product.Template, resources, materials);
    if (code != ErrorCodes::ItemsNone) return code;
    if (cost > 0) player.resources[currency] = left;
    for (const auto& [held, amount] : materials) {
        held->SetQuantity(held->Quantity() - amount);
        if (held->Quantity() == 0) resources.Remove(*held);
    }
    const bool liesSomewhere =
        std::ranges::any_of(inventories, [&](const Inventory& inventory) { return inventory.Contains(product.Id()); });
    if (!liesSomewhere) resources.AddItem(product);
    resources.changed.Raise();
    return ErrorCodes::ItemsNone;
}

Item* ItemRules::CreateNewItem(const std::string& templateId, std::string id) const {
    const ItemStaticModel* known = gameData.GetItem(templateId);
    if (!known) return nullptr;
    while (id.empty() || data.GetItem(id)) id = GenerateNewId();
    ItemDynamicModel& record = data.items.Set(id, {.id = id, .templateId = templateId, .quantity = 1});
    items.Register(id, engine::MakeOwned<Item>(*known, record));
    return items.Find(id);
}

bool ItemRules::HasMaterials(const ItemStaticModel& item, const Inventory& resources, const Quantities& quantities) {
    return std::ranges::all_of(item.crafting_materials, [&](const std::string& material) {
        const Item* held = resources.GetitemByTemplate(material);
        if (!held) return false;
        const auto quantity = quantities.find(held->Id());
        if (quantity != quantities.end() && quantity->second == held->Quantity()) return true;
        engine::log::Warning("#ItemSystem#  item quantity not match -> {}", material);
        return false;
    });
}

bool ItemRules::ValidateImproveItem(const std::string& itemId, int newLevel, const Quantities& usedMaterials,
                                    const Inventory& resources) const {
    const Item* item = items.Find(itemId);
    return item && item->Level() == newLevel && HasMaterials(item->Template, resources, usedMaterials);
}

bool ItemRules::ValidateCraftItem(const std::string& templateId, const Quantities& usedMaterials,
                                  const Inventory& resources, int newResourceAmount) const {
    const Item* item = resources.GetitemByTemplate(templateId);
    if (!item) {
        engine::log::Warning("#ItemSystem#  null item {}", templateId);
        return false;
    }
    const std::string& currency = item->Template.crafting_currency;
    if (player.AmountOf(currency) != newResourceAmount) {
        engine::log::Warning("#ItemSystem#  resource amount not match -->{}", currency);
        return false;
    }
    return HasMaterials(item->Template, resources, usedMaterials);
}

} // namespace game::kit
