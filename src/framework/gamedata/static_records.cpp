#include "framework/gamedata/static_records.h"

#include <cstdlib>

#include "engine/record/fields.h"

namespace game {

void InAppStaticModel::List(engine::Fields& f) {
    f("id", id)("pseudoprice", pseudoprice)("code", code)("sku", sku)("resource1", resource1)("amount1", amount1);
    f("resource2", resource2)("amount2", amount2)("resource3", resource3)("amount3", amount3)("gacha", gacha);
    f("event_name", event_name)("show_in_shop", show_in_shop)("fill_warehouses", fill_warehouses);
}

std::vector<std::pair<std::string, int>> InAppStaticModel::Resources() const {
    std::vector<std::pair<std::string, int>> given{{resource1, amount1}, {resource2, amount2}, {resource3, amount3}};
    std::erase_if(given,
                  [](const auto& place) { return place.first.empty() || place.first == "-" || place.second <= 0; });
    return given;
}

void InGameStaticModel::List(engine::Fields& f) {
    f("id", id)("code", code)("resource", resource)("amount", amount)("result_resource", result_resource);
    f("amount_result", amount_result)("gacha", gacha)("event_name", event_name);
}

void ResourceStaticModel::List(engine::Fields& f) {
    f("id", id)("resource", resource)("is_worker", is_worker)("initial", initial)("premium", premium);
    f("is_primary", is_primary)("interpolate_conversion", interpolate_conversion);
    f("premium_conversion_range", premium_conversion_range)("premium_conversion_value", premium_conversion_value);
    f("icon", icon)("min_warehouse_capacity", min_warehouse_capacity);
}

void CharacterStaticModel::List(engine::Fields& f) {
    f("id", id)("name", name)("view", view)("rarity", rarity)("max_level", max_level);
    f("evolution_items", evolution_items)("evolution_quantity", evolution_quantity);
    f("evolution_resources", evolution_resources)("evolution_amounts", evolution_amounts);
    f("evolution_target", evolution_target)("experience_required", experience_required)("exp_curve", exp_curve);
    f("hp", hp)("hp_curve", hp_curve);
    if (f.IsReading() && evolution_resources.empty()) evolution_resources.resize(10); // places that stay free
}

void LevelingStaticModel::List(engine::Fields& f) {
    f("id", id)("curve", curve);
}

void ItemStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type)("is_stackable", is_stackable)("stack_size", stack_size)("categories", categories);
    f("definition_key", definition_key)("stats_modified", stats_modified);
    f("stats_modified_values", stats_modified_values)("crafting_materials", crafting_materials);
    f("crafting_amount", crafting_amount)("crafting_stats", crafting_stats);
    f("crafting_stats_amount", crafting_stats_amount)("crafting_currency", crafting_currency);
    f("crafting_cost", crafting_cost)("find_in_levels", find_in_levels)("sell_price", sell_price);
}

void BuildingStaticModel::List(engine::Fields& f) {
    f("id", id)("name", name)("width", width)("height", height)("category", category);
    f("worker_required", worker_required)("build_resource_1", build_resource_1)("build_cost_1", build_cost_1);
    f("build_resource_2", build_resource_2)("build_cost_2", build_cost_2)("build_duration", build_duration);
    f("experience_reward", experience_reward)("main_building_requeriment", main_building_requeriment);
    f("max_per_main_building_level", max_per_main_building_level)("resource_produced", resource_produced);
    f("resource_production", resource_production)("resource_storage", resource_storage)("boost_cost", boost_cost);
    f("boost_duration", boost_duration)("boost_factor", boost_factor)("produce_when_full", produce_when_full);
}

void InventoryStaticModel::List(engine::Fields& f) {
    f("id", id)("affect_owner", affect_owner)("size", size)("upgrade_resource", upgrade_resource);
    f("upgrade_cost", upgrade_cost)("slot_groups", slot_groups);
}

void ConfigurationStaticModel::List(engine::Fields& f) {
    f("evolution_reset", evolution_reset)("video_ads_enabled", video_ads_enabled);
    f("max_daily_video_ads", max_daily_video_ads)("video_ad_providers_order", video_ad_providers_order);
    f("required_version", required_version)("max_history_messages", max_history_messages);
    f("clan_creation_resource", clan_creation_resource);
    f("clan_creation_resource_amount", clan_creation_resource_amount);
    f("clan_creation_min_level", clan_creation_min_level)("clan_join_min_hours", clan_join_min_hours);
    f("clan_expel_min_hours", clan_expel_min_hours)("clan_max_members", clan_max_members);
    f("gift_resources", gift_resources)("gift_values", gift_values);
}

void GachaSpinStaticModel::List(engine::Fields& f) {
    f("id", id)("active", active)("show_timer", show_timer)("store_location", store_location);
    f("store_highlighted", store_highlighted)("start_date", start_date)("end_date", end_date);
    f("free_every_minutes", free_every_minutes)("gacha", gacha)("resource", resource)("amount", amount);
    f("amount_by_rarity", amount_by_rarity);
}

void BundleModel::List(engine::Fields& f) {
    f("name", name)("url", url)("hash", hash)("crc", crc)("gameVersion", gameVersion)("size", size);
    f("priority", priority);
}

Hash128 BundleModel::HASH() const {
    const auto half = [this](size_t at) {
        return hash.size() < at ? 0 : std::strtoull(hash.substr(at, 16).c_str(), nullptr, 16);
    };
    return {half(0), half(16)};
}

uint32_t BundleModel::CRC() const {
    return static_cast<uint32_t>(std::strtoul(crc.c_str(), nullptr, 10));
}

void ArenaStaticModel::List(engine::Fields& f) {
    f("id", id)("min_elo", min_elo)("max_elo", max_elo)("gacha_on_win", gacha_on_win);
}

void QuestGroupStaticModel::List(engine::Fields& f) {
    f("id", id)("start_date", start_date)("end_date", end_date)("active_on_register", active_on_register);
    f("active_quests", active_quests)("manager", manager)("quests", quests)("manager_parameter", manager_parameter);
}

void QuestStaticModel::List(engine::Fields& f) {
    f("id", id)("resolved_at_server", resolved_at_server)("description", description);
    f("reward_resource", reward_resource)("reward_amount", reward_amount)("goal_check", goal_check);
    f("goal_context", goal_context)("goal_parameter", goal_parameter)("goal_value", goal_value);
    f("reward_gacha", reward_gacha)("reward_chest", reward_chest)("xp", xp);
}

void ChestStaticModel::List(engine::Fields& f) {
    f("id", id)("gacha", gacha)("time_to_open", time_to_open)("icon", icon)("name", name);
}

} // namespace game
