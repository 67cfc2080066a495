#include "framework/gamedata/dynamic_records.h"

#include "engine/record/fields.h"

namespace game {

using engine::Replace;

void PlayerDynamicModel::List(engine::Fields& f) {
    f("ownedCharactersId", ownedCharactersId, Replace)("ownedItemsId", ownedItemsId, Replace);
    f("ownedBuildingsId", ownedBuildingsId, Replace);
}

void CharacterDynamicModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("level", level)("xp", xp)("fragments", fragments);
    f("current_health", current_health)("equipped_items", equipped_items, Replace)("inventories", inventories, Replace);
}

void ItemDynamicModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("level", level)("quantity", quantity);
    f("stats_modified", stats_modified, Replace)("stats_modified_values", stats_modified_values, Replace);
    f("inventory", inventory);
}

void BuildingDynamicModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("level", level)("storedResources", storedResources);
    f("lastProductionTime", lastProductionTime)("startBuildTime", startBuildTime)("bIsBuilding", bIsBuilding);
    f("bIsBoosted", bIsBoosted)("boostStartTime", boostStartTime)("position", position);
}

void Slot::List(engine::Fields& f) {
    f("position", position)("itemId", itemId);
}

void InventoryDynamicModel::List(engine::Fields& f) {
    std::vector<Slot> list;
    for (const auto& [position, slot] : slots) list.push_back(slot);
    f("id", id)("templateId", templateId)("level", level)("slots", list, Replace);
    if (!f.IsReading()) return;
    slots.Clear();
    for (const Slot& slot : list) slots.Set(slot.position, slot);
}

void ProgressDynamicModel::List(engine::Fields& f) {
    f("id", id)("currentLevel", currentLevel);
}

void StatisticsDynamicModel::List(engine::Fields& f) {
    f("id", id)("int_value", int_value)("string_value", string_value);
}

void QuestDynamicModel::List(engine::Fields& f) {
    f("id", id)("template_id", template_id)("start_time", start_time)("progress", progress, Replace);
    f("visual_progress", visual_progress, Replace)("goal_start_amount", goal_start_amount, Replace);
    f("goal_completed", goal_completed, Replace)("is_completed", is_completed)("is_claimed", is_claimed);
}

void QuestGroupDynamicModel::List(engine::Fields& f) {
    f("id", id)("template_id", template_id)("start_date", start_date)("end_date", end_date)("quests", quests, Replace);
}

void SaleDynamicModel::List(engine::Fields& f) {
    f("id", id)("in_app", in_app)("start_time", start_time)("end_time", end_time);
    f("sale_description", sale_description);
}

void IncrementalSaleDynamicModel::List(engine::Fields& f) {
    f("id", id)("prize", prize)("type", type)("amount", amount)("limit", limit)("resource", resource);
    f("base_price", base_price)("by_purchase_multiplier", by_purchase_multiplier);
    f("times_purchased", times_purchased)("end_time", end_time);
}

void ChestDynamicModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("arena", arena)("isOpening", isOpening)("startOpenTime", startOpenTime);
    f("finishOpenTime", finishOpenTime);
}

void GachaPrizesModel::List(engine::Fields& f) {
    f("type", type)("json", json)("value", value)("highlight", highlight)("items_created", items_created);
    f("characters_created", characters_created);
}

void TextType::List(engine::Fields& f) {
    f("translate", translate)("key", key)("translations", translations);
}

void BodyType::List(engine::Fields& f) {
    f("text", text)("loot", loot)("extra", extra);
}

void Message::List(engine::Fields& f) {
    f("id", id)("from", from)("type", type)("title", title)("expiration", expiration)("body", body)("gacha", gacha);
}

/// For records that come whole: what a document leaves out is gone. The model that holds them stays, so that whoever
/// observes their count goes on hearing of it.
template <class Records>
static void ListWhole(engine::Fields& f, int64_t& lastRefresh, const char* name, Records& records,
                      const char* countName, engine::Observable<int>& count) {
    int counted = count;
    if (f.IsReading()) {
        lastRefresh = 0;
        counted = 0;
        records.Clear();
    }
    f(name, records)("last_refresh", lastRefresh)(countName, counted);
    if (f.IsReading()) count = counted;
}

void InBoxModel::List(engine::Fields& f) {
    ListWhole(f, last_refresh, "messages", messages, "message_count", message_count);
}

void Friend::List(engine::Fields& f) {
    f("Nick", Nick)("Avatar", Avatar)("Level", Level)("LastConnection", LastConnection)("todayGifted", todayGifted);
}

void SuggestedFriendsModel::List(engine::Fields& f) {
    ListWhole(f, last_refresh, "friends", friends, "friendsCount", friendsCount);
}

void ClanMember::List(engine::Fields& f) {
    f("id", Id)("nick", nick)("elo", elo)("level", level);
}

void ClanDynamicModel::List(engine::Fields& f) {
    f("id", id)("name", name)("description", description)("leaderId", leaderId)("members", members, Replace);
    f("visuals", visuals)("score", score)("maxMembers", maxMembers)("countryCode", countryCode);
    f("membersCount", membersCount);
}

} // namespace game
