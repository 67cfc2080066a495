#include "game/events/rotating_events_listener.h"

#include "engine/text/localization.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/events/rotating_events_rewards.h"
#include "game/hud/quillan_ui_system.h"

namespace game {

void RotatingEventsEventListener::OnRotatingEventFinished(const std::string& eventId) {
    if (!_citySystem->IsInEventCity() || _lastEventFinishedId == eventId) return;
    _lastEventFinishedId = eventId;
    BringHome();
}

void RotatingEventsEventListener::BringHome() {
    if (_citySystem->IsInEventCity() && !_leaving.IsRunning()) _leaving = Leave();
}

/// A prize that is being claimed was won in time, an advert is rewarded by the menu below it, and neither a payment nor
/// the opening of a pack may be cut short.
bool RotatingEventsEventListener::MustWait() const {
    return _rewardsService->IsBusy() || _travelService->IsHeldUp();
}

/// A menu that still comes or goes can't be hidden, so each frame asks once.
engine::Flow<> RotatingEventsEventListener::Leave() {
    co_await engine::NextFrame(); // closing the last menu asks for this once more
    while (MustWait() || _uiSystem->IsAnyMenuVisible()) {
        if (!MustWait()) _uiSystem->HideTopMostMenu();
        co_await engine::NextFrame();
    }
    if (_travelService->IsTraveling()) co_return; // they leave by themselves
    co_await TellItIsOver();
    if (_citySystem->IsInEventCity()) _travelService->TravelToCity(_citySystem->PreviousCityLevel()).Detach();
}

engine::Flow<> RotatingEventsEventListener::OnBroughtHome() {
    co_await _uiSystem->WaitForLastTap();
    if (!_citySystem->IsInEventCity()) co_await TellItIsOver(); // else they are at the next one already
}

engine::Flow<> RotatingEventsEventListener::TellItIsOver() const {
    return _simplePopupController->ShowModalMenu(engine::Text("UI_EVENT_FINISHED_TITLE"),
                                                 engine::Text("UI_EVENT_FINISHED_MESSAGE"));
}

} // namespace game
