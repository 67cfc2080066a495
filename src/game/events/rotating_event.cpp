#include "game/events/rotating_event.h"

#include <algorithm>
#include <climits>
#include <numeric>

#include "framework/analytics.h"
#include "game/analytics/once.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/events/rotating_events_rewards.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/quests/gameplay_statistics.h"

namespace game {
namespace {

/// Null if there is none at this place.
template <class T>
const T* At(const std::vector<T>& list, int index) {
    return index >= 0 && std::cmp_less(index, list.size()) ? &list[static_cast<size_t>(index)] : nullptr;
}

float Share(int part, int whole) {
    return whole <= 0 ? 1 : std::clamp(static_cast<float>(part) / static_cast<float>(whole), 0.0f, 1.0f);
}

} // namespace

int RotatingEventController::SecondsUntil(int64_t timestamp) const {
    return static_cast<int>(std::clamp<int64_t>(timestamp - _timeService->RealTime(), INT_MIN, INT_MAX));
}

// The criminals

RotatingEventProgressSubController::RotatingEventProgressSubController(RotatingEventController& event)
    : Object(event), _event(event) {}

const RotatingEventStaticModel& RotatingEventProgressSubController::Template() const {
    return _event.model.staticModel;
}

int RotatingEventProgressSubController::CriminalsCount() const {
    return static_cast<int>(Template().criminalGoalsCount.size());
}

std::string RotatingEventProgressSubController::GetCriminalStaticId(int criminal) const {
    const std::string* minion = At(Template().minions, criminal);
    return criminal == GetBossIndex() ? Template().boss : minion ? *minion : "";
}

int RotatingEventProgressSubController::GetCriminalIndexByStaticId(std::string_view id) const {
    for (int i = 0; i < CriminalsCount(); ++i)
        if (GetCriminalStaticId(i) == id) return i;
    return NO_CRIMINAL_INDEX;
}

bool RotatingEventProgressSubController::IsCriminalArrested(int criminal) const {
    return IsRewardClaimed(criminal, GetArrestGoalIndex(criminal));
}

bool RotatingEventProgressSubController::IsCriminalRevealed(int criminal) const {
    return criminal == 0 || IsCriminalArrested(criminal - 1);
}

float RotatingEventProgressSubController::GetCriminalProgress(int criminal) const {
    return Share(ClaimedGoals(criminal), GetCriminalGoalsCount(criminal));
}

std::string RotatingEventProgressSubController::GetCriminalProgressString(int criminal) const {
    return fmt::format("{}/{}", ClaimedGoals(criminal), GetCriminalGoalsCount(criminal));
}

std::vector<CriminalCaseType> RotatingEventProgressSubController::GetCriminalCaseTypes(int criminal) const {
    const auto crimeOf = [this](int one) {
        const auto* record = _gameStaticModel->specialCriminals.Find(GetCriminalStaticId(one));
        return record ? ToCriminalCaseType(record->criminalCaseType) : CriminalCaseType::Unknown;
    };
    std::vector<CriminalCaseType> crimes{crimeOf(criminal)};
    for (int i = 0; crimes.front() == CriminalCaseType::Any && i < GetBossIndex(); ++i) crimes.push_back(crimeOf(i));
    std::erase_if(crimes,
                  [](auto crime) { return crime == CriminalCaseType::Any || crime == CriminalCaseType::Unknown; });
    return crimes;
}

// Their goals

int RotatingEventProgressSubController::GetCriminalGoalsCount(int criminal) const {
    const int* count = At(Template().criminalGoalsCount, criminal);
    return count ? *count : 0;
}

int RotatingEventProgressSubController::CalculateGlobalGoalIndex(int criminal, int goal) const {
    const auto& counts = Template().criminalGoalsCount;
    if (!At(counts, criminal)) return NO_GOAL_INDEX;
    const int64_t index = std::accumulate(counts.begin(), counts.begin() + criminal, int64_t{goal});
    return index >= 0 && index < std::reduce(counts.begin(), counts.end()) ? static_cast<int>(index) : NO_GOAL_INDEX;
}

std::string_view RotatingEventProgressSubController::GetGoalType(int criminal, int goal) const {
    const std::string* type = At(Template().goalTypes, CalculateGlobalGoalIndex(criminal, goal));
    return type ? *type : std::string_view();
}

int RotatingEventProgressSubController::GetGoalTargetAmount(int criminal, int goal) const {
    const int* amount = At(Template().goalAmounts, CalculateGlobalGoalIndex(criminal, goal));
    return amount ? *amount : 0;
}

int RotatingEventProgressSubController::GetGoalCurrentAmount(int criminal, int goal) const {
    const std::string_view type = GetGoalType(criminal, goal);
    if (type.empty()) return 0;
    if (goal == GetArrestGoalIndex(criminal)) return ClaimedGoals(criminal) - IsRewardClaimed(criminal, goal);
    // Each city counts for itself, and only what is done in the event's own matters to it.
    return _citySystem->IsInEventCity() ? _statisticsService->GetStatisticValue(type) : 0;
}

float RotatingEventProgressSubController::GetGoalProgress(int criminal, int goal) const {
    return Share(GetGoalCurrentAmount(criminal, goal), GetGoalTargetAmount(criminal, goal));
}

bool RotatingEventProgressSubController::IsGoalCompleted(int criminal, int goal) const {
    return IsRewardClaimed(criminal, goal) ||
           GetGoalCurrentAmount(criminal, goal) >= GetGoalTargetAmount(criminal, goal);
}

bool RotatingEventProgressSubController::IsGoalClaimable(int criminal, int goal) const {
    return IsCriminalRevealed(criminal) && GetGoalReward(criminal, goal) && IsGoalCompleted(criminal, goal) &&
           !IsRewardClaimed(criminal, goal);
}

bool RotatingEventProgressSubController::HasGoalToClaim() const {
    for (int criminal = 0; criminal < CriminalsCount(); ++criminal)
        for (int goal = 0; goal < GetCriminalGoalsCount(criminal); ++goal)
            if (IsGoalClaimable(criminal, goal)) return true;
    return false;
}

// Their prizes

const RotatingEventRewardStaticModel* RotatingEventProgressSubController::GetGoalReward(int criminal, int goal) const {
    const auto* reward = At(_event.model.rewards, CalculateGlobalGoalIndex(criminal, goal));
    return reward ? *reward : nullptr;
}

const RotatingEventRewardStaticModel* RotatingEventProgressSubController::GetReward(std::string_view rewardId) const {
    for (const auto* reward : _event.model.rewards)
        if (reward && reward->id == rewardId) return reward;
    return nullptr;
}

bool RotatingEventProgressSubController::IsRewardClaimed(int criminal, int goal) const {
    const auto* reward = GetGoalReward(criminal, goal);
    return reward && std::ranges::count(_userModel->RotatingEventsClaimedRewards(), reward->id) > 0;
}

int RotatingEventProgressSubController::ClaimedGoals(int criminal) const {
    int claimed = 0;
    for (int i = 0; i < GetCriminalGoalsCount(criminal); ++i) claimed += IsRewardClaimed(criminal, i);
    return claimed;
}

engine::Flow<std::optional<RotatingEventRewardResult>> RotatingEventProgressSubController::ClaimGoal(int criminal,
                                                                                                     int goal) const {
    const auto* reward = GetGoalReward(criminal, goal);
    if (!reward) co_return std::nullopt;
    const std::string event = _event.UniqueId();
    const auto result = co_await _rewardsService->ClaimReward(event, reward->id);
    SendOnce(*_analyticsProvider, fmt::format("RotatingEvent/Progress/Goal/Completed/{}/{}/{}", criminal, goal, event),
             DesignEvent(fmt::format("Completed_{}_{}", criminal, goal), {}, {"RotatingEvent", "Progress", "Goal"}));
    co_return result;
}

} // namespace game
