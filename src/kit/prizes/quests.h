#pragma once

#include <optional>

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/static_records.h"
#include "framework/message_bus.h"
#include "framework/server/calls/call.h"
#include "kit/base/collections.h"
#include "kit/warehouses/data_warehouse.h"

namespace game {
class CallFactory;
class GameStaticModel;
class ServerTimeController;
class UserController;
class UserModel;
struct GameSettings;
struct IAnalyticsProvider;
struct OnCallBaseOk;
} // namespace game

/// Tasks in groups, each open for a time. The game doesn't use them; it has quests of its own (game/quests/).
namespace game::kit {

/// A quest's template and the player's record of it. What its lists don't have counts as nothing.
class Quest final : public engine::Object {
public:
    enum EContext { NONE, GLOBAL, LOCAL }; ///< LOCAL: shown from where the goal began

    Quest(const QuestStaticModel& theTemplate, QuestDynamicModel& data) : Template(theTemplate), Data(data) {}

    const QuestStaticModel& Template;
    QuestDynamicModel& Data; ///< its flags can be observed

    const std::string& Id() const { return Data.id; }
    std::string DefinitionKey() const { return Template.id + "_DEFINITION"; }
    int64_t StartTime() const { return Data.start_time; }
    bool IsCompleted() const { return Data.is_completed; }
    bool IsClaimed() const { return Data.is_claimed; }
    bool IsCheckedInServer() const { return Template.resolved_at_server; }

    int RewardsCount() const { return static_cast<int>(Template.reward_resource.size()); }
    std::string GetResourceRewardId(int index) const { return ValueAt(Template.reward_resource, index, "none"); }
    int GetResourceRewardAmount(int index) const { return ValueAt(Template.reward_amount, index, 0); }
    const std::string& RewardGachaId() const { return Template.reward_gacha; }
    bool HasRewardGacha() const { return !RewardGachaId().empty() && RewardGachaId() != "none"; }
    const std::string& RewardChestId() const { return Template.reward_chest; }

    int ChecksCount() const { return static_cast<int>(Template.goal_check.size()); }
    std::string GetCheckType(int index) const { return ValueAt(Template.goal_check, index, "none"); }
    EContext GetContext(int index) const;
    std::string GetParameter(int index) const { return ValueAt(Template.goal_parameter, index, ""); }
    int GetTargetValue(int index) const { return ValueAt(Template.goal_value, index, 0); }
    int GetInitialValue(int index) const { return ValueAt(Data.goal_start_amount, index, 0); }
    float GetProgress(int index) const { return ValueAt(Data.progress, index, 0); }
    std::string GetVisualProgress(int index) const { return ValueAt(Data.visual_progress, index, ""); }
};
using QuestsWarehouse = DataWarehouse<Quest>;

class QuestGroup final : public engine::Object {
public:
    QuestGroup(const QuestGroupStaticModel& theTemplate, QuestGroupDynamicModel& data)
        : Template(theTemplate), Data(data) {}

    const QuestGroupStaticModel& Template;
    QuestGroupDynamicModel& Data;
    engine::OrderedMap<std::string, engine::Ref<Quest>> Quests; ///< by id

    const std::string& Id() const { return Data.id; }
};

class QuestsGroupsWarehouse final : public DataWarehouse<QuestGroup> {
public:
    using DataWarehouse::ResolveReferences;
    /// Takes the quests that there are, and waits for the others.
    bool ResolveReferences(QuestGroup& group) override;

private:
    engine::Injected<IWarehouse<Quest>> _quests;
};

/// The server has marked a quest as complete. It only does so on QuestsSystem::Refresh.
struct EventQuestCompleted : IMessageBusEvent {
    std::string IdQuestCompleted;
};

/// How far a player is, by the records of their things. The game and its server judge alike.
struct QuestRules {
    const GameStaticModel& gameData;
    const GameDynamicModel& data;
    const UserModel& player;
    int64_t time; ///< the server's

    /// What a goal counts, such as the level of its parameter. None for a check that doesn't count anything, or that
    /// doesn't exist. Progress is what the game has reported by CallProgressSet, also of coins that were collected
    /// ("coins_COLLECTED").
    std::optional<int> ValueOf(std::string_view checkType, const std::string& parameter) const;
    int GetCurrentProgress(std::string_view checkType, Quest::EContext context, const std::string& parameter,
                           int initialValue) const;
    bool CheckGoal(std::string_view checkType, const std::string& parameter, int initialValue, int targetValue) const;
    static bool CheckValue(int initialValue, int currentValue, int targetValue);

    /// For quests that only the server can check, what their records say.
    bool CheckQuestCompletion(const Quest& quest) const;
    /// Of all quests in it.
    bool CheckQuestsCompletion(const QuestGroup& group) const;
    bool IsGroupAvailable(const QuestGroupStaticModel& group) const;
    bool IsQuestAvailable(const QuestGroupStaticModel& group, const Quest& quest) const;

private:
    int ArenaLevel() const;
};

/// Keeps the quests in step with whatever the server answers.
class QuestsSystem final : public engine::Object, public engine::Initializable {
public:
    void Initialize() override;

    QuestRules Rules() const;
    /// Of all groups that are available.
    bool CheckQuestsCompletion() const;

    /// Gives the resources and forgets the quest at once. Both stay so if the server refuses. Other prizes come with
    /// the answer: call FillWarehouses then. Either function may be empty.
    void Claim(QuestGroup& group, Quest& quest, CallBase::Callback onOk, CallBase::Callback onFail);
    void DeleteClaimedQuest(QuestGroup& group, Quest& quest);
    void Refresh(CallBase::Callback onOk, CallBase::Callback onFail);

    /// Tells the message bus from now on when a quest becomes complete.
    void InitSubscriptions();
    /// Makes models of all that the server has sent.
    void AddNewQuestsToWarehouses();

    // The model of one record, made if there is none. Null if the record or its template is missing

    Quest* ConsolidateQuestInWarehouses(const std::string& key);
    /// The group has no quests then, until AddNewQuestsToWarehouses is called.
    QuestGroup* ConsolidateQuestGroupInWarehouses(const std::string& key);

private:
    void OnCallSuccess(const OnCallBaseOk& event);
    void DeleteClaimedQuest(const CallBase& claim);
    void TellClaimed(const QuestStaticModel& quest) const;

    class Completion;
    engine::OrderedMap<std::string, engine::Owned<Completion>> _completions; // one for each quest's record

    engine::Injected<IWarehouse<Quest>> _quests;
    engine::Injected<IWarehouse<QuestGroup>> _groups;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<UserModel> _player;
    engine::Injected<UserController> _user;
    engine::Injected<ServerTimeController> _clock;
    engine::Injected<CallFactory> _calls;
    engine::Injected<GameSettings> _settings;
    engine::Injected<IMessageBus> _messageBus;
    engine::Injected<IAnalyticsProvider> _analytics;
};

} // namespace game::kit
