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
}

void Slider::OnEnable() {
    RectPart::OnEnable();
    Show();
}

void Slider::SetValue(float value) {
    value = glm::clamp(value, 0.0f, 1.0f);
    if (value == _value) return;
    _value = value;
    Show();
    changed.Raise(value);
}

void Slider::Show() const {
    if (fill) fill->SetAnchors(fill->AnchorMin(), {_value, fill->AnchorMax().y});
    if (handle) handle->SetAnchors({_value, handle->AnchorMin().y}, {_value, handle->AnchorMax().y});
}

void Slider::Follow(Pointer& pointer) {
    if (!interactable || !CanvasGroup::LetsReact(Host())) return;
    pointer.Use();
    const Box area = GetRect().Area();
    const glm::vec2 place = GetRect().ToScreen().Inverse() * pointer.position;
    SetValue((place.x - area.min.x) / std::max(area.Size().x, 1.0f));
}

void Toggle::OnEnable() {
    RectPart::OnEnable();
    if (mark) mark->SetActive(_isOn);
}

void Toggle::SetOn(bool on) {
    if (on == _isOn) return;
    _isOn = on;
    if (mark) mark->SetActive(on);
    changed.Raise(on);
}

void Toggle::OnPointerClick(Pointer& pointer) {
    pointer.Use();
    if (interactable && CanvasGroup::LetsReact(Host())) SetOn(!_isOn);
}

void Button::OnPointerClick(Pointer& pointer) {
    pointer.Use();
    if (interactable && CanvasGroup::LetsReact(Host())) clicked.Raise();
}

} // namespace engine
