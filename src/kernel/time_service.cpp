/*
 * Runs the game clock and does arithmetic with its times. Tick adds game seconds to one running
 * total, from which the day, hour and minute are split anew, and the listener and the scheduled
 * elements are told of changes. Times and durations are mostly "unified" numbers, hours times 100
 * plus minutes, so 1330 is 13:30. Such numbers can't simply be added, so the helpers at the end
 * carry minutes over at 60.
 */
#include "kernel/time_service.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/reports.h"
#include "engine/world/light.h"

namespace game {
namespace {

constexpr int secondsInDay = 86400;
constexpr int secondsInHour = 3600;
constexpr int secondsInMinute = 60;
constexpr int unifiedDay = 2400;

// Seconds short of a minute are dropped: 93784 is 1 day and 7384 seconds, which gives 2 hours and
// 3 minutes.
TimeService::Duration Split(double gameSeconds) {
    const double days = std::floor(gameSeconds / secondsInDay);
    const auto rest = static_cast<int>(gameSeconds - days * secondsInDay);
    return {static_cast<int>(days), rest / secondsInHour, rest % secondsInHour / secondsInMinute};
}

bool IsInsideScheduledTime(const ITimeScheduled& element, int unifiedTime) {
    return std::ranges::any_of(element.Schedule(), [unifiedTime](const TimeSchedule& window) {
        // Both ends are outside the window: one from 800 to 1000 holds 801 to 959.
        return window.startTime < unifiedTime && unifiedTime < window.finishTime;
    });
}

/// Minutes as a unified duration.
int ToUnified(int minutes) {
    // Each whole hour adds 40, since it takes 100 in unified form but has 60 minutes: 90 becomes
    // 130.
    return minutes + minutes / 60 * 40;
}

} // namespace

// The list holds the exceptions, so a country that isn't in it gets 24 hours.
bool TimeService::Settings::Is24HoursFormatCountry(std::string_view countryCode) const {
    return std::ranges::find(countryCodesWithAMPMFormat, countryCode) == countryCodesWithAMPMFormat.end();
}

void TimeService::Settings::List(engine::Fields& f) {
    f("realSecondsForGameHour", realSecondsForGameHour)("sunriseUnifiedTime", sunriseUnifiedTime);
    f("midnightUnifiedTime", midnightUnifiedTime)("countryCodesWithAMPMFormat", countryCodesWithAMPMFormat);
}

// The clock

void TimeService::OnMade() {
    engine::Reports::The().Add("clock", engine::On<&TimeService::Report>(*this));
}

void TimeService::Report(engine::Json& clock) {
    clock["day"] = Day();
    clock["time"] = GameTime();
}

void TimeService::Tick(double deltaTime) {
    // Has to come before the refresh, which overwrites _now.
    _before = _now;
    _daySecondsElapsed += GameSecondsPerRealSecond() * deltaTime;
    RefreshTimeCounters();
    // The total runs on over the days, so the remainder gives the place within the current one:
    // second 43200 sets 0.5.
    const double secondOfDay = std::floor(std::fmod(_daySecondsElapsed, secondsInDay));
    const auto position = static_cast<float>(std::clamp(secondOfDay / secondsInDay, 0.0, 1.0));
    engine::GlobalValues::The().Set("_CyclePosition", position);
}

// A new day is told as day, hour and minute, in this order; a new hour as hour and minute. If no
// minute has passed, nobody is called. A long step gives one call of each kind, however many hours
// it skips.
void TimeService::RefreshTimeCounters() {
    _now = Split(_daySecondsElapsed);
    const int time = GameTime();
    if (HasGameDayElapsed()) _listener->OnGameDayElapsed(time);
    if (HasGameDayElapsed() || HasGameHourElapsed())
        _listener->OnGameHourElapsed(time);
    else if (HasGameMinuteElapsed())
        RefreshScheduled(time);
    else
        return;
    _listener->OnGameMinuteElapsed(time);
}

void TimeService::RefreshScheduled(int unifiedTime) {
    auto& elements = _timeScheduledElements;
    // Goes backwards, so that erasing an element doesn't make the walk skip the next one.
    for (size_t i = elements.size(); i-- > 0;) {
        if (i >= elements.size()) continue; // what is switched may take others with it
        // A copy, because the calls below may change the list and move its entries.
        const engine::Ref<ITimeScheduled> element = elements[i];
        if (!element)
            elements.erase(elements.begin() + static_cast<std::ptrdiff_t>(i));
        else if (IsInsideScheduledTime(*element, unifiedTime) == element->IsOnSchedule())
            continue;
        else if (element->IsOnSchedule())
            element->OnTimeScheduleFinish(unifiedTime);
        else
            element->OnTimeScheduleStart(unifiedTime);
    }
}

void TimeService::SetGameTime(int unifiedTime) {
    const auto [hour, minute] = ConvertFromUnifiedTime(unifiedTime);
    // Replaces the whole total, so the days counted so far are dropped: 1330 sets 48600. The
    // counters follow at the next refresh.
    _daySecondsElapsed = hour * secondsInHour + minute * secondsInMinute;
}

void TimeService::AdvanceGameTime(int gameMinutes) {
    // Divides by the rate because Tick multiplies by it; 90 minutes add 5400 game seconds at
    // whatever speed. Going through Tick also tells the listener.
    Tick(gameMinutes * secondsInMinute / GameSecondsPerRealSecond());
}

void TimeService::Register(ITimeScheduled& timeScheduled) {
    auto& elements = _timeScheduledElements;
    // Compares addresses, so registering the same object again changes nothing.
    if (std::ranges::find(elements, &timeScheduled, &engine::Ref<ITimeScheduled>::Get) == elements.end())
        elements.emplace_back(timeScheduled);
}

void TimeService::Unregister(ITimeScheduled& timeScheduled) {
    auto& elements = _timeScheduledElements;
    const auto found = std::ranges::find(elements, &timeScheduled, &engine::Ref<ITimeScheduled>::Get);
    if (found != elements.end()) elements.erase(found);
}

// Real durations

int TimeService::ConvertFromRealDurationToUnifiedDuration(double realDurationInSeconds) const {
    const auto [days, hours, minutes] = Split(GameSecondsPerRealSecond() * realDurationInSeconds);
    // Days go into the hours' digits: 1 day, 2 hours and 30 minutes give 2630.
    return days * unifiedDay + hours * 100 + minutes;
}

TimeService::Duration TimeService::ConvertFromRealDurationToSeparateUnits(double realDurationInSeconds) const {
    return Split(GameSecondsPerRealSecond() * realDurationInSeconds);
}

double TimeService::ConvertUnifiedDurationToRealSeconds(int unifiedDuration) const {
    const auto [hours, minutes] = ConvertFromUnifiedTime(unifiedDuration);
    // Durations beyond a day work too, since 2630 is read as 26 hours and 30 minutes. With 60 real
    // seconds to the game hour, 130 gives 90.
    return (hours + minutes / 60.0) * _settings->realSecondsForGameHour;
}

// Texts

std::string TimeService::ToReadableGameTime(int gameTime) const {
    const bool is24Hours = _settings->Is24HoursFormatCountry(_country ? _country->CountryCode() : "");
    return is24Hours ? ToReadable24HoursFormat(gameTime) : ToReadableAMPMFormat(gameTime);
}

std::string TimeService::ToReadable24HoursFormat(int unifiedTime) {
    const auto [hour, minute] = ConvertFromUnifiedTime(unifiedTime);
    return fmt::format("{:02}:{:02}", hour, minute);
}

std::string TimeService::ToReadableAMPMFormat(int unifiedTime) {
    const auto [hour, minute] = ConvertFromUnifiedTime(unifiedTime);
    return HourToAMPM(hour, minute);
}

// Minutes of -1 leave that part out: 13 gives "01 PM". Midnight and noon both show 12, so hour 0
// with 5 minutes gives "12:05 AM".
std::string TimeService::HourToAMPM(int hour, int minutes) {
    const int shown = hour == 0 ? 12 : hour > 12 ? hour - 12 : hour;
    const std::string after = minutes == -1 ? "" : fmt::format(":{:02}", minutes);
    return fmt::format("{:02}{} {}", shown, after, hour > 11 ? "PM" : "AM");
}

// Unified times

TimeService::HourAndMinute TimeService::ConvertFromUnifiedTime(int unifiedTime) {
    return {unifiedTime / 100, unifiedTime % 100};
}

int TimeService::CalculateDuration(int fromUnifiedTime, int toUnifiedTime) {
    // An end before the start is taken as the next day's: from 2300 to 130 counts up to 2530,
    // which is 150 minutes, or 230.
    if (toUnifiedTime < fromUnifiedTime) toUnifiedTime += unifiedDay;
    const auto from = ConvertFromUnifiedTime(fromUnifiedTime), to = ConvertFromUnifiedTime(toUnifiedTime);
    return ToUnified((to.hour - from.hour) * 60 + to.minute - from.minute);
}

int TimeService::AddUnifiedDurationToTime(int unifiedTime, int unifiedDuration) {
    // Wraps past midnight: 2330 and 100 make 2430, which becomes 30, half past midnight.
    return AddDurationToDuration(unifiedTime, unifiedDuration) % unifiedDay;
}

int TimeService::AddDurationToDuration(int durationA, int durationB) {
    const auto a = ConvertFromUnifiedTime(durationA), b = ConvertFromUnifiedTime(durationB);
    // Minutes are added apart so that they carry over: 145 and 30 have 75 minutes, unified 115,
    // and with the hour 215.
    return (a.hour + b.hour) * 100 + ToUnified(a.minute + b.minute);
}

int TimeService::SubstractDurationToDuration(int durationA, int durationB) {
    // Stops at zero, which also keeps CalculateDuration from taking the smaller value as the next
    // day's.
    return durationA < durationB ? 0 : CalculateDuration(durationB, durationA);
}

} // namespace game
