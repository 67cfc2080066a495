#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_view.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/events/event_widgets.h"

/// In the event's city: what is to be done there, what it brings, and the key that makes it easier.
namespace game {

class CitySystem;
class QuillanUISystem;
class RotatingEventsRewardsService;
class ShopMenuController;

/// A menu about the event that runs. It closes when that is over.
class EventMenu : public SlidingMenu {
public:
    void Refresh() override;

protected:
    void TickInternal(float deltaTime) override;

    virtual void ShowEvent(const RotatingEventController& event) = 0;

    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

class EventSummaryMenu final : public EventMenu {
public:
    /// Who is caught by now, and which goals are left.
    void ShowProgress();
    engine::Flow<> RefreshCriminalProgressAnimated(int criminal) const {
        return rewardsWidget->RefreshCriminalProgressAnimated(criminal);
    }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PrepareInternal() override;
    void PreShow() override;
    void PostShow() override { rewardsWidget->ShowAnimated().Detach(); }
    void ShowEvent(const RotatingEventController& event) override;

    engine::Ref<engine::ScrollView> scrollView;
    engine::Ref<engine::Label> titleLabel, timeLeftLabel;
    engine::Ref<EventRewardsWidget> rewardsWidget;
    engine::Ref<EventCardRewardWidget> cardWidget;
    engine::Ref<EventBoosterWidget> boosterWidget;
    engine::Ref<EventCriminalsListWidget> criminalsWidget;
    engine::Injected<CitySystem> _citySystem;
};

/// All that the event's master key does, and the way to the packs in which it can be found.
class EventBoosterInfoMenu final : public Popup {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    engine::Tween ShowInternal() override;

    engine::Ref<ButtonBase> cardPackButton;
    std::vector<engine::Ref<engine::CanvasGroup>> bonuses; ///< appear one after the other
    engine::Injected<EventSummaryMenuController> _listener;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

class EventBoosterInfoMenuController final : public MenuController<EventBoosterInfoMenu> {};

/// Does what the player asks for in the event's city.
class EventSummaryMenuController final : public MenuController<EventSummaryMenu> {
public:
    void OnClaimGoalButtonClicked(int criminal, int goal);
    void OnArrestCriminalButtonClicked(int criminal);
    void ShowBoosterInfo() { _boosterInfo->ShowMenu().Detach(); }
    /// Leaves the event's menus for the shop, where its packs are sold.
    void ShowCardPack() { GoToShop().Detach(); }

private:
    engine::Flow<> GoToShop();
    engine::Flow<> Claim(int criminal, int goal);

    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<RotatingEventsRewardsService> _rewardsService;
    engine::Injected<EventBoosterInfoMenuController> _boosterInfo;
    engine::Injected<ShopMenuController> _shop;
    engine::Injected<QuillanUISystem> _uiSystem;
};

} // namespace game
