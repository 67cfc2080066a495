#include "game/special_workers/special_workers_system.h"

#include <gmock/gmock.h>

#include <set>

#include "game/away/away_service.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/save/city_records.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "support/station.h"

namespace game {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

struct SpecialWorkersTest : Station {
    void Build(std::initializer_list<const char*> zones) const {
        for (const char* id : zones)
            while (!Zone(id).IsBuilt()) Zone(id).build.LevelUpInstantly();
    }
    /// As if the server had sent it.
    void Collect(const std::string& card, int level) const {
        game->Get<QuillanGameDynamicModel>().cards[card].level = level;
        game->Get<CardsSystem>().Refresh();
    }
    void HireEverybody() const {
        for (const SpecialWorkerModel& worker : game->Get<ISpecialWorkersSystem>().SpecialWorkers())
            game->Get<SpecialWorkersSystem>().Hire(worker.staticModel.id);
    }
    /// Null if they aren't in the city.
    WorkerController* Find(const std::string& id) const {
        return game->Get<PeopleSystem>().FindFirst<WorkerController>(
            [&](const auto& worker) { return worker.model.quillanStaticModel.id == id; });
    }
    void TravelTo(int city) const {
        const auto travel = game->Get<TravelService>().TravelToCity(city);
        while (travel.IsRunning()) game->Advance(0.1);
        game->WaitUntilPlayed();
    }
};

TEST_F(SpecialWorkersTest, WhoeverIsHiredStandsInEveryCityAndIsPaidForOnce) {
    const auto income = [this] { return game->Get<MoneyBalanceCalculatorService>().MoneyIncome(); };
    const auto hoursAway = [this] { return game->Get<AwayService>().CalculateTimeAwayLimit() / 3600; };
    const double before = income();
    EXPECT_EQ(hoursAway(), 2);
    HireEverybody();
    EXPECT_EQ(income(), before * 2.5);
    EXPECT_EQ(hoursAway(), 2 + 1 + 3 + 7 + 12);

    const auto whoIsThere = [this] {
        std::set<std::string> there;
        std::set<std::pair<float, float>> places;
        for (const auto& worker : game->Get<ISpecialWorkersSystem>().SpecialWorkers()) {
            const WorkerController* person = Find(worker.staticModel.id);
            if (!person) continue;
            there.insert(worker.staticModel.id);
            places.emplace(person->View()->Position().x, person->View()->Position().z);
        }
        EXPECT_EQ(places.size(), there.size()) << "two in one place";
        return there.size();
    };
    EXPECT_EQ(whoIsThere(), 13);
    Restart();
    EXPECT_EQ(whoIsThere(), 13);
    EXPECT_EQ(income(), before * 2.5);
    TravelTo(EVENT_CITY_LEVEL);
    EXPECT_EQ(whoIsThere(), 7) << "there nothing is easier for money";
    EXPECT_EQ(hoursAway(), 2);
    const CityController& home = *game->Get<CitySystem>().FindCity(1);
    EXPECT_NEAR(static_cast<double>(game->Get<AwayService>().CalculateTimeLeft(home)), 25 * 3600, 60);
    Restart();
    TravelTo(1);
    EXPECT_EQ(whoIsThere(), 13);
}

TEST_F(SpecialWorkersTest, ACardBringsItsOwnerAndMakesThemBetterAtOnce) {
    EXPECT_EQ(Find("EVENT_INTERN_01"), nullptr);
    Collect("EVENT_INTERN_01", 1);
    const WorkerController& octavia = *Find("EVENT_INTERN_01");
    EXPECT_EQ(octavia.TransportPoints.TransportCapacity(), 3);
    Collect("EVENT_INTERN_01", 5);
    EXPECT_EQ(octavia.TransportPoints.TransportCapacity(), 8);

    Collect("CARD_INVESTIGATOR_01", 1);
    const WorkerController& lens = *Find("CARD_INVESTIGATOR_01");
    const float walking = lens.Speed.MovementSpeed();
    EXPECT_FLOAT_EQ(lens.Speed.WorkSpeedFactor(), 1.19f);
    Collect("CARD_INVESTIGATOR_01", 6);
    EXPECT_FLOAT_EQ(lens.Speed.WorkSpeedFactor(), 1.8f);
    EXPECT_FLOAT_EQ(lens.Speed.MovementSpeed() / walking, 1.8f / 1.19f);
}

TEST_F(SpecialWorkersTest, TheSergeantLeadsASquadOfWhoeverIsFree) {
    Build({"URBAN_SECURITY_LOCKER_01", "DUNGEON_CELL_01"});
    Zone("URBAN_SECURITY").workers.HireWorkers();
    Collect("CARD_ARREST_01", 1);
    const auto& groups = game->Get<PeopleGroupsSystem>().All();
    const auto isLeader = [&] {
        return !groups.IsEmpty() && groups.begin()->second->Leader() == Find("CARD_ARREST_01");
    };
    for (int tries = 0; tries < 100 && !isLeader(); ++tries) { // officers are eager, too
        ASSERT_TRUE(Within(250, [&] { return groups.IsEmpty(); }));
        game->Advance(10); // until they rest
        File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET");
        ASSERT_TRUE(Within(20, [&] { return !groups.IsEmpty(); }));
    }
    ASSERT_TRUE(isLeader());
    EXPECT_GE(groups.begin()->second->People().size(), 2);
    ASSERT_TRUE(Within(250, [&] { return groups.IsEmpty(); }));
    EXPECT_THAT(Cases(), IsEmpty());
    EXPECT_THAT(dynamic_cast<ZoneCellController&>(Zone("DUNGEON_CELL_01")).CriminalsInside(), testing::Not(IsEmpty()));
}

TEST_F(SpecialWorkersTest, TheSergeantSitsUntilTheSquadSetsOut) {
    Collect("CARD_ARREST_01", 1);
    WorkerController& sergeant = *Find("CARD_ARREST_01");
    const auto sits = [&sergeant] { return sergeant.View()->Animator().GetBool("sit"); };
    ASSERT_TRUE(Within(1000, sits));
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    sergeant.Group.AddToGroup(squad);
    game->Advance(5);
    EXPECT_TRUE(sits());
    squad.SendEventToMembers("SET_OUT");
    game->Advance(0.1);
    EXPECT_FALSE(sits());
}

TEST_F(SpecialWorkersTest, FilesThatAreSolvedAlongTheWayAreNeverLost) {
    Build({"DETECTIVES", "DETECTIVES_DESK_01", "DETECTIVES_FILECABINET", "URBAN_SECURITY_FILECABINET"});
    Collect("EVENT_INVESTIGATOR_01", 5);
    const auto fill = [this](const char* cabinet) {
        while (!Zone(cabinet).criminalCases.IsFull()) File(CriminalCaseType::Traffic, cabinet);
        return Zone(cabinet).criminalCases.Capacity();
    };
    const int files = fill("DETECTIVES_FILECABINET") + fill("URBAN_SECURITY_FILECABINET") - 1;
    Zone("URBAN_SECURITY_FILECABINET").criminalCases.StoredCriminalCases()[0]->TakeAway(); // room for one
    const auto saved = [this] {
        size_t all = 0;
        for (const char* cabinet : {"DETECTIVES_FILECABINET", "URBAN_SECURITY_FILECABINET"})
            all += Zone(cabinet).criminalCases.Save().size();
        return all;
    };
    ASSERT_EQ(saved(), files + 1);
    int fewest = files + 1;
    for (int second = 0; second < 120; ++second) {
        game->Advance(1);
        fewest = std::min(fewest, static_cast<int>(saved()));
    }
    EXPECT_EQ(fewest, files + 1);
    EXPECT_GT(Zone("URBAN_SECURITY_FILECABINET").criminalCases.Save().size(),
              Zone("URBAN_SECURITY_FILECABINET").criminalCases.Capacity());
}

/// Each of these crimes has to be studied twice.
TEST_F(SpecialWorkersTest, FilesBesideTheFirstAreSolvedWithIt) {
    for (auto& [id, crime] : game->Get<QuillanGameStaticModel>().criminalCases) crime.level = 2;
    Build({"DETECTIVES", "DETECTIVES_DESK_01", "DETECTIVES_FILECABINET", "URBAN_SECURITY_FILECABINET"});
    Collect("EVENT_INVESTIGATOR_01", 5);
    for (int i = 0; i < 3; ++i) File(CriminalCaseType::Traffic, "DETECTIVES_FILECABINET");
    EXPECT_TRUE(Within(300, [this] {
        return std::ranges::all_of(Cases(), [](const auto* file) { return file->model.IsCompleted(); });
    }));
    EXPECT_THAT(Cases(), SizeIs(3));
}

/// They wait beside hers while the officers have no room for them.
TEST_F(SpecialWorkersTest, FilesThatAreSolvedStaySo) {
    for (auto& [id, crime] : game->Get<QuillanGameStaticModel>().criminalCases) crime.level = 3;
    Build({"DETECTIVES", "DETECTIVES_DESK_01", "DETECTIVES_FILECABINET", "URBAN_SECURITY_FILECABINET"});
    while (!Zone("URBAN_SECURITY_FILECABINET").criminalCases.IsFull())
        File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET");
    Collect("EVENT_INVESTIGATOR_01", 5);
    File(CriminalCaseType::Traffic, "DETECTIVES_FILECABINET");
    File(CriminalCaseType::Traffic, "DETECTIVES_FILECABINET")
        .Load({"", {{1, "C01_DETECTIVES"}, {2, "C01_DETECTIVES"}, {3, "C01_DETECTIVES"}}});
    const auto count = [this] {
        return std::ranges::count_if(Cases(), [](const auto* file) { return file->model.IsCompleted(); });
    };
    EXPECT_TRUE(Within(300, [&] { return count() != 1; }));
    EXPECT_EQ(count(), 2);
}

} // namespace
} // namespace game
