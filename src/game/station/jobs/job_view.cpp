#include "game/station/jobs/job_view.h"

namespace game {

const auto& jobView = engine::ComponentType::Of<JobView>("JobView");
const auto& jobViewsPool = engine::ComponentType::Of<JobViewsPool>("JobViewsPool");

void JobView::ShowStart() {
    slider->Initialize();
    slider->SetCurrentValue(0);
    ScaleTo(1, engine::Ease::OutBack);
}

void JobView::ShowFinish() {
    slider->SetCurrentValue(1);
    ScaleTo(0, engine::Ease::InBack);
}

void JobView::ScaleTo(float scale, engine::Ease ease) {
    engine::Tweens::The().Kill(*container);
    engine::Animate(*container, &engine::SceneObject::Scale, &engine::SceneObject::SetScale, glm::vec3(scale), 0.2f)
        .SetEase(ease);
}

} // namespace game
