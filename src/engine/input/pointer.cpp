#include "engine/input/pointer.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scenes.h"

namespace engine {

constexpr double doubleClick = 0.3; // seconds

SceneObject* PointerListener::Above(SceneObject& object) {
    for (SceneObject* above = &object; above; above = above->Parent())
        if (above->Get<PointerListener>()) return above;
    return nullptr;
}

Pointers& Pointers::The() {
    static Pointers pointers;
    return pointers;
}

bool Pointers::IsOverInterface(const glm::vec2& pixels) {
    return Canvases::The().ObjectAt(pixels) != nullptr;
}

Pointers::State& Pointers::StateOf(const InputEvent& event) {
    for (State& state : _states)
        if (state.pointer.finger == event.finger) return state;
    State& state = _states.emplace_back();
    state.pointer.finger = event.finger;
    state.pointer.position = event.position;
    return state;
}

void Pointers::Dispatch() {
    for (const InputEvent& event : Input::The().Events()) {
        using Kind = InputEvent::Kind;
        if (event.kind == Kind::KeyDown || event.kind == Kind::KeyUp) continue;
        State& state = StateOf(event);
        state.pointer.delta = event.position - state.pointer.position;
        state.pointer.position = event.position;
        if (event.kind == Kind::Down) Press(state);
        if (event.kind == Kind::Move) Move(state);
        if (event.kind == Kind::Up) Release(state);
        if (event.kind == Kind::Wheel) {
            state.pointer.wheel = event.wheel;
            Send(Canvases::The().ObjectAt(event.position), &PointerListener::OnScroll, state.pointer);
        }
    }
}

/// From an object upwards to the first one that uses it, which is returned.
SceneObject* Pointers::Send(SceneObject* from, Listener what, Pointer& pointer) const {
    pointer.isUsed = false;
    for (Ref<SceneObject> object = from; object; object = object->Parent()) {
        const Ref<SceneObject> here = object;
        if (!here->Get<PointerListener>()) continue;
        if (allows && !allows(*here)) return nullptr;
        Tell(here, what, pointer);
        if (pointer.isUsed || !here) return here.Get();
    }
    return nullptr;
}

void Pointers::Tell(const Ref<SceneObject>& object, Listener what, Pointer& pointer) const {
    if (!object) return;
    for (size_t i = 0; i < object->Components().size(); ++i) {
        Component& component = *object->Components()[i];
        auto* listener = dynamic_cast<PointerListener*>(&component);
        if (listener && component.IsActive()) Guarded(object->Name(), [&] { (listener->*what)(pointer); });
        if (!object) return;
    }
}

void Pointers::Hover(State& state, SceneObject* object) {
    if (state.hovered == object) return;
    Tell(state.hovered, &PointerListener::OnPointerExit, state.pointer);
    state.hovered = object;
    if (object && (!allows || allows(*object))) Tell(object, &PointerListener::OnPointerEnter, state.pointer);
}

void Pointers::Press(State& state) {
    SceneObject* touched = Canvases::The().ObjectAt(state.pointer.position);
    state.isDown = true;
    state.hasMoved = false;
    state.touched = touched;
    state.pointer.pressPosition = state.pointer.position;
    if (!touched) return;
    Hover(state, PointerListener::Above(*touched));
    state.clicked = PointerListener::Above(*touched);
    state.pressed = Send(touched, &PointerListener::OnPointerDown, state.pointer);
}

void Pointers::Move(State& state) {
    if (!state.isDown) {
        SceneObject* touched = Canvases::The().ObjectAt(state.pointer.position);
        Hover(state, touched ? PointerListener::Above(*touched) : nullptr);
        return;
    }
    if (!state.hasMoved) {
        if (glm::distance(state.pointer.position, state.pointer.pressPosition) <= Screen::The().Slip()) return;
        state.hasMoved = true;
        state.dragged = Send(state.touched.Get(), &PointerListener::OnBeginDrag, state.pointer);
        if (state.dragged && state.dragged != state.pressed) { // a list that is moved under the finger: no click
            Tell(state.pressed, &PointerListener::OnPointerUp, state.pointer);
            state.pressed = state.clicked = nullptr;
        }
    }
    Tell(state.dragged, &PointerListener::OnDrag, state.pointer);
}

void Pointers::Release(State& state) {
    if (!std::exchange(state.isDown, false)) return;
    SceneObject* touched = Canvases::The().ObjectAt(state.pointer.position);
    SceneObject* listening = touched ? PointerListener::Above(*touched) : nullptr;
    const Ref<SceneObject> clicked = listening && state.clicked == listening ? touched : nullptr;
    const Ref<SceneObject> under = touched;
    Tell(state.pressed, &PointerListener::OnPointerUp, state.pointer);
    if (clicked) {
        const double now = Clock::The().Now();
        state.pointer.clickCount =
            now - std::exchange(state.lastClick, now) < doubleClick ? state.pointer.clickCount + 1 : 1;
        Send(clicked.Get(), &PointerListener::OnPointerClick, state.pointer);
    } else if (state.dragged && under) {
        Send(under.Get(), &PointerListener::OnDrop, state.pointer);
    }
    Tell(state.dragged, &PointerListener::OnEndDrag, state.pointer);
    state.pressed = state.clicked = state.dragged = state.touched = nullptr;
    if (state.pointer.finger != InputEvent::mouse) Hover(state, nullptr);
}

Pointers::TapPlace Pointers::FindTapPlace(std::string_view name) {
    SceneObject* found = nullptr;
    Scenes::The().Root().Visit(Include::Active, [&](SceneObject& object) {
        if (object.Name() == name && object.GetRect()) found = &object;
        return found != nullptr;
    });
    if (!found) return {{}, "there is no element " + std::string(name)};
    const auto corners = found->GetRect()->Corners();
    const glm::vec2 middle = (corners[0] + corners[2]) * 0.5f;
    SceneObject* touched = Canvases::The().ObjectAt(middle);
    const glm::vec2 screen = Screen::The().Size();
    if (middle.x < 0 || middle.y < 0 || middle.x >= screen.x || middle.y >= screen.y)
        return {middle, std::string(name) + " is outside the screen"};
    if (!touched) return {middle, std::string(name) + " can't be touched"};
    if (touched != found && !touched->IsBelow(*found) && !found->IsBelow(*touched))
        return {middle, std::string(name) + " is covered by " + touched->Path()};
    return {middle, {}};
}

} // namespace engine
