#pragma once

#include <glm/vec2.hpp>

#include "engine/canvas/canvas.h"
#include "engine/tween/tween.h"
#include "framework/ui/parts/widget.h"

namespace game {

/// A part of the HUD that is only there at times: it slides into its place from the side, and out again. It starts
/// hidden, so its template has it switched off.
class SlidingWidget : public BaseWidget {
public:
    bool IsVisible() const { return isVisible; }
    /// Both do nothing if it is so already. A slide that still runs gives way.
    engine::Sequence Show();
    engine::Sequence Hide();

    void List(engine::Fields& f) override { f("referencePosition", referencePosition); }

protected:
    enum class Axis { Horizontal, Vertical };
    SlidingWidget(Axis axis, float away) : _axis(axis), _away(away) {}
    void DisposeInternal() override;

private:
    using Animation = engine::Sequence (*)(engine::CanvasGroup&, float from, float to, float duration);
    engine::Sequence Slide(Animation animation, float from, float to);

    glm::vec2 referencePosition{0}; // its place
    Axis _axis;
    float _away; // from there, while it is hidden
    engine::Tween _slide;
    bool isVisible = false;
};

} // namespace game
