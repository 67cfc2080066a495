#pragma once

#include "engine/canvas/canvas.h"
#include "engine/scene/template.h"
#include "engine/tween/tween.h"
#include "framework/message_bus.h"
#include "framework/ui/parts/button.h"

namespace game {

class Menu;
using MenuEvent = engine::Event<Menu&>;

/// The view of a menu, a popup, a loading screen or the HUD: a component beside a canvas and a canvas group. It knows
/// its own state and how it comes and goes, and nothing of other menus; UISystem stacks them. What it shows is never
/// older than a second.
class Menu : public engine::Component {
public:
    MenuEvent onShow; ///< an animated show has finished
    MenuEvent onHide; ///< an animated hide has finished
    MenuEvent onCloseButtonClicked;
    engine::Ref<ButtonBase> closeButton;
    bool mustStayOpen = false; ///< something was asked on it, and it can't be closed before the answer

    bool IsInitialized() const { return _isInitialized; }
    bool IsSubscribedToEvents() const { return _isSubscribedToEvents; }
    /// Shown, also while it hides; not yet while it appears.
    bool IsVisible() const { return _isVisible; }
    /// An animated show or hide runs: from the frame after it was asked for.
    bool IsTransitioning() const { return _isTransitioning; }
    /// From the call that asks for an animated show or hide to its end.
    bool IsShowing() const { return _change == Change::Show; }
    bool IsHiding() const { return _change == Change::Hide; }
    /// True also while another menu covers this one.
    bool HasFocus() const { return _hasFocus; }
    /// A tap may still be the second one on what has opened it.
    bool HasJustOpened() const;
    /// As if it had just opened: a second tap may follow the one that closed a menu over it, or took money beside it.
    void CountAsJustOpened();
    int SortingOrder() const;

    /// Once; again only after Dispose.
    void Initialize();
    /// A transition that still runs is cut short and leaves the menu hidden.
    void Dispose();
    /// Makes in advance what it will show, so that its first opening takes no longer than others.
    void Prepare();
    void SubscribeToEvents();
    void UnSubscribeToEvents();
    void GainFocus();
    void LoseFocus();
    /// Shows everything as it is now: before it appears, as soon as no other menu covers it, and every second from then
    /// on. What changes more often than that is for TickInternal.
    virtual void Refresh() {}

    /// The transition plays by itself from the next frame on. One that is refused only logs, but still completes. Two
    /// that begin in the same frame both play.
    engine::Sequence Show();
    engine::Sequence Hide();
    /// A transition that was asked for before still plays to its end, and the menu is then as that leaves it.
    /// After an animated hide, only an animated show lets the menu's buttons react again.
    void ShowInstantly();
    void HideInstantly();

    /// Puts it on a sorting layer. Canvases and effects inside it keep their distance to it.
    void ChangeSortOrder(std::string_view layerName, int order);
    /// Whoever shows a menu ticks it.
    void Tick(float deltaTime);
    virtual void OnAndroidBackButtonClicked();

    void List(engine::Fields& f) override { f("closeButton", closeButton); }

protected:
    virtual void InitializeInternal() {}
    virtual void DisposeInternal() {}
    virtual void PrepareInternal() { Refresh(); }
    virtual void SubscribeToEventsInternal() {}
    virtual void UnSubscribeToEventsInternal() {}
    /// What moves while it appears and disappears; nothing by default.
    virtual engine::Tween ShowInternal() { return {}; }
    virtual engine::Tween HideInternal() { return {}; }
    virtual void ShowInstantlyInternal() {}
    virtual void HideInstantlyInternal() {}
    // Around every show and hide, instant or not. They also run at start-up, for menus that never were shown.
    virtual void PreShow() {}
    virtual void PostShow() {}
    virtual void PreHide() {}
    virtual void PostHide() {}
    /// Every frame while it is visible.
    virtual void TickInternal(float /*deltaTime*/) {}
    virtual void GainFocusInternal() {}
    virtual void LoseFocusInternal() {}
    virtual void OnCloseButtonClicked() { onCloseButtonClicked.Raise(*this); }

    /// A button that answers as long as the menu has focus. For InitializeInternal.
    void Use(ButtonBase& button, const engine::Handler<>& onClick);
    /// The same for what the message bus tells.
    template <class Event>
    void Subscribe(const engine::Handler<const Event&>& handler) {
        _subscriptions.push_back(
            [this, handler](bool isOn) { isOn ? _messageBus->Subscribe(handler) : _messageBus->UnSubscribe(handler); });
    }

    engine::CanvasGroup& Group() const { return *_canvasGroup; }
    /// Seconds it has been ticked since its last animated show.
    float VisibleElapsedTime() const { return _visibleElapsedTime; }

private:
    enum class Change { None, Show, Hide };
    struct UsedButton {
        engine::Ref<ButtonBase> button;
        engine::Handler<> onClick;
    };

    engine::Sequence Refuse(const char* why) const;
    engine::Sequence Play(Change change);
    void StartShow();
    void EndShow();
    void StartHide();
    void EndHide();

    engine::Ref<engine::Canvas> _canvas;
    engine::Ref<engine::CanvasGroup> _canvasGroup;
    std::vector<UsedButton> _buttons;
    std::vector<std::function<void(bool isOn)>> _subscriptions;
    engine::Injected<IMessageBus> _messageBus;
    engine::Tween _transition;
    Change _change = Change::None;
    bool _isInitialized = false;
    bool _isSubscribedToEvents = false;
    bool _isVisible = false;
    bool _isTransitioning = false;
    bool _hasFocus = false;
    float _visibleElapsedTime = 0;
    double _timeShown = -1;  ///< seconds since the start at its last animated show's end, or at CountAsJustOpened
    float _sinceRefresh = 0; ///< seconds
};

} // namespace game
