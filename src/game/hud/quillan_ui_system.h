#pragma once

#include "engine/base/clock.h"
#include "framework/fsm.h"
#include "framework/ui/menu/popups.h"
#include "game/hud/notices.h"
#include "game/hud/quillan_main_menu.h"

namespace game {

class GameplayEventsListener;
class GameSystem;
class SpecialCriminalMenuController;
class TravelService;
struct ITutorialService;

/// The game's menus over its HUD: what happens when one comes or goes, and the notices.
class QuillanUISystem final : public UISystem {
public:
    engine::Ref<QuillanMainMenu> quillanMainMenu; ///< the HUD
    engine::Ref<Fsm> _buildZoneFSM;               ///< the effect over what is built; off until somebody plays it

    bool IsAnyMenuVisible() const { return TopMostMenu() != nullptr; }
    /// No film runs, and nothing lies on it but a department's menu or what somebody says, which leave it in view.
    bool IsStationInView() const;
    /// The player is shown a department that they have just bought.
    bool IsShowingConstruction() const { return _buildZoneFSM && _buildZoneFSM->Host().IsActive(); }
    /// They look at their station, and nothing else is going on. Whatever opens by itself waits for that.
    bool IsPlayerFree() const;
    /// They have touched nothing for a moment, either.
    bool IsPlayerIdle() const;
    /// For messages: over when the player is idle. Else a message takes the next tap, meant for the station.
    engine::Flow<> WaitForLastTap() const;
    /// For questions: over when the player has done something since they came, and then been free for a
    /// while in which they touched nothing.
    engine::Flow<> WaitForQuietMoment() const;
    /// Of the menu on top, else of the HUD.
    int TopMenuSortingOrder() const;

    void ShowQuestNotification(QuestNotificationData notification);
    /// It is seen once ShowPendingContructionNotifications is called while no menu is open.
    void AddNewDepartmentBuiltNotification(ZoneQuillanController& zone);
    void ShowPendingContructionNotifications();
    bool IsConstructionNoticeShown() const;

    /// Leaves the game.
    void OnQuitGameConfirmButtonClicked();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void ShowCloseGamePopup() override;
    void OnMenuShowStarted(Menu& menu) override;
    void OnMenuShowFinished(Menu& menu) override;
    void OnMenuHideStarted(Menu& menu) override;
    void OnMenuHideFinished(Menu& menu) override;
    void OnLastMenuClosed() override;
    engine::Flow<> RunAfterMenus();
    void OnTapped(bool) { _timeLastTap = engine::Clock::The().Now(); }
    void OnSwiped(const engine::Gesture&) { OnTapped(true); } // whoever moves the view is busy, too
    void ShowBelowShop(const Menu& shop, bool areSeen) const;
    void HideMainMenuSidebars();
    void ShowMainMenuSidebars();
    void SetSidebarsInteractable(bool interactable) const;

    engine::Ref<engine::CanvasGroup> _mainMenuBottomGroup, _leftSidebarGroup, _rightSidebarGroup;
    engine::Ref<QuestNotificationWidget> _questNotificationWidget;
    engine::Ref<ConstructionNotificationWidget> _constructionNotificationWidget;
    engine::Tween _sidebarsSequence;
    double _timeLastTap = 0;

    engine::Injected<engine::Container> _container;
    engine::Injected<BinaryChoicePopupController> _binaryChoicePopupController;
    engine::Injected<SpecialCriminalMenuController> _specialCriminalMenuController;
    engine::Injected<TravelService> _travelService;
    engine::Injected<GameSystem> _gameSystem;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<ISoundService> _soundService;
};

} // namespace game
