#pragma once

#include "engine/scene/scenes.h"
#include "framework/ui/menu/ui_system.h"

namespace game {

/// What all menu controllers share; derive from MenuController, and bind both halves with BindMenu.
class MenuControllerBase : public engine::Object {
public:
    void Initialize();
    /// Ends the flows that it still runs, and with them whoever waits for one.
    void Dispose();
    void Prepare() { View().Prepare(); }
    void SubscribeToEvents();
    void UnSubscribeToEvents();
    /// As its object is called.
    const std::string& MenuName() { return View().Host().Name(); }

    /// Waits until a hide that is under way has ended, then asks the stack to open the menu. Over as soon as that is
    /// asked, before the menu appears.
    engine::Flow<> ShowMenu();
    /// Waits until the menu has appeared, then asks the stack to close the menu on top, unless its own is closed.
    engine::Flow<> HideMenu();

protected:
    virtual void InitializeInternal() {}
    virtual void DisposeInternal() {}
    /// To the services that it needs while its menu is open.
    virtual void SubscribeToEventsInternal() {}
    virtual void UnSubscribeToEventsInternal() {}
    virtual void PreShow() {}  ///< before the menu is put on the stack
    virtual void PostShow() {} ///< the menu has appeared
    virtual void PreHide() {}  ///< before the stack is asked
    virtual void PostHide() {} ///< right after it was asked

    /// Waits until the menu neither comes nor goes. One that goes still shows what it was opened with.
    engine::Flow<> WaitUntilSettled();

    static constexpr double pollInterval = 0.1; ///< seconds between two looks at a menu that is waited for

    engine::Injected<UISystem> _uiSystem;

private:
    virtual Menu& View() = 0;

    bool isSubscribedToEvents = false;
};

/// The other half of a menu: fills its view with data, answers its buttons, and opens and closes it through the stack.
template <class T>
class MenuController : public MenuControllerBase {
protected:
    /// Opens the menu with these data as soon as what it showed before is gone.
    template <class... Data>
    engine::Flow<> ShowMenuWith(Data... data) {
        co_await WaitUntilSettled();
        _menu->SetData(std::move(data)...);
        co_await ShowMenu();
    }

    engine::Injected<T> _menu;

private:
    Menu& View() override { return *_menu; }
};

/// For an installer: all that a scene's UISystem has to know of a menu. The controller answers the others, too.
template <class View, class Controller, class... Others>
void BindMenu(engine::Container& container) {
    container.Bind<View>().From(&engine::InScene<View>);
    container.Bind<Controller, Others..., engine::Each<MenuControllerBase>>().template To<Controller>();
}

} // namespace game
