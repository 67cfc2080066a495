#include "ui/menu/widget.h"

namespace game {

void BaseWidget::Initialize() {
    _timeElapsed = 0;
    InitializeInternal();
    SubscribeToEvents();
}

void BaseWidget::SubscribeToEvents() {
    UnSubscribeToEvents();
    SubscribeToEventsInternal();
    _isSubscribedToEvents = true;
}

void BaseWidget::UnSubscribeToEvents() {
    if (_isSubscribedToEvents) UnSubscribeToEventsInternal();
}

void BaseWidget::Dispose() {
    DisposeInternal();
    UnSubscribeToEvents();
}

void BaseWidget::Tick(float deltaTime) {
    _timeElapsed += deltaTime;
    TickInternal(deltaTime);
}

} // namespace game
