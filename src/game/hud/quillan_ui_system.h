#pragma once

#include "framework/fsm.h"
#include "framework/ui/covers/loading_screen.h"
#include "framework/ui/menu/popups.h"
#include "game/hud/notices.h"
#include "game/hud/quillan_main_menu.h"

namespace game {

class CitiesMenuController;
class CriminalArrestedMenuController;
class DialogMenuController;
class WelcomeBackMenuController;
class GameplayEventsListener;
class IncreaseIncomeMenuController;
class InterrogatoryMiniGameMenuController;
class MapMenuController;
class SpecialCriminalMenuController;
class SpecialCriminalSystem;
class TravelService;
class ZoneMenuController;
class ZonesSystem;
struct ITutorialService;

/// The game's menus: it initialises them all, opens them for whoever asks, and says what happens when one comes or goes.
class QuillanUISystem final : public UISystem, public IZoneMenus {
public:
    MenuEvent OnMenuOpen, OnMenuClosed;
    engine::Ref<QuillanMainMenu> quillanMainMenu; ///< the HUD
    engine::Ref<Fsm> _buildZoneFSM;               ///< the effect over what is built; off until somebody plays it

    bool IsAnyMenuVisible() const { return TopMostMenu() != nullptr; }
    /// The player is shown a department that they have just bought.
    bool IsShowingConstruction() const { return _buildZoneFSM && _buildZoneFSM->Host().IsActive(); }
    /// Of the menu on top, else of the HUD.
    int TopMenuSortingOrder() const;

    /// Only of one that is built.
    void ShowZoneMenu(ZoneQuillanController& zone);
    void ShowZoneMenu(std::string_view zoneType) override;
    void ShowSettingsMenu();
    void ShowManagementMenu();
    void ShowIncreaseIncomeMenu();

    void ShowQuestNotification(QuestNotificationData notification);
    /// It is seen once ShowPendingContructionNotifications is called while no menu is open.
    void AddNewDepartmentBuiltNotification(ZoneQuillanController& zone);
    void ShowPendingContructionNotifications();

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
    /// A menu whose file is broken doesn't take the others with it.
    void ForEachController(void (MenuControllerBase::*what)());
    void HideMainMenuSidebars();
    void ShowMainMenuSidebars();
    void SetSidebarsInteractable(bool interactable) const;

    engine::Ref<engine::CanvasGroup> _mainMenuBottomGroup, _leftSidebarGroup, _rightSidebarGroup;
    engine::Ref<QuestNotificationWidget> _questNotificationWidget;
    engine::Ref<ConstructionNotificationWidget> _constructionNotificationWidget;
    engine::Tween _sidebarsSequence;

    engine::Injected<SupportPopupController> _supportPopupController;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<BinaryChoicePopupController> _binaryChoicePopupController;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<SettingsMenuController> _settingsMenuController;
    engine::Injected<ZoneMenuController> _zoneMenuController;
    engine::Injected<ManagementMenuController> _managementMenuController;
    engine::Injected<MapMenuController> _mapMenuController;
    engine::Injected<CitiesMenuController> _citiesMenuController;
    engine::Injected<WelcomeBackMenuController> _welcomeBackMenuController;
    engine::Injected<IncreaseIncomeMenuController> _increaseIncomeMenuController;
    engine::Injected<InterrogatoryMiniGameMenuController> _interrogatoryMenuController;
    engine::Injected<SpecialCriminalMenuController> _specialCriminalMenuController;
    engine::Injected<CriminalArrestedMenuController> _criminalArrestedMenuController;
    engine::Injected<DialogMenuController> _dialogMenuController;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<TravelService> _travelService;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::MaybeInjected<ITutorialService> _tutorialService;
    engine::Injected<ISoundService> _soundService;
};

} // namespace game
