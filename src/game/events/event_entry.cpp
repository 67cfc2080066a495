#include "game/events/event_entry.h"

#include "engine/inject/installer.h"
#include "engine/machine/machine.h"
#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "game/analytics/once.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<RotatingEventWidget>("RotatingEventWidget"),
    &ComponentType::Of<RotatingEventBoosterWidget>("RotatingEventBoosterWidget"),
    &ComponentType::Of<EventSummaryButton>("EventSummaryButton"),
    &ComponentType::Of<GoToEventMenu>("GoToEventMenu"),
};

const engine::Installer installer("EventMenusInstaller", [](engine::Container& container) {
    container.Bind<EventTravelService>().To<EventTravelService>();
    container.Bind<RewardSpriteSettings>().To<RewardSpriteSettings>();
    BindMenu<GoToEventMenu, GoToEventMenuController>(container);
    BindMenu<EventSummaryMenu, EventSummaryMenuController>(container);
    BindMenu<EventBoosterInfoMenu, EventBoosterInfoMenuController>(container);
});

/// Analytics hear of it once an event.
void TellOnce(IAnalyticsProvider& analytics, const std::string& what, const std::string& eventId) {
    SendOnce(analytics, fmt::format("RotatingEvent/{}/{}", what, eventId), DesignEvent(what, {}, {"RotatingEvent"}));
}

} // namespace

// On the HUD

void RotatingEventWidget::List(engine::Fields& f) {
    f("titleLabel", titleLabel)("timeLeftLabel", timeLeftLabel)("icon", icon);
}

void RotatingEventWidget::InitializeInternal() {
    Subscribe(On<&RotatingEventWidget::OnSecondElapsed>(*this));
}

void RotatingEventWidget::Refresh() const {
    const RotatingEventController* event = _rotatingEvents->HasEvent() ? _rotatingEvents->CurrentEvent() : nullptr;
    const bool isShown = event && !event->HasFinished();
    Host().SetActive(isShown);
    if (!isShown) return;
    const bool isActive = event->IsActive();
    const std::string boss = event->Goals.GetCriminalStaticId(event->Goals.GetBossIndex());
    icon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/SpecialCriminals/" + boss));
    timeLeftLabel->SetText(TimeLeft(*event));
    titleLabel->SetText(isActive ? "" : Text("EVENT_COMING_SOON", "EVENT")); // its name heads the page that opens
    Host().Need<ButtonBase>().SetInteractable(isActive);
    for (engine::Image* image : Host().AllBelow<engine::Image>()) image->SetGrey(!isActive);
}

void RotatingEventBoosterWidget::InitializeInternal() {
    Subscribe(On<&RotatingEventBoosterWidget::OnNews<SecondElapsedEvent>>(*this));
    Subscribe(On<&RotatingEventBoosterWidget::OnNews<CityShownEvent>>(*this));
}

void RotatingEventBoosterWidget::Refresh() const {
    icon->SetGrey(!_rotatingEvents->HasEventMasterKey());
}

void EventSummaryButton::InitializeInternal() {
    Subscribe(On<&EventSummaryButton::OnSecondElapsed>(*this));
}

/// The last second may pass while the game is left already.
void EventSummaryButton::OnSecondElapsed(const SecondElapsedEvent&) {
    if (_rotatingEvents->CurrentEvent()) Host().Need<engine::Machine>().SendEvent("REFRESH");
}

// The way there and back

void GoToEventMenu::List(engine::Fields& f) {
    EventMenu::List(f);
    f("titleLabel", titleLabel)("timeLeftLabel", timeLeftLabel);
    f("cardWidget", cardWidget)("rewardsWidget", rewardsWidget);
    f("fragmentsLabel", fragmentsLabel)("gemsLabel", gemsLabel);
    f("travelButton", travelButton)("returnButton", returnButton);
}

void GoToEventMenu::InitializeInternal() {
    Use(*travelButton, On<&GoToEventMenuController::OnTravelToEventClicked>(*_listener));
    Use(*returnButton, On<&GoToEventMenuController::OnReturnFromEventClicked>(*_listener));
}

void GoToEventMenu::ShowEvent(const RotatingEventController& event) {
    titleLabel->SetText(Text(event.model.staticModel.name, "EVENT"));
    timeLeftLabel->SetText(TimeLeft(event));
    cardWidget->SetData(event);
    rewardsWidget->SetData(event);
    int fragments = 0, gems = 0;
    for (const RotatingEventRewardStaticModel* prize : event.model.rewards) {
        if (prize && prize->type == "PremiumResearch") fragments += prize->amount;
        if (prize && prize->type == "Gems") gems += prize->amount;
    }
    fragmentsLabel->SetText("x" + ToDotSeparated(fragments, "N0"));
    gemsLabel->SetText("+" + ToDotSeparated(gems, "N0"));
    travelButton->Host().SetActive(!_citySystem->IsInEventCity());
    returnButton->Host().SetActive(_citySystem->IsInEventCity());
}

void GoToEventMenuController::PostShow() {
    if (_rotatingEvents->HasEvent())
        TellOnce(*_analyticsProvider, "Shown", _rotatingEvents->CurrentEvent()->UniqueId());
}

void GoToEventMenuController::OnTravelToEventClicked() {
    if (!_rotatingEvents->IsEventActive()) return;
    _eventTravelService->TravelToEvent().Detach();
    HideMenu().Detach();
}

void GoToEventMenuController::OnReturnFromEventClicked() {
    _travelService->TravelToCity(_citySystem->PreviousCityLevel()).Detach(); // this menu ends on the way
    HideMenu().Detach();
}

engine::Flow<> EventTravelService::TravelToEvent() {
    const std::string eventId = _rotatingEvents->CurrentEvent()->UniqueId();
    co_await _travelService->TravelToCity(EVENT_CITY_LEVEL);
    if (_citySystem->IsInEventCity()) TellOnce(*_analyticsProvider, "Play", eventId);
}

} // namespace game
