#include "framework/ui/world/world_bars.h"

#include "engine/text/numbers.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Sequence;

const auto slider = engine::ComponentType::Of<SpriteRendererSlider>("SpriteRendererSlider");
const auto sliders = engine::ComponentType::Of<SpriteRendererMultiStepSlider>("SpriteRendererMultiStepSlider");
const auto capacity = engine::ComponentType::Of<CapacityDisplayer>("CapacityDisplayer");

engine::Tween ScaleTo(SceneObject& object, float scale, float duration) {
    return engine::Animate(object, &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(scale), duration);
}

} // namespace

void SpriteRendererSlider::List(engine::Fields& f) {
    f("background", _background)("mainFill", _mainFill)("mode", _mode)("minSize", _minSize);
}

void SpriteRendererSlider::Initialize() {
    if (_background) _maxSize = _background->Size()[Axis()];
}

void SpriteRendererSlider::Resize(float maxSize) {
    _maxSize = maxSize;
    if (_background) _background->SetSize(Axis(), maxSize);
    Redraw();
}

void SpriteRendererSlider::SetCurrentValue(float value) {
    _value = value;
    Redraw();
}

void SpriteRendererSlider::Redraw() {
    if (_mainFill) _mainFill->GetRect().SetSize(Axis(), std::lerp(_minSize, _maxSize, std::clamp(_value, 0.0f, 1.0f)));
}

Sequence SpriteRendererSlider::SetAnimatedValue(float finalValue, float duration) {
    Sequence sequence(*this);
    sequence.Append(
        engine::Animate(
            *this, [this] { return _value; }, [this](float value) { SetCurrentValue(value); }, finalValue, duration)
            .SetEase(engine::Ease::Linear));
    return sequence;
}

void SpriteRendererSlider::ChangeFillColor(const engine::Colour& color) {
    if (_mainFill) _mainFill->SetColour(color);
}

Sequence SpriteRendererSlider::NewTransition() {
    _transition.Kill(); // one that hides it would still take it away
    Sequence sequence(*this);
    _transition = sequence;
    return sequence;
}

Sequence SpriteRendererSlider::Show(float duration) {
    Sequence sequence = NewTransition();
    sequence.AppendCallback([this] { Host().SetActive(true); })
        .Append(ScaleTo(Host(), 1, duration).SetEase(engine::Ease::OutBack));
    return sequence;
}

Sequence SpriteRendererSlider::Hide(float duration) {
    Sequence sequence = NewTransition();
    sequence.Append(ScaleTo(Host(), 0.5f, duration).SetEase(engine::Ease::InBack)).AppendCallback([this] {
        Host().SetActive(false);
    });
    return sequence;
}

void SpriteRendererMultiStepSlider::List(engine::Fields& f) {
    f("sliders", _sliders)("background", _background)("spacing", _spacing);
    f("leftPadding", _leftPadding)("rightPadding", _rightPadding);
}

void SpriteRendererMultiStepSlider::Initialize(int slidersCount) {
    const int count = std::clamp(slidersCount, 0, static_cast<int>(_sliders.size()));
    const auto gaps = static_cast<float>(count - 1);
    const float room = _background->Size().x - _leftPadding - _rightPadding - _spacing * gaps;
    const float width = room / static_cast<float>(std::max(count, 1));
    float x = _leftPadding;
    for (int i = 0; i < static_cast<int>(_sliders.size()); ++i) {
        SpriteRendererSlider& one = *_sliders[static_cast<size_t>(i)];
        one.Initialize();
        one.Host().SetActive(i < count);
        if (i >= count) continue;
        engine::Rect& rect = *one.Host().GetRect();
        rect.SetPosition({x, rect.Position().y});
        one.Resize(width);
        x += width + _spacing;
    }
}

void SpriteRendererMultiStepSlider::ShowProgress(int fullSliders, float progress) {
    for (int i = 0; i < static_cast<int>(_sliders.size()); ++i)
        _sliders[static_cast<size_t>(i)]->SetCurrentValue(i < fullSliders ? 1 : i == fullSliders ? progress : 0);
}

void SpriteRendererMultiStepSlider::ChangeFillColor(int slider, const engine::Colour& color) {
    if (slider < std::ssize(_sliders)) _sliders[static_cast<size_t>(slider)]->ChangeFillColor(color);
}

void CapacityDisplayer::SetValues(int current, int max) {
    _label->SetText(engine::FillText("{0}/{1}", std::min(current, max), max));
}

} // namespace game
