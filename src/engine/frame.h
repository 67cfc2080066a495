#pragma once

#include "engine/base/handler.h"

namespace engine {

/// The steps of a frame in which systems hook in, always in this order, with or without a window.
enum class Phase {
    Input,     ///< the system's events become input
    Gestures,  ///< before the interface, as a click may take away what the finger has touched
    Interface, ///< events of the interface
    Answers,   ///< answers from outside: web replies, paths
    Update,    ///< components, in hierarchy order
    Moved,     ///< after all moving is done: who touches whom
    Flows,     ///< flows that are due, in the order in which they began to wait
    Tweens,
    Animators, ///< models, what they carry, and what flies about
    FrameEnd,  ///< flows that wait for the end of the frame
    Free,      ///< what was destroyed is freed
    Draw,      ///< if there is a window
};

/// A flow that begins to wait in frame N, and a tween made in it, go on in frame N + 1 at the earliest. Only waits for
/// the end of the frame, or for another flow, may end in the same one.
class FrameLoop {
public:
    static FrameLoop& The();

    /// From now on, so in this very frame if the phase is still to come, for as long as the handler's object lives.
    void Add(Phase phase, const Handler<>& handler);
    void Remove(Phase phase, const Handler<>& handler);

    /// One frame, so many real seconds after the last one. Whoever catches up draws only the last of several.
    void Step(double seconds, bool isDrawn = true);
    /// Frames a second that a program with a window aims at.
    int targetRate = 60;

private:
    LiveList<Handler<>> _phases[static_cast<size_t>(Phase::Draw) + 1];
};

/// What a phone tells an app, and a desktop a window.
struct AppEvents {
    static AppEvents& The();

    Event<bool> focused; ///< false: something lies over the game, which still runs
    Event<bool> paused;  ///< true: no frames until it is false again
    Event<> quitting;
};

} // namespace engine
