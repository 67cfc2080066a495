#pragma once

#include <cstdint>
#include <string>

#include "engine/base/date.h"

namespace game {

enum class TIME_UNIT { SECOND, MINUTE, HOUR, DAY, MAX_TIME_UNIT };

/// Whole seconds, made from any kind of duration; a part of one doesn't count. A countdown that is over stays at 0.
struct WholeSeconds {
    WholeSeconds(double seconds);
    template <class Count, class Unit>
    WholeSeconds(std::chrono::duration<Count, Unit> span) : WholeSeconds(std::chrono::duration<double>(span).count()) {}
    int64_t count;
};

// In a sentence times are spelled out; on buttons, signs and plates they are short.

/// "1h 20m": what isn't 0, from the highest unit down to the lowest, in at most so many parts (-1: all of them).
std::string ToShortReadableTime(WholeSeconds seconds, int maxTimeUnits = -1,
                                TIME_UNIT lowestTimeUnit = TIME_UNIT::SECOND,
                                TIME_UNIT highestTimeUnit = TIME_UNIT::DAY);
/// "1 hour 20 minutes", in the game's language.
std::string ToLongReadableTime(WholeSeconds seconds, int maxTimeUnits = -1,
                               TIME_UNIT lowestTimeUnit = TIME_UNIT::SECOND,
                               TIME_UNIT highestTimeUnit = TIME_UNIT::DAY);
/// "1:02:05"
std::string ToCronometer(WholeSeconds seconds, TIME_UNIT lowestTimeUnit = TIME_UNIT::SECOND,
                         TIME_UNIT highestTimeUnit = TIME_UNIT::HOUR);

/// In seconds.
int GetTimeUnitDuration(TIME_UNIT timeUnit);
/// "h"
std::string GetTimeUnitShortName(TIME_UNIT timeUnit);
/// " hours", in the form that goes with this amount.
std::string GetTimeUnitLongName(int64_t timeLapsed, TIME_UNIT timeUnit);
/// The whole span in that unit; 0 for MAX_TIME_UNIT.
double GetTotalTimeLapsed(engine::TimeSpan timeSpan, TIME_UNIT timeUnit);
/// The part of a span that shows in that unit: its minutes are 0 to 59.
int GetTimeLapsed(engine::TimeSpan timeSpan, TIME_UNIT timeUnit);

/// Whole seconds since 1970.
int64_t ToTimestamp(engine::DateTime date);
engine::DateTime ToDateTime(int64_t seconds);
inline engine::DateTime ToDate(int64_t timestamp) {
    return ToDateTime(timestamp);
}
/// Midnight of the latest such day that isn't after the date.
engine::DateTime StartOfWeek(engine::DateTime date, std::chrono::weekday startOfWeek);

} // namespace game
