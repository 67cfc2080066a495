#pragma once

#include "engine/base/handler.h"

namespace engine {

/// The steps of a frame in which systems hook in, always in this order, with or without a window.
enum class Phase {
    Input,     ///< the system's events become input
    Gestures,  ///< gestures over the world; they ask first whether the interface is under the finger
    Interface, ///< events of the interface
    Answers,   ///< answers from outside: web replies, paths
    Update,    ///< components, in hierarchy order
    Moved,     ///< after all moving is done: who touches whom
    Flows,     ///< flows that are due, in the order in which they began to wait
    Tweens,
    Animators, ///< models, what they carry, and what flies about
    FrameEnd,  ///< flows that wait for the end of the frame
    Free,      ///< what was destroyed is freed
    Draw,      ///< if there is a window, or somebody asked for a picture
};

/// What begins in frame N first runs in frame N + 1; only a wait for the end of the frame may end in the same one.
class FrameLoop {
public:
    static FrameLoop& The();

    /// From the next frame on, for as long as the handler's object lives.
    void Add(Phase phase, const Handler<>& handler);
    void Remove(Phase phase, const Handler<>& handler);

    /// One frame, so many real seconds after the last one.
    void Step(double seconds);
    /// Frames a second that a program with a window aims at.
    int targetRate = 60;

private:
    LiveList<Handler<>> _phases[static_cast<size_t>(Phase::Draw) + 1];
};

/// What a phone tells an app, in the order in which the game relies on it.
struct AppEvents {
    static AppEvents& The();

    Event<bool> focused; ///< false: something lies over the game, which still runs
    Event<bool> paused;  ///< true: no frames until it is false again
    Event<> quitting;
};

} // namespace engine
