#pragma once

#include "engine/scene/component.h"

namespace game {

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

    /// Seconds it has been ticked since it was initialised.
    float TimeElapsed() const { return _timeElapsed; }

private:
    bool _isSubscribedToEvents = false; // stays true from the first time on
    float _timeElapsed = 0;
};

} // namespace game
