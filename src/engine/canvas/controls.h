#pragma once

#include "engine/canvas/graphic.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"

namespace engine {

/// A value from 0 to 1 as a bar. The fill stretches from the left end of its parent, and the handle rides on its end.
/// An empty bar has no fill. In code, set fill and handle before the object is switched on.
class Slider final : public RectPart, public PointerListener, public DragListener {
public:
    Ref<Rect> fill, handle;
    bool interactable = false; ///< a finger may set it; else fingers don't feel it
    Event<float> changed;

    float Value() const { return _value; }
    void SetValue(float value);
    /// The end of the fill follows the value steadily, in `secondsToFill` from end to end, so that a bar needn't jump.
    Event<float> moved;
    bool IsMoving() const { return _shown != _value; }

    void List(Fields& f) override;
    void OnEnable() override { Show(_value); }
    void OnUpdate() override;
    bool Listens() const override { return interactable; }
    void OnPointerDown(Pointer& pointer) override { Follow(pointer); }
    void OnDrag(Pointer& pointer) override { Follow(pointer); }

private:
    void Show(float value);
    void Follow(const Pointer& pointer);

    float _value = 0;
    float _shown = 0;
    float _secondsToFill = 0;
};

/// On or off; a click changes it. The mark is shown while it is on. In code, set the mark before the object is switched
/// on.
class Toggle final : public RectPart, public PointerListener {
public:
    Ref<SceneObject> mark;
    bool interactable = true;
    Event<bool> changed;

    bool IsOn() const { return _isOn; }
    void SetOn(bool on);

    void List(Fields& f) override { f("mark", mark)("interactable", interactable)("on", _isOn); }
    void OnEnable() override;
    bool IsInteractable() const override { return interactable; }
    void OnPointerClick(Pointer&) override { SetOn(!_isOn); }

private:
    bool _isOn = false;
};

/// Tells of clicks, and of nothing else.
class Button final : public RectPart, public PointerListener {
public:
    bool interactable = true;
    Event<> clicked;

    void List(Fields& f) override { f("interactable", interactable); }
    bool IsInteractable() const override { return interactable; }
    void OnPointerClick(Pointer&) override { clicked.Raise(); }
};

} // namespace engine
