#include "kit/prizes/quests.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/inject/installer.h"
#include "framework/analytics.h"
#include "framework/game_settings.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/server_time.h"
#include "kit/editor/game_editor.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

Quest::EContext Quest::GetContext(int index) const {
    const std::string name = ValueAt(Template.goal_context, index, "");
    return name == "GLOBAL" ? GLOBAL : name == "LOCAL" ? LOCAL : NONE;
}

bool QuestsGroupsWarehouse::ResolveReferences(QuestGroup& group) {
    bool all = true;
    for (const std::string& id : group.Data.quests) {
        Quest* quest = _quests->Find(id);
        if (quest) group.Quests.Set(id, quest);
        all = all && quest;
    }
    return all;
}

// QuestRules

std::optional<int> QuestRules::ValueOf(std::string_view checkType, const std::string& parameter) const {
    const auto progressOf = [this](const std::string& id) {
        const ProgressDynamicModel* progress = data.progress.Find(id);
        return progress ? progress->currentLevel : 0;
    };
    int highest = 0; // counted from 1
    const auto consider = [&](const std::string& templateId, int level) {
        if (templateId == parameter) highest = std::max(highest, level + 1);
    };
    if (checkType == "CHECK_RESOURCE_AMOUNT") return player.AmountOf(parameter);
    if (checkType == "CHECK_RESOURCE_COLLECTION_AMOUNT") return progressOf(parameter + "_COLLECTED");
    if (checkType == "CHECK_PROGRESS_AMOUNT") return progressOf(parameter);
    if (checkType == "CHECK_BUILDING_LEVEL") {
        for (const auto& [id, building] : data.buildings) consider(building->templateId, building->level);
        return highest;
    }
    if (checkType == "CHECK_CHARACTER_LEVEL") {
        for (const auto& [id, character] : data.characters) consider(character.templateId, character.level);
        return highest;
    }
    if (checkType == "CHECK_ITEM_QUANTITY") {
        int count = 0;
        for (const auto& [id, inventory] : data.inventories)
            for (const auto& [position, slot] : inventory.slots) {
                const ItemDynamicModel* item = data.items.Find(slot.itemId); // others were used up or never finished
                count += item && item->templateId == parameter;
            }
        return count;
    }
    if (checkType == "CHECK_STATISTIC") {
        const StatisticsDynamicModel* statistic = data.statistics.Find(parameter);
        return statistic ? statistic->int_value : 0;
    }
    if (checkType == "CHECK_ARENA_LEVEL") return ArenaLevel();
    return std::nullopt;
}

/// Of several arenas for the same score the last one counts.
int QuestRules::ArenaLevel() const {
    int level = 0, counter = 0;
    for (const auto& [id, arena] : gameData.arenas) {
        if (arena.min_elo <= player.elo && player.elo < arena.max_elo) level = counter;
        ++counter;
    }
    return level;
}

int QuestRules::GetCurrentProgress(std::string_view checkType, Quest::EContext context, const std::string& parameter,
                                   int initialValue) const {
    return ValueOf(checkType, parameter).value_or(0) - (context == Quest::LOCAL ? initialValue : 0);
}

/// Wraps around as the server's numbers do.
bool QuestRules::CheckValue(int initialValue, int currentValue, int targetValue) {
    const auto from = static_cast<unsigned>(initialValue);
    return static_cast<int>(static_cast<unsigned>(currentValue) - from) >=
           static_cast<int>(static_cast<unsigned>(targetValue) - from);
}

bool QuestRules::CheckGoal(std::string_view checkType, const std::string& parameter, int initialValue,
                           int targetValue) const {
    if (checkType == "CHECK_QUEST_COMPLETED") {
        const QuestDynamicModel* quest = data.quests.Find(parameter);
        return quest && quest->is_completed;
    }
    const std::optional<int> value = ValueOf(checkType, parameter);
    return value && CheckValue(initialValue, *value, targetValue);
}

bool QuestRules::CheckQuestCompletion(const Quest& quest) const {
    if (quest.IsCheckedInServer()) return quest.IsCompleted();
    for (int goal = 0; goal < quest.ChecksCount(); ++goal) {
        const int start = quest.GetContext(goal) == Quest::LOCAL ? quest.GetInitialValue(goal) : 0;
        if (!CheckGoal(quest.GetCheckType(goal), quest.GetParameter(goal), start, quest.GetTargetValue(goal)))
            return false;
    }
    return true;
}

bool QuestRules::CheckQuestsCompletion(const QuestGroup& group) const {
    for (const auto& [id, quest] : group.Quests)
        if (quest && !quest->IsCompleted() && !CheckQuestCompletion(*quest)) return false;
    return true;
}

bool QuestRules::IsGroupAvailable(const QuestGroupStaticModel& group) const {
    return group.start_date <= time && time <= group.end_date;
}

bool QuestRules::IsQuestAvailable(const QuestGroupStaticModel& group, const Quest& quest) const {
    return IsGroupAvailable(group) && time >= quest.StartTime() && !quest.IsClaimed();
}

// QuestsSystem

/// Follows the flag of a quest's record.
class QuestsSystem::Completion final : public engine::Object {
public:
    Completion(IMessageBus& messageBus, std::string quest) : _messageBus(messageBus), _quest(std::move(quest)) {}
    void OnChanged(const bool& isCompleted) {
        if (isCompleted) _messageBus->Notify(EventQuestCompleted{.IdQuestCompleted = _quest});
    }

private:
    engine::Ref<IMessageBus> _messageBus;
    const std::string _quest;
};

void QuestsSystem::Initialize() {
    _messageBus->Subscribe(engine::On<&QuestsSystem::OnCallSuccess>(*this));
}

QuestRules QuestsSystem::Rules() const {
    return {*_gameData, *_data, *_player, _clock->GetServerTimestamp()};
}

bool QuestsSystem::CheckQuestsCompletion() const {
    const QuestRules rules = Rules();
    return std::ranges::all_of(*_groups, [&](const QuestGroup& group) {
        return !rules.IsGroupAvailable(group.Template) || rules.CheckQuestsCompletion(group);
    });
}

void QuestsSystem::Claim(QuestGroup& group, Quest& quest, CallBase::Callback onOk, CallBase::Callback onFail) {
    if (quest.IsClaimed()) return;
    quest.Data.is_claimed = true;
    for (int reward = 0; reward < quest.RewardsCount(); ++reward)
        _user->AddResourceAmount(quest.GetResourceRewardId(reward), quest.GetResourceRewardAmount(reward));
    const auto call = _calls->Create(CallQuestsClaim);
    call->Set("quest_group", group.Id()).Set("quest_id", quest.Id());
    const auto tell = [self = engine::Ref(*this), kind = quest.Template, onOk = std::move(onOk)](CallBase& answered) {
        if (self) self->TellClaimed(kind);
        if (onOk) onOk(answered);
    };
    call->Call(tell, std::move(onFail));
    _user->Predict(*call, quest.Template.reward_resource,
                   [self = engine::Ref(*this), group = engine::Ref(group), id = quest.Id()] {
                       Quest* again = self ? self->_quests->Find(id) : nullptr;
                       if (again && group) self->DeleteClaimedQuest(*group, *again);
                   });
    DeleteClaimedQuest(group, quest);
}

void QuestsSystem::TellClaimed(const QuestStaticModel& quest) const {
    _analytics->SendEvent(DesignEvent(quest.id, {}, {"Quests", "Claimed"}));
    for (size_t i = 0; i < quest.reward_resource.size(); ++i)
        _analytics->SendEvent(ResourceEvent(ResourceEvent::EType::Addition, "Quest", quest.id,
                                            ValueAt(quest.reward_amount, static_cast<int>(i), 0),
                                            quest.reward_resource[i]));
}

void QuestsSystem::DeleteClaimedQuest(QuestGroup& group, Quest& quest) {
    const std::string id = quest.Id();
    group.Quests.Remove(id);
    _quests->Unregister(id);
    _completions.Remove(id);
    _data->RemoveQuest(id);
}

/// The scene in which it was claimed may be gone, and an earlier answer may have brought the quest into this one.
void QuestsSystem::DeleteClaimedQuest(const CallBase& claim) {
    const engine::Json asked(claim.callParameters());
    QuestGroup* group = _groups->Find(*asked.Find("quest_group")->As<std::string>());
    Quest* quest = _quests->Find(*asked.Find("quest_id")->As<std::string>());
    if (group && quest) DeleteClaimedQuest(*group, *quest);
}

void QuestsSystem::Refresh(CallBase::Callback onOk, CallBase::Callback onFail) {
    _calls->Create(CallQuestsRefresh)->Call(std::move(onOk), std::move(onFail));
}

void QuestsSystem::OnCallSuccess(const OnCallBaseOk& event) {
    // The message bus drops a listener that throws.
    engine::Guarded("quests", [&] {
        if (event.CallObject.Kind().command == CallQuestsClaim.command) DeleteClaimedQuest(event.CallObject);
        InitSubscriptions();
        if (!_settings->DISABLE_REBUILD_WAREHOUSES_IN_QUESTS) AddNewQuestsToWarehouses();
    });
}

void QuestsSystem::InitSubscriptions() {
    for (auto& [id, quest] : _data->quests) {
        engine::Owned<Completion>& completion = _completions[id];
        if (!completion) completion = engine::MakeOwned<Completion>(*_messageBus, id);
        const auto handler = engine::On<&Completion::OnChanged>(*completion);
        quest.is_completed.changed.Remove(handler); // it may be another record of the same id
        quest.is_completed.changed.Add(handler);
    }
}

void QuestsSystem::AddNewQuestsToWarehouses() {
    for (const std::string& key : _data->Quests()) ConsolidateQuestInWarehouses(key);
    for (const std::string& key : _data->QuestsGroups()) ConsolidateQuestGroupInWarehouses(key);
    _quests->ResolveAllReferences();
    _groups->ResolveAllReferences();
}

namespace {

/// The model of a record, made if there is none yet. Null without record or template; the log says so.
template <class T, class Record, class Template>
T* Consolidate(const char* what, const std::string& key, Record* record,
               const engine::OrderedMap<std::string, Template>& templates, IWarehouse<T>& warehouse) {
    if (!record) {
        engine::log::Error("No {} data found in game dynamic model with id {}", what, key);
        return nullptr;
    }
    const Template* known = templates.Find(record->template_id);
    if (!known) {
        engine::log::Error("No template with id {} found for {} {}", record->template_id, what, key);
        return nullptr;
    }
    if (!warehouse.Find(record->id)) warehouse.Register(key, engine::MakeOwned<T>(*known, *record));
    return warehouse.Find(record->id);
}

} // namespace

Quest* QuestsSystem::ConsolidateQuestInWarehouses(const std::string& key) {
    return Consolidate("quest", key, _data->GetQuest(key), _gameData->quests, *_quests);
}

/// Its quests are gathered anew.
QuestGroup* QuestsSystem::ConsolidateQuestGroupInWarehouses(const std::string& key) {
    QuestGroup* group = Consolidate("quest group", key, _data->GetQuestGroup(key), _gameData->questGroups, *_groups);
    if (group) group->Quests.Clear();
    return group;
}

namespace {

class QuestsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace GameEditorUI;
        if (Button("Refresh quests")) _system->Refresh({}, {});
        const QuestRules rules = _system->Rules();
        for (QuestGroup& group : *_groups) {
            if (!rules.IsGroupAvailable(group.Template)) continue;
            Box(group.Id());
            for (const auto& [id, quest] : group.Quests) {
                if (!quest || !rules.IsQuestAvailable(group.Template, *quest)) continue;
                Label(id + ": " + Progress(rules, *quest));
                const bool isDone = quest->IsCompleted() || rules.CheckQuestCompletion(*quest);
                if ((isDone || quest->IsCheckedInServer()) && Button("Claim " + id)) Claim(group, *quest);
            }
        }
    }

private:
    /// One that is refused comes back, and what it gave is gone, also if this scene was left meanwhile.
    void Claim(QuestGroup& group, Quest& quest) {
        const auto useRewards = [](CallBase&) { FillWarehouses(SceneContainer()); };
        _system->Claim(group, quest, useRewards,
                       [self = engine::Ref(*this), calls = engine::Ref(*_calls), id = quest.Id()](CallBase& refused) {
                           if (self) self->Tell(id, refused.errorCode);
                           calls->Create(CallQuestsRefresh)->Call();
                       });
    }
    static std::string Progress(const QuestRules& rules, const Quest& quest) {
        if (quest.IsCheckedInServer()) return quest.IsCompleted() ? "complete" : "the server says when";
        std::string text;
        for (int i = 0; i < quest.ChecksCount(); ++i) {
            const std::string check = quest.GetCheckType(i), parameter = quest.GetParameter(i);
            text += (i > 0 ? ", " : "") + (parameter.empty() ? check : parameter);
            if (rules.ValueOf(check, parameter))
                text += fmt::format(
                    " {}/{}", rules.GetCurrentProgress(check, quest.GetContext(i), parameter, quest.GetInitialValue(i)),
                    quest.GetTargetValue(i));
            else
                text += rules.CheckGoal(check, parameter, 0, 0) ? " is complete" : " isn't complete";
        }
        return text;
    }

    engine::Injected<QuestsSystem> _system;
    engine::Injected<IWarehouse<QuestGroup>> _groups;
};

} // namespace

const engine::Installer quests("DIQuestsSystemInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<Quest>>().To<QuestsWarehouse>();
    container.Bind<IWarehouse<QuestGroup>>().To<QuestsGroupsWarehouse>();
    container.Bind<QuestsSystem>().To<QuestsSystem>();
    constexpr WarehouseFiller::Fill fill = [](engine::Container& scene) {
        auto& system = scene.Get<QuestsSystem>();
        system.InitSubscriptions();
        system.AddNewQuestsToWarehouses();
    };
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Quests, fill);
    container.Bind<engine::Each<ServiceSection>>().To<QuestsSection>("Quests");
});

} // namespace game::kit
