#pragma once

#include <optional>

#include "engine/record/settings.h"
#include "framework/message_bus.h"
#include "framework/server/calls/geo_ip.h"

/// The game clock. A time of day is one integer, hour × 100 + minute: 12:30 is 1230. A duration has the same form and
/// goes on past 24 hours: 30 hours are 3000; one that counts days as well adds 2400 for each.
namespace game {

/// A window of the day, its ends excluded. It can't cross midnight: a night takes two.
struct TimeSchedule {
    int startTime = 0;
    int finishTime = 0;
    bool ValidateFinishTime(int finish) const { return startTime < finish; }
    void List(engine::Fields& f) { f("startTime", startTime)("finishTime", finishTime); }
};

// What the clock needs of others

/// Real time, in whole seconds since 1970.
struct IServerTimeService {
    virtual ~IServerTimeService() = default;
    virtual int64_t ServerTimeStamp() const = 0;
};

/// Hears what passed in a tick: one call for each kind, however many passed, with the time that it is now.
struct ITimeEventsListener {
    virtual ~ITimeEventsListener() = default;
    virtual void OnGameMinuteElapsed(int unifiedTime) = 0;
    virtual void OnGameHourElapsed(int unifiedTime) = 0;
    virtual void OnGameDayElapsed(int unifiedTime) = 0;
};

/// For the message bus, after everybody else has heard of it.
struct GameMinuteEvent : IMessageBusEvent {
    int unifiedTime = 0;
};

/// Something that is on during its windows of the day and off otherwise.
struct ITimeScheduled {
    virtual ~ITimeScheduled() = default;
    virtual const std::vector<TimeSchedule>& Schedule() const = 0;
    virtual bool IsOnSchedule() const = 0;
    virtual void Initialize() = 0;
    virtual void Dispose() = 0;
    virtual void OnTimeScheduleStart(int unifiedTime) = 0;
    virtual void OnTimeScheduleFinish(int unifiedTime) = 0;
};

struct ITimeService {
    virtual ~ITimeService() = default;
    /// In whole seconds since 1970.
    virtual int64_t RealTime() const = 0;
    /// The time of day of the last tick.
    virtual int GameTime() const = 0;
    /// Lets so many real seconds pass.
    virtual void Tick(double deltaTime) = 0;
    /// Puts the clock to a time of day; the next tick tells what changed by that.
    virtual void SetGameTime(int unifiedTime) = 0;
    virtual void AdvanceGameTime(int gameMinutes) = 0;
    /// "13:30" or "01:30 PM", as the player's country has it.
    virtual std::string ToReadableGameTime(int gameTime) const = 0;
    /// Scheduled things are switched when a minute passes that begins no new hour.
    virtual void Register(ITimeScheduled& timeScheduled) = 0;
    virtual void Unregister(ITimeScheduled& timeScheduled) = 0;
    virtual int ConvertFromRealDurationToUnifiedDuration(double realDurationInSeconds) const = 0;
    virtual double ConvertUnifiedDurationToRealSeconds(int unifiedDuration) const = 0;
};

class TimeService final : public engine::Object, public ITimeService {
public:
    struct Settings : engine::Settings<Settings> {
        int realSecondsForGameHour = 15;
        int sunriseUnifiedTime = 600;
        int midnightUnifiedTime = 0;
        std::vector<std::string> countryCodesWithAMPMFormat;
        bool Is24HoursFormatCountry(std::string_view countryCode) const;
        void List(engine::Fields& f);
    };

    static constexpr int UNIFIED_MINUTE = 1;
    static constexpr int UNIFIED_HOUR = 100;
    static constexpr int UNIFIED_DAY = 2400;
    static constexpr int SECONDS_IN_DAY = 86400;
    static constexpr int SECONDS_IN_HOUR = 3600;
    static constexpr int SECONDS_IN_MINUTE = 60;
    static constexpr int MINUTES_IN_HOUR = 60;

    struct Duration {
        int days, hours, minutes;
    };
    struct HourAndMinute {
        int hour, minute;
    };

    int64_t RealTime() const override { return _serverTime->ServerTimeStamp(); }
    int GameTime() const override { return ConvertToUnifiedTime(_now.hours, _now.minutes); }
    void Tick(double deltaTime) override;
    void SetGameTime(int unifiedTime) override;
    void AdvanceGameTime(int gameMinutes) override;
    std::string ToReadableGameTime(int gameTime) const override;
    void Register(ITimeScheduled& timeScheduled) override;
    void Unregister(ITimeScheduled& timeScheduled) override;
    int ConvertFromRealDurationToUnifiedDuration(double realDurationInSeconds) const override;
    double ConvertUnifiedDurationToRealSeconds(int unifiedDuration) const override;
    Duration ConvertFromRealDurationToSeparateUnits(double realDurationInSeconds) const;

    /// Since the clock was last set.
    int Day() const { return _now.days; }
    int Hour() const { return _now.hours; }
    int Minutes() const { return _now.minutes; }
    /// Whether the last tick changed them.
    bool HasGameDayElapsed() const { return _now.days != _previous.days; }
    bool HasGameHourElapsed() const { return _now.hours != _previous.hours; }
    bool HasGameMinuteElapsed() const { return _now.minutes != _previous.minutes; }

    static int ConvertToUnifiedDuration(int hour, int minute) { return hour * UNIFIED_HOUR + minute; }
    static int ConvertToUnifiedTime(int hour, int minute) {
        return ConvertToUnifiedDuration(hour, minute) % UNIFIED_DAY;
    }
    static HourAndMinute ConvertFromUnifiedDurationToSeparateUnits(int unifiedDuration);
    static HourAndMinute ConvertFromUnifiedTime(int unifiedTime) {
        return ConvertFromUnifiedDurationToSeparateUnits(unifiedTime);
    }
    static int ConvertToDays(int seconds) { return seconds / SECONDS_IN_DAY; }
    static std::string ToReadable24HoursFormat(int unifiedTime);
    static std::string ToReadable24HoursFormat(int hour, int minutes);
    static std::string ToReadableAMPMFormat(int unifiedTime);
    /// Without the minutes if they are -1: "12 PM".
    static std::string HourToAMPM(int hour, int minutes);

    /// The time between two things that happen so often a day; none if that is less than once.
    static std::optional<int> CalculateInterval(float timesPerDay);
    /// From one time of day to the next time that it is the other.
    static int CalculateDuration(int fromUnifiedTime, int toUnifiedTime);
    static int AddUnifiedDurationToTime(int unifiedTime, int unifiedDuration);
    static int AddDurationToDuration(int durationA, int durationB);
    /// 0 if the second one is the longer.
    static int SubstractDurationToDuration(int durationA, int durationB);

private:
    void OnMade() override;
    void Report(engine::Json& clock);
    /// Game seconds in a real second.
    double RealTimeToGameTimeFactor() const { return double{SECONDS_IN_HOUR} / _settings->realSecondsForGameHour; }
    void RefreshTimeCounters();
    static bool IsInsideScheduledTime(const ITimeScheduled& element, int unifiedTime);
    void RefreshScheduled(int unifiedTime);
    static Duration Split(double gameSeconds);
    static int ToUnified(int minutes);

    engine::Injected<Settings> _settings;
    engine::Injected<IServerTimeService> _serverTime;
    engine::Injected<ITimeEventsListener> _listener;
    engine::MaybeInjected<CallGeoIp> _geoIp;
    std::vector<engine::Ref<ITimeScheduled>> _timeScheduledElements;
    /// Game seconds since the midnight before the clock was set. A float would stand still after days.
    double _daySecondsElapsed = 0;
    Duration _now{};
    Duration _previous{};
};

} // namespace game
