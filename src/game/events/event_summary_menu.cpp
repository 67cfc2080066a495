#include "game/events/event_summary_menu.h"

#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/city/city_system.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/events/rotating_events_rewards.h"
#include "game/hud/quillan_ui_system.h"
#include "game/shop/shop_menu.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const ComponentType* const types[] = {
    &ComponentType::Of<EventSummaryMenu>("EventSummaryMenu"),
    &ComponentType::Of<EventBoosterInfoMenu>("EventBoosterInfoMenu"),
};

} // namespace

// A menu about the event

void EventMenu::Refresh() {
    if (_rotatingEvents->HasEvent()) ShowEvent(*_rotatingEvents->CurrentEvent());
}

void EventMenu::TickInternal(float) {
    if (!_rotatingEvents->IsEventActive()) OnCloseButtonClicked();
}

// The summary

void EventSummaryMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("scrollView", scrollView)("titleLabel", titleLabel)("timeLeftLabel", timeLeftLabel);
    f("rewardsWidget", rewardsWidget);
    f("cardWidget", cardWidget)("boosterWidget", boosterWidget)("criminalsWidget", criminalsWidget);
}

void EventSummaryMenu::InitializeInternal() {
    boosterWidget->Initialize();
    criminalsWidget->Initialize();
}

void EventSummaryMenu::DisposeInternal() {
    boosterWidget->Dispose();
    criminalsWidget->Dispose();
}

/// It is only opened in the event's city.
void EventSummaryMenu::PrepareInternal() {
    if (!_citySystem->IsInEventCity()) return;
    Refresh();
    ShowProgress();
}

/// Scrolls to the first prize that waits: the mark on the event's button has promised it.
void EventSummaryMenu::PreShow() {
    ShowProgress();
    scrollView->SetOffset({0, 0});
    const auto quests = criminalsWidget->Host().AllBelow<EventCriminalQuestWidget>(engine::Include::Inactive);
    const auto waiting = std::ranges::find_if(quests, &EventCriminalQuestWidget::IsClaimable);
    if (waiting != quests.end()) scrollView->Reveal(*(*waiting)->Host().GetRect());
}

void EventSummaryMenu::ShowProgress() {
    if (!_rotatingEvents->HasEvent()) return;
    rewardsWidget->SetData(*_rotatingEvents->CurrentEvent());
    criminalsWidget->SetData(*_rotatingEvents->CurrentEvent());
}

void EventSummaryMenu::ShowEvent(const RotatingEventController& event) {
    titleLabel->SetText(engine::Text(event.model.staticModel.name, "EVENT"));
    timeLeftLabel->SetText(TimeLeft(event));
    cardWidget->SetData(event);
    boosterWidget->Refresh();
    for (const EventCriminalQuestWidget* quest : criminalsWidget->Host().AllBelow<EventCriminalQuestWidget>())
        quest->Refresh();
}

void EventSummaryMenuController::OnClaimGoalButtonClicked(int criminal, int goal) {
    const RotatingEventController* event = _rotatingEvents->HasEvent() ? _rotatingEvents->CurrentEvent() : nullptr;
    const bool isClaimable = event && event->Goals.IsGoalClaimable(criminal, goal); // its button may be a second behind
    if (isClaimable && !_rewardsService->IsBusy()) Claim(criminal, goal).Detach();
}

engine::Flow<> EventSummaryMenuController::Claim(int criminal, int goal) {
    auto claim = _rotatingEvents->CurrentEvent()->Goals.ClaimGoal(criminal, goal); // goes on even if this menu ends
    co_await claim;
    co_await _menu->RefreshCriminalProgressAnimated(criminal);
    _menu->ShowProgress();
    _uiSystem->quillanMainMenu->RefreshAlertIndicators();
}

void EventSummaryMenuController::OnArrestCriminalButtonClicked(int criminal) {
    _rewardsService->ArrestCriminal(criminal).Detach();
}

engine::Flow<> EventSummaryMenuController::GoToShop() {
    co_await _boosterInfo->HideMenu();
    co_await HideMenu();
    co_await _shop->ShowEventGachaShop();
}

// The master key

void EventBoosterInfoMenu::List(engine::Fields& f) {
    Popup::List(f);
    f("cardPackButton", cardPackButton)("bonuses", bonuses);
}

void EventBoosterInfoMenu::InitializeInternal() {
    Use(*cardPackButton, On<&EventSummaryMenuController::ShowCardPack>(*_listener));
}

/// Whoever has the key isn't sent to where it is sold. In the event's last minutes the shop has no such pack any more.
void EventBoosterInfoMenu::Refresh() {
    cardPackButton->Host().SetActive(!_rotatingEvents->HasEventMasterKey());
    const RotatingEventController* event = _rotatingEvents->HasEvent() ? _rotatingEvents->CurrentEvent() : nullptr;
    cardPackButton->SetInteractable(event && !event->IsAlmostOver());
}

engine::Tween EventBoosterInfoMenu::ShowInternal() {
    engine::Sequence show;
    show.Append(Popup::ShowInternal());
    for (const auto& bonus : bonuses) {
        bonus->Host().SetScale(glm::vec3(0));
        show.Append(UIAnimations::BouncyScaleIn(*bonus));
    }
    return show;
}

} // namespace game
