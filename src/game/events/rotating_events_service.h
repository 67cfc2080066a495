#pragma once

#include "engine/record/json.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/events/rotating_events_listener.h"
#include "game/game_system.h"

namespace game {

class CardsSystem;
class CitySystem;
class QuillanGameDynamicModel;
struct ITutorialService;

/// Makes the event that the server has planned, each time that the game is entered. Until then a new plan changes
/// nothing.
class RotatingEventsService final : public engine::Object,
                                    public IRotatingEventsService,
                                    public GamePart<IRotatingEventsService>,
                                    public AfterMenus<IRotatingEventsService> {
public:
    const RotatingEventController* CurrentEvent() const override { return _event.get(); }
    bool HasEvent() const override { return _event && _isEnabled == true; }
    bool IsEventActive() const override { return HasEvent() && _event->IsActive(); }
    bool IsTooLateHere() const override;
    bool HasEventMasterKey() const override;
    void OnBroughtHome() override { _listener->OnBroughtHome().Detach(); }
    /// Null if there is none of that id now.
    const RotatingEventController* Find(std::string_view eventId) const;

    RotatingEventSaveModel Save() const override;
    void Load(ISaveService& saves) override;
    /// Something of the store was bought for the event; its id there.
    void SetEventInAppAsPurchased(const std::string& sku);
    bool IsEventInAppPurchased(std::string_view sku) const;

    void Initialize() override;
    void Dispose() override { _event.reset(); }
    void Tick(float deltaTime) override;
    void OnLastMenuClosed() override;

private:
    void OnMade() override;
    void Report(engine::Json& event);
    /// Null where there is none.
    std::vector<const RotatingEventRewardStaticModel*> RewardsOf(const RotatingEventStaticModel& event) const;
    bool HasLearnedEnough() const;

    engine::Owned<RotatingEventController> _event;
    std::optional<bool> _isEnabled; // decided once: nobody meets an event in the middle of a game

    engine::Injected<QuillanGameStaticModel> _staticModel;
    engine::Injected<QuillanGameDynamicModel> _dynamicModel;
    engine::Injected<QuillanUserModel> _userModel;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<RotatingEventsEventListener> _listener;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<engine::Container> _container;
};

} // namespace game
