#pragma once

#include "framework/server/server_time.h"
#include "game/events/event_summary_menu.h"

/// How the player finds the live event, gets there and comes home again.
namespace game {

class CitySystem;
class GoToEventMenuController;
class TravelService;
struct IAnalyticsProvider;

/// The event on the HUD. Before it begins it is only announced.
class RotatingEventWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnSecondElapsed(const SecondElapsedEvent&) { Refresh(); }
    void Refresh() const;

    engine::Ref<engine::Label> titleLabel, timeLeftLabel;
    engine::Ref<engine::Image> icon;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<IAssetProvider> _assetProvider;
};

/// The event's master key on the HUD, grey for whoever doesn't have it.
class RotatingEventBoosterWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("icon", icon); }

private:
    void InitializeInternal() override;
    template <class Event>
    void OnNews(const Event&) {
        Refresh();
    }
    void Refresh() const;

    engine::Ref<engine::Image> icon;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

/// Lets the machine of the button beside it look again whether there is a prize to collect.
class EventSummaryButton final : public BaseWidget {
    void InitializeInternal() override;
    void OnSecondElapsed(const SecondElapsedEvent&);

    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

/// What can be won at the event, and the way there; in its city the way home.
class GoToEventMenu final : public EventMenu {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void ShowEvent(const RotatingEventController& event) override;

    engine::Ref<engine::Label> titleLabel, timeLeftLabel;
    engine::Ref<EventCardRewardWidget> cardWidget;
    engine::Ref<EventRewardsWidget> rewardsWidget;
    engine::Ref<engine::Label> fragmentsLabel, gemsLabel; ///< of all prizes together
    engine::Ref<ButtonBase> travelButton, returnButton;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<GoToEventMenuController> _listener;
};

/// Takes the player to the event. Menus end on a journey, so this isn't part of a menu.
class EventTravelService final : public engine::Object {
public:
    engine::Flow<> TravelToEvent();

private:
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<TravelService> _travelService;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

class GoToEventMenuController final : public MenuController<GoToEventMenu> {
public:
    void OnTravelToEventClicked();
    void OnReturnFromEventClicked();

private:
    void PostShow() override;

    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<EventTravelService> _eventTravelService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<TravelService> _travelService;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

} // namespace game
