#include "engine/canvas/controls.h"

#include <cmath>

#include "engine/base/clock.h"
#include "engine/canvas/canvas.h"

namespace engine {
namespace {

const ComponentType* const types[] = {
    &ComponentType::Of<Slider>("Slider"),
    &ComponentType::Of<Toggle>("Toggle"),
    &ComponentType::Of<Button>("Button"),
};

} // namespace

void Slider::List(Fields& f) {
    f("fill", fill)("handle", handle)("value", _value)("interactable", interactable);
    f("secondsToFill", _secondsToFill);
}

void Slider::SetValue(float value) {
    value = glm::clamp(value, 0.0f, 1.0f);
    if (value == _value) return;
    _value = value;
    if (_secondsToFill > 0 && IsActive())
        SetUpdating(true);
    else
        Show(value);
    changed.Raise(value);
}

void Slider::OnUpdate() {
    const float step = _secondsToFill > 0 ? Clock::The().Delta() / _secondsToFill : 1;
    if (IsMoving()) Show(std::abs(_value - _shown) > step ? _shown + std::copysign(step, _value - _shown) : _value);
    SetUpdating(IsMoving());
}

void Slider::Show(float value) {
    _shown = value;
    if (fill) {
        fill->SetAnchors(fill->AnchorMin(), {value, fill->AnchorMax().y});
        fill->Host().SetActive(value > 0);
    }
    if (handle) handle->SetAnchors({value, handle->AnchorMin().y}, {value, handle->AnchorMax().y});
    moved.Raise(value);
}

void Slider::Follow(const Pointer& pointer) {
    if (!CanvasGroup::LetsReact(Host())) return;
    const Box area = GetRect().Area();
    const glm::vec2 place = GetRect().ToScreen().Inverse() * pointer.position;
    SetValue((place.x - area.min.x) / std::max(area.Size().x, 1.0f));
}

void Toggle::OnEnable() {
    if (mark) mark->SetActive(_isOn);
}

void Toggle::SetOn(bool on) {
    if (on == _isOn) return;
    _isOn = on;
    if (mark) mark->SetActive(on);
    changed.Raise(on);
}

} // namespace engine
