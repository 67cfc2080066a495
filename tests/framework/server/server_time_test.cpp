#include "framework/server/server_time.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/frame.h"
#include "installed.h"

namespace game {
namespace {

struct Menu : engine::Object {
    void OnSecond(const SecondElapsedEvent& event) { times.push_back(event.Time); }
    std::vector<int> times;
};

class ServerTimeTest : public testing::Test {
protected:
    ServerTimeTest() {
        engine::Clock::The().Reset(1500000000);
        container->Get<IMessageBus>().Subscribe(engine::On<&Menu::OnSecond>(menu));
    }

    engine::Owned<engine::Container> container = Installed({"DIMessageBusInstaller", "DICoreServerInstaller"});
    ServerTimeController& time = container->Get<ServerTimeController>();
    Menu menu;
};

TEST_F(ServerTimeTest, GoesOnFromWhatTheServerSaid) {
    EXPECT_EQ(time.GetServerTimestamp(), 1500000000) << "the device's own before the first login";
    time.SetServerReferenceTime(1600000000);
    engine::Clock::The().Pass(10.5);
    EXPECT_EQ(time.GetServerTimestamp(), 1600000010);
}

TEST_F(ServerTimeTest, NobodyGainsADayBySettingTheDevicesClock) {
    time.SetServerReferenceTime(1600000000);
    engine::Clock::The().SetUtc(1500000000 + 86400);
    EXPECT_EQ(time.GetServerTimestamp(), 1600000000);
    EXPECT_EQ(time.GetDelta(), 0);
}

TEST_F(ServerTimeTest, GoesOnAfter2038) {
    engine::Clock::The().SetUtc(3e9);
    EXPECT_EQ(time.GetServerTimestamp(), 3'000'000'000);
    EXPECT_EQ(time.GetServerTime(), engine::DateTime(std::chrono::seconds(3'000'000'000)));
}

TEST_F(ServerTimeTest, KnowsTheTimeZoneInWholeHours) {
    engine::Clock::The().SetLocalOffset(19800);
    EXPECT_EQ(time.GetHoursDifferenceWithServer(), 5);
    engine::Clock::The().SetLocalOffset(-34200);
    EXPECT_EQ(time.GetHoursDifferenceWithServer(), -9);
}

TEST_F(ServerTimeTest, PaysALongFrameOutOneEventAFrame) {
    engine::FrameLoop::The().Step(3.5);
    EXPECT_TRUE(menu.times.empty());
    for (int i = 0; i < 5; ++i) engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(menu.times.size(), 3u);
}

} // namespace
} // namespace game
