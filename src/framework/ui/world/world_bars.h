#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/label.h"
#include "engine/scene/template.h"
#include "engine/tween/tween.h"

/// What stands over things in the world and tells how they are: templates/world/ has them ready to use.
namespace game {

/// From where somebody stands to what hangs over them.
constexpr glm::vec3 OVER_HEAD{0, 1.5f, 0};

/// A bar whose fill grows with a value from 0 to 1.
class SpriteRendererSlider final : public engine::Component {
public:
    enum class Mode { Vertical, Horizontal };

    void List(engine::Fields& f) override;

    /// The fill is as long as the background, at most.
    void Initialize();
    /// Makes background and fill fit into another length.
    void Resize(float maxSize);
    void SetCurrentValue(float value);
    /// Kill the sequence before you set another value.
    engine::Sequence SetAnimatedValue(float finalValue, float duration);
    void ChangeFillColor(const engine::Colour& color);

    /// Each call kills the transition before it, so don't put both into one sequence.
    engine::Sequence Show(float duration);
    engine::Sequence Hide(float duration);

private:
    engine::Sequence NewTransition();
    void Redraw();
    int Axis() const { return _mode == Mode::Horizontal ? 0 : 1; }

    engine::Ref<engine::Rect> _background;
    engine::Ref<engine::Graphic> _mainFill;
    Mode _mode = Mode::Horizontal;
    float _minSize = 0;
    float _maxSize = 0;
    float _value = 0;
    engine::Tween _transition; // that shows or hides it
};

/// A row of bars that are filled one after the other.
class SpriteRendererMultiStepSlider final : public engine::Component {
public:
    void List(engine::Fields& f) override;

    /// Shows this many of its bars, side by side on the background.
    void Initialize(int slidersCount);
    void ShowProgress(int fullSliders, float progress);
    /// Of one bar, from 0 on.
    void ChangeFillColor(int slider, const engine::Colour& color);

private:
    std::vector<engine::Ref<SpriteRendererSlider>> _sliders;
    engine::Ref<engine::Rect> _background;
    float _spacing = 0, _leftPadding = 0, _rightPadding = 0;
};

/// How many there are, and for how many there is room.
class CapacityDisplayer final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("label", _label); }

    void Show() { Host().SetActive(true); }
    void Hide() { Host().SetActive(false); }
    void SetValues(int current, int max);

private:
    engine::Ref<engine::Label> _label;
};

} // namespace game
