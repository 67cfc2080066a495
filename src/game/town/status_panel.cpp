#include <fmt/format.h>

#include "engine/base/clock.h"
#include "engine/canvas/label.h"
#include "engine/scene/template.h"
#include "kernel/time_service.h"

namespace game {
namespace {

/// The time of day, and how many pictures a second the player sees.
class StatusPanel final : public engine::Component {
    void List(engine::Fields& f) override { f("time", _timeLabel)("rate", _rateLabel); }

    void OnUpdate() override {
        const int now = _time->GameTime();
        if (std::exchange(_shown, now) != now) _timeLabel->SetText(_time->ToReadableGameTime(now));
        ++_frames;
        _seconds += engine::Clock::The().Delta();
        if (_seconds < 1) return;
        _rateLabel->SetText(fmt::format("{:.0f}", static_cast<float>(_frames) / _seconds));
        _frames = 0;
        _seconds = 0;
    }

    engine::Ref<engine::Label> _timeLabel, _rateLabel;
    engine::Injected<ITimeService> _time;
    int _shown = -1;
    int _frames = 0;
    float _seconds = 0;
};
const auto panel = engine::ComponentType::Of<StatusPanel>("StatusPanel");

} // namespace
} // namespace game
