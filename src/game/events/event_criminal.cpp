#include "game/events/event_criminal.h"

#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/people/people_system.h"

namespace game {

const auto eventCriminal = PeopleClass::Of<RotatingEventSpecialCriminalController>(PeopleKind::EventSpecialCriminal);

const RotatingEventProgressSubController* RotatingEventSpecialCriminalController::Goals() const {
    return _rotatingEvents->HasEvent() ? &_rotatingEvents->CurrentEvent()->Goals : nullptr;
}

int RotatingEventSpecialCriminalController::Index() const {
    return Goals() ? Goals()->GetCriminalIndexByStaticId(Id()) : RotatingEventProgressSubController::NO_CRIMINAL_INDEX;
}

bool RotatingEventSpecialCriminalController::IsRevealed() const {
    return Index() >= 0 && Goals()->IsCriminalRevealed(Index());
}

bool RotatingEventSpecialCriminalController::IsArrested() const {
    return Index() >= 0 && Goals()->IsCriminalArrested(Index());
}

std::vector<ArrestStep> RotatingEventSpecialCriminalController::Steps() const {
    std::vector<ArrestStep> steps;
    const int index = Index();
    for (int goal = 0; Goals() && goal < Goals()->GetArrestGoalIndex(index); ++goal)
        steps.push_back({std::string(Goals()->GetGoalType(index, goal)), Goals()->GetGoalCurrentAmount(index, goal),
                         Goals()->GetGoalTargetAmount(index, goal), Goals()->IsRewardClaimed(index, goal)});
    return steps;
}

int RotatingEventSpecialCriminalController::GetArrestReward(std::string_view resource) const {
    const int index = Index();
    const auto* reward = Goals() ? Goals()->GetGoalReward(index, Goals()->GetArrestGoalIndex(index)) : nullptr;
    const bool isPaid = reward && ((reward->type == "Gems" && resource == "gems") ||
                                   (reward->type == "PremiumResearch" && resource == "fragments"));
    return isPaid ? reward->amount : 0;
}

} // namespace game
