#include "game/reminders/notification_provider.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/base/clock.h"

using namespace std::chrono;

namespace game {

LocalTime ToLocalTime(double utc) {
    return LocalTime(seconds(std::llround(utc) + engine::Clock::The().LocalOffset(utc)));
}

LocalTime LocalTimeIn(double seconds) {
    return ToLocalTime(engine::Clock::The().Utc() + seconds);
}

} // namespace game

void engine::Codec<game::LocalTime>::Read(const Json& from, game::LocalTime& time) {
    const auto* text = from.As<std::string>();
    int year = 0, hour = 0, minute = 0, second = 0;
    unsigned month = 0, day = 0;
    if (!text || std::sscanf(text->c_str(), "%d-%u-%uT%d:%d:%d", &year, &month, &day, &hour, &minute, &second) != 6)
        detail::Expected("a date and time", from);
    const year_month_day date = std::chrono::year(year) / month / day;
    if (!date.ok()) detail::Expected("a date and time", from);
    time = local_days(date) + hours(hour) + minutes(minute) + seconds(second);
}

engine::Json engine::Codec<game::LocalTime>::Write(game::LocalTime time, WriteOptions) {
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), clock.hours().count(), clock.minutes().count(), clock.seconds().count());
}
