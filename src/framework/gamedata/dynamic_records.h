#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "engine/base/object.h"
#include "engine/base/observable.h"
#include "engine/base/ordered_map.h"

namespace engine {
class Fields;
}

/// What the server knows of the player, record by record. Members are named as in its documents.
namespace game {

struct PlayerDynamicModel {
    std::vector<std::string> ownedCharactersId;
    std::vector<std::string> ownedItemsId;
    std::vector<std::string> ownedBuildingsId;
    void List(engine::Fields& f);
};

struct CharacterDynamicModel {
    std::string id;
    std::string templateId;
    engine::Observable<int> level;
    engine::Observable<int> xp;
    int fragments = 0;
    int current_health = 0;
    std::vector<std::string> equipped_items;
    std::vector<std::string> inventories;
    void List(engine::Fields& f);
};

struct ItemDynamicModel {
    std::string id;
    std::string templateId;
    int level = 0;
    int quantity = 0;
    std::vector<std::string> stats_modified;
    std::vector<std::string> stats_modified_values;
    std::string inventory;
    void List(engine::Fields& f);
};

struct BuildingDynamicModel {
    std::string id;
    std::string templateId;
    int level = 0; ///< -1: level 0 isn't reached yet
    int storedResources = 0;
    int lastProductionTime = 0;
    int startBuildTime = 0;
    int bIsBuilding = 0; ///< 0 or 1
    int bIsBoosted = 0;  ///< 0 or 1
    int boostStartTime = 0;
    int position = 0;
    void List(engine::Fields& f);
};
/// The player's table, the rules of buildings and whoever shows a building hold the same record. It lasts until the
/// last of them lets go, also when the building is gone.
using SharedBuilding = std::shared_ptr<BuildingDynamicModel>;

struct Slot {
    int position = -1;
    std::string itemId;
    void List(engine::Fields& f);
};

struct InventoryDynamicModel {
    std::string id;
    std::string templateId;
    int level = 0;
    engine::OrderedMap<int, Slot> slots; ///< the taken ones by position; a list in documents
    void List(engine::Fields& f);
};

struct ProgressDynamicModel {
    std::string id;
    int currentLevel = 0;
    void List(engine::Fields& f);
};

/// How far the player is in something, for services that keep models by their ids.
class Progress final : public engine::Object {
public:
    explicit Progress(ProgressDynamicModel& data) : Data(data) {}
    const std::string& Id() const { return Data.id; }
    void SetId(const std::string& id) { Data.id = id; }

    ProgressDynamicModel& Data;
};

struct StatisticsDynamicModel {
    std::string id;
    int int_value = 0;
    std::optional<std::string> string_value;
    void List(engine::Fields& f);

    int GetIntValue() const { return int_value; }
    /// The number where the text is there but empty.
    std::optional<std::string> GetStringValue() const {
        return string_value && string_value->empty() ? std::to_string(int_value) : string_value;
    }
};

/// Also the saved state of a quest that is counted on the device. Its lists have an entry for each goal.
struct QuestDynamicModel {
    std::string id;
    std::string template_id;
    int64_t start_time = 0;
    std::vector<float> progress; ///< 0 to 1
    std::vector<std::string> visual_progress;
    std::vector<int> goal_start_amount;
    std::vector<bool> goal_completed;
    engine::Observable<bool> is_completed;
    engine::Observable<bool> is_claimed;
    void List(engine::Fields& f);
};
using QuestSaveModels = engine::OrderedMap<std::string, QuestDynamicModel>; ///< by quest

struct QuestGroupDynamicModel {
    std::string id;
    std::string template_id;
    int64_t start_date = 0;
    int64_t end_date = 0;
    std::vector<std::string> quests;
    void List(engine::Fields& f);
};

struct SaleDynamicModel {
    std::string id;
    std::string in_app;
    int64_t start_time = 0;
    int64_t end_time = 0;
    std::string sale_description;
    void List(engine::Fields& f);
};

struct IncrementalSaleDynamicModel {
    std::string id;
    std::string prize;
    std::string type;
    int amount = 0;
    int limit = 0;
    std::string resource;
    int base_price = 0;
    int by_purchase_multiplier = 0;
    int times_purchased = 0;
    int64_t end_time = 0;
    void List(engine::Fields& f);
};

struct ChestDynamicModel {
    std::string id;
    std::string templateId;
    std::string arena;
    bool isOpening = false;
    engine::DateTime startOpenTime{};
    engine::DateTime finishOpenTime{};
    void List(engine::Fields& f);
};

/// A prize that the server drew.
struct GachaPrizesModel {
    std::string type;
    std::string json;
    int value = 0;
    bool highlight = false;
    std::vector<std::string> items_created;
    std::vector<std::string> characters_created;
    void List(engine::Fields& f);
};

struct TextType {
    bool translate = false;
    std::string key;
    engine::OrderedMap<std::string, std::string> translations; ///< by language
    void List(engine::Fields& f);
};

struct BodyType {
    TextType text;
    std::vector<GachaPrizesModel> loot;
    engine::OrderedMap<std::string, std::string> extra;
    void List(engine::Fields& f);
};

struct Message {
    std::string id;
    std::string from;
    std::string type;
    TextType title;
    int64_t expiration = 0; ///< the server's time
    BodyType body;
    std::string gacha;
    void List(engine::Fields& f);
};

struct InBoxModel {
    int64_t last_refresh = 0;
    engine::OrderedMap<std::string, Message> messages;
    engine::Observable<int> message_count;
    void List(engine::Fields& f);
};

struct Friend {
    std::string Nick;
    std::string Avatar;
    int Level = 0;
    int64_t LastConnection = 0;
    bool todayGifted = false;
    void List(engine::Fields& f);
};

struct SuggestedFriendsModel {
    engine::OrderedMap<std::string, Friend> friends; ///< by nick
    int64_t last_refresh = 0;
    engine::Observable<int> friendsCount;
    void List(engine::Fields& f);
};

struct FriendModel : SuggestedFriendsModel {
    const Friend* GetFriendByNick(std::string_view nick) const { return friends.Find(nick); }
};

struct ClanMember {
    std::string Id; ///< "id" in documents
    std::string nick;
    int elo = 0;
    int level = 0;
    void List(engine::Fields& f);
};

struct ClanDynamicModel {
    std::string id;
    std::string name;
    std::string description;
    std::string leaderId;
    engine::OrderedMap<std::string, ClanMember> members; ///< whoever a new document leaves out has left
    engine::OrderedMap<std::string, std::string> visuals;
    int score = 0;
    int maxMembers = 0;
    std::string countryCode;
    int membersCount = 0;
    void List(engine::Fields& f);
};

} // namespace game
