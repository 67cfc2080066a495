#pragma once

#include <functional>
#include <glm/vec2.hpp>
#include <string_view>
#include <vector>

#include "engine/base/handler.h"
#include "engine/input/input.h"
#include "engine/scene/scene_object.h"

namespace engine {

/// A finger or the mouse over the interface. Places are in pixels of the screen.
struct Pointer {
    int finger = InputEvent::mouse;
    glm::vec2 position{0};
    glm::vec2 pressPosition{0};
    glm::vec2 delta{0};       ///< since the last event
    int clickCount = 0;       ///< 2: pressed for the second time within 0.3 seconds
    bool isHasty = false;     ///< pressed there within the last half second, too, whatever that was
    bool isCancelled = false; ///< the press or drag ends without counting: the finger was taken over, or a lock came
    float wheel = 0;
    SceneObject* over = nullptr; ///< exactly what it touches, if anything
};

/// Something on a canvas that can be pressed, as a component beside the rest. A finger reaches the nearest one from
/// what it touches upwards, and no other.
class PointerListener {
public:
    virtual ~PointerListener() = default;
    /// If not, fingers reach what it stands on, as if it weren't there.
    virtual bool Listens() const { return true; }
    /// Whether a press does anything now. If not, or if a CanvasGroup around it says so, it hears of none.
    virtual bool IsInteractable() const { return true; }
    /// By one finger at a time.
    virtual void OnPointerDown(Pointer&) {}
    /// Whoever heard the press hears its end, wherever the finger is by then, unless they were switched off meanwhile.
    virtual void OnPointerUp(Pointer&) {}
    /// Down and up on the same thing, unless the finger dragged another meanwhile.
    virtual void OnPointerClick(Pointer&) {}
    /// The same while it doesn't react.
    virtual void OnRefused(Pointer&) {}
    virtual void OnPointerEnter(Pointer&) {}
    virtual void OnPointerExit(Pointer&) {}
    /// Something that was dragged is let go here. If the dragged object follows the finger, it hears this itself, and
    /// what lies below doesn't: give it a CanvasGroup whose blocksRaycasts is false meanwhile.
    virtual void OnDrop(Pointer&) {}
};

/// Something that a finger moves. Here, too, a finger reaches the nearest one upwards, whatever it presses meanwhile.
class DragListener {
public:
    virtual ~DragListener() = default;
    virtual bool Listens() const { return true; }
    /// A finger has come down that may begin to drag.
    virtual void OnTouch(Pointer&) {}
    virtual void OnBeginDrag(Pointer&) {}
    virtual void OnDrag(Pointer&) {}
    virtual void OnEndDrag(Pointer&) {}
    virtual void OnScroll(Pointer&) {} ///< the mouse's wheel
};

/// Turns the frame's input into events of the interface.
class Pointers {
public:
    static Pointers& The();

    /// Asked about whoever would get a press, a click or a drag. If it says no, nobody gets it.
    std::function<bool(const SceneObject&)> allows;
    /// A finger has gone up where it came down. True if `allows` accepts what it touched, even if that is disabled.
    Event<bool> tapped;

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
    static TapPlace FindTapPlace(SceneObject& object);
    /// Everything that a press does something to now.
    static std::vector<SceneObject*> FindAll();

private:
    struct State {
        Pointer pointer;
        Ref<SceneObject> hovered, pressed, dragged;
        bool isDown = false;
        bool isDragging = false;
        bool isHeard = false; // by what is pressed
        bool mayClick = false;
        Ref<SceneObject> lastPressed;
        double lastPress = 0;
    };

    State& StateOf(const InputEvent& event);
    bool Allows(const Ref<SceneObject>& object) const { return object && (!allows || allows(*object)); }
    void Hover(State& state, SceneObject* object);
    void Press(State& state);
    void Move(State& state);
    void Release(State& state);
    void Cancel(State& state);
    static void EndPress(State& state, bool counts);
    static void EndDrag(State& state);

    std::vector<State> _states;
};

} // namespace engine
