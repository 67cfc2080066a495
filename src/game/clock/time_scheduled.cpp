#include "game/clock/time_scheduled.h"

#include "engine/text/content.h"

namespace game {
namespace {

const auto timeScheduled = engine::ComponentType::Of<TimeScheduled>("TimeScheduled");

const auto& Hours() {
    static const auto hours = [] {
        std::map<std::string, std::vector<TimeSchedule>, std::less<>> read;
        engine::ReadRows("settings/hours.txt", [&read](engine::Line& line) {
            for (auto& schedule = read[std::string(line.Word("a name"))]; !line.AtEnd();) {
                const float start = line.Number("a time"), finish = line.Number("a time");
                const TimeSchedule& window = schedule.emplace_back(static_cast<int>(start), static_cast<int>(finish));
                if (!window.ValidateFinishTime(window.finishTime)) line.Fail("it ends before it begins");
            }
        });
        return read;
    }();
    return hours;
}

} // namespace

void TimeScheduled::RegisterAll(engine::ModelView& look, ITimeService& clock) {
    for (const engine::ModelView* thing : look.Host().AllBelow<engine::ModelView>(engine::Include::Inactive)) {
        const auto hours = Hours().find(thing->Host().Name());
        if (hours == Hours().end() || thing->Host().Get<TimeScheduled>()) continue;
        auto& scheduled = thing->Host().Add<TimeScheduled>();
        scheduled.schedule = hours->second;
        thing->Host().SetActive(false); // the clock's next minute shows it, if it is time
        clock.Register(scheduled);
    }
}

void TimeScheduled::CheckHours() {
    Hours();
}

} // namespace game
