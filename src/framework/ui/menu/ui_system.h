#pragma once

#include <functional>

#include "framework/ui/menu/menu.h"

namespace game {

class FilteredInputModule;
class MenuControllerBase;

/// Stands over everything while it is active, so nothing behind it may react.
struct ICover {
    virtual ~ICover() = default;
};

/// The menus of a scene: the HUD, which is always below, and a stack of menus over it, each drawn above the one before.
/// They sign up by BindMenu, and begin and end with it.
/// The stack changes within the call that asks for it; focus, sorting and looks follow from the next frame on.
class UISystem : public engine::Component {
public:
    void Initialize();
    /// Whatever is still open goes with it; Initialize begins with an empty stack.
    void Dispose();
    /// Once the menus have something to show, while nobody sees it yet.
    void PrepareMenus();
    /// Every frame, also while the game is paused.
    void Tick(float deltaTime);

    // What can't be done is refused: it only logs, and the transition still completes.

    engine::Sequence ShowMenu(Menu& menu);
    /// Only the menu on top can be hidden.
    engine::Sequence HideMenu(Menu& menu);
    void HideTopMostMenu();
    /// By the name of its object; null if there is none.
    MenuControllerBase* FindMenu(std::string_view name) const;
    /// As if the player had pressed a button for it.
    void Open(std::string_view name) const;
    bool IsOnStack(const Menu& menu) const;
    /// None while no menu is open.
    Menu* TopMostMenu() const { return _menusStack.empty() ? nullptr : _menusStack.back().Get(); }

    /// By a loading screen, or by a message that stops the game.
    static bool IsCovered();

    // The shape of the screen

    static bool HasNotch() { return HasLargeSafeAreaAtTop(); }
    /// The screen loses more at its top than an ordinary frame takes.
    static bool HasLargeSafeAreaAtTop();
    /// As narrow as those that have a notch.
    static bool IsScreenIphoneXResolution();
    /// The pixels that are lost to notches and corners.
    static float CalculateSafeResolutionVerticalDelta();
    static float CalculateSafeResolutionHorizontalDelta();

    // While the main menu appears it can't be hidden, and the other way round; `onFinished` is called all the same.

    void ShowMainMenu(std::function<void()> onFinished = {});
    /// Over when the main menu is gone.
    engine::Flow<> HideMainMenu(std::function<void()> onFinished = {});

    void List(engine::Fields& f) override;
    void OnMade() override;

protected:
    /// Lays the top bar and the menus out for screens with a notch, where the bar starts at the safe area's edge, and
    /// for those without, where it moves up by the room that a notch would take.
    virtual void AdjustForNotch();
    /// The back key was pressed with no menu open.
    virtual void ShowCloseGamePopup() {}
    virtual void InitializeInternal() {}
    virtual void DisposeInternal() {}
    virtual void TickInternal(float /*deltaTime*/) {}
    virtual void OnMenuShowStarted(Menu& /*menu*/) {}
    virtual void OnMenuShowFinished(Menu& /*menu*/) {} ///< it has focus
    /// The top menu is already the one below it.
    virtual void OnMenuHideStarted(Menu& /*menu*/) {}
    virtual void OnMenuHideFinished(Menu& /*menu*/) {}
    /// The stack has just become empty; the last menu has yet to disappear.
    virtual void OnLastMenuClosed() {}

    int _menusInitialSortOrder = 100;
    engine::Ref<engine::Rect> _uiContainer, _menusContainer, _topBarRect;
    engine::Ref<Menu> _mainMenu;
    engine::Injected<FilteredInputModule> _inputModule;

private:
    /// A menu whose file is broken doesn't take the others with it.
    void ForEachMenu(void (MenuControllerBase::*what)()) const;
    void OnMenuCloseButtonClicked(Menu& menu);
    void Report(engine::Json& menus);

    engine::Injected<engine::Container> _container;
    std::vector<engine::Ref<Menu>> _menusStack; // the last one is on top
};

} // namespace game
