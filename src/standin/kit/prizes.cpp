#include "standin/kit/prizes.h"

#include "framework/text/words.h"
#include "kit/prizes/gacha.h"
#include "standin/kit/item_commands.h"

namespace game::standin {
namespace {

using engine::Json;
using kit::Item;
using kit::ItemRules;

/// It joins others of its kind or takes a free place, but never in an inventory that somebody wears.
void GiveItem(const ItemRules& rules, GachaPrizesModel& prize) {
    Item* item = rules.CreateNewItem(prize.json);
    if (!item) return;
    const std::string id = item->Id();
    item->SetQuantity(prize.value);
    item->Data.stats_modified = item->Template.stats_modified;
    item->Data.stats_modified_values = item->Template.stats_modified_values;
    for (kit::Inventory& inventory : rules.inventories)
        if (!inventory.IsOwnerAffected() && inventory.AddItem(*item)) {
            if (inventory.Contains(id)) break;
            rules.items.Unregister(id);
            rules.data.RemoveItem(id);
            return;
        }
    prize.items_created.push_back(id);
}

/// Prizes name characters by how they look. Of one that the player has they get fragments.
void GiveCharacter(const ItemRules& rules, GachaPrizesModel& prize) {
    for (const auto& [id, kind] : rules.gameData.characters) {
        if (kind.view != prize.json) continue;
        for (auto& [key, owned] : rules.data.characters)
            if (owned.templateId == id) {
                owned.fragments += prize.value;
                return;
            }
        const std::string own = GenerateNewId();
        CharacterDynamicModel& character = rules.data.characters[own];
        character.id = own;
        character.templateId = id;
        character.level = 1;
        if (!rules.data.players.IsEmpty()) rules.data.players.begin()->second.ownedCharactersId.push_back(own);
        prize.characters_created.push_back(own);
        return;
    }
}

} // namespace

std::vector<GachaPrizesModel> DrawPrizes(KitRecords& records, const std::string& gacha) {
    kit::GachaController lottery;
    lottery.SetDefinition(records.Shared<Json>("lotteries").Write());
    const std::optional<std::string> drawn = lottery.Launch(gacha);
    if (!drawn) throw Refusal{ErrorCodes::GachaNotFound};
    std::vector<GachaPrizesModel> prizes;
    engine::Codec<decltype(prizes)>::Read(Json::Parse(*drawn), prizes);
    return prizes;
}

void GivePrizes(Request& request, KitRecords& records, std::vector<GachaPrizesModel> prizes) {
    ChangeItems(request, records, [&](const ItemRules& rules) {
        for (GachaPrizesModel& prize : prizes) {
            if (prize.type == "RESOURCES") Give(request, prize.json, prize.value);
            if (prize.type == "ITEMS") GiveItem(rules, prize);
            if (prize.type == "CHARACTERS") GiveCharacter(rules, prize);
        }
        return ErrorCodes::ItemsNone;
    });
    request.reply["prizes"] = engine::Write(prizes);
}

} // namespace game::standin
