#include "framework/ui/menu/menu_controller.h"

namespace game {

void MenuControllerBase::Initialize() {
    View().Initialize();
    InitializeInternal();
    View().HideInstantly();
}

void MenuControllerBase::Dispose() {
    engine::StopAllOf(*this);
    UnSubscribeToEvents();
    DisposeInternal();
    View().Dispose();
}

void MenuControllerBase::SubscribeToEvents() {
    UnSubscribeToEvents();
    SubscribeToEventsInternal();
    isSubscribedToEvents = true;
}

void MenuControllerBase::UnSubscribeToEvents() {
    if (!isSubscribedToEvents) return;
    UnSubscribeToEventsInternal();
    isSubscribedToEvents = false;
}

engine::Flow<> MenuControllerBase::WaitUntilSettled() {
    while (View().IsTransitioning() || View().IsHiding()) co_await engine::Seconds(pollInterval);
}

engine::Flow<> MenuControllerBase::ShowMenu() {
    co_await WaitUntilSettled();
    PreShow();
    SubscribeToEvents();
    _uiSystem->ShowMenu(View()).OnComplete([this] { PostShow(); });
}

engine::Flow<> MenuControllerBase::HideMenu() {
    while (View().IsTransitioning() || View().IsShowing()) co_await engine::Seconds(pollInterval);
    PreHide();
    UnSubscribeToEvents();
    if (_uiSystem->IsOnStack(View())) _uiSystem->HideTopMostMenu(); // else it was closed already
    PostHide();
}

} // namespace game
