#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

class CitySystem;
class QuillanUISystem;
class RotatingEventsRewardsService;
class SimplePopupController;
class TravelService;

/// Brings the player home from an event's city when that is over, whatever is open then.
class RotatingEventsEventListener final : public engine::Object {
public:
    /// To be called in each frame from then on.
    void OnRotatingEventFinished(const std::string& eventId);
    /// The same for whoever is still there, because they couldn't travel.
    void BringHome();
    /// They came home while the game was closed, and are told why as soon as they have time for it.
    engine::Flow<> OnBroughtHome();

private:
    engine::Flow<> Leave();
    engine::Flow<> TellItIsOver() const;
    /// Something is on its way to the player, who sees it through.
    bool MustWait() const;

    engine::Flow<> _leaving;
    std::string _lastEventFinishedId;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<TravelService> _travelService;
    engine::Injected<RotatingEventsRewardsService> _rewardsService;
};

} // namespace game
