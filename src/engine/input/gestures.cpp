#include "engine/input/gestures.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/input/input.h"

namespace engine {

constexpr float notchesAcross = 12; // that make a pinch as wide as the screen
constexpr float rollSpeed = 12;     // shares of what is left, a second

namespace {

/// A listener that fails keeps nobody from the rest of the frame's input.
void Tell(Event<const Gesture&>& event, const Gesture& gesture) {
    Guarded("gesture", [&] { event.Raise(gesture); });
}

} // namespace

Gestures& Gestures::The() {
    static Gestures gestures;
    return gestures;
}

void Gestures::Recognise() {
    for (const InputEvent& event : Input::The().Events()) {
        using Kind = InputEvent::Kind;
        if (event.kind == Kind::Down) Press(event);
        if (event.kind == Kind::Cancel) Cancel();
        if (event.kind == Kind::Wheel && !Canvases::The().ObjectAt(event.position)) {
            _rolling += event.wheel * Screen::The().Size().x / notchesAcross;
            _rolledAt = event.position;
        }
        for (Hand& hand : _hands) {
            const auto touch = hand.Find(event.finger);
            if (touch == hand.touches.end() || (event.kind != Kind::Move && event.kind != Kind::Up)) continue;
            touch->position = event.position;
            if (event.kind == Kind::Move) continue;
            ReportMoves(hand);
            Release(hand, event.finger);
        }
    }
    for (Hand& hand : _hands) ReportMoves(hand);
    Roll();
}

void Gestures::Roll() {
    if (pinchIn.IsEmpty() && pinchOut.IsEmpty()) _rolling = 0; // not for whoever listens later
    if (_rolling == 0) return;
    const float share = std::abs(_rolling) < 1 ? 1 : 1 - std::exp(-rollSpeed * Clock::The().Delta());
    const float step = _rolling * share;
    _rolling -= step;
    Pinch(step, {_rolledAt, _rolledAt, 2});
    Tell(pinchEnd, {_rolledAt, _rolledAt, 0});
}

std::vector<Gestures::Touch>::iterator Gestures::Hand::Find(int finger) {
    return std::ranges::find(touches, finger, &Touch::finger);
}

Gesture Gestures::Hand::Now(const Touch& touch) const {
    return {.position = touch.position,
            .startPosition = touch.start,
            .touchCount = static_cast<int>(touches.size()),
            .beganOnInterface = isOnInterface,
            .isOfSeveral = hadSeveral};
}

void Gestures::Press(const InputEvent& event) {
    for (Hand& hand : _hands)
        if (hand.Find(event.finger) != hand.touches.end()) return;
    Hand& hand = _hands[Canvases::The().ObjectAt(event.position) != nullptr];
    ReportMoves(hand);
    auto& touches = hand.touches;
    hand.mayBeTap = touches.empty();
    hand.hadSeveral = !touches.empty();
    touches.push_back({event.finger, event.position, event.position});
    if (touches.size() == 1) hand.reported = event.position;
    if (touches.size() == 2) hand.distance = glm::distance(touches[0].position, touches[1].position);
}

void Gestures::Release(Hand& hand, int finger) {
    auto& touches = hand.touches;
    const auto touch = hand.Find(finger);
    const Gesture gesture = hand.Now(*touch);
    touches.erase(touch);
    if (touches.size() == 1) Tell(pinchEnd, gesture);
    if (std::exchange(hand.isSwiping, false)) Tell(swipeEnd, gesture);
    if (touches.empty() && hand.mayBeTap) Tell(simpleTap, gesture);
    if (!touches.empty()) touches[0].start = hand.reported = touches[0].position; // what remains begins anew
    if (touches.size() >= 2) hand.distance = glm::distance(touches[0].position, touches[1].position);
}

void Gestures::Cancel() {
    _rolling = 0;
    for (Hand& hand : _hands) {
        hand.mayBeTap = false;
        while (!hand.touches.empty()) Release(hand, hand.touches.back().finger);
    }
}

void Gestures::ReportMoves(Hand& hand) {
    const auto& touches = hand.touches;
    if (touches.empty()) return;
    const Touch first = touches[0];
    if (glm::distance(first.position, first.start) > Screen::The().DragThreshold()) hand.mayBeTap = false;
    if (!hand.mayBeTap && first.position != hand.reported) {
        hand.reported = first.position;
        Tell(std::exchange(hand.isSwiping, true) ? swipe : swipeStart, hand.Now(first));
    }
    if (touches.size() < 2) return;
    const float distance = glm::distance(touches[0].position, touches[1].position);
    Gesture gesture = hand.Now(first);
    gesture.position = (touches[0].position + touches[1].position) / 2.0f;
    Pinch(distance - std::exchange(hand.distance, distance), gesture);
}

void Gestures::Pinch(float change, Gesture gesture) {
    if (change == 0) return;
    gesture.deltaPinch = std::abs(change);
    Tell(pinch, gesture);
    Tell(change > 0 ? pinchOut : pinchIn, gesture);
}

} // namespace engine
