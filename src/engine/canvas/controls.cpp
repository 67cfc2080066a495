#include "engine/canvas/controls.h"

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

void Slider::OnEnable() {
    Show(_value);
}

void Slider::SetValue(float value) {
    value = glm::clamp(value, 0.0f, 1.0f);
    if (value == _value) return;
    _value = value;
    _filling.Kill();
    if (_secondsToFill > 0 && IsActive())
        _filling = Animate(*this, &Slider::ShownValue, &Slider::Show, value, std::abs(value - _shown) * _secondsToFill)
                       .SetEase(Ease::Linear);
    else
        Show(value);
    changed.Raise(value);
}

void Slider::Show(float value) {
    _shown = value;
    if (fill) fill->SetAnchors(fill->AnchorMin(), {value, fill->AnchorMax().y});
    if (handle) handle->SetAnchors({value, handle->AnchorMin().y}, {value, handle->AnchorMax().y});
}

bool Slider::IsInteractable() const {
    return interactable && CanvasGroup::LetsReact(Host());
}

void Slider::Follow(const Pointer& pointer) {
    if (!IsInteractable()) return;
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

bool Toggle::IsInteractable() const {
    return interactable && CanvasGroup::LetsReact(Host());
}

void Toggle::OnPointerClick(Pointer&) {
    if (IsInteractable()) SetOn(!_isOn);
}

bool Button::IsInteractable() const {
    return interactable && CanvasGroup::LetsReact(Host());
}

void Button::OnPointerClick(Pointer&) {
    if (IsInteractable()) clicked.Raise();
}

} // namespace engine
