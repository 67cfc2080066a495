#pragma once

#include <functional>
#include <glm/vec2.hpp>
#include <string_view>
#include <vector>

#include "engine/input/input.h"
#include "engine/scene/scene_object.h"

namespace engine {

/// A finger or the mouse over the interface. Places are in pixels of the screen.
struct Pointer {
    int finger = InputEvent::mouse;
    glm::vec2 position{0};
    glm::vec2 pressPosition{0};
    glm::vec2 delta{0}; ///< since the last event
    int clickCount = 0; ///< 2: the second click within 0.3 seconds
    float wheel = 0;

    /// Says that this listener has taken the event. Otherwise it goes on to the ones above.
    void Use() { isUsed = true; }
    bool isUsed = false;
};

/// Something on a canvas that hears of fingers, as a component beside the rest. An event begins at what is touched and
/// rises until somebody uses it.
class PointerListener {
public:
    virtual ~PointerListener() = default;
    virtual void OnPointerDown(Pointer&) {}
    /// Wherever the finger is by then, for whoever used its coming down.
    virtual void OnPointerUp(Pointer&) {}
    /// Down and up on the same thing, with no drag between.
    virtual void OnPointerClick(Pointer&) {}
    virtual void OnPointerEnter(Pointer&) {}
    virtual void OnPointerExit(Pointer&) {}
    virtual void OnBeginDrag(Pointer&) {}
    /// For whoever used the beginning.
    virtual void OnDrag(Pointer&) {}
    virtual void OnEndDrag(Pointer&) {}
    /// Something that was dragged is let go here.
    virtual void OnDrop(Pointer&) {}
    virtual void OnScroll(Pointer&) {}

    /// The nearest object from here upwards that listens; null if none does.
    static SceneObject* Above(SceneObject& object);
};

/// Turns the frame's input into events of the interface.
class Pointers {
public:
    static Pointers& The();

    /// Whoever says no to an object keeps all presses, clicks and drags from it and from those above.
    std::function<bool(const SceneObject&)> allows;

    /// The frame loop calls it.
    void Dispatch();
    /// Asked anew at each call.
    static bool IsOverInterface(const glm::vec2& pixels);

    /// Where on the screen a thing of this name can be tapped. If it can't, why.
    struct TapPlace {
        glm::vec2 place{0};
        std::string trouble;
    };
    static TapPlace FindTapPlace(std::string_view name);

private:
    using Listener = void (PointerListener::*)(Pointer&);
    struct State {
        Pointer pointer;
        Ref<SceneObject> hovered, pressed, clicked, dragged;
        Ref<SceneObject> touched; // what it came down on
        bool isDown = false;
        bool hasMoved = false;
        double lastClick = -1;
    };

    State& StateOf(const InputEvent& event);
    SceneObject* Send(SceneObject* from, Listener what, Pointer& pointer) const;
    void Tell(const Ref<SceneObject>& object, Listener what, Pointer& pointer) const;
    void Hover(State& state, SceneObject* object);
    void Press(State& state);
    void Move(State& state);
    void Release(State& state);

    std::vector<State> _states;
};

} // namespace engine
