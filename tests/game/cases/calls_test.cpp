#include <gmock/gmock.h>

#include "engine/machine/machine.h"
#include "game/cases/citizen_reports.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/money/money_service.h"
#include "game/save/city_records.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "support/played_game.h"

namespace game {
namespace {

/// A new game at noon with a call centre. Its districts have called at nine.
struct Calls : testing::Test {
    PlayedGame game;
    CitizenReportsService& calls = game.Get<CitizenReportsService>();
    CityController& city = *game.Get<CitySystem>().CurrentCity();

    template <class Zone = ZoneQuillanController>
    Zone& Find(std::string_view id) {
        return dynamic_cast<Zone&>(*game.Get<ZonesSystem>().Find(id));
    }
    ZoneCitizenReportsDeskController& Desk(int number) {
        return Find<ZoneCitizenReportsDeskController>(fmt::format("C01_CITIZENREPORTS_DESK_0{}", number));
    }
    void Build(int desks) {
        Find("C01_CITIZENREPORTS").build.LevelUpInstantly();
        for (int i = 1; i <= desks; ++i) Desk(i).build.LevelUpInstantly();
    }
    /// One frame, at a time of day.
    void TickAt(int time) {
        game.Get<ITimeService>().SetGameTime(time);
        game.Get<ITimeService>().Tick(0);
        calls.Tick(0);
    }
    /// When the first district calls again that has called then.
    int After(int time) const {
        const float perDay = city.districts.FindCityDistrict(1)->model.GetCallsPerDay();
        return TimeService::AddUnifiedDurationToTime(time, *TimeService::CalculateInterval(perDay));
    }
    static int Later(int time, int minutes) { return TimeService::AddUnifiedDurationToTime(time, minutes); }
    static bool Rings(const ZoneQuillanController& desk) {
        return desk.View()->Host().Need<engine::Animator>().GetBool("isVisible");
    }
};

TEST_F(Calls, ComeAsOftenAsTheDistrictSays) {
    Build(2);
    const int first = After(900), second = After(first);
    TickAt(first - 100); // an hour sooner
    EXPECT_FALSE(Rings(Desk(1)));
    TickAt(first);
    ASSERT_TRUE(Desk(1).CurrentReport());
    EXPECT_TRUE(Rings(Desk(1)));
    TickAt(Later(first, 5));
    EXPECT_TRUE(Desk(2).IsAvailable());
    TickAt(second);
    EXPECT_FALSE(Desk(2).IsAvailable()) << "past midnight";
}

TEST_F(Calls, ReachASinglePhoneFromAllDistricts) {
    Build(1);
    for (const auto& district : city.districts.Districts()) district->LevelUp();
    for (int now = 1200; now != 900; now = Later(now, 45)) { // as long as a talk takes
        TickAt(now);
        for (const auto& report : calls.Reports()) report->IsProcessed = true;
    }
    for (const auto& district : city.districts.Districts())
        EXPECT_NE(district->model.LastCallGameTime, 900) << district->model.id;
}

TEST_F(Calls, WaitForAFreeDesk) {
    Build(1);
    const int first = After(900), last = Later(first, 50);
    city.districts.FindCityDistrict(2)->LevelUp();
    TickAt(first);
    TickAt(Later(first, 30));
    EXPECT_EQ(calls.Reports().size(), 1) << "the other desks aren't built";
    EXPECT_EQ(city.districts.FindCityDistrict(1)->model.LastCallGameTime, first);
    Desk(1).StartProcessing();
    EXPECT_FALSE(Rings(Desk(1)));
    TickAt(Later(first, 40));
    EXPECT_FALSE(Desk(1).IsAvailable());
    Desk(1).StopProcessing();
    TickAt(last);
    EXPECT_EQ(calls.Reports().size(), 1) << "the next one";
    EXPECT_EQ(city.districts.FindCityDistrict(2)->model.LastCallGameTime, last);
}

TEST_F(Calls, AreTakenDownByAMachineThatFilesTheCase) {
    Build(1);
    TickAt(After(900));
    const std::string crime(engine::EnumName(calls.Reports()[0]->CriminalCaseType));
    const int id = game.Get<CriminalCasesSystem>().Create(calls.Reports()[0]->CriminalCaseType)->model.id;
    constexpr const char* text = R"(
string Desk = "C01_CITIZENREPORTS_DESK_01", Cabinet = "C01_CITIZENREPORTS_FILECABINET", Crime, Level
int CaseId = 1, Gone = 99
Start:  CitizenReportsHaveACallAction(Desk; NO, YES) | YES -> Answer
Answer: CitizenReportsStartCallAction(Desk); CitizenReportsGetCriminalCase(Desk > Crime); CitizenReportsEndCallAction(Desk) | F -> File
File:   CriminalCaseRemove(Gone); CriminalCaseAssignToSlot(CaseId, Cabinet, 1); CriminalCaseStoreInZone(CaseId, Cabinet, 1); CriminalCaseIsMaxLevel(CaseId; YES, NO)
        | NO -> Filed
Filed:  | end
)";
    auto& machine = engine::Scenes::The()
                        .Find("Quillan - Game")
                        ->AddChild("Clerk")
                        .Add<engine::Machine>(engine::MachineFile::Read("clerk", text));
    machine.Enable();
    for (int i = 0; i < 5; ++i) game.Advance(0.1);
    EXPECT_EQ(machine.CurrentState()->name, "Filed");
    EXPECT_EQ(*machine.Variable<std::string>("Crime"), crime);
    EXPECT_TRUE(Desk(1).IsAvailable());
    EXPECT_TRUE(Find("C01_CITIZENREPORTS_FILECABINET").criminalCases.Find(id));
}

struct Rooms : Calls {
    ZoneInterrogationRoomController& room = Find<ZoneInterrogationRoomController>("C01_INTERROGATION_ROOM_01");
    /// What is shown over it.
    std::string Sign() const {
        const auto isShown = [this](const char* sign) { return room.View()->Host().Find(sign) != nullptr; };
        return std::string(isShown("Confession") ? "confession" : "") + (isShown("Money") ? "money" : "");
    }
};

TEST_F(Rooms, ShowAConfessionBeforeMoneyAndPayBothSeparately) {
    Find("C01_INTERROGATION").build.LevelUpInstantly();
    room.build.LevelUpInstantly();
    EXPECT_EQ(Sign(), "");
    room.AddGeneratedMoney(120);
    EXPECT_EQ(Sign(), "money");
    room.ShowConfessionPending();
    EXPECT_EQ(Sign(), "confession");
    room.build.LevelUpInstantly();
    EXPECT_EQ(Sign(), "confession") << "also in a better room";
    room.RemoveConfessionPending();
    EXPECT_EQ(Sign(), "");

    const auto saved = room.Save();
    const double before = game.Get<MoneyService>().Money();
    EXPECT_EQ(room.PayAccumulatedMoney(), 120);
    EXPECT_EQ(game.Get<MoneyService>().Money(), before + 120);
    EXPECT_EQ(room.PayAccumulatedMoney(), 0);
    room.AddGeneratedMoney(10);
    room.Load(*saved);
    EXPECT_EQ(room.AccumulatedMoney(), 130);
}

} // namespace
} // namespace game
