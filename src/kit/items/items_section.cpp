#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/error_codes.h"
#include "kit/items/inventory_menu.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

/// All that a player can do with items, for developers.
namespace game::kit {
namespace {

using namespace GameEditorUI;

/// The buttons act on what lies in the slot that was tapped last.
class ItemsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        if (Button("Inventory")) _menus->Open("InventoryMenu");
        if (Inventory* resources = Resources()) {
            _template = ListPicker("Template", _template, _gameData->Items(), _isPicking);
            const ItemStaticModel* kind = _gameData->GetItem(_template);
            if (kind && ItemRules::IsCrafted(*kind)) {
                Label("takes " + PriceOf(*kind));
                if (Button("Craft")) Tell("Craft", _items->CraftItem(_template, *resources));
            }
        }
        const Inventory* inventory = _inventories->Find(_inventory);
        if (const Item* item = inventory ? inventory->GetItemBySlotPosition(_slot) : nullptr) DrawItem(*item);
        for (const Inventory& other : *_inventories) DrawInventory(other);
    }

private:
    /// Two beside each other.
    void DrawInventory(const Inventory& inventory) {
        Box(fmt::format("{}: {} slots", inventory.TemplateId(), inventory.Size()));
        bool isSecond = false;
        for (int slot = 0; slot < static_cast<int>(inventory.CategoriesAllowed.size()); ++slot) {
            const Item* item = inventory.GetItemBySlotPosition(slot);
            if (!item) continue;
            if (!isSecond) StartRow();
            if (Button(fmt::format("{} {}", item->Quantity(), item->TemplateId()))) {
                _inventory = inventory.Id();
                _slot = slot;
            }
            if (isSecond) EndRow();
            isSecond = !isSecond;
        }
        if (isSecond) EndRow();
    }

    void DrawItem(const Item& item) {
        Box(fmt::format("{} in slot {}, level {}", item.TemplateId(), _slot, item.Level()));
        const ItemDynamicModel& record = item.Data;
        for (size_t i = 0; i < item.Modifiers().size(); ++i)
            Label(record.stats_modified[i] + " " + record.stats_modified_values[i]);
        _quantity = IntField("Quantity", _quantity);
        const Inventory* target = nullptr;
        for (const Inventory& other : *_inventories)
            if (other.Id() != _inventory && SlotFor(item, other) >= 0 && Button("Into " + other.TemplateId()))
                target = &other;
        StartRow();
        Inventory* resources = Resources();
        const bool improves = resources && ItemRules::IsCrafted(item.Template) && Button("Improve");
        const bool removes = Button("Remove");
        EndRow();
        if (target) Tell("Move", _items->MoveOrSwap(_inventory, _slot, target->Id(), SlotFor(item, *target)));
        if (improves) Tell("Improve", _items->ImproveItem(item.Id(), *resources));
        if (removes) Tell("Remove", _items->Remove(_inventory, _slot, _quantity));
    }

    /// A free one, or else the first that takes such things: then they are exchanged.
    static int SlotFor(const Item& item, const Inventory& inventory) {
        int slot = inventory.FindFreeValidSlotForItem(item);
        for (int other = 0; slot < 0 && other < inventory.Size(); ++other)
            if (inventory.Admits(other, item)) slot = other;
        return slot;
    }

    static std::string PriceOf(const ItemStaticModel& item) {
        std::string price = fmt::format("{} {}", item.crafting_cost, item.crafting_currency);
        for (size_t i = 0; i < std::min(item.crafting_materials.size(), item.crafting_amount.size()); ++i)
            price += fmt::format(", {} {}", item.crafting_amount[i], item.crafting_materials[i]);
        return price;
    }

    /// Things are made of what nobody wears.
    Inventory* Resources() const {
        for (Inventory& inventory : *_inventories)
            if (!inventory.IsOwnerAffected()) return &inventory;
        return nullptr;
    }

    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<IWarehouse<Inventory>> _inventories;
    engine::Injected<ItemSystem> _items;
    engine::Injected<UISystem> _menus;
    std::string _inventory, _template = "SWORD";
    int _slot = 0, _quantity = 1;
    bool _isPicking = false;
};

void FillItems(engine::Container& container) {
    container.Get<ItemSystem>().Rules().FillItems();
}
void FillInventories(engine::Container& container) {
    auto& system = container.Get<ItemSystem>();
    system.Rules().FillInventories();
    system.FollowRecords();
}

} // namespace

const engine::Installer items("DIItemInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<Item>>().To<ItemWarehouse>();
    container.Bind<IWarehouse<Inventory>>().To<InventoryWarehouse>();
    container.Bind<ItemSystem>().To<ItemSystem>();
    BindMenu<InventoryMenu, InventoryMenuController>(container);
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Items, &FillItems);
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Inventories, &FillInventories);
    container.Bind<engine::Each<ServiceSection>>().To<ItemsSection>("Items");
});

} // namespace game::kit
