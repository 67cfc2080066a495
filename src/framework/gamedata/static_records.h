#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/date.h"

namespace engine {
class Fields;
}

/// The records of the framework's own tables in the game data. Members are named as in the document; per-level lists
/// begin with level 1.
namespace game {

/// A product of the store.
struct InAppStaticModel {
    std::string id;
    int pseudoprice = 0;   ///< in cents
    std::string code;      ///< its category; in the pretend store only GEMS can be bought again
    std::string sku;       ///< the store's own id
    std::string resource1; ///< "-" where it gives nothing
    int amount1 = 0;
    std::string resource2;
    int amount2 = 0;
    std::string resource3;
    int amount3 = 0;
    std::string gacha;
    std::string event_name;
    bool show_in_shop = false;
    std::vector<std::string> fill_warehouses;
    void List(engine::Fields& f);

    /// With their amounts; without the empty places.
    std::vector<std::pair<std::string, int>> Resources() const;
};

/// Something bought with the player's own resources.
struct InGameStaticModel {
    std::string id;
    std::string code;
    std::string resource;
    int amount = 0;
    std::string result_resource;
    int amount_result = 0;
    std::string gacha;
    std::string event_name;
    void List(engine::Fields& f);
};

struct ResourceStaticModel {
    std::string id;
    std::string resource;
    bool is_worker = false;
    int initial = 0;
    bool premium = false; ///< the currency that is bought for money
    bool is_primary = false;
    bool interpolate_conversion = false;
    std::vector<int> premium_conversion_range; ///< amounts, rising
    std::vector<int> premium_conversion_value; ///< what each of them is worth in premium currency
    std::string icon;
    int min_warehouse_capacity = 0;
    void List(engine::Fields& f);
};

struct CharacterStaticModel {
    std::string id;
    std::string name;
    std::string view;
    int rarity = 0;
    int max_level = 0;
    std::vector<std::string> evolution_items;
    std::vector<int> evolution_quantity;
    std::vector<std::string> evolution_resources;
    std::vector<int> evolution_amounts;
    std::string evolution_target;
    std::vector<int> experience_required;
    std::string exp_curve;
    std::vector<int> hp; ///< lowest and highest
    std::string hp_curve;
    void List(engine::Fields& f);
};

struct LevelingStaticModel {
    std::string id;
    std::vector<float> curve; ///< factors, spread over the levels
    void List(engine::Fields& f);
};

struct ItemStaticModel {
    std::string id;
    std::string type;
    bool is_stackable = false;
    int stack_size = 0;
    std::vector<std::string> categories;
    std::string definition_key;
    std::vector<std::string> stats_modified;
    std::vector<std::string> stats_modified_values;
    std::vector<std::string> crafting_materials;
    std::vector<int> crafting_amount;
    std::vector<std::string> crafting_stats;
    std::vector<int> crafting_stats_amount;
    std::string crafting_currency;
    int crafting_cost = 0;
    std::vector<std::string> find_in_levels;
    std::vector<int> sell_price;
    void List(engine::Fields& f);
};

/// Its lists begin with level 0, which the building reaches by being created.
struct BuildingStaticModel {
    std::string id;
    std::string name;
    int width = 0;
    int height = 0;
    std::string category;
    std::string worker_required; ///< "none" or a resource
    std::vector<std::string> build_resource_1;
    std::vector<int> build_cost_1; ///< one for each level, so its length tells how many there are
    std::vector<std::string> build_resource_2;
    std::vector<int> build_cost_2;
    std::vector<int> build_duration; ///< seconds; negative: can't be built
    std::vector<int> experience_reward;
    std::vector<int> main_building_requeriment;
    std::vector<int> max_per_main_building_level;
    std::vector<std::string> resource_produced;
    std::vector<int> resource_production; ///< an hour
    std::vector<int> resource_storage;
    std::vector<int> boost_cost;
    int boost_duration = 0; ///< seconds
    double boost_factor = 0;
    bool produce_when_full = false;
    void List(engine::Fields& f);
};

struct InventoryStaticModel {
    std::string id;
    bool affect_owner = false;
    std::vector<int> size; ///< slots at each level
    std::string upgrade_resource;
    std::vector<int> upgrade_cost;
    std::vector<std::string> slot_groups;
    void List(engine::Fields& f);
};

struct ConfigurationStaticModel {
    bool evolution_reset = false;
    bool video_ads_enabled = false;
    int max_daily_video_ads = 0;
    std::vector<std::string> video_ad_providers_order;
    float required_version = 0;
    int max_history_messages = 0;
    std::string clan_creation_resource;
    int clan_creation_resource_amount = 0;
    int clan_creation_min_level = 0;
    int clan_join_min_hours = 0;
    int clan_expel_min_hours = 0;
    int clan_max_members = 0;
    std::vector<std::string> gift_resources;
    std::vector<std::string> gift_values;
    void List(engine::Fields& f);
};

/// A card pack.
struct GachaSpinStaticModel {
    std::string id;
    bool active = false;
    bool show_timer = false;
    std::string store_location;
    bool store_highlighted = false;
    engine::DateTime start_date{};
    engine::DateTime end_date{}; ///< over from this moment on
    int free_every_minutes = 0;
    std::string gacha; ///< the server's own name of it
    std::string resource;
    int amount = 0;
    std::vector<int> amount_by_rarity; ///< common, rare, epic, legendary
    void List(engine::Fields& f);
};

using Hash128 = std::array<uint64_t, 2>; ///< the first half first

/// A bundle of assets that can be downloaded.
struct BundleModel {
    std::string name;
    std::string url;
    std::string hash; ///< 32 hexadecimal digits
    std::string crc;  ///< a decimal number
    std::string gameVersion;
    int size = 0;
    int priority = 0;
    void List(engine::Fields& f);

    std::string URL() const { return url + "/" + name; }
    Hash128 HASH() const;
    uint32_t CRC() const;
};

struct ArenaStaticModel {
    std::string id;
    int min_elo = 0;
    int max_elo = 0;
    std::string gacha_on_win;
    void List(engine::Fields& f);
};

struct QuestGroupStaticModel {
    std::string id;
    int64_t start_date = 0; ///< seconds since 1970
    int64_t end_date = 0;
    bool active_on_register = false;
    int active_quests = 0;
    std::string manager;
    std::vector<std::string> quests;
    std::string manager_parameter;
    void List(engine::Fields& f);
};

/// Its goals and rewards are parallel lists.
struct QuestStaticModel {
    std::string id;
    bool resolved_at_server = false;
    std::string description; ///< a text's key
    std::vector<std::string> reward_resource;
    std::vector<int> reward_amount;
    std::vector<std::string> goal_check;
    std::vector<std::string> goal_context;
    std::vector<std::string> goal_parameter;
    std::vector<int> goal_value;
    std::string reward_gacha;
    std::string reward_chest;
    int xp = 0;
    void List(engine::Fields& f);
};

struct ChestStaticModel {
    std::string id;
    std::string gacha;
    int time_to_open = 0; ///< seconds
    std::string icon;
    std::string name;
    void List(engine::Fields& f);
};

} // namespace game
