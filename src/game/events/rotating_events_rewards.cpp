#include "game/events/rotating_events_rewards.h"

#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/ui/menu/popups.h"
#include "game/analytics/once.h"
#include "game/cards/card_packs.h"
#include "game/cards/cards_system.h"
#include "game/events/rotating_events_service.h"
#include "game/hud/ui_fx_service.h"
#include "game/money/gems.h"
#include "game/money/hourly_balance.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"

namespace game {

using engine::Text;

engine::Flow<std::optional<RotatingEventRewardResult>> RotatingEventsRewardsService::ClaimReward(std::string eventId,
                                                                                                 std::string rewardId) {
    const RotatingEventController* event = _eventsService->Find(eventId);
    const RotatingEventRewardStaticModel* reward = event ? event->Goals.GetReward(rewardId) : nullptr;
    if (!reward) co_return std::nullopt;
    const auto type = engine::EnumValue<RotatingEventRewardType>(reward->type);
    const int amount = reward->amount;
    const std::string pack = reward->internalId;
    const auto work = _work.Begin();

    co_await _loadingPopupController->ShowMenu(Text("UI_CONNECTING_HEADER"), Text("UI_CONNECTING_MESSAGE"));
    RotatingEventRewardResult result(eventId, rewardId);
    const auto call = _callFactory->Create(CallUnlockRotatingEventReward);
    call->Set("event_id", eventId).Set("reward_ids", rewardId);
    result.isSuccess = co_await _callFactory->Ask(call);
    if (result.isSuccess) result.prizes = call->prizes;
    co_await _loadingPopupController->HideMenu();
    co_await _loadingPopupController->WaitUntilSettled();

    if (!result.isSuccess) {
        co_await _simplePopupController->ShowModalMenu(Text("UI_WARNING"), Text("UI_ERROR_MESSAGE"));
    } else if (type == RotatingEventRewardType::Gems) {
        result.gems = amount;
        _uiFxService->ShowGemsExplosion();
        _gemsService->AddGems(amount);
    } else if (!result.prizes.empty()) {
        _cardsSystem->Refresh();
        co_await _cardPacksOpenerService->ShowCards(pack, result.prizes);
    }
    co_return result;
}

engine::Flow<> RotatingEventsRewardsService::ArrestCriminal(int index) {
    const engine::Ref<const RotatingEventController> event = _eventsService->CurrentEvent();
    const int arrest = event ? event->Goals.GetArrestGoalIndex(index) : 0;
    if (!event || !event->Goals.IsGoalClaimable(index, arrest) || IsBusy()) co_return;
    const engine::Ref<SpecialCriminalController> criminal =
        _specialCriminalSystem->Find(event->Goals.GetCriminalStaticId(index));
    if (!criminal) co_return;
    const auto work = _work.Begin();
    if (!criminal->FindCellToArrest()) {
        co_await _simplePopupController->ShowMenu(Text("UI_NO_SPECIAL_CELL_TITLE"), Text("UI_NO_SPECIAL_CELL_MESSAGE"));
        co_return;
    }
    _specialCriminalMenuController->ShowFilm(criminal->Id());
    co_await engine::Until([this] { return !_specialCriminalMenuController->IsArresting(); });
    if (!criminal || !event) co_return; // the game began anew meanwhile
    criminal->Refresh();                // whoever was in the film isn't in a cell yet
    co_await event->Goals.ClaimGoal(index, arrest);
    if (!criminal || !event) co_return;
    SendOnce(*_analyticsProvider,
             fmt::format("RotatingEvent/Progress/Criminal/Arrested/{}{}", index, event->UniqueId()),
             DesignEvent(fmt::format("Arrested_{}", index), {}, {"RotatingEvent", "Progress", "Criminal"}));
    criminal->Refresh();
    _moneyBalanceService->CalculateMoneyBalance(); // from now on they bring some in
}

} // namespace game
