#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"

/// What machines ask about the live event.
namespace game {
namespace {

struct HasEventGoalToClaim final : engine::Action {
    engine::MachineEvent yesEvent, noEvent;
    engine::Out<bool> storeResult;
    engine::Injected<IRotatingEventsService> _rotatingEvents;

    void List(engine::Parameters& p) override {
        p("yesEvent", yesEvent)("noEvent", noEvent)("storeResult", storeResult);
    }
    void OnEnter() override {
        const RotatingEventController* event = _rotatingEvents->CurrentEvent();
        if (!event) return engine::log::Warning("No current rotating event. Ignoring action HasEventGoalToClaim");
        const bool hasGoal = event->Goals.HasGoalToClaim();
        storeResult = hasGoal;
        Send(hasGoal ? yesEvent : noEvent);
    }
};

const auto hasEventGoalToClaim = engine::ActionType::Of<HasEventGoalToClaim>("HasEventGoalToClaim");

} // namespace
} // namespace game
