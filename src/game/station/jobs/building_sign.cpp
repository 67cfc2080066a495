#include "game/station/jobs/building_sign.h"

#include "framework/text/durations.h"

namespace game {

const auto& buildJobView = engine::ComponentType::Of<ZoneBuildJobView>("ZoneBuildJobView");
const auto& buildJobViewsPool = engine::ComponentType::Of<ZoneBuildJobViewsPool>("ZoneBuildJobViewsPool");

void ZoneBuildJobView::ShowProgress(float progress, float remainingTime) {
    progressSlider->SetValue(progress);
    timeLabel->SetText(ToShortReadableTime(remainingTime));
}

} // namespace game
