#include "kit/prizes/seasons.h"

#include <gmock/gmock.h>

#include <ctime>

#include "engine/base/clock.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/server_time.h"
#include "framework/text/durations.h"
#include "kit/prizes/statistics.h"
#include "kit/social/rankings.h"

namespace game::kit {
namespace {

using namespace std::chrono;

class SeasonsTest : public testing::Test {
protected:
    SeasonsTest() {
        for (const auto& [id, start] : {std::pair("DAY", "DAILY"), {"WEEK", "weekly"}, {"MONTH", "MONTHLY"}})
            seasons.Register(id, engine::MakeOwned<Season>(
                                     SeasonStaticModel{.id = id, .start = start, .pre_season_duration = hour}));
    }
    static engine::Owned<engine::Container> Install() {
        auto container = engine::MakeOwned<engine::Container>();
        for (const char* name : {"DISeasonsInstaller", "DIRankingInstaller"}) engine::Installer::Run(name, *container);
        container->Bind<ServerTimeController>().To<ServerTimeController>();
        return container;
    }
    static void SetTime(sys_seconds time) {
        engine::Clock::The().SetUtc(static_cast<double>(time.time_since_epoch().count()));
    }
    static constexpr int hour = 3600, day = 24 * hour;
    engine::Owned<engine::Container> container = Install();
    IWarehouse<ISeason>& seasons = container->Get<IWarehouse<ISeason>>();
    SeasonSystem& system = container->Get<SeasonSystem>();
    RankingController& rankings = container->Get<RankingController>();
};

TEST_F(SeasonsTest, BeginAndEndAtMidnightUtc) {
    const struct {
        sys_seconds time;
        const char* season;
        bool isEarly, hasStarted, hasFinished;
        int early, left; // seconds
    } cases[] = {
        {sys_days(2026y / 3 / 10) + 30min, "DAY", true, false, false, 1800, 84600},
        {sys_days(2026y / 3 / 10) + 1h, "DAY", false, true, false, 0, 23 * hour},
        {sys_days(2026y / 3 / 8) + 23h, "WEEK", false, true, false, 0, hour}, // a Sunday
        {sys_days(2026y / 3 / 9), "WEEK", true, false, false, hour, 7 * day},
        {sys_days(2026y / 1 / 30) + 23h, "MONTH", false, true, false, 0, hour},
        {sys_days(2026y / 1 / 31), "MONTH", false, true, true, 0, 0},
        {sys_days(2026y / 1 / 31) + 23h, "MONTH", false, true, true, 0, -23 * hour},
        {sys_days(2026y / 2 / 1), "MONTH", true, false, false, hour, 27 * day},
    };
    for (const auto& [time, season, isEarly, hasStarted, hasFinished, early, left] : cases) {
        SetTime(time);
        const std::string where = season + std::string(" ") + std::to_string(time.time_since_epoch().count());
        EXPECT_EQ(system.IsPreSeason(season), isEarly) << where;
        EXPECT_EQ(system.HasStarted(season), hasStarted) << where;
        EXPECT_EQ(system.HasFinished(season), hasFinished) << where;
        EXPECT_EQ(system.CalculatePreSeasonSecondsRemaining(season), early) << where;
        EXPECT_EQ(system.CalculateSecondsRemaining(season), left) << where;
    }
    SetTime(sys_days(2026y / 1 / 31));
    EXPECT_EQ(system.GetFirstNotFinishedSeason()->Id(), "DAY");
    EXPECT_FALSE(system.HasFinished("UNKNOWN") || system.HasStarted("UNKNOWN") || system.IsPreSeason("UNKNOWN"));
    EXPECT_EQ(system.CalculateSecondsRemaining("UNKNOWN"), 0);
}

/// A device in a zone with summer time, hour by hour.
TEST_F(SeasonsTest, PassAYearWhereverTheDeviceIs) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    std::map<std::string, int> begun, over;
    std::set<int> offsets;
    for (sys_seconds time = sys_days(2026y / 1 / 1); time < sys_days(2027y / 1 / 1); time += 1h) {
        SetTime(time);
        const time_t now = system_clock::to_time_t(time);
        std::tm local{};
        localtime_r(&now, &local);
        engine::Clock::The().SetLocalOffset(static_cast<int>(local.tm_gmtoff));
        offsets.insert(static_cast<int>(local.tm_gmtoff));
        const bool isMidnight = time == floor<days>(time);
        for (const char* season : {"DAY", "WEEK", "MONTH"}) {
            const bool begins = system.CalculateSecondsElapsed(season, true) == 0;
            EXPECT_TRUE(isMidnight || !begins) << season << " " << now;
            begun[season] += begins;
            over[season] += system.HasFinished(season);
        }
    }
    EXPECT_THAT(offsets, testing::ElementsAre(hour, 2 * hour));
    EXPECT_THAT(begun, testing::ElementsAre(std::pair("DAY", 365), std::pair("MONTH", 12), std::pair("WEEK", 52)));
    EXPECT_THAT(over, testing::ElementsAre(std::pair("DAY", 0), std::pair("MONTH", 12 * 24), std::pair("WEEK", 0)));
    engine::Clock::The().SetLocalOffset(0);
    unsetenv("TZ");
    tzset();
}

TEST_F(SeasonsTest, PayByScorePositionOrPercentage) {
    engine::ReadText(R"({"rankings":{"R":{"ranking":[
        {"id_user":"1","ranking_score":2000},{"id_user":"2","ranking_score":1999},{"id_user":"3","ranking_score":1000},
        {"id_user":"4","ranking_score":500},{"id_user":"5","ranking_score":499}]}}})",
                     rankings);
    const struct {
        SeasonRewardStaticModel reward;
        const char* paid; // to whom
    } cases[] = {
        {{.min_elo = 1000, .max_elo = 2000}, "23"},
        {{.position = 5, .min_elo = 0, .max_elo = 500}, "5"},
        {{.percent = 100, .position = 3}, "123"},
        {{.percent = 50}, "123"},
        {{}, ""},
    };
    for (const auto& [terms, paid] : cases) {
        SeasonReward reward(terms);
        const std::string id = paid + std::to_string(terms.percent);
        seasons.Register(id, engine::MakeOwned<Season>(SeasonStaticModel{.id = id}));
        seasons.Find(id)->AddReward(&reward);
        std::string users;
        for (const RankingItemModel& entry : *rankings.GetRanking("R"))
            if (system.SelectReward(entry.id_user, "R", id)) users += entry.id_user;
        EXPECT_EQ(users, paid);
    }
}

TEST_F(SeasonsTest, HaveTheRewardsOfTheirPrefix) {
    for (const char* id : {"DAY_1", "WEEK_1", "DAY_2"})
        container->Get<IWarehouse<ISeasonReward>>().Register(
            id, engine::MakeOwned<SeasonReward>(SeasonRewardStaticModel{.id = id}));
    Season& season = *seasons.Find("DAY");
    season.Template.prizes_prefix = "DAY_";
    for (int i = 0; i < 2; ++i) seasons.ResolveReferences(season);
    ASSERT_EQ(season.RewardCount(), 2);
    EXPECT_EQ(season.Rewards()[1]->Id(), "DAY_2");
}

TEST_F(SeasonsTest, PayInEachRanking) {
    engine::ReadText(R"({"rankings":{"A":{"ranking":[{"id_user":"me"}]},"B":{"ranking":[{"id_user":"other"}]}}})",
                     rankings);
    auto rewards = system.SelectRewards("me", "S");
    EXPECT_EQ(std::ranges::distance(rewards), 0);
    seasons.Register("S", engine::MakeOwned<Season>(SeasonStaticModel{.id = "S", .ranking_names = {"A", "", "B"}}));
    SeasonReward first({.id = "FIRST", .position = 1, .resources = {"a", "b"}, .item_amounts = {4}}),
        best({.id = "BEST", .percent = 100});
    seasons.Find("S")->AddReward(&best); // nobody is the best of one
    seasons.Find("S")->AddReward(&first);
    std::vector<const SeasonReward*> paid;
    for (const SeasonReward* reward : system.SelectRewards("me", "S")) paid.push_back(reward);
    EXPECT_THAT(paid, testing::ElementsAre(&first, nullptr));
    EXPECT_EQ(first.GetResourceName(1), "b");
    EXPECT_EQ(first.GetResourceName(5), "none");
    EXPECT_EQ(first.GetItemAmount(1), 0);
    EXPECT_EQ(first.GetItemAmount(-1), 0);
}

TEST(StatisticsTest, CountUpwardsOnly) {
    engine::Container container;
    GameDynamicModel data;
    container.Bind<GameDynamicModel>().To(data);
    container.Bind<StatisticsSystem>().To<StatisticsSystem>();
    auto& statistics = container.Get<StatisticsSystem>();
    data.SetStatistic("wins", {.id = "wins", .int_value = 10, .string_value = ""});
    statistics.AddProgress("wins", -5);
    EXPECT_EQ(statistics.GetProgressValue("wins", 7), 10);
    statistics.AddProgress("wins", 5);
    EXPECT_EQ(data.GetStatistic("wins")->int_value, 15);
    EXPECT_EQ(statistics.GetProgressValueAsString("wins", "none"), "");
    EXPECT_EQ(statistics.GetProgressValue("losses", 7), 7);
    EXPECT_THROW(statistics.AddProgress("losses", 1), std::invalid_argument);
}

} // namespace
} // namespace game::kit
