#include "game/hud/sliding_widget.h"

#include "framework/ui/menu/ui_animations.h"

namespace game {

using engine::Sequence;

Sequence SlidingWidget::Show() {
    if (isVisible) return Sequence(*this);
    isVisible = true;
    const float place = referencePosition[_axis == Axis::Vertical];
    return Slide(_axis == Axis::Vertical ? UIAnimations::AppearVertical : UIAnimations::AppearHorizontal, place + _away,
                 place);
}

Sequence SlidingWidget::Hide() {
    if (!isVisible) return Sequence(*this);
    isVisible = false;
    return Slide(_axis == Axis::Vertical ? UIAnimations::DisappearVertical : UIAnimations::DisappearHorizontal, 0,
                 _away);
}

Sequence SlidingWidget::Slide(Animation animation, float from, float to) {
    _slide.Complete(); // else its end would switch this off again
    const Sequence slide = animation(Host().Need<engine::CanvasGroup>(), from, to, UIAnimations::usualDuration);
    _slide = slide;
    return slide;
}

void SlidingWidget::DisposeInternal() {
    _slide.Kill();
    isVisible = false;
    Host().SetActive(false);
}

} // namespace game
