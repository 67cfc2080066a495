#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "framework/views/pools.h"
#include "game/station/zone_view.h"

namespace game {

/// Stands over a zone that is being built: how far it is, and how long that still takes.
class ZoneBuildJobView final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("timeLabel", timeLabel)("progressSlider", progressSlider); }

    void BindTo(const ZoneView& zone) { Host().SetWorldPosition(zone.BuildIndicatorPivot()); }
    /// The progress from 0 to 1, the time in seconds.
    void ShowProgress(float progress, float remainingTime);

private:
    engine::Ref<engine::Label> timeLabel;
    engine::Ref<engine::Slider> progressSlider;
};

class ZoneBuildJobViewsPool final : public Pool<ZoneBuildJobView> {};

} // namespace game
