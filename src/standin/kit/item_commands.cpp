#include "standin/kit/item_commands.h"

#include <algorithm>

/// What players do with their items, by the rules that their games go by, on the server's own records.
namespace game::standin {

void ChangeItems(Request& request, KitRecords& records, const std::function<int(const kit::ItemRules&)>& change) {
    GameDynamicModel& data = records.Player();
    kit::ItemWarehouse items;
    kit::InventoryWarehouse inventories;
    const kit::ItemRules rules{request.server.Data(), data, request.account->player, items, inventories};
    rules.FillItems();
    rules.FillInventories();
    const int code = change(rules);
    if (code != ErrorCodes::ItemsNone) throw Refusal{code};
    engine::Json& reply = request.reply["dynamicData"];
    reply["items"] = engine::Write(data.items);
    reply["inventories"] = engine::Write(data.inventories);
}

namespace {

using kit::Inventory;
using kit::Item;
using kit::ItemRules;

constexpr size_t maxItems = 1000;

Inventory& InventoryOf(const Request& request, std::string_view name, const ItemRules& rules) {
    Inventory* inventory = rules.inventories.Find(request.Text(name));
    if (!inventory) throw Refusal{ErrorCodes::InventoryInvalidInstanceId};
    return *inventory;
}

int Move(const Request& request, const ItemRules& rules, std::string_view targetInventory) {
    return rules.Move(request.Text("dynamicInventoryId"), IntFromText(request, "sourceSlotId"),
                      request.Text(targetInventory), IntFromText(request, "targetSlotId"));
}

const KitCommand move("InventoryService/Move", [](Request& request, KitRecords& records) {
    ChangeItems(request, records, [&](const ItemRules& rules) { return Move(request, rules, "targetInventoryId"); });
});

const KitCommand swap("InventoryService/Swap", [](Request& request, KitRecords& records) {
    ChangeItems(request, records, [&](const ItemRules& rules) { return Move(request, rules, "dynamicInventoryId"); });
});

const KitCommand remove("InventoryService/Remove", [](Request& request, KitRecords& records) {
    ChangeItems(request, records, [&](const ItemRules& rules) {
        const Inventory& inventory = InventoryOf(request, "dynamicInventoryId", rules);
        const int slot = inventory.GetSlotPostion(request.Text("dynamicItemId"));
        return rules.Remove(inventory.Id(), slot, IntFromText(request, "quantity"));
    });
});

/// The game doesn't say where the materials lie: they come from the first inventory that has them all.
const KitCommand improveItem("ItemService/ImproveItem", [](Request& request, KitRecords& records) {
    ChangeItems(request, records, [&](const ItemRules& rules) {
        Item* item = rules.items.Find(request.Text("Id"));
        if (!item) throw Refusal{ErrorCodes::ItemsInvalidInstanceId};
        int code = ErrorCodes::ItemsSourceItemNotFound;
        for (Inventory& inventory : rules.inventories)
            if (code != ErrorCodes::ItemsNone) code = rules.ImproveItem(*item, inventory);
        return code;
    });
});

/// One item for one set of materials, whatever number is asked for. A new one changes its wearer as its template says.
const KitCommand craft("Item/Craft", [](Request& request, KitRecords& records) {
    ChangeItems(request, records, [&](const ItemRules& rules) -> int {
        const std::string &id = request.Text("dynamic_id"), &templateId = request.Text("item");
        Inventory& resources = InventoryOf(request, "craft_inventory", rules);
        Item* item = rules.items.Find(id);
        const bool isNew = !item;
        if (isNew) {
            RefuseBeyond(maxItems, rules.data.items.Size());
            if (id.empty() || rules.data.GetItem(id)) throw Refusal{ErrorCodes::BadParameters};
            item = rules.CreateNewItem(templateId, id);
            if (!item) throw Refusal{ErrorCodes::ItemsInvalidTemplateId};
            item->Data.stats_modified = item->Template.stats_modified;
            item->Data.stats_modified_values = item->Template.stats_modified_values;
        }
        // One that went into another stack still has a record, but nothing more can be made of it.
        const auto holdsIt = [&id](const Inventory& inventory) { return inventory.Contains(id); };
        const bool isThere = isNew || std::ranges::any_of(rules.inventories, holdsIt);
        if (!isThere || item->TemplateId() != templateId) throw Refusal{ErrorCodes::BadParameters};
        const int code = rules.CraftItem(*item, resources);
        if (!isNew) item->SetQuantity(item->Quantity() + 1);
        request.reply["model"]["resources"] = engine::Write(request.account->player.resources);
        return code;
    });
});

} // namespace
} // namespace game::standin
