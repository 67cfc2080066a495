#include "engine/input/pointer.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scenes.h"

namespace engine {

namespace {

constexpr double doubleClick = 0.3, hasty = 0.5; // seconds

/// The first such listener on an object that is switched on.
template <class Listener>
Listener* ListenerOn(const SceneObject& object) {
    for (const auto& component : object.Components())
        if (auto* listener = dynamic_cast<Listener*>(component.get()))
            if (component->IsActive() && listener->Listens()) return listener;
    return nullptr;
}

/// The nearest object from here upwards that has one.
template <class Listener>
SceneObject* Nearest(SceneObject* from) {
    while (from && !ListenerOn<Listener>(*from)) from = from->Parent();
    return from;
}

/// Whether a press on it does anything now.
bool Reacts(const Ref<SceneObject>& object) {
    const auto* listener = object ? ListenerOn<PointerListener>(*object) : nullptr;
    return listener && listener->IsInteractable() && CanvasGroup::LetsReact(*object);
}

template <class Listener>
void Tell(const Ref<SceneObject>& object, void (Listener::*what)(Pointer&), Pointer& pointer) {
    for (size_t i = 0; object && i < object->Components().size(); ++i) {
        Component& component = *object->Components()[i];
        auto* listener = dynamic_cast<Listener*>(&component);
        if (listener && component.IsActive()) Guarded(object->Name(), [&] { (listener->*what)(pointer); });
    }
}

} // namespace

Pointers& Pointers::The() {
    static Pointers pointers;
    return pointers;
}

bool Pointers::IsOverInterface(const glm::vec2& pixels) {
    return Canvases::The().ObjectAt(pixels) != nullptr;
}

Pointers::State& Pointers::StateOf(const InputEvent& event) {
    State* free = nullptr;
    for (State& state : _states) {
        if (state.pointer.finger == event.finger) return state;
        if (!state.isDown && state.pointer.finger != InputEvent::mouse) free = &state;
    }
    // Some devices give a finger a new number each time.
    State& state = free && event.finger != InputEvent::mouse ? *free : _states.emplace_back();
    state.pointer.finger = event.finger;
    state.pointer.position = event.position;
    return state;
}

void Pointers::Dispatch() {
    for (const InputEvent& event : Input::The().Events()) {
        using Kind = InputEvent::Kind;
        if (event.kind == Kind::KeyDown || event.kind == Kind::KeyUp || event.kind == Kind::Text) continue;
        if (event.kind == Kind::Cancel) {
            for (State& state : _states) Cancel(state);
            continue;
        }
        State& state = StateOf(event);
        state.pointer.delta = event.position - state.pointer.position;
        state.pointer.position = event.position;
        state.pointer.over = Canvases::The().ObjectAt(event.position);
        if (event.kind == Kind::Down) Press(state);
        if (event.kind == Kind::Move) Move(state);
        if (event.kind == Kind::Up) Release(state);
        if (event.kind == Kind::Wheel) {
            state.pointer.wheel = event.wheel;
            const Ref<SceneObject> moved = Nearest<DragListener>(state.pointer.over);
            if (Allows(moved)) Tell(moved, &DragListener::OnScroll, state.pointer);
        }
    }
}

void Pointers::Hover(State& state, SceneObject* object) {
    if (state.hovered == object) return;
    const Ref<SceneObject> next = object, last = std::exchange(state.hovered, next);
    const auto hasAnother = [&](const Ref<SceneObject>& hovered) {
        return std::ranges::any_of(_states,
                                   [&](const State& other) { return &other != &state && other.hovered == hovered; });
    };
    if (!hasAnother(last)) Tell(last, &PointerListener::OnPointerExit, state.pointer);
    if (!hasAnother(next)) Tell(next, &PointerListener::OnPointerEnter, state.pointer);
}

void Pointers::Press(State& state) {
    Pointer& pointer = state.pointer;
    const Ref<SceneObject> over = pointer.over;
    state.pressed = Nearest<PointerListener>(over.Get());
    state.isDown = false;
    state.mayClick = std::ranges::none_of(
        _states, [&](const State& other) { return other.isDown && other.pressed && other.pressed == state.pressed; });
    state.isDown = true;
    state.isDragging = false;

    const double now = Clock::The().Now();
    const glm::vec2 screen = Screen::The().Size();
    const float near = std::min(screen.x, screen.y) / 12; // a thumb comes down some millimetres beside where it was
    pointer.isHasty = now - state.lastPress < hasty && glm::distance(pointer.position, pointer.pressPosition) <= near;
    pointer.pressPosition = pointer.position;
    const bool isAgain = state.pressed == state.lastPressed && now - state.lastPress < doubleClick;
    pointer.clickCount = isAgain ? pointer.clickCount + 1 : 1;
    state.lastPressed = state.pressed;
    state.lastPress = now;

    Hover(state, state.pressed.Get());
    state.isHeard = state.mayClick && Allows(state.pressed) && Reacts(state.pressed);
    if (state.isHeard) Tell(state.pressed, &PointerListener::OnPointerDown, pointer);
    // Only now: a pressed button may have switched off the list around it.
    state.dragged = Nearest<DragListener>(over.Get());
    if (!Allows(state.dragged)) state.dragged = nullptr;
    Tell(state.dragged, &DragListener::OnTouch, pointer);
}

void Pointers::Move(State& state) {
    Pointer& pointer = state.pointer;
    Hover(state, Nearest<PointerListener>(pointer.over));
    if (!state.isDown || !state.dragged) return;
    if (!state.isDragging) {
        // Thumbs roll: a button in a list holds them longer than the list alone.
        const bool isOnButton = state.isHeard && state.pressed && state.pressed->IsBelow(*state.dragged);
        const glm::vec2 screen = Screen::The().Size(); // lists are no wider on a wide one
        const float threshold = isOnButton ? std::min(screen.x, screen.y) / 30 : Screen::The().DragThreshold();
        if (glm::distance(pointer.position, pointer.pressPosition) <= threshold) return;
        state.isDragging = true;
        if (state.pressed != state.dragged) {
            state.mayClick = false;
            EndPress(state, false);
        }
        Tell(state.dragged, &DragListener::OnBeginDrag, pointer);
    }
    Tell(state.dragged, &DragListener::OnDrag, pointer);
}

void Pointers::Release(State& state) {
    if (!std::exchange(state.isDown, false)) return;
    Pointer& pointer = state.pointer;
    const Ref<SceneObject> pressed = state.pressed, under = Nearest<PointerListener>(pointer.over);
    const bool isAllowed = Allows(pressed), isTap = state.mayClick && pressed == under, isHeard = state.isHeard;
    const bool isClick = isTap && isAllowed && isHeard && Reacts(pressed);

    // Without a press, as when a drag has taken its place, this says whether the drag counts.
    EndPress(state, pressed ? isAllowed && Reacts(pressed) : Allows(state.dragged));
    if (isClick) Tell(pressed, &PointerListener::OnPointerClick, pointer);
    // A menu may have come while the finger was down.
    if (isTap && !isHeard && !(isAllowed && Reacts(pressed))) Tell(pressed, &PointerListener::OnRefused, pointer);
    if (isTap)
        Guarded("tap", [&] { tapped.Raise(isAllowed); });
    else if (state.isDragging)
        Tell(under, &PointerListener::OnDrop, pointer);
    EndDrag(state);
    if (pointer.finger != InputEvent::mouse) Hover(state, nullptr);
}

void Pointers::Cancel(State& state) {
    if (!std::exchange(state.isDown, false)) return;
    EndPress(state, false);
    EndDrag(state);
    Hover(state, nullptr);
}

void Pointers::EndPress(State& state, bool counts) {
    const Ref<SceneObject> pressed = std::exchange(state.pressed, nullptr);
    state.pointer.isCancelled = !counts;
    if (std::exchange(state.isHeard, false)) Tell(pressed, &PointerListener::OnPointerUp, state.pointer);
}

void Pointers::EndDrag(State& state) {
    const Ref<SceneObject> dragged = std::exchange(state.dragged, nullptr);
    if (std::exchange(state.isDragging, false)) Tell(dragged, &DragListener::OnEndDrag, state.pointer);
}

namespace {

/// Why a thing can't be tapped at this place; empty if it can.
std::string TroubleAt(const glm::vec2& place, SceneObject& wanted) {
    const glm::vec2 screen = Screen::The().Size();
    if (place.x < 0 || place.y < 0 || place.x >= screen.x || place.y >= screen.y) return "is outside the screen";
    SceneObject* touched = Canvases::The().ObjectAt(place);
    if (!touched) return "can't be touched";
    if (touched != &wanted && !touched->IsBelow(wanted) && (Reacts(&wanted) || !wanted.IsBelow(*touched)))
        return "is covered by " + touched->Path();
    SceneObject* pressed = Nearest<PointerListener>(touched);
    if (!pressed) return {};
    if (const auto& allows = Pointers::The().allows; allows && !allows(*pressed)) return "is locked at the moment";
    return Reacts(pressed) ? "" : "is disabled";
}

} // namespace

Pointers::TapPlace Pointers::FindTapPlace(std::string_view name) {
    TapPlace found{{}, "there is no element " + std::string(name)};
    Scenes::The().Root().Visit(Include::Active, [&](SceneObject& object) {
        if (object.Name() == name && object.GetRect()) found = FindTapPlace(object);
        return found.trouble.empty();
    });
    return found;
}

Pointers::TapPlace Pointers::FindTapPlace(SceneObject& object) {
    const auto corners = object.GetRect()->Corners();
    const auto at = [&](float share) { return glm::mix(corners[0], corners[2], share); };
    for (const float share : {0.5f, 0.2f, 0.8f}) // something may lie over its middle
        if (TroubleAt(at(share), object).empty()) return {at(share), {}};
    return {at(0.5f), object.Name() + " " + TroubleAt(at(0.5f), object)};
}

std::vector<SceneObject*> Pointers::FindAll() {
    std::vector<SceneObject*> all;
    Scenes::The().Root().Visit(Include::Active, [&](SceneObject& object) {
        if (object.GetRect() && Reacts(object) && FindTapPlace(object).trouble.empty()) all.push_back(&object);
        return false;
    });
    return all;
}

} // namespace engine
