#include "kit/items/items.h"

#include <algorithm>

namespace game::kit {

const ItemType ItemType::NONE("NONE"), ItemType::ITEM("ITEM"), ItemType::CRAFTING("CRAFTING"),
    ItemType::PETFRAGMENT("PETFRAGMENT"), ItemType::SLOTITEM("SLOTITEM"), ItemType::CHEST("CHEST");

const ItemCategory ItemCategory::NONE("NONE"), ItemCategory::WEAPON("WEAPON"), ItemCategory::SHIELD("SHIELD"),
    ItemCategory::HEAD("HEAD"), ItemCategory::CHEST("CHEST"), ItemCategory::FEET("FEET"),
    ItemCategory::ONE_HAND("ONE_HAND"), ItemCategory::EQUIPPABLE("EQUIPPABLE"), ItemCategory::CONSUMABLE("CONSUMABLE"),
    ItemCategory::CRAFTING("CRAFTING"), ItemCategory::FRAGMENTS("FRAGMENTS"), ItemCategory::ALL("ALL");

// Item

Item::Item(const ItemStaticModel& theTemplate, ItemDynamicModel& data)
    : Template(theTemplate),
      Data(data),
      Type(EnumBaseType::Parse<ItemType>(Template.type)),
      Categories(EnumBaseType::Parse<ItemCategory>(Template.categories)) {
    Refresh();
}

void Item::Refresh() {
    _modifiers.clear();
    for (size_t i = 0; i < std::min(Data.stats_modified.size(), Data.stats_modified_values.size()); ++i) {
        const std::string& name = Data.stats_modified[i];
        const StatType& type = name.empty() ? StatType::NONE : EnumBaseType::Parse<StatType>(name);
        if (type != StatType::NONE) _modifiers.push_back(StatModifier::Parse(Data.stats_modified_values[i], type));
    }
}

// Inventory

Inventory::Inventory(const InventoryStaticModel& theTemplate, InventoryDynamicModel& data, IWarehouse<Item>& items,
                     GameDynamicModel& player)
    : Template(theTemplate), Data(data), _items(items), _player(player) {
    const auto groups = EnumBaseType::Parse<ItemCategory>(Template.slot_groups);
    const int count = Template.size.empty() ? 0 : Template.size.back();
    for (size_t position = 0; position < static_cast<size_t>(count); ++position)
        CategoriesAllowed.push_back(groups.at(std::min(position, groups.size() - 1)));
}

Item* Inventory::GetItemBySlotPosition(int position) const {
    const Slot* slot = Data.slots.Find(position);
    return slot ? _items->Find(slot->itemId) : nullptr;
}

Item* Inventory::GetitemByTemplate(std::string_view templateId) const {
    Item* usedUp = nullptr;
    for (Item* item : GetItems()) {
        if (item->TemplateId() != templateId) continue;
        if (item->Quantity() > 0) return item;
        usedUp = item;
    }
    return usedUp;
}

std::vector<Item*> Inventory::GetItems() const {
    std::vector<Item*> items;
    for (const auto& [position, slot] : Data.slots)
        if (Item* item = _items->Find(slot.itemId)) items.push_back(item);
    return items;
}

int Inventory::GetSlotPostion(std::string_view itemId) const {
    for (const auto& [position, slot] : Data.slots)
        if (slot.itemId == itemId) return position;
    return -1;
}

int Inventory::GetSlotPostion(const Item& item) const {
    const Item* held = GetitemByTemplate(item.TemplateId());
    if (!held && !_items->Find(item.Id()))
        _items->Register(item.Id(), engine::MakeOwned<Item>(item.Template, item.Data));
    return GetSlotPostion(held ? held->Id() : item.Id());
}

bool Inventory::Admits(int position, const Item& item) const {
    if (position < 0 || position >= static_cast<int>(CategoriesAllowed.size())) return false;
    const ItemCategory& allowed = CategoriesAllowed[static_cast<size_t>(position)];
    return allowed == ItemCategory::ALL || std::ranges::find(item.Categories, allowed) != item.Categories.end();
}

bool Inventory::IsValidSlot(int position, const Item& item) const {
    const Item* held = GetItemBySlotPosition(position);
    return Admits(position, item) && (!held || held->TemplateId() == item.TemplateId());
}

int Inventory::FindFreeValidSlotForItem(const Item& item) const {
    for (int position = 0; position < static_cast<int>(CategoriesAllowed.size()); ++position)
        if (IsValidSlot(position, item)) return position;
    return -1;
}

bool Inventory::AddItem(const Item& item) {
    const int position = FindFreeValidSlotForItem(item);
    return position >= 0 && DoAddItemAtSlot(position, item);
}

bool Inventory::AddItemAtSlot(int position, const Item& item) {
    return IsValidSlot(position, item) && DoAddItemAtSlot(position, item);
}

bool Inventory::DoAddItemAtSlot(int position, const Item& item) {
    if (Contains(item.Id())) return false;
    if (Item* held = GetitemByTemplate(item.TemplateId())) {
        held->SetQuantity(held->Quantity() + std::max(item.Quantity(), 1));
        changed.Raise();
    } else {
        SetOrRemoveSlot(position, item.Id());
    }
    return true;
}

void Inventory::SetOrRemoveSlot(int position, const std::string& itemId) {
    if (itemId.empty())
        Data.slots.Remove(position);
    else
        Data.slots.Set(position, {position, itemId});
    changed.Raise();
}

void Inventory::RemoveSlot(int position) {
    const Slot* slot = Data.slots.Find(position);
    const std::string itemId = slot ? slot->itemId : "";
    SetOrRemoveSlot(position, "");
    _items->Unregister(itemId);
    _player->RemoveItem(itemId);
}

} // namespace game::kit
