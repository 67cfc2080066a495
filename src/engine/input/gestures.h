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
    bool isOfSeveral = false; ///< more than one finger has been down since the first one came
};

/// Gestures over the world and over the interface. Listeners tell them apart by `beganOnInterface`, since what was
/// touched may be gone by now. A finger on the world and one on the interface make no gesture together. A notch of the
/// mouse's wheel is a short series of pinches, unless the interface takes it.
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
    };
    /// The fingers on the world, or those on the interface.
    struct Hand {
        bool isOnInterface;
        std::vector<Touch> touches{};
        glm::vec2 reported{0}; // where the first finger was last seen
        float distance = 0;    // between the first two
        bool isSwiping = false;
        bool mayBeTap = false;
        bool hadSeveral = false;

        std::vector<Touch>::iterator Find(int finger);
        Gesture Now(const Touch& touch) const;
    };

    void Press(const InputEvent& event);
    void Release(Hand& hand, int finger);
    void Cancel();
    void ReportMoves(Hand& hand);
    void Pinch(float change, Gesture gesture);
    void Roll();

    Hand _hands[2] = {{.isOnInterface = false}, {.isOnInterface = true}};
    float _rolling = 0; // what the wheel has yet to do
    glm::vec2 _rolledAt{0};
};

} // namespace engine
