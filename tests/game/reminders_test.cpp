#include "game/reminders/local_push_notifications.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/preferences.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "framework/game_settings.h"
#include "framework/server/accounts/user_model.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/interrogation/confession_service.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/income_bonus.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"
#include "kit/editor/cheats.h"
#include "standin/notifications.h"
#include "support/planned_event.h"
#include "support/played_game.h"

namespace game {
namespace {

using testing::AllOf;
using testing::AnyOf;
using testing::HasSubstr;
using testing::Not;
using Texts = std::vector<std::string>;

std::string Written(LocalTime time) {
    return *engine::Codec<LocalTime>::Write(time).As<std::string>();
}

LocalTime At(const std::string& text) {
    LocalTime time;
    engine::Codec<LocalTime>::Read(text, time);
    return time;
}

/// What the device will show, a line each.
std::string Due() {
    std::string due;
    const engine::Json report = engine::Reports::The().Ask("due");
    for (const auto& [time, text] : *report.As<engine::Json::Object>())
        due += "\n" + time + " " + *text.As<std::string>();
    return due;
}

void SetClock(const std::string& localTime, double hoursAhead) {
    auto& clock = engine::Clock::The();
    clock.SetLocalOffset(static_cast<int>(hoursAhead * 3600));
    clock.SetUtc(static_cast<double>(At(localTime).time_since_epoch().count()) - clock.LocalOffset());
}

TEST(RemindersTest, NobodyIsWokenUp) {
    const struct {
        const char *wanted, *told;
    } cases[] = {
        {"2026-02-28T00:00:00", "2026-02-28T08:00:00"}, {"2026-02-28T03:20:10", "2026-02-28T08:20:10"},
        {"2026-02-28T07:59:00", "2026-02-28T08:59:00"}, {"2026-02-28T08:00:00", "2026-02-28T08:00:00"},
        {"2026-02-28T22:59:00", "2026-02-28T22:59:00"}, {"2026-02-28T23:45:00", "2026-03-01T08:45:00"},
    };
    for (const auto& [wanted, told] : cases)
        EXPECT_EQ(Written(PendingNotification("", "", "", "", At(wanted)).date), told) << wanted;
}

/// In the middle of a build, with ten minutes of double income left.
TEST(RemindersTest, WhoeverLeavesIsCalledBackInTheirLanguageAtTheirTime) {
    const struct {
        const char* language;
        double hoursAhead;
        const char *leaves, *due;
    } cases[] = {
        {"EN", 1, "2026-01-01T23:50:00", R"(
2026-01-02T08:00:00 Double income is over. Mr. Goldfinch is looking sad.
2026-01-02T08:50:00 Thimbleford has worked alone long enough. Come and collect!
2026-01-02T08:51:30 Computer room: ready! The paint is still wet.
2026-01-02T09:00:00 Rise and shine, chief!
2026-01-04T08:50:00 The station misses you
2026-01-04T20:00:00 Evening shift!
2026-01-06T08:50:00 The files reach the ceiling
2026-01-09T08:50:00 Chief? Are you there?)"},
        {"DE", 1, "2026-01-01T15:00:00", R"(
2026-01-01T15:01:30 Serverraum: fertig! Die Farbe ist noch nass.
2026-01-01T15:10:00 Die doppelten Einnahmen sind vorbei. Herr Stieglitz guckt traurig.
2026-01-01T17:00:00 Fingerhuten hat lange genug allein gearbeitet. Komm und kassiere!
2026-01-02T09:00:00 Guten Morgen, Boss!
2026-01-03T15:00:00 Die Wache vermisst dich
2026-01-04T20:00:00 Spätschicht!
2026-01-05T15:00:00 Die Akten reichen bis zur Decke
2026-01-08T15:00:00 Boss? Bist du da?)"},
        // There the game had begun on the day before.
        {"JA", -9.5, "2026-01-01T23:50:00", R"(
2026-01-02T08:00:00 収入2倍が終わりました。ゴールドフィンチ氏がしょんぼりしています。
2026-01-02T08:50:00 ゆびぬき町の署はもう十分がんばりました。収入の受け取りをどうぞ！
2026-01-02T08:51:30 サーバー室が完成！ ペンキはまだぬれています。
2026-01-03T20:00:00 夜勤の時間です！
2026-01-04T08:50:00 署がさびしがっています
2026-01-06T08:50:00 書類が天井に届きました
2026-01-09T08:50:00 署長？ いらっしゃいますか？)"},
    };
    PlayedGame game;
    game.Get<ZonesSystem>().Find("C01_TECH")->build.LevelUp();
    game.Get<IncomeBonusService>().LoadRemainingTime(600);
    for (const auto& c : cases) {
        engine::Localization::The().SwitchLanguage(c.language);
        SetClock(c.leaves, c.hoursAhead);
        engine::AppEvents::The().paused.Raise(true);
        engine::AppEvents::The().quitting.Raise(); // adds nothing to it
        EXPECT_EQ(Due(), c.due);
        engine::AppEvents::The().paused.Raise(false);
        EXPECT_EQ(Due(), "");
    }
    engine::Localization::The().SwitchLanguage("EN");
}

TEST(RemindersTest, WhatFellDueWaitsForWhoeverClosesTheGameInTheBackground) {
    const PlayedGame game;
    engine::AppEvents::The().paused.Raise(true);
    const std::string due = Due();
    engine::Clock::The().Pass(30 * 3600);
    engine::AppEvents::The().quitting.Raise();
    EXPECT_EQ(Due(), due);
}

/// They have read what they earned, and are still told what is new.
TEST(RemindersTest, WhoeverComesBackIsNotAskedToCome) {
    const PlayedGame game;
    const auto comeBack = [&](double secondsAway = 3 * 3600) -> std::string {
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(secondsAway);
        engine::AppEvents::The().paused.Raise(false);
        game.WaitUntilPlayed();
        game.Advance(7);
        const auto* banner = engine::Scenes::The().Persistent().GetBelow<standin::NotificationBanner>();
        return banner ? banner->Host().Find("Text")->Get<engine::Label>()->Text() : "";
    };
    SetClock("2026-01-01T12:00:00", 0);
    auto& room = game.Get<ZonesSystem>().Find("C01_TECH")->build;
    room.LevelUp();
    room.Tick(room.RemainingTime() - 30);
    EXPECT_EQ(comeBack(40), "") << "the game goes on where it stood, so the room isn't ready";
    engine::AppEvents::The().paused.Raise(true);
    EXPECT_THAT(Due(), HasSubstr("2026-01-01T12:01:47 Computer room")) << "nor does a phone say so sooner";
    engine::AppEvents::The().paused.Raise(false);
    game.Advance(30);
    EXPECT_EQ(comeBack(), "");
    game.Get<IncomeBonusService>().LoadRemainingTime(600);
    EXPECT_EQ(comeBack(), "Double income is over. Mr. Goldfinch is looking sad.");
}

TEST(RemindersTest, NobodyIsCalledToALiveEventThatIsOver) {
    TutorialProgressService::CompleteAll();
    for (const int hours : {1, 100}) {
        const PlannedEvent event(-100, hours * 3600);
        const PlayedGame game;
        game.Get<TravelService>().TravelToCity(EVENT_CITY_LEVEL).Detach();
        game.Advance(1);
        game.WaitUntilPlayed();
        engine::AppEvents::The().paused.Raise(true);
        EXPECT_THAT(Due(), HasSubstr("Thimbleford has worked"));
        EXPECT_EQ(Due().find("Lantern Pier has worked") != std::string::npos, hours > 2);
        engine::AppEvents::The().paused.Raise(false);
    }
}

/// Its city stops earning at one, and it ends at four; but nobody is called before the morning.
TEST(RemindersTest, NorIsAnybodyWhoWouldHaveBeenCalledInTheNight) {
    TutorialProgressService::CompleteAll();
    SetClock("2026-01-01T23:00:00", 0);
    const PlannedEvent event(-100, 5 * 3600);
    const PlayedGame game;
    game.Get<TravelService>().TravelToCity(EVENT_CITY_LEVEL).Detach();
    game.Advance(1);
    game.WaitUntilPlayed();
    kit::BuildEverything(*game.Get<CitySystem>().CurrentCity());
    for (const SpecialCriminalController* criminal : game.Get<SpecialCriminalSystem>().All())
        ASSERT_FALSE(criminal->IsArrested());
    engine::AppEvents::The().paused.Raise(true);
    EXPECT_THAT(Due(), Not(AnyOf(HasSubstr("Lantern Pier"), HasSubstr("ready to talk"))));
    engine::AppEvents::The().paused.Raise(false);
}

TEST(RemindersTest, ConfessionsAreAnnouncedOfThoseWhoAreKnownOnceSomebodyAsksForThem) {
    const PlayedGame game;
    kit::BuildEverything(*game.Get<CitySystem>().CurrentCity()); // so all crimes happen
    const auto leave = [] {
        engine::AppEvents::The().paused.Raise(true);
        const std::string due = Due();
        engine::AppEvents::The().paused.Raise(false);
        return due;
    };
    EXPECT_THAT(leave(), Not(HasSubstr("ready to talk")));
    game.Get<SpecialCriminalSystem>().Find("C01_WANTED_THEFT")->Reveal();
    auto& staff = game.Get<ZonesSystem>().Find("C01_INTERROGATION")->workers;
    while (staff.WorkersHired() > 0) staff.FireWorkers();
    EXPECT_THAT(leave(), Not(HasSubstr("ready to talk")));
    staff.HireWorkers();
    EXPECT_THAT(leave(), HasSubstr("The Sock Magpie: somebody is ready to talk. Bring the tea."));
    game.Get<SpecialCriminalSystem>().Find("C01_WANTED_FORGERY")->Reveal();
    EXPECT_THAT(leave(), Not(HasSubstr("Count Coupon"))) << "there is one room";
    game.Get<ConfessionService>().GenerateConfession(CriminalCaseType::Forgery);
    EXPECT_THAT(leave(), AllOf(HasSubstr("Count Coupon"), Not(HasSubstr("Sock Magpie")))) << "that is who waits there";
}

/// A device that notes what it is told.
struct Phone final : engine::Object, IPushNotificationProvider {
    void CheckForNotifications() override {}
    int ScheduleNotification(const NotificationArgs& notification) override {
        told.push_back(std::to_string(notification.BadgeNumber) + " " + notification.SubTitle);
        return nextId += 70000;
    }
    void CancelNotification(int id) override { cancelled.push_back(id); }
    void CancelAllNotifications() override {}

    Texts told;
    std::vector<int> cancelled;
    int nextId = -70001;
};

TEST(RemindersTest, WhatIsPendingOutlivesTheGameUntilItIsDue) {
    Phone phone;
    GameSettings settings;
    LocalPushNotificationApi::Settings reminders;
    UserModel user;
    engine::Owned<engine::Container> game;
    const auto start = [&]() -> LocalPushNotificationApi& {
        game = engine::MakeOwned<engine::Container>();
        game->Bind<IPushNotificationProvider>().To(phone);
        game->Bind<GameSettings>().To(settings);
        game->Bind<LocalPushNotificationApi::Settings>().To(reminders);
        game->Bind<UserModel>().To(user);
        game->Bind<LocalPushNotificationApi>().To<LocalPushNotificationApi>();
        game->Start();
        return game->Get<LocalPushNotificationApi>();
    };
    SetClock("2026-01-01T12:00:00", 0);
    LocalPushNotificationApi& first = start();
    EXPECT_EQ(first.CreateNotification("", R"(the "second" \ день)", "", "", 7200), 0);
    EXPECT_EQ(first.CreateNotification("", "the first", "", "", 3600), 1);
    EXPECT_EQ(first.CreateNotification("", "removed", "", "", 60), 2);
    first.RemoveNotification(2);
    EXPECT_EQ(first.CreateNotification("", "the third", "", "", 9000), 2) << "the lowest number that is free";
    engine::AppEvents::The().quitting.Raise();
    EXPECT_EQ(phone.told, (Texts{"1 the first", R"(2 the "second" \ день)", "3 the third"}));

    auto& preferences = engine::Preferences::The();
    engine::Json kept = engine::Json::Parse(preferences.GetString("PendingNotifications"));
    kept["7"] = "{broken";
    preferences.SetString("PendingNotifications", kept.Write());
    phone.told.clear();
    phone.cancelled.clear();
    start();
    EXPECT_EQ(phone.cancelled, (std::vector{-1, 69999, 139999})) << "what the last game had scheduled";
    engine::Clock::The().Pass(3600);
    engine::AppEvents::The().paused.Raise(true);
    EXPECT_EQ(phone.told, (Texts{R"(1 the "second" \ день)", "2 the third"}));
}

} // namespace
} // namespace game
