#include "game/hud/quillan_ui_system.h"

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/input/gestures.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/cases/criminal_cases_ui_settings.h"
#include "game/city/travel.h"
#include "game/game_system.h"
#include "game/hud/settings_menu.h"
#include "game/hud/ui_fx_service.h"
#include "game/lessons/tutorial.h"
#include "game/quests/gameplay_events.h"
#include "game/wanted/special_criminal_menu.h"

namespace game {

class NoAdsPrompt;
class SpecialCriminalSystem;
struct IRotatingEventsService;

namespace {

const auto uiSystem = engine::ComponentType::Of<QuillanUISystem>("QuillanUISystem");

constexpr float sidebarsAway = 200; // while a menu is open
constexpr const char* belowShop = "below the shop";
constexpr double idle = 1.5; // seconds without a touch

const engine::Installer installer("UIGameInstaller", [](engine::Container& container) {
    container.Bind<QuillanUISystem, UISystem>().From(&engine::InScene<QuillanUISystem>);
    container.Bind<QuillanMainMenu>().From(&engine::InScene<QuillanMainMenu>);
    container.Bind<UIFxService>().From(&engine::InScene<UIFxService>);
    container.Bind<CriminalCasesUISettings>().To<CriminalCasesUISettings>();
    BindMenu<SettingsMenu, SettingsMenuController>(container);
});

} // namespace

void QuillanUISystem::List(engine::Fields& f) {
    UISystem::List(f);
    f("quillanMainMenu", quillanMainMenu)("_mainMenuBottomGroup", _mainMenuBottomGroup);
    f("_leftSidebarGroup", _leftSidebarGroup)("_rightSidebarGroup", _rightSidebarGroup);
    f("_questNotificationWidget", _questNotificationWidget);
    f("_constructionNotificationWidget", _constructionNotificationWidget)("_buildZoneFSM", _buildZoneFSM);
}

// Beginning and end

void QuillanUISystem::InitializeInternal() {
    engine::Pointers::The().tapped.Add(engine::On<&QuillanUISystem::OnTapped>(*this));
    engine::Gestures::The().swipe.Add(engine::On<&QuillanUISystem::OnSwiped>(*this));
    engine::Gestures::The().pinch.Add(engine::On<&QuillanUISystem::OnSwiped>(*this)); // also the mouse's wheel
    if (_buildZoneFSM) _buildZoneFSM->Initialize();
    ShowMainMenuSidebars(); // the player may have travelled from a menu
    _sidebarsSequence.Complete();
}

void QuillanUISystem::DisposeInternal() {
    engine::Pointers::The().tapped.Remove(engine::On<&QuillanUISystem::OnTapped>(*this));
    engine::Gestures::The().swipe.Remove(engine::On<&QuillanUISystem::OnSwiped>(*this));
    engine::Gestures::The().pinch.Remove(engine::On<&QuillanUISystem::OnSwiped>(*this));
    if (_buildZoneFSM) {
        _buildZoneFSM->Dispose();
        _buildZoneFSM->Host().SetActive(false); // else IsShowingConstruction stays true until the next purchase
    }
    engine::Tweens::The().Kill(belowShop);
    for (const Menu* menu : _menusContainer->Host().AllBelow<Menu>()) // a journey ends all of them at once
        if (IsOnStack(*menu)) menu->Host().Need<engine::CanvasGroup>().SetAlpha(1);
}

/// The shop leaves the counters in view: a menu below it would cover them, and stand out above it.
void QuillanUISystem::ShowBelowShop(const Menu& shop, bool areSeen) const {
    for (Menu* menu : _menusContainer->Host().AllBelow<Menu>()) {
        auto& group = menu->Host().Need<engine::CanvasGroup>();
        // What was hidden may be closed together with the shop, as at the end of a live event.
        const bool isBelow = areSeen ? !group.blocksRaycasts : IsOnStack(*menu);
        if (menu == &shop || !isBelow || !menu->IsVisible()) continue; // another finger may open one above it
        group.blocksRaycasts = areSeen;
        engine::Animate(group, &engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha, areSeen ? 1.0f : 0.0f,
                        UIAnimations::usualDuration)
            .SetId(belowShop);
    }
}

bool QuillanUISystem::IsStationInView() const {
    const Menu* top = TopMostMenu();
    if (!top) return !_specialCriminalMenuController->IsArresting();
    return top->Host().Name() == "ZoneMenu" || top->Host().Name() == "DialogMenu";
}

bool QuillanUISystem::IsPlayerFree() const {
    const bool isLearning = _tutorialService->IsAnyTutorialRunning();
    return _gameSystem->IsPlaying() && !IsAnyMenuVisible() && !IsCovered() && !_travelService->IsTraveling() &&
           !_specialCriminalMenuController->IsArresting() && !IsShowingConstruction() && !isLearning;
}

bool QuillanUISystem::IsPlayerIdle() const {
    return IsPlayerFree() && engine::Clock::The().Now() - _timeLastTap >= idle;
}

engine::Flow<> QuillanUISystem::WaitForLastTap() const {
    do co_await engine::Seconds(idle);
    while (!IsPlayerIdle());
}

engine::Flow<> QuillanUISystem::WaitForQuietMoment() const {
    constexpr double pause = 0.5, quiet = 5; // seconds
    for (double free = 0; free < quiet; free += pause) {
        co_await engine::Seconds(pause);
        const bool isBusy = !IsPlayerFree() || engine::Clock::The().Now() - _timeLastTap <= pause;
        if (isBusy || !_gameplayEventsListener->HasPlayerActed()) free = 0;
    }
}

int QuillanUISystem::TopMenuSortingOrder() const {
    const Menu* top = TopMostMenu();
    return (top ? top : quillanMainMenu.Get())->SortingOrder();
}

void QuillanUISystem::ShowCloseGamePopup() {
    if (_specialCriminalMenuController->IsArresting()) return; // not over the film
    _binaryChoicePopupController->ShowMenu(engine::Text("UI_WARNING"), engine::Text("UI_ARE_YOU_SURE"),
                                           [this] { OnQuitGameConfirmButtonClicked(); });
}

void QuillanUISystem::OnQuitGameConfirmButtonClicked() {
    engine::AppEvents::The().quitting.Raise();
}

// Notices

void QuillanUISystem::ShowQuestNotification(QuestNotificationData notification) {
    _questNotificationWidget->SetData(std::move(notification));
}
void QuillanUISystem::AddNewDepartmentBuiltNotification(ZoneQuillanController& zone) {
    _constructionNotificationWidget->AddNotification(zone);
}
void QuillanUISystem::ShowPendingContructionNotifications() {
    if (_specialCriminalMenuController->IsArresting()) return; // not over the film
    _constructionNotificationWidget->ShowPendingNotification();
}

bool QuillanUISystem::IsConstructionNoticeShown() const {
    return _constructionNotificationWidget->IsShown();
}

// Menus that come and go

void QuillanUISystem::OnMenuShowStarted(Menu& menu) {
    if (menu.Host().Name() == "ShopMenu") {
        ShowBelowShop(menu, false);
        ShowMainMenu(); // not there yet while the player reads what happened in their absence
    }
    _soundService->PlaySound(Sounds::OpenMenu);
    HideMainMenuSidebars();
}

void QuillanUISystem::OnMenuShowFinished(Menu& menu) {
    _gameplayEventsListener->OnMenuOpen(menu);
}

void QuillanUISystem::OnMenuHideStarted(Menu& menu) {
    if (menu.Host().Name() == "ShopMenu") ShowBelowShop(menu, true);
    _soundService->PlaySound(Sounds::CloseMenu);
    if (Menu* below = TopMostMenu())
        below->CountAsJustOpened();
    else
        ShowMainMenuSidebars();
}

void QuillanUISystem::OnMenuHideFinished(Menu& menu) {
    _gameplayEventsListener->OnMenuClosed(menu);
}

void QuillanUISystem::OnLastMenuClosed() {
    RunAfterMenus().Detach();
}

engine::Flow<> QuillanUISystem::RunAfterMenus() {
    co_await engine::EndOfFrame(); // one menu may have made room for another
    if (IsAnyMenuVisible() || _travelService->IsTraveling() || _specialCriminalMenuController->IsArresting()) co_return;
    const auto ask = [this](auto& part) {
        if (!IsAnyMenuVisible()) part.OnLastMenuClosed(); // else they are asked again when that one is closed
    };
    ForParts<AfterMenus, SpecialCriminalSystem, NoAdsPrompt, ITutorialService>(*_container, ask);
    ShowPendingContructionNotifications();
    ForParts<AfterMenus, IRotatingEventsService>(*_container, ask);
}

/// A finger that is still on a button there presses nothing more once they go.
void QuillanUISystem::SetSidebarsInteractable(bool interactable) const {
    for (const auto& sidebar : {_mainMenuBottomGroup, _leftSidebarGroup, _rightSidebarGroup})
        sidebar->interactable = interactable;
}

void QuillanUISystem::HideMainMenuSidebars() {
    _sidebarsSequence.Complete();
    SetSidebarsInteractable(false);
    engine::Sequence sequence(*this);
    sequence.Append(UIAnimations::DisappearVertical(*_mainMenuBottomGroup, 0, -sidebarsAway));
    sequence.Join(UIAnimations::DisappearHorizontal(*_leftSidebarGroup, 0, -sidebarsAway));
    sequence.Join(UIAnimations::DisappearHorizontal(*_rightSidebarGroup, 0, sidebarsAway));
    _sidebarsSequence = sequence;
}

void QuillanUISystem::ShowMainMenuSidebars() {
    _sidebarsSequence.Complete();
    quillanMainMenu->CountAsJustOpened();
    _mainMenuBottomGroup->interactable = true;
    engine::Sequence sequence(*this);
    sequence.Append(UIAnimations::AppearVertical(*_mainMenuBottomGroup, -sidebarsAway, 0));
    sequence.Join(UIAnimations::AppearHorizontal(*_leftSidebarGroup, -sidebarsAway, 0));
    sequence.Join(UIAnimations::AppearHorizontal(*_rightSidebarGroup, sidebarsAway, 0));
    // Not before: a button lies where menus are closed, and some people tap twice.
    sequence.AppendCallback([this] { SetSidebarsInteractable(true); });
    _sidebarsSequence = sequence;
}

} // namespace game
