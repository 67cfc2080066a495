#include "framework/ui/parts/widget.h"

#include "framework/ui/parts/button.h"

namespace game {

void BaseWidget::Initialize() {
    _timeElapsed = 0;
    LetGo();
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
    LetGo();
}

void BaseWidget::Use(ButtonBase& button, const engine::Handler<>& onClick) {
    button.Initialize();
    if (onClick) button.onClick.Add(onClick);
    _buttons.push_back({button, onClick});
}

void BaseWidget::LetGo() {
    for (const auto& leave : std::exchange(_subscriptions, {})) leave();
    for (const auto& [button, onClick] : std::exchange(_buttons, {})) {
        if (!button) continue;
        button->onClick.Remove(onClick);
        button->Dispose();
    }
}

void BaseWidget::Tick(float deltaTime) {
    _timeElapsed += deltaTime;
    TickInternal(deltaTime);
}

} // namespace game
