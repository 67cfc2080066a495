#pragma once

#include "engine/canvas/label.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "framework/ui/menu/menu_controller.h"
#include "kit/items/item_system.h"

/// What the player has, and what their hero wears. Items are dragged from slot to slot, or onto a bin.
namespace game::kit {

class InventoryWidget;

/// Tells what an item is, until anything is touched.
class ItemInfoWidget final : public engine::Component {
public:
    void Show(const Item& item);
    void List(engine::Fields& f) override;

private:
    void OnUpdate() override;

    engine::Ref<engine::Label> _nameLabel, _typeLabel, _categoriesLabel, _descriptionLabel;
};

/// What is dropped on it is thrown away.
class RemoveItemSlotWidget final : public engine::Component {};

class InventorySlotWidget final : public engine::Component {
public:
    engine::Ref<InventoryWidget> inventoryWidget;
    int slotId = -1;
};

class InventoryItemWidget final : public engine::Component,
                                  public engine::PointerListener,
                                  public engine::DragListener {
public:
    void SetItem(const Item& item);
    void List(engine::Fields& f) override { f("nameLabel", _nameLabel)("quantityLabel", _quantityLabel); }

private:
    void OnPointerClick(engine::Pointer& pointer) override;
    void OnTouch(engine::Pointer& pointer) override;
    void OnDrag(engine::Pointer& pointer) override;
    void OnEndDrag(engine::Pointer& pointer) override;
    /// Only asks for it: the slots show what came of it.
    void DropOn(const engine::SceneObject& target);

    engine::Ref<engine::Label> _nameLabel, _quantityLabel;
    engine::Ref<const Item> _item;
    engine::Ref<InventorySlotWidget> _slot; // to which it belongs while it is dragged
    glm::vec2 _pointerOffset{0};            // where it was taken, in pixels
    engine::Injected<ItemSystem> _itemSystem;
};

/// The slots of an inventory. It follows whatever happens to that.
class InventoryWidget final : public engine::Component {
public:
    engine::Ref<engine::SceneObject> draggingItemTransform; ///< carries an item above all else
    engine::Ref<ItemInfoWidget> itemInfoWidget;

    /// Null hides it.
    void SetInventory(Inventory* inventory);
    Inventory& GetInventory() const { return *_inventory; }
    void List(engine::Fields& f) override;

private:
    void OnUpdate() override;
    void OnInventoryChanged() { _isOld = true; }
    void RefreshSlots();

    engine::Ref<engine::SceneObject> _slotsContainer;
    engine::TemplateName _slotPattern, _itemPattern;

    engine::Ref<Inventory> _inventory;
    struct Place {
        engine::Ref<InventorySlotWidget> slot;
        engine::Ref<InventoryItemWidget> item; // null while it is empty
    };
    std::vector<Place> _places;
    bool _isOld = false;
};

class InventoryMenu final : public Menu {
public:
    void List(engine::Fields& f) override;

private:
    void PreShow() override;

    engine::Ref<InventoryWidget> _equipmentWidget, _inventoryWidget;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<IWarehouse<Inventory>> _inventories;
};

class InventoryMenuController final : public MenuController<InventoryMenu> {};

} // namespace game::kit
