#include "game/clock/time_service.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/reports.h"
#include "engine/world/light.h"

namespace game {

bool TimeService::Settings::Is24HoursFormatCountry(std::string_view countryCode) const {
    return std::ranges::find(countryCodesWithAMPMFormat, countryCode) == countryCodesWithAMPMFormat.end();
}

void TimeService::Settings::List(engine::Fields& f) {
    f("realSecondsForGameHour", realSecondsForGameHour)("sunriseUnifiedTime", sunriseUnifiedTime);
    f("midnightUnifiedTime", midnightUnifiedTime)("countryCodesWithAMPMFormat", countryCodesWithAMPMFormat);
    if (realSecondsForGameHour > 0) return;
    realSecondsForGameHour = Settings().realSecondsForGameHour;
    throw engine::JsonError("a game hour takes at least a second");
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
    _previous = _now;
    _daySecondsElapsed += RealTimeToGameTimeFactor() * deltaTime;
    RefreshTimeCounters();
    const double secondOfDay = std::floor(std::fmod(_daySecondsElapsed, SECONDS_IN_DAY));
    const auto position = static_cast<float>(std::clamp(secondOfDay / SECONDS_IN_DAY, 0.0, 1.0));
    engine::GlobalValues::The().Set("_CyclePosition", position);
}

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

bool TimeService::IsInsideScheduledTime(const ITimeScheduled& element, int unifiedTime) {
    return std::ranges::any_of(element.Schedule(), [unifiedTime](const TimeSchedule& window) {
        return window.startTime < unifiedTime && unifiedTime < window.finishTime;
    });
}

void TimeService::RefreshScheduled(int unifiedTime) {
    auto& elements = _timeScheduledElements;
    for (size_t i = elements.size(); i-- > 0;) {
        if (i >= elements.size()) continue; // what is switched may take others with it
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
    _daySecondsElapsed = hour * SECONDS_IN_HOUR + minute * SECONDS_IN_MINUTE;
}

void TimeService::AdvanceGameTime(int gameMinutes) {
    Tick(gameMinutes * SECONDS_IN_MINUTE / RealTimeToGameTimeFactor());
}

void TimeService::Register(ITimeScheduled& timeScheduled) {
    auto& elements = _timeScheduledElements;
    if (std::ranges::find(elements, &timeScheduled, &engine::Ref<ITimeScheduled>::Get) == elements.end())
        elements.emplace_back(timeScheduled);
}

void TimeService::Unregister(ITimeScheduled& timeScheduled) {
    auto& elements = _timeScheduledElements;
    const auto found = std::ranges::find(elements, &timeScheduled, &engine::Ref<ITimeScheduled>::Get);
    if (found != elements.end()) elements.erase(found);
}

// Real durations

TimeService::Duration TimeService::Split(double gameSeconds) {
    const double days = std::floor(gameSeconds / SECONDS_IN_DAY);
    const auto rest = static_cast<int>(gameSeconds - days * SECONDS_IN_DAY);
    return {static_cast<int>(days), rest / SECONDS_IN_HOUR, rest % SECONDS_IN_HOUR / SECONDS_IN_MINUTE};
}

int TimeService::ConvertFromRealDurationToUnifiedDuration(double realDurationInSeconds) const {
    const auto [days, hours, minutes] = Split(RealTimeToGameTimeFactor() * realDurationInSeconds);
    return days * UNIFIED_DAY + hours * UNIFIED_HOUR + minutes;
}

TimeService::Duration TimeService::ConvertFromRealDurationToSeparateUnits(double realDurationInSeconds) const {
    return Split(RealTimeToGameTimeFactor() * realDurationInSeconds);
}

double TimeService::ConvertUnifiedDurationToRealSeconds(int unifiedDuration) const {
    const auto [hours, minutes] = ConvertFromUnifiedTime(unifiedDuration);
    return (hours * MINUTES_IN_HOUR + minutes) * double(_settings->realSecondsForGameHour) / MINUTES_IN_HOUR;
}

// Texts

std::string TimeService::ToReadableGameTime(int gameTime) const {
    const bool is24Hours = _settings->Is24HoursFormatCountry(_geoIp ? _geoIp->geoData().geoplugin_countryCode : "");
    return is24Hours ? ToReadable24HoursFormat(gameTime) : ToReadableAMPMFormat(gameTime);
}

std::string TimeService::ToReadable24HoursFormat(int unifiedTime) {
    const auto [hour, minute] = ConvertFromUnifiedTime(unifiedTime);
    return ToReadable24HoursFormat(hour, minute);
}

std::string TimeService::ToReadable24HoursFormat(int hour, int minutes) {
    return fmt::format("{:02}:{:02}", hour, minutes);
}

std::string TimeService::ToReadableAMPMFormat(int unifiedTime) {
    const auto [hour, minute] = ConvertFromUnifiedTime(unifiedTime);
    return HourToAMPM(hour, minute);
}

std::string TimeService::HourToAMPM(int hour, int minutes) {
    const int shown = hour == 0 ? 12 : hour > 12 ? hour - 12 : hour;
    const std::string after = minutes == -1 ? "" : fmt::format(":{:02}", minutes);
    return fmt::format("{:02}{} {}", shown, after, hour > 11 ? "PM" : "AM");
}

// Unified times

TimeService::HourAndMinute TimeService::ConvertFromUnifiedDurationToSeparateUnits(int unifiedDuration) {
    return {unifiedDuration / UNIFIED_HOUR, unifiedDuration % UNIFIED_HOUR};
}

int TimeService::ToUnified(int minutes) {
    return ConvertToUnifiedDuration(minutes / MINUTES_IN_HOUR, minutes % MINUTES_IN_HOUR);
}

std::optional<int> TimeService::CalculateInterval(float timesPerDay) {
    constexpr int minutesInDay = SECONDS_IN_DAY / SECONDS_IN_MINUTE;
    if (timesPerDay < 1) return {};
    return ToUnified(static_cast<int>(std::nearbyint(minutesInDay / timesPerDay))); // halves to even
}

int TimeService::CalculateDuration(int fromUnifiedTime, int toUnifiedTime) {
    if (toUnifiedTime < fromUnifiedTime) toUnifiedTime += UNIFIED_DAY;
    const auto from = ConvertFromUnifiedTime(fromUnifiedTime), to = ConvertFromUnifiedTime(toUnifiedTime);
    return ToUnified((to.hour - from.hour) * MINUTES_IN_HOUR + to.minute - from.minute);
}

int TimeService::AddUnifiedDurationToTime(int unifiedTime, int unifiedDuration) {
    return AddDurationToDuration(unifiedTime, unifiedDuration) % UNIFIED_DAY;
}

int TimeService::AddDurationToDuration(int durationA, int durationB) {
    const auto a = ConvertFromUnifiedTime(durationA), b = ConvertFromUnifiedTime(durationB);
    return (a.hour + b.hour) * UNIFIED_HOUR + ToUnified(a.minute + b.minute);
}

int TimeService::SubstractDurationToDuration(int durationA, int durationB) {
    return durationA < durationB ? 0 : CalculateDuration(durationB, durationA);
}

} // namespace game
