#include "engine/frame.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/flow/flow.h"
#include "engine/input/gestures.h"
#include "engine/input/pointer.h"
#include "engine/scene/collider.h"
#include "engine/scene/scenes.h"
#include "engine/tween/tween.h"
#include "engine/world/model_view.h"
#include "engine/world/particles.h"

namespace engine {
namespace {

/// What the engine itself does in a phase, after all who hook in.
void RunOwnStep(Phase phase) {
    if (phase == Phase::Input) Input::The().Begin();
    if (phase == Phase::Gestures) Gestures::The().Recognise();
    if (phase == Phase::Interface) Pointers::The().Dispatch();
    if (phase == Phase::Update) Scenes::The().Update();
    if (phase == Phase::Moved) Collider::MeetAll();
    if (phase == Phase::Flows) Flows::The().Resume();
    if (phase == Phase::Tweens) Tweens::The().Step();
    if (phase == Phase::Animators) {
        Animator::StepAll();
        ModelView::MoveParts();
        Particles::StepAll();
    }
    if (phase == Phase::FrameEnd) Flows::The().ResumeFrameEnd();
    if (phase == Phase::Free) FreeDestroyed();
}

} // namespace

FrameLoop& FrameLoop::The() {
    static FrameLoop loop;
    return loop;
}

void FrameLoop::Add(Phase phase, const Handler<>& handler) {
    _phases[static_cast<size_t>(phase)].Add(handler);
}
void FrameLoop::Remove(Phase phase, const Handler<>& handler) {
    _phases[static_cast<size_t>(phase)].RemoveFirst([&](const auto& other) { return other == handler; });
}

void FrameLoop::Step(double seconds, bool isDrawn) {
    Clock::The().Step(seconds);
    for (size_t i = 0; i < std::size(_phases); ++i) {
        if (!isDrawn && static_cast<Phase>(i) == Phase::Draw) continue;
        _phases[i].Walk([](const Handler<>& handler) { Guarded("frame", handler); });
        Guarded("frame", [i] { RunOwnStep(static_cast<Phase>(i)); });
    }
}

AppEvents& AppEvents::The() {
    static AppEvents events;
    return events;
}

} // namespace engine
