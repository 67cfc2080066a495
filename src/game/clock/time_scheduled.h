#pragma once

#include "engine/scene/template.h"
#include "engine/world/model_view.h"
#include "game/clock/time_service.h"

namespace game {

/// Switches its object on and off by the time of day. Whoever owns the object registers it with the clock.
///
/// What models place under a name of data/settings/hours.txt, as "Morning", is there in those hours only.
class TimeScheduled final : public engine::Component, public ITimeScheduled {
public:
    /// Registers all such things in what is shown there now.
    static void RegisterAll(engine::ModelView& look, ITimeService& clock);
    /// Reports what is wrong with the hours.
    static void CheckHours();

    void List(engine::Fields& f) override { f("schedule", schedule); }

    const std::vector<TimeSchedule>& Schedule() const override { return schedule; }
    bool IsOnSchedule() const override { return Host().IsActive(); }
    void Initialize() override {}
    void Dispose() override {}
    void OnTimeScheduleStart(int) override { Host().SetActive(true); }
    void OnTimeScheduleFinish(int) override { Host().SetActive(false); }

private:
    std::vector<TimeSchedule> schedule;
};

} // namespace game
