#include "game/clock/time_service.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/reports.h"
#include "engine/world/light.h"
#include "framework/server/core_server_settings.h"

namespace game {
namespace {

using testing::ElementsAre;

struct Server : engine::Object, IServerTimeService {
    int64_t ServerTimeStamp() const override { return 5; }
};

/// Writes everything into the log, where it can be followed.
struct Listener : engine::Object, ITimeEventsListener {
    void OnGameMinuteElapsed(int time) override { Tell("minute", minutes, time); }
    void OnGameHourElapsed(int time) override { Tell("hour", hours, time); }
    void OnGameDayElapsed(int time) override { Tell("day", days, time); }
    static void Tell(const char* what, int& count, int time) {
        ++count;
        engine::log::Info("{} {}", what, TimeService::ToReadable24HoursFormat(time));
    }
    int minutes = 0, hours = 0, days = 0;
};

std::string told;

struct Lamp : engine::Object, ITimeScheduled {
    explicit Lamp(char name) : name(name) {}
    const std::vector<TimeSchedule>& Schedule() const override { return schedule; }
    bool IsOnSchedule() const override { return isOn; }
    void Initialize() override {}
    void Dispose() override {}
    void OnTimeScheduleStart(int time) override { Switch(true, time); }
    void OnTimeScheduleFinish(int time) override { Switch(false, time); }
    void Switch(bool on, int time) {
        isOn = on;
        told += fmt::format("{}{}{} ", name, on ? '+' : '-', time);
    }
    char name;
    bool isOn = false;
    std::vector<TimeSchedule> schedule{{600, 1800}};
};

class TimeServiceTest : public testing::Test {
protected:
    TimeServiceTest() {
        told.clear();
        engine::log::SetStreamLevel(engine::LogLevel::Warning);
        engine::log::Listen([this](engine::LogLevel, std::string_view text) { log.emplace_back(text); });
        settings.countryCodesWithAMPMFormat = {"US"};
        container->Bind<TimeService::Settings>().To(settings);
        container->Bind<IServerTimeService>().To<Server>();
        container->Bind<ITimeEventsListener>().To(listener);
    }
    ~TimeServiceTest() override {
        engine::log::Listen({});
        engine::log::SetStreamLevel(engine::LogLevel::Info);
    }
    /// What the clock tells after so many game minutes.
    std::vector<std::string> After(double minutes) {
        clock->Tick(minutes / 4);
        return std::exchange(log, {});
    }

    std::vector<std::string> log;
    TimeService::Settings settings;
    Listener listener;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    engine::Owned<TimeService> clock = container->Make<TimeService>();
};

TEST_F(TimeServiceTest, TellsOfEachKindOnceATick) {
    clock->SetGameTime(1200);
    EXPECT_EQ(clock->GameTime(), 0) << "until the next tick";
    EXPECT_THAT(After(0), ElementsAre("hour 12:00", "minute 12:00"));
    EXPECT_THAT(After(0.5), ElementsAre());
    EXPECT_THAT(After(0.5), ElementsAre("minute 12:01"));
    EXPECT_THAT(After(59), ElementsAre("hour 13:00", "minute 13:00"));
    EXPECT_THAT(After(3 * 1440 + 125), ElementsAre("day 15:05", "hour 15:05", "minute 15:05"));
    EXPECT_EQ(engine::Reports::The().Ask("clock").Write(), R"({"day":3,"time":1505})");
    clock->SetGameTime(1505);
    EXPECT_THAT(After(0), ElementsAre("day 15:05", "hour 15:05", "minute 15:05")) << "the days count anew";
}

TEST_F(TimeServiceTest, AWeekPassesInMinutesHoursAndDays) {
    for (int frame = 0; frame < 7 * 24 * 15 * 60; ++frame) clock->Tick(1 / 60.0);
    clock->Tick(0.001);
    EXPECT_EQ(listener.days, 7);
    EXPECT_EQ(listener.hours, 7 * 24);
    EXPECT_EQ(listener.minutes, 7 * 24 * 60);
}

TEST_F(TimeServiceTest, GoesOnAfterYearsInOneTick) {
    clock->Tick(3.0e8);
    log.clear();
    for (int frame = 0; frame < 61; ++frame) clock->Tick(1 / 240.0);
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(TimeServiceTest, SwitchesWhatIsScheduledAMinuteAfterTheFullHour) {
    Lamp lamp('a'), night('n');
    auto broken = engine::MakeOwned<Lamp>('b');
    night.schedule = {{1800, 2400}, {0, 600}};
    clock->Register(*broken);
    clock->Register(lamp);
    clock->Register(lamp);
    clock->Register(night);
    broken.reset();
    clock->SetGameTime(500);
    for (int minute = 0; minute < 1440; ++minute) After(1);
    EXPECT_EQ(told, "n+502 n-601 a+601 n+1801 a-1801 ");
    clock->Unregister(lamp);
    lamp.isOn = true;
    After(1);
    EXPECT_TRUE(lamp.isOn);
}

TEST_F(TimeServiceTest, AnHourCantTakeNoTime) {
    EXPECT_THROW(engine::ReadText(R"({"realSecondsForGameHour": 0})", settings), engine::JsonError);
    EXPECT_EQ(settings.realSecondsForGameHour, 15);
}

TEST_F(TimeServiceTest, TellsThePositionInTheDay) {
    clock->SetGameTime(600);
    clock->Tick(0);
    EXPECT_EQ(engine::GlobalValues::The().Get("_CyclePosition").x, 0.25f);
}

TEST_F(TimeServiceTest, WritesTimesAsThePlayersCountryDoes) {
    EXPECT_EQ(clock->ToReadableGameTime(1330), "13:30");
    engine::Preferences::The().SetString("geoip_data", R"({"geoplugin_countryCode": "US"})");
    CoreServerSettings nobodyIsAsked;
    container->Bind<CoreServerSettings>().To(nobodyIsAsked);
    container->Bind<CallGeoIp>().To<CallGeoIp>();
    container->Get<CallGeoIp>().Localize([] {});
    EXPECT_EQ(clock->ToReadableGameTime(1330), "01:30 PM");
    EXPECT_EQ(TimeService::ToReadable24HoursFormat(3005), "30:05");
    EXPECT_EQ(TimeService::ToReadableAMPMFormat(5), "12:05 AM");
    EXPECT_EQ(TimeService::HourToAMPM(12, -1), "12 PM");
}

TEST_F(TimeServiceTest, CountsInUnifiedTimes) {
    EXPECT_EQ(TimeService::CalculateDuration(2300, 100), 200);
    EXPECT_EQ(TimeService::CalculateDuration(900, 900), 0);
    EXPECT_EQ(TimeService::AddUnifiedDurationToTime(2330, 45), 15);
    EXPECT_EQ(TimeService::AddDurationToDuration(2330, 45), 2415);
    EXPECT_EQ(TimeService::SubstractDurationToDuration(100, 30), 30);
    EXPECT_EQ(TimeService::SubstractDurationToDuration(30, 100), 0);
    EXPECT_EQ(clock->ConvertFromRealDurationToUnifiedDuration(360), 2400);
    EXPECT_EQ(clock->ConvertUnifiedDurationToRealSeconds(2705), 406.25);
    EXPECT_EQ(clock->ConvertFromRealDurationToSeparateUnits(406.25).hours, 3);
    const double seconds = clock->ConvertUnifiedDurationToRealSeconds(140);
    EXPECT_EQ(clock->ConvertFromRealDurationToUnifiedDuration(seconds), 140) << "not a minute less";
}

} // namespace
} // namespace game
