#include "framework/text/durations.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/record/enum_names.h"
#include "engine/text/localization.h"

namespace game {
namespace {

struct Unit {
    const char* shortName;
    int seconds;
};
constexpr Unit units[] = {{"s", 1}, {"m", 60}, {"h", 3600}, {"d", 86400}};

/// Offers each unit's amount to `write`, which tells whether it wrote a part.
template <class Write>
std::string ProcessTime(int64_t seconds, int maxTimeUnits, TIME_UNIT lowest, TIME_UNIT highest, Write&& write) {
    std::string text;
    for (int unit = static_cast<int>(highest), written = 0; unit >= static_cast<int>(lowest); --unit) {
        const int64_t amount = seconds / units[unit].seconds;
        if (write(text, amount, static_cast<TIME_UNIT>(unit)) && ++written == maxTimeUnits) break;
        seconds %= units[unit].seconds;
    }
    return text;
}

template <class Name>
std::string WriteReadable(int64_t seconds, int maxTimeUnits, TIME_UNIT lowest, TIME_UNIT highest, Name&& name,
                          const std::string& gap = " ") {
    return ProcessTime(seconds, maxTimeUnits, lowest, highest, [&](std::string& text, int64_t amount, TIME_UNIT unit) {
        if (amount <= 0 && !(unit == lowest && text.empty())) return false;
        fmt::format_to(std::back_inserter(text), "{}{}{}", text.empty() ? "" : gap, amount, name(amount, unit));
        return true;
    });
}

} // namespace

WholeSeconds::WholeSeconds(double seconds)
    : count(static_cast<int64_t>(std::clamp(std::floor(seconds), 0.0, double{INT32_MAX}))) {}

std::string ToShortReadableTime(WholeSeconds seconds, int maxTimeUnits, TIME_UNIT lowestTimeUnit,
                                TIME_UNIT highestTimeUnit) {
    return WriteReadable(seconds.count, maxTimeUnits, lowestTimeUnit, highestTimeUnit,
                         [](int64_t, TIME_UNIT unit) { return GetTimeUnitShortName(unit); });
}

std::string ToLongReadableTime(WholeSeconds seconds, int maxTimeUnits, TIME_UNIT lowestTimeUnit,
                               TIME_UNIT highestTimeUnit) {
    return WriteReadable(seconds.count, maxTimeUnits, lowestTimeUnit, highestTimeUnit, GetTimeUnitLongName,
                         engine::FillText(engine::Text("CM_TIME_PARTS", "COMMON"), "", ""));
}

std::string ToCronometer(WholeSeconds seconds, TIME_UNIT lowestTimeUnit, TIME_UNIT highestTimeUnit) {
    return ProcessTime(seconds.count, -1, lowestTimeUnit, highestTimeUnit,
                       [](std::string& text, int64_t amount, TIME_UNIT) {
                           text += text.empty() ? fmt::format("{}", amount) : fmt::format(":{:02}", amount);
                           return true;
                       });
}

int GetTimeUnitDuration(TIME_UNIT timeUnit) {
    return units[static_cast<size_t>(timeUnit)].seconds;
}

std::string GetTimeUnitShortName(TIME_UNIT timeUnit) {
    return units[static_cast<size_t>(timeUnit)].shortName;
}

std::string GetTimeUnitLongName(int64_t timeLapsed, TIME_UNIT timeUnit) {
    const std::string key = fmt::format("CM_{}{}", engine::EnumName(timeUnit), timeLapsed == 1 ? "" : "S");
    return engine::FillText(engine::Text(key, "COMMON"), "");
}

double GetTotalTimeLapsed(engine::TimeSpan timeSpan, TIME_UNIT timeUnit) {
    if (timeUnit >= TIME_UNIT::MAX_TIME_UNIT) return 0;
    return std::chrono::duration<double>(timeSpan).count() / GetTimeUnitDuration(timeUnit);
}

int GetTimeLapsed(engine::TimeSpan timeSpan, TIME_UNIT timeUnit) {
    const int whole = static_cast<int>(GetTotalTimeLapsed(timeSpan, timeUnit));
    return timeUnit == TIME_UNIT::DAY ? whole : timeUnit == TIME_UNIT::HOUR ? whole % 24 : whole % 60;
}

int64_t ToTimestamp(engine::DateTime date) {
    return std::chrono::duration_cast<std::chrono::seconds>(date.time_since_epoch()).count();
}

engine::DateTime ToDateTime(int64_t seconds) {
    return engine::DateTime(std::chrono::seconds(seconds));
}

engine::DateTime StartOfWeek(engine::DateTime date, std::chrono::weekday startOfWeek) {
    const auto day = std::chrono::floor<std::chrono::days>(date);
    return day - (std::chrono::weekday(day) - startOfWeek);
}

} // namespace game
