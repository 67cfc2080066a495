#include "game/wanted/special_criminal_events.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/text/localization.h"
#include "framework/gamedata/static_records.h"
#include "framework/ui/menu/popups.h"
#include "game/city/city_progress.h"
#include "game/game_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/hud/ui_fx_service.h"
#include "game/money/hourly_balance.h"
#include "game/quests/goals.h"
#include "game/support/review.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"

namespace game {

using engine::Text;

constexpr glm::vec2 middle(0); // of the screen, where rewards come from

// Detected

void SpecialCriminalEventsListener::OnSpecialCriminalDetected(SpecialCriminalController& criminal) {
    if (!_uiSystem->IsPlayerFree() || _presenting.IsRunning()) return;
    _presenting = Present(criminal);
}

engine::Flow<> SpecialCriminalEventsListener::Present(engine::Ref<SpecialCriminalController> criminal) {
    co_await _uiSystem->WaitForLastTap();
    if (!criminal) co_return; // the player has left the city
    criminal->Detect();
    _presented = criminal;
    co_await _simplePopupController->ShowModalMenu(criminal->TextOf("_DETECTED_TITLE"),
                                                   criminal->TextOf("_DETECTED_MESSAGE"));
    _presented = nullptr; // if that didn't lead to their card, the player has opened something else

    constexpr double pause = 30; // seconds, else those who come together interrupt the player again and again
    co_await engine::Seconds(pause);
}

void SpecialCriminalEventsListener::OnLastMenuClosed() {
    if (const auto criminal = std::exchange(_presented, {})) _menuController->ShowMenuByCriminal(criminal).Detach();
}

void SpecialCriminalEventsListener::OnQuestGoalCompleted(const QuestController& quest, int goalIndex) {
    const std::string& id = quest.GetStaticModel().id;
    std::vector<std::string_view> owners;
    for (const auto& [criminalId, record] : _gameStaticModel->specialCriminals) {
        const auto* chain = _gameStaticModel->questGroups.Find(record.questGroupStaticId);
        if (chain && std::ranges::count(chain->quests, id) > 0) owners.push_back(criminalId);
    }
    if (owners.size() != 1)
        return engine::log::Warning("Quest {}({}) is {} special criminal", quest.GetDynamicModel().id, id,
                                    owners.empty() ? "not owned by any" : "owned by more than one");
    const SpecialCriminalController* owner = _specialCriminals->Find(owners.front());
    if (!owner || !owner->IsDetected() || !owner->IsRevealed() || owner->IsArrested()) return;
    if (owner->progress.GetArrestQuest() == &quest) return; // the chain has asked for the same
    _uiSystem->ShowQuestNotification({goalIndex, owner->Id()});
}

// Rewarded

void SpecialCriminalEventsListener::OnSpecialCriminalQuestClaimStart() {
    _loadingPopupController->ShowMenu(Text("UI_CONNECTING_HEADER"), Text("UI_CONNECTING_MESSAGE")).Detach();
}

engine::Flow<> SpecialCriminalEventsListener::EndConnecting() {
    co_await _loadingPopupController->HideMenu();
    co_await _loadingPopupController->WaitUntilSettled();
}

void SpecialCriminalEventsListener::OnQuestRewarded(const QuestStaticModel& quest) {
    if (const int gems = RewardOf(quest, "gems")) ShowGems(gems).Detach();
}

engine::Flow<> SpecialCriminalEventsListener::ShowGems(int gems) {
    co_await EndConnecting();
    _uiFxService->ShowGemsExplosion();
    _uiFxService->AddGemsAnimated(gems, middle);
}

engine::Flow<> SpecialCriminalEventsListener::OnSpecialCriminalQuestClaimFinished(
    engine::Ref<SpecialCriminalController> criminal) {
    co_await EndConnecting();
    if (!criminal) co_return;
    if (criminal->IsArrested()) _reviewService->AskForReview();
    criminal->Refresh();
}

void SpecialCriminalEventsListener::OnSpecialCriminalArrestFinished(SpecialCriminalController& criminal) {
    _uiFxService->ShowMoneyExplosion();
    _uiFxService->AddMoneyAnimated(criminal.GetArrestReward("money"), middle, ARREST_LABEL);
    criminal.Refresh();
    _moneyBalanceService->CalculateMoneyBalance(); // from now on they bring some in
    _goalSystem->Reach(criminal.Id() + "_CAPTURED");
    _progressService->RefreshProgress();
}

} // namespace game
