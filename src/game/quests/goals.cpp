#include "game/quests/goals.h"

#include "engine/preferences.h"
#include "framework/server/calls/call_factory.h"

namespace game {
namespace {

constexpr CallKind CallReach{"/Goal/Reach", "goal_id", ""};

std::string PreferenceOf(std::string_view goalId) {
    return "goal-" + std::string(goalId);
}

} // namespace

bool GoalSystem::HasReached(std::string_view goalId) const {
    return engine::Preferences::The().Has(PreferenceOf(goalId));
}

bool GoalSystem::Reach(std::string_view goalId) {
    if (HasReached(goalId)) return false;
    engine::Preferences::The().SetInt(PreferenceOf(goalId), 1);
    const auto call = _callFactory->Create(CallReach);
    call->Set("goal_id", std::string(goalId));
    call->Call();
    return true;
}

} // namespace game
