#pragma once

#include "engine/input/input.h"
#include "framework/start/kernel.h"

namespace game {

/// Something that players, server and game no longer agree on: the game starts over.
struct SyncErrorEvent : IMessageBusEvent {
    int ErrorCode;
};

/// The player is back after long, to a payment, a video or an offer: the game can't just start anew.
struct ReturnWhileBusyEvent : IMessageBusEvent {
    double SecondsAway;
};

/// What the player is doing, as far as it tells whether somebody is there. The inactivity set never runs in a
/// game that binds no IPlayerActivity.
struct IPlayerActivity {
    virtual ~IPlayerActivity() = default;
    virtual bool IsTutorialRunning() const = 0;
};

/// Restarts the game after a synchronisation error and after a long time in the background, and runs the inactivity
/// set when nobody touched the screen for long. What restarting means is said by the sets of tasks.
class RestartManager final : public engine::Component {
public:
    void Restart();
    /// One of the two sets is running.
    bool IsRestarting() const;

    /// Off at the start. Switching it on begins the countdown anew.
    void SetInactivityCheckDisabled(bool disabled);
    void EnableInactivityCheck() { SetInactivityCheckDisabled(false); }
    /// While a payment or a video has the screen, neither a quiet finger nor a long absence says that the player left.
    /// `false` switches the inactivity check on, even if it was off before.
    void SetChecksDisabled(bool disabled);
    bool isMinimizedCheckDisabled = false;
    bool isOfferOpen = false; ///< a new start would take back what is offered: ReturnWhileBusyEvent comes instead

    void List(engine::Fields& f) override { f("restartTasks", restartTasks)("inactivityTasks", inactivityTasks); }
    engine::Ref<TaskManager> restartTasks, inactivityTasks;

private:
    void OnMade() override;
    void OnUpdate() override;
    void OnSyncError(const SyncErrorEvent& event);
    void OnApplicationPause(bool paused);

    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<KernelSettings> _kernelSettings;
    engine::MaybeInjected<IPlayerActivity> _user;
    bool _isInactivityCheckDisabled = true;
    engine::FirstFinger _finger;
    double _lastTouchTime = 0; ///< in seconds
    double _lastFrame = 0;     ///< in real seconds, as they also pass while the device sleeps
};

} // namespace game
