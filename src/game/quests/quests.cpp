#include "game/quests/quests.h"

#include <algorithm>
#include <numeric>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "game/quests/quest_persistence.h"
#include "game/quests/statistics.h"

namespace game {
namespace {

namespace log = engine::log;

/// A counter of any kind. Fractions are cut off.
class GoalStatisticChecker final : public engine::Object, public IGoalChecker {
    int GetActualValue(std::string_view parameter) const override {
        if (const int whole = _statistics->GetInt(parameter)) return whole;
        const double number = _statistics->GetFloat(parameter) != 0 ? _statistics->GetFloat(parameter)
                                                                    : _statistics->GetDouble(parameter);
        return static_cast<int>(std::clamp<double>(number, INT32_MIN, INT32_MAX));
    }
    engine::Injected<StatisticsSystem> _statistics;
};

const engine::Installer installer("QuestsInstaller", [](engine::Container& container) {
    container.Bind<QuestSystem, CityPart<QuestSystem>>().To<QuestSystem>();
    container.Bind<IGoalChecker>("CHECK_STATISTIC").To<GoalStatisticChecker>();
});

std::string_view At(const std::vector<std::string>& texts, size_t index) {
    return index < texts.size() ? std::string_view(texts[index]) : "";
}

} // namespace

int RewardOf(const QuestStaticModel& quest, std::string_view resource) {
    int64_t sum = 0;
    for (size_t i = 0; i < std::min(quest.reward_resource.size(), quest.reward_amount.size()); ++i)
        if (quest.reward_resource[i] == resource) sum += quest.reward_amount[i];
    return static_cast<int>(std::clamp<int64_t>(sum, 0, INT32_MAX));
}

// A quest

QuestController::QuestController(const QuestDynamicModel& model, const QuestStaticModel& definition)
    : _definition(definition) {
    Take(model);
}

/// There may be more goals than when it was written.
void QuestController::Take(const QuestDynamicModel& model) {
    _model = model;
    const size_t goals = _definition.goal_value.size();
    _model.progress.resize(goals);
    _model.visual_progress.resize(goals);
    _model.goal_start_amount.resize(goals);
}

void QuestController::OnMade() {
    const bool isCountedHere = !_definition.resolved_at_server;
    const QuestDynamicModel* saved = isCountedHere ? _saved->LoadQuest(_model.id) : nullptr;
    if (saved) Take(*saved);

    for (size_t i = 0; isCountedHere && i < _model.progress.size(); ++i) {
        const std::string_view check = At(_definition.goal_check, i), context = At(_definition.goal_context, i);
        if (!_checkers->Find<IGoalChecker>(check))
            log::Error("QuestController GoalChecker {} can't be initialized (not found?), in quest {}", check,
                       _definition.id);
        if (saved) continue;
        if (context == "GLOBAL") _model.goal_start_amount[i] = 0;
        if (context == "QUEST") _model.goal_start_amount[i] = GetActualAmount(i);
    }
    RefreshProgressAll();
}

int QuestController::GetActualAmount(size_t goal) const {
    const auto* checker = _checkers->Find<IGoalChecker>(At(_definition.goal_check, goal));
    return checker ? checker->GetActualValue(At(_definition.goal_parameter, goal)) : 0;
}

float QuestController::MeanProgress() const {
    const auto& goals = _model.progress;
    return goals.empty() ? 0 : std::reduce(goals.begin(), goals.end()) / static_cast<float>(goals.size());
}

void QuestController::RefreshProgressAll() {
    if (_definition.resolved_at_server) return;
    bool isCompleted = true;
    for (size_t i = 0; i < _model.progress.size(); ++i) isCompleted &= RefreshProgress(i);
    _model.is_completed = isCompleted;
}

bool QuestController::RefreshProgress(size_t goal) {
    const int target = _definition.goal_value[goal];
    const int64_t value = std::min<int64_t>(int64_t{GetActualAmount(goal)} - _model.goal_start_amount[goal], target);
    const float progress = target > 0 ? static_cast<float>(value) / static_cast<float>(target) : 1;
    const float before = std::exchange(_model.progress[goal], progress);
    _model.visual_progress[goal] = fmt::format("{}/{}", value, target);
    if (progress >= 1 && before < 1 && _listener) _listener->OnQuestGoalCompleted(*this, static_cast<int>(goal));
    return progress >= 1;
}

void QuestController::SyncWithServer(const QuestDynamicModel& model) {
    if (_definition.resolved_at_server) Take(model);
}

void QuestController::Save(IQuestPersistentService& saved) const {
    if (!_definition.resolved_at_server) saved.SaveQuest(_model.id, _model);
}

// A group

void QuestGroupController::SyncWithServer() {
    const QuestGroupDynamicModel* group = _dynamicModel->GetQuestGroup(_id);
    if (!group) return log::Error("Unable to find {} in server data. Ignoring.", _id);
    for (const std::string& questId : std::vector(group->quests)) Add(questId);
}

void QuestGroupController::Add(const std::string& questId) {
    const QuestDynamicModel* model = _dynamicModel->GetQuest(questId);
    if (!model) return log::Error("Unable to find quest {} defined in quest group {}. Ignoring", questId, _id);
    if (const auto* known = _quests.Find(questId)) return (*known)->SyncWithServer(*model);
    const QuestStaticModel* definition = _staticModel->quests.Find(model->template_id);
    if (!definition)
        return log::Error("Unable to create quest {}. No static model with id {} found.", questId, model->template_id);
    _quests.Set(questId, _container->Make<QuestController>(*model, *definition));
}

void QuestGroupController::Refresh() {
    for (const auto& [id, quest] : _quests) {
        if (const QuestDynamicModel* model = _dynamicModel->GetQuest(id)) quest->SyncWithServer(*model);
        quest->RefreshProgressAll();
    }
}

void QuestGroupController::Save(IQuestPersistentService& saved) const {
    for (const auto& [id, quest] : _quests) quest->Save(saved);
}

bool QuestGroupController::Close(const std::string& questId) {
    if (!_quests.Remove(questId)) return false;
    SyncWithServer();
    return true;
}

// All groups

void QuestSystem::Initialize(const std::optional<std::vector<std::string>>& groupIds) {
    _groups.Clear();
    for (const std::string& id : _dynamicModel->QuestsGroups())
        if (!groupIds || std::ranges::count(*groupIds, id) > 0)
            _groups.Set(id, _container->Make<QuestGroupController>(id));
    _isInitialized = true;
}

void QuestSystem::Dispose() {
    _groups.Clear();
    _isInitialized = false;
}

QuestGroupController* QuestSystem::GetQuestGroup(std::string_view groupId) const {
    const auto* group = _groups.Find(groupId);
    return group ? group->get() : nullptr;
}

bool QuestSystem::IsReadyTo(std::string_view what) const {
    if (!_isInitialized)
        log::Error("#Quests# Not an error really, but...trying to {} a disposed QuestSystem. Nothing happens.", what);
    return _isInitialized;
}

engine::Flow<bool> QuestSystem::Claim(std::string groupId, std::string questId) {
    const QuestGroupController* group = GetQuestGroup(groupId);
    const auto* quest = group ? group->Quests().Find(questId) : nullptr;
    if (!quest) co_return false;
    const QuestStaticModel& definition = (*quest)->GetStaticModel();
    const auto claim = _callFactory->Create(CallQuestsClaim);
    claim->Set("quest_group", groupId).Set("quest_id", questId);
    int error = co_await _callFactory->AskForError(claim);
    // An earlier answer was lost on its way. So was what it said of the player.
    if (error == ErrorCodes::QuestsAlreadyClaimed)
        error = co_await _callFactory->AskForError(_callFactory->Create(CallQuestsRefresh));

    QuestGroupController* current = GetQuestGroup(groupId); // none on a journey
    if (error != ErrorCodes::None || (current && !current->Close(questId))) co_return false;
    if (_listener) _listener->OnQuestRewarded(definition);
    co_return true;
}

void QuestSystem::RefreshAllGroups() {
    if (!IsReadyTo("refresh all groups on")) return;
    for (const auto& [id, group] : _groups) group->Refresh();
}

void QuestSystem::RefreshById(std::string_view groupId) {
    if (!IsReadyTo("refresh one group on")) return;
    if (QuestGroupController* group = GetQuestGroup(groupId)) group->Refresh();
}

void QuestSystem::Save() {
    if (!IsReadyTo("save")) return;
    _saved->StartSave();
    for (const auto& [id, group] : _groups) group->Save(*_saved);
    _saved->EndSave();
}

} // namespace game
