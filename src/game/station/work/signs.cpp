#include "framework/text/durations.h"
#include "game/station/work/building_sign.h"
#include "game/station/work/job_view.h"

namespace game {
namespace {

const engine::ComponentType types[] = {
    engine::ComponentType::Of<ZoneBuildJobView>("ZoneBuildJobView"),
    engine::ComponentType::Of<ZoneBuildJobViewsPool>("ZoneBuildJobViewsPool"),
    engine::ComponentType::Of<JobView>("JobView"),
    engine::ComponentType::Of<JobViewsPool>("JobViewsPool"),
};

} // namespace

void ZoneBuildJobView::ShowProgress(float progress, float remainingTime) {
    progressSlider->SetValue(progress);
    timeLabel->SetText(ToShortReadableTime(remainingTime));
}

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
