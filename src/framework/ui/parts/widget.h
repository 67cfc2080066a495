#pragma once

#include <vector>

#include "engine/scene/component.h"

namespace game {

class ButtonBase;

/// A part of a menu or of the HUD. Its owner initialises, ticks and disposes it. Unlike a menu it listens to events from
/// its initialisation on.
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

    /// Seconds it has been ticked since it was initialised.
    float TimeElapsed() const { return _timeElapsed; }

private:
    struct UsedButton {
        engine::Ref<ButtonBase> button;
        engine::Handler<> onClick;
    };
    void LetGoOfButtons();

    std::vector<UsedButton> _buttons;
    bool _isSubscribedToEvents = false; // stays true from the first time on
    float _timeElapsed = 0;
};

} // namespace game
