#include "framework/start/restart_manager.h"

#include "engine/base/log.h"
#include "engine/frame.h"

namespace game {

using engine::Clock;
using engine::On;

const auto& restartManagerType = engine::ComponentType::Of<RestartManager>("RestartManager");

void RestartManager::OnMade() {
    _messageBus->SubscribeToGlobalBus(On<&RestartManager::OnSyncError>(*this));
    engine::AppEvents::The().paused.Add(On<&RestartManager::OnApplicationPause>(*this));
}

void RestartManager::Restart() {
    isMinimizedCheckDisabled = isOfferOpen = false;
    SetInactivityCheckDisabled(true);
    restartTasks->StartTasks();
}

bool RestartManager::IsRestarting() const {
    return (restartTasks && restartTasks->IsRunning()) || (inactivityTasks && inactivityTasks->IsRunning());
}

void RestartManager::SetInactivityCheckDisabled(bool disabled) {
    _isInactivityCheckDisabled = disabled;
    if (!disabled) _lastTouchTime = Clock::The().Now();
}

void RestartManager::SetChecksDisabled(bool disabled) {
    isMinimizedCheckDisabled = disabled;
    SetInactivityCheckDisabled(disabled);
}

void RestartManager::OnSyncError(const SyncErrorEvent&) {
    engine::log::Error("Sync Error event received");
    if (!IsRestarting()) Restart(); // more than one call may have gone wrong
}

void RestartManager::OnUpdate() {
    _lastFrame = Clock::The().RealPassed();
    bool wasTouched = false;
    for (const engine::InputEvent& event : engine::Input::The().Events()) wasTouched |= _finger.Follow(event);
    if (_isInactivityCheckDisabled || !_user) return;
    const double now = Clock::The().Now();
    if (wasTouched) _lastTouchTime = now;
    if (_finger.IsDown() || _user->IsTutorialRunning()) return;
    if (now - _lastTouchTime < _kernelSettings->maxInactivityDuration) return;
    _isInactivityCheckDisabled = true;
    inactivityTasks->StartTasks();
}

void RestartManager::OnApplicationPause(bool paused) {
    if (paused) return;
    // A desktop also tells of a return when a window only gets smaller again.
    const double now = Clock::The().RealPassed(), away = now - std::exchange(_lastFrame, now);
    _lastTouchTime = Clock::The().Now();
    if (away < _kernelSettings->maxMinimizedDuration) return;
    if (isMinimizedCheckDisabled || isOfferOpen)
        _messageBus->Notify(ReturnWhileBusyEvent{.SecondsAway = away});
    else
        Restart();
}

} // namespace game
