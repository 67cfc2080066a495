#pragma once

#include <glm/vec2.hpp>
#include <vector>

#include "engine/base/handler.h"

namespace engine {

struct InputEvent;

/// What one or two fingers do on the screen, in pixels.
struct Gesture {
    glm::vec2 position{0}; ///< of a pinch the middle between its fingers
    glm::vec2 startPosition{0};
    int touchCount = 1;
    float deltaPinch = 0; ///< how far two fingers came closer or moved apart; never negative
    bool beganOnInterface = false;
};

/// Gestures over the world, and over the interface: who listens looks where they began, since that may be gone by now.
/// A notch of the mouse's wheel is a short series of pinches, unless the interface takes it.
class Gestures {
public:
    static Gestures& The();

    Event<const Gesture&> simpleTap; ///< up again where it went down, with one finger
    Event<const Gesture&> swipeStart, swipe, swipeEnd;
    Event<const Gesture&> pinch, pinchIn, pinchOut; ///< first any, then closing or opening
    Event<const Gesture&> pinchEnd;

    /// Reads this frame's input. The frame loop calls it.
    void Recognise();

private:
    struct Touch {
        int finger;
        glm::vec2 start, position;
        bool beganOnInterface;
    };

    void Press(const InputEvent& event);
    void Release(const InputEvent& event);
    void ReportMoves();
    void Pinch(float change, Gesture gesture);
    void Roll();
    Gesture Now(const Touch& touch) const;

    std::vector<Touch> _touches;
    glm::vec2 _reported{0}; // where the first finger was last seen
    float _distance = 0;    // between the first two
    bool _isSwiping = false;
    bool _mayBeTap = false;
    float _rolling = 0; // what the wheel has yet to do
    glm::vec2 _rolledAt{0};
};

} // namespace engine
