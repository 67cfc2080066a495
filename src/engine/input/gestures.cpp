#include "engine/input/gestures.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/canvas/canvas.h"
#include "engine/input/input.h"

namespace engine {

constexpr float notchesAcross = 12; // that make a pinch as wide as the screen
constexpr float rollSpeed = 12;     // the share of a notch that is done in a second, were there no end

Gestures& Gestures::The() {
    static Gestures gestures;
    return gestures;
}

void Gestures::Recognise() {
    for (const InputEvent& event : Input::The().Events()) {
        const auto touch = std::ranges::find(_touches, event.finger, &Touch::finger);
        switch (event.kind) {
            case InputEvent::Kind::Down:
                ReportMoves();
                if (touch == _touches.end()) Press(event);
                break;
            case InputEvent::Kind::Move:
                if (touch != _touches.end()) touch->position = event.position;
                break;
            case InputEvent::Kind::Up:
                if (touch == _touches.end()) break;
                touch->position = event.position;
                ReportMoves();
                Release(event);
                break;
            case InputEvent::Kind::Wheel:
                if (Canvases::The().ObjectAt(event.position)) break;
                _rolling += event.wheel * Screen::The().Size().x / notchesAcross;
                _rolledAt = event.position;
                break;
            default:
                break;
        }
    }
    ReportMoves();
    Roll();
}

void Gestures::Roll() {
    if (_rolling == 0) return;
    const float share = std::abs(_rolling) < 1 ? 1 : 1 - std::exp(-rollSpeed * Clock::The().Delta());
    const float step = _rolling * share;
    _rolling -= step;
    Pinch(step, {_rolledAt, _rolledAt, 2});
    pinchEnd.Raise({_rolledAt, _rolledAt, 0});
}

Gesture Gestures::Now(const Touch& touch) const {
    return {.position = touch.position,
            .startPosition = touch.start,
            .touchCount = static_cast<int>(_touches.size()),
            .beganOnInterface = touch.beganOnInterface};
}

void Gestures::Press(const InputEvent& event) {
    _mayBeTap = _touches.empty();
    const bool isOnInterface = Canvases::The().ObjectAt(event.position) != nullptr;
    _touches.push_back({event.finger, event.position, event.position, isOnInterface});
    if (_touches.size() == 1) _reported = event.position;
    if (_touches.size() == 2) _distance = glm::distance(_touches[0].position, _touches[1].position);
}

void Gestures::Release(const InputEvent& event) {
    const auto touch = std::ranges::find(_touches, event.finger, &Touch::finger);
    const Gesture gesture = Now(*touch);
    _touches.erase(touch);
    if (_touches.size() == 1) pinchEnd.Raise(gesture);
    if (std::exchange(_isSwiping, false)) swipeEnd.Raise(gesture);
    if (_touches.empty() && _mayBeTap) simpleTap.Raise(gesture);
    if (!_touches.empty()) _touches[0].start = _reported = _touches[0].position; // what remains begins anew
    if (_touches.size() >= 2) _distance = glm::distance(_touches[0].position, _touches[1].position);
}

void Gestures::ReportMoves() {
    if (_touches.empty()) return;
    const Touch first = _touches[0];
    if (glm::distance(first.position, first.start) > Screen::The().Slip()) _mayBeTap = false;
    if (!_mayBeTap && first.position != _reported) {
        _reported = first.position;
        const Gesture gesture = Now(first);
        std::exchange(_isSwiping, true) ? swipe.Raise(gesture) : swipeStart.Raise(gesture);
    }
    if (_touches.size() < 2) return;
    const float distance = glm::distance(_touches[0].position, _touches[1].position);
    Gesture gesture = Now(first);
    gesture.position = (_touches[0].position + _touches[1].position) / 2.0f;
    Pinch(distance - std::exchange(_distance, distance), gesture);
}

void Gestures::Pinch(float change, Gesture gesture) {
    if (change == 0) return;
    gesture.deltaPinch = std::abs(change);
    pinch.Raise(gesture);
    (change > 0 ? pinchOut : pinchIn).Raise(gesture);
}

} // namespace engine
