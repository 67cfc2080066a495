#include "kit/items/inventory_menu.h"

#include <algorithm>

#include "framework/text/words.h"

namespace game::kit {
namespace {

const engine::ComponentType* const types[] = {
    &engine::ComponentType::Of<ItemInfoWidget>("ItemInfoWidget"),
    &engine::ComponentType::Of<RemoveItemSlotWidget>("RemoveItemSlotWidget"),
    &engine::ComponentType::Of<InventorySlotWidget>("InventorySlotWidget"),
    &engine::ComponentType::Of<InventoryItemWidget>("InventoryItemWidget"),
    &engine::ComponentType::Of<InventoryWidget>("InventoryWidget"),
    &engine::ComponentType::Of<InventoryMenu>("InventoryMenu"),
};

} // namespace

// ItemInfoWidget

void ItemInfoWidget::List(engine::Fields& f) {
    f("nameLabel", _nameLabel)("typeLabel", _typeLabel);
    f("categoriesLabel", _categoriesLabel)("descriptionLabel", _descriptionLabel);
}

void ItemInfoWidget::Show(const Item& item) {
    std::vector<std::string> categories;
    for (const ItemCategory& category : item.Categories) categories.push_back(category.Name);
    _nameLabel->SetText(item.Id());
    _typeLabel->SetText(item.Type.Name);
    _categoriesLabel->SetText(ToReadableString(categories, ", "));
    _descriptionLabel->SetText(item.Template.definition_key);
    Host().SetActive(true);
}

void ItemInfoWidget::OnUpdate() {
    using Kind = engine::InputEvent::Kind;
    const auto& events = engine::Input::The().Events();
    if (std::ranges::find(events, Kind::Down, &engine::InputEvent::kind) != events.end()) Host().SetActive(false);
}

// InventoryItemWidget

void InventoryItemWidget::SetItem(const Item& item) {
    _item = item;
    _nameLabel->SetText(item.TemplateId());
    _quantityLabel->SetText(std::to_string(item.Quantity()));
}

void InventoryItemWidget::OnPointerClick(engine::Pointer&) {
    if (_item) _slot->inventoryWidget->itemInfoWidget->Show(*_item);
}

void InventoryItemWidget::OnTouch(engine::Pointer& pointer) {
    _slot = Host().GetAbove<InventorySlotWidget>();
    _pointerOffset = pointer.position - Host().GetRect()->ScreenPosition();
}

void InventoryItemWidget::OnDrag(engine::Pointer& pointer) {
    Host().SetParent(*_slot->inventoryWidget->draggingItemTransform);
    Host().Need<engine::CanvasGroup>().blocksRaycasts = false; // so that the pointer finds what lies under it
    Host().GetRect()->SetScreenPosition(pointer.position - _pointerOffset);
}

void InventoryItemWidget::OnEndDrag(engine::Pointer& pointer) {
    Host().Need<engine::CanvasGroup>().blocksRaycasts = true;
    Host().SetParent(_slot->Host(), engine::SceneObject::Keep::Local);
    Host().GetRect()->SetPosition(glm::vec2(0));
    if (pointer.over && !pointer.isCancelled && _item) DropOn(*pointer.over);
}

void InventoryItemWidget::DropOn(const engine::SceneObject& target) {
    const std::string& inventoryId = _slot->inventoryWidget->GetInventory().Id();
    if (const auto* slot = target.GetAbove<InventorySlotWidget>()) {
        const Inventory& inventory = slot->inventoryWidget->GetInventory();
        if (slot != _slot.Get() && inventory.IsValidSlot(slot->slotId, *_item))
            _itemSystem->MoveOrSwap(inventoryId, _slot->slotId, inventory.Id(), slot->slotId);
    } else if (target.GetAbove<RemoveItemSlotWidget>()) {
        _itemSystem->Remove(inventoryId, _slot->slotId, _item->Quantity());
    }
}

// InventoryWidget

void InventoryWidget::List(engine::Fields& f) {
    f("draggingItemTransform", draggingItemTransform)("slotsContainer", _slotsContainer);
    f("slotPattern", _slotPattern)("itemPattern", _itemPattern)("itemInfoWidget", itemInfoWidget);
}

void InventoryWidget::SetInventory(Inventory* inventory) {
    const auto onChanged = engine::On<&InventoryWidget::OnInventoryChanged>(*this);
    if (_inventory) _inventory->changed.Remove(onChanged);
    _inventory = inventory;
    Host().SetActive(inventory != nullptr);
    if (!inventory) return;
    itemInfoWidget->Host().SetActive(false); // nobody has chosen an item yet
    inventory->changed.Add(onChanged);
    for (const Place& place : _places)
        if (place.item) place.item->Host().Destroy(); // one may still hang where a finger had it as the menu closed
    RefreshSlots();
}

void InventoryWidget::OnUpdate() {
    if (_isOld && _inventory) RefreshSlots();
}

void InventoryWidget::RefreshSlots() {
    _isOld = false;
    const auto size = static_cast<size_t>(_inventory->Size());
    for (; _places.size() > size; _places.pop_back()) _places.back().slot->Host().Destroy();
    while (_places.size() < size) {
        auto& slot = _slotPattern.Create(*_slotsContainer).Need<InventorySlotWidget>();
        slot.inventoryWidget = this;
        slot.slotId = static_cast<int>(_places.size());
        _places.push_back({slot, {}});
    }
    for (Place& place : _places) {
        const Item* item = _inventory->GetItemBySlotPosition(place.slot->slotId);
        if (place.item && !item) place.item->Host().Destroy();
        if (!place.item && item) place.item = _itemPattern.Create(place.slot->Host()).Need<InventoryItemWidget>();
        if (item) place.item->SetItem(*item);
    }
}

// InventoryMenu

void InventoryMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("equipmentWidget", _equipmentWidget)("inventoryWidget", _inventoryWidget);
}

void InventoryMenu::PreShow() {
    const auto show = [this](InventoryWidget& widget, const char* templateId) {
        const InventoryDynamicModel* record = _data->GetInventoryByTemplateId(templateId);
        widget.SetInventory(record ? _inventories->Find(record->id) : nullptr);
    };
    show(*_inventoryWidget, "PLAYERBASE");
    show(*_equipmentWidget, "EQUIPMENT");
}

} // namespace game::kit
