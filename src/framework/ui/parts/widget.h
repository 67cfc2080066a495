#pragma once

#include <functional>
#include <vector>

#include "engine/scene/component.h"
#include "framework/message_bus.h"

namespace game {

class ButtonBase;

/// A part of a menu or of the HUD. Its owner initialises, ticks and disposes it. Unlike a menu it listens to events
/// from its initialisation on.
class BaseWidget : public engine::Component {
public:
    void Initialize();
    void SubscribeToEvents();
    void UnSubscribeToEvents();
    virtual void Dispose();
    void Tick(float deltaTime);

protected:
    virtual void InitializeInternal() {}
    virtual void DisposeInternal() {}
    virtual void SubscribeToEventsInternal() {}
    /// Also called when nothing is subscribed any more.
    virtual void UnSubscribeToEventsInternal() {}
    virtual void TickInternal(float /*deltaTime*/) {}

    /// Initialises a button, answers its clicks, and lets go of it when the widget is disposed. For InitializeInternal.
    void Use(ButtonBase& button, const engine::Handler<>& onClick = {});

    /// Listens to the message bus until the widget is disposed: `Subscribe(On<&MoneyWidget::OnMoney>(*this))`. For
    /// InitializeInternal.
    template <class Event>
    void Subscribe(const engine::Handler<const Event&>& handler) {
        _messageBus->Subscribe(handler);
        _subscriptions.push_back([this, handler] { _messageBus->UnSubscribe(handler); });
    }

    /// Seconds it has been ticked since it was initialised.
    float TimeElapsed() const { return _timeElapsed; }

private:
    struct UsedButton {
        engine::Ref<ButtonBase> button;
        engine::Handler<> onClick;
    };
    void LetGo();

    std::vector<UsedButton> _buttons;
    std::vector<std::function<void()>> _subscriptions; // each leaves the bus
    engine::Injected<IMessageBus> _messageBus;
    bool _isSubscribedToEvents = false; // stays true from the first time on
    float _timeElapsed = 0;
};

} // namespace game
