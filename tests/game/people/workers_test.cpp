#include "game/people/workers/worker.h"

#include <gmock/gmock.h>

#include "engine/base/random.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/save/city_records.h"
#include "game/station/zone_kinds.h"
#include "game/station/zone_stats.h"
#include "support/station.h"

namespace game {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

/// The first station with places for some staff.
struct Workers : Station {
    Workers() {
        for (const char* element : {"RECEPTION_WINDOW_02", "INTERNS_LOCKER_01", "INTERNS_LOCKER_02",
                                    "DETECTIVES_DESK_01", "DETECTIVES_DESK_02", "URBAN_SECURITY_LOCKER_01"})
            Zone(element).build.LevelUpInstantly();
    }
    std::vector<WorkerController*> Staff() const { return game->Get<PeopleSystem>().FindAll<WorkerController>(); }
    double Expenses() const { return game->Get<MoneyBalanceCalculatorService>().MoneyExpenses(); }
};

TEST_F(Workers, AreHiredByGroupsForTheirSalaryUntilAllPlacesAreTaken) {
    const double expenses = Expenses();
    ZoneWorkersSubController& officers = Zone("URBAN_SECURITY").workers;
    EXPECT_EQ(officers.WorkersCapacity(), 2);
    EXPECT_EQ(officers.WorkerGroupsCapacity(), 1);
    for (int i = 0; i < 2; ++i) officers.HireWorkers(); // there is no second locker
    ASSERT_THAT(Staff(), SizeIs(2));
    EXPECT_EQ(officers.WorkersHired(), 2);
    const double salary = Staff()[0]->model.quillanStaticModel.moneyConsumed;
    EXPECT_DOUBLE_EQ(Expenses(), expenses + 2 * salary);

    ZoneWorkersSubController& receptionists = Zone("RECEPTION").workers;
    for (int i = 0; i < 4; ++i) receptionists.HireWorkers();
    EXPECT_EQ(receptionists.WorkersHired(), 2);
    for (int i = 0; i < 2; ++i) {
        const WorkerController& worker = *receptionists.GetWorkerByIndex(i);
        EXPECT_EQ(worker.AssociatedChildZone(), &Zone(i ? "RECEPTION_WINDOW_02" : "RECEPTION_WINDOW_01"));
        EXPECT_EQ(worker.ZoneId(), "C01_RECEPTION");
    }
    for (int i = 0; i < 3; ++i) receptionists.FireWorkers();
    officers.FireWorkers();
    EXPECT_THAT(Staff(), IsEmpty());
    EXPECT_EQ(receptionists.WorkersHired(), 0);
    EXPECT_DOUBLE_EQ(Expenses(), expenses);
    EXPECT_FALSE(Zone("RECEPTION_WINDOW_01").workers.HasAssociatedMaxAmountOfWorkers());
}

TEST_F(Workers, AreNeverMoreThanThereCanBe) {
    game->Get<QuillanGameStaticModel>().zones.Find("C01_DETECTIVES_DESK")->maxWorkers = {INT_MAX};
    EXPECT_EQ(Zone("DETECTIVES").workers.WorkersCapacity(), 2500);
}

TEST_F(Workers, FillAStationThatDoesntBeginEmpty) {
    game->Get<CitySystem>().CurrentCity()->zones.HireInitialWorkers();
    for (const auto& [id, zone] : game->Get<ZonesSystem>().All())
        EXPECT_EQ(zone->workers.WorkerGroupsHired(), zone->workers.WorkerGroupsCapacity()) << id;
    EXPECT_THAT(Staff(), SizeIs(8));
}

TEST_F(Workers, ComeBackAfterALoadAsFarAsThereArePlaces) {
    ZoneQuillanController& reception = Zone("RECEPTION");
    for (const auto& [saved, hired] : {std::pair(5, 2), {1, 1}, {0, 0}}) {
        reception.workers.Dispose();
        reception.model.workersHiredCount = saved;
        reception.workers.SpawnHiredWorkers();
        EXPECT_EQ(reception.workers.WorkerGroupsHired(), hired);
        EXPECT_THAT(Staff(), SizeIs(hired));
        EXPECT_EQ(reception.Save()->hiredWorkersCount, saved) << "there may be places again";
    }
}

TEST_F(Workers, GetFasterWhenSomethingAroundThemGetsBetter) {
    Zone("DETECTIVES_COFFEE_01").build.LevelUpInstantly();
    Zone("DETECTIVES").workers.HireWorkers();
    const WorkerController& detective = *Staff()[0];
    const float work = detective.Speed.WorkSpeedFactor(), steps = detective.Speed.MovementSpeed();
    const auto& stats = game->Get<ZoneGameplayStatsService>();
    const float cases = stats.CalculateProcessedCasesPerHour(Zone("DETECTIVES"));
    EXPECT_GT(cases, 0);
    Zone("DETECTIVES_COFFEE_01").build.LevelUpInstantly();
    EXPECT_GT(detective.Speed.WorkSpeedFactor(), work);
    EXPECT_GT(detective.Speed.MovementSpeed(), steps);
    EXPECT_EQ(detective.View()->movementSpeed, detective.Speed.MovementSpeed());
    EXPECT_GT(stats.CalculateProcessedCasesPerHour(Zone("DETECTIVES")), cases);
    EXPECT_EQ(stats.CalculateProcessedCasesPerHour(Zone("INTERNS")), 0);
}

TEST_F(Workers, SolveAboutAsManyCasesAsTheirDepartmentSays) {
    Zone("URBAN_SECURITY").workers.HireWorkers();
    ZoneQuillanController& locker = Zone("URBAN_SECURITY_LOCKER_01");
    for (const int level : {1, 10}) {
        while (locker.model.level < level) locker.build.LevelUpInstantly();
        constexpr int hours = 80;
        int filed = 0;
        for (int second = 0; second < 15 * hours; ++second, game->Advance(1))
            for (; Cases().size() < 3; ++filed) File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET");
        const float said = game->Get<ZoneGameplayStatsService>().CalculateProcessedCasesPerHour(Zone("URBAN_SECURITY"));
        EXPECT_NEAR(said * hours / static_cast<float>(filed), 1, 0.25) << "at level " << level;
    }
}

TEST_F(Workers, InternsWalkAsMuchFasterAsTheirLockerSays) {
    Zone("INTERNS").workers.HireWorkers();
    const WorkerController& intern = *Staff()[0];
    const float steps = intern.Speed.MovementSpeed();
    while (!Zone("INTERNS_LOCKER_01").IsAtMaxLevel()) Zone("INTERNS_LOCKER_01").build.LevelUpInstantly();
    EXPECT_NEAR(intern.Speed.MovementSpeed() / steps, intern.Speed.WorkSpeedFactor(), 0.05);
}

TEST_F(Workers, BringACaseFromTheReceptionToTheOfficers) {
    for (const char* department : {"INTERNS", "DETECTIVES"}) Zone(department).workers.HireWorkers();
    File(CriminalCaseType::Traffic, "RECEPTION_FILECABINET");
    File(CriminalCaseType::Traffic, "RECEPTION_FILECABINET");
    size_t mostInHand = 0;
    for (int second = 0; second < 200; ++second) {
        game->Advance(1);
        size_t inHand = 0;
        for (const CriminalCaseController* criminalCase : Cases())
            inHand += criminalCase->View() && !criminalCase->Storage.SlotStoredIn();
        mostInHand = std::max(mostInHand, inHand);
    }
    EXPECT_EQ(mostInHand, 2) << "an intern has two hands";
    const auto& solved = Zone("URBAN_SECURITY_FILECABINET").criminalCases.StoredCriminalCases();
    ASSERT_THAT(solved, SizeIs(2));
    for (const CriminalCaseController* criminalCase : solved) EXPECT_TRUE(criminalCase->model.IsCompleted());
}

/// In the second city, where two departments study the same crimes.
TEST_F(Workers, BringFilesWhereThereIsAFreePlace) {
    const auto travel = game->Get<CitySystem>().GoToCity(2);
    while (travel.IsRunning()) game->Advance(0.1);
    const auto zone = [this](const char* id) -> auto& { return *game->Get<ZonesSystem>().Find(id); };
    zone("C02_FORENSICS").build.LevelUpInstantly();
    zone("C02_DETECTIVES").workers.FireWorkers();
    File(CriminalCaseType::Theft,
         zone("C02_FORENSICS_FILECABINET")); // there is less room than at the detectives', where all places are kept
    auto& cases = game->Get<CriminalCasesSystem>();
    for (const auto& slot : zone("C02_DETECTIVES_FILECABINET").slots.Slots())
        if (slot->Type() == SlotType::CriminalCase) cases.Create(CriminalCaseType::Theft)->Storage.KeepPlace(*slot);
    File(CriminalCaseType::Theft, zone("C02_RECEPTION_FILECABINET"));
    game->Advance(60);
    EXPECT_THAT(zone("C02_FORENSICS_FILECABINET").criminalCases.StoredCriminalCases(), SizeIs(testing::Ge(2u)));
}

/// In the second city, where forgeries are studied twice.
TEST_F(Workers, StudyACaseOnIfNoCabinetHasRoomForIt) {
    const auto travel = game->Get<CitySystem>().GoToCity(2);
    while (travel.IsRunning()) game->Advance(0.1);
    const auto zone = [this](const char* id) -> auto& { return *game->Get<ZonesSystem>().Find(id); };
    zone("C02_CITIZENREPORTS").build.LevelUpInstantly();
    const auto& calls = zone("C02_CITIZENREPORTS_FILECABINET").criminalCases;
    ZoneQuillanController& cabinet = zone("C02_DETECTIVES_FILECABINET");
    size_t solved = 0; // squads take them away again
    for (int second = 0; second < 200; ++second) {
        while (cabinet.criminalCases.CapacityLeft() > 0) File(CriminalCaseType::Forgery, cabinet);
        game->Advance(1);
        ASSERT_THAT(calls.StoredCriminalCases(), IsEmpty()) << "that room is for new ones";
        solved = std::max(solved, zone("C02_URBAN_SECURITY_FILECABINET").criminalCases.StoredCriminalCases().size());
    }
    EXPECT_GT(solved, 0);
}

/// Whenever somebody has to go: what they carried lies somewhere, and nothing is kept for them.
TEST_F(Workers, LeaveNothingBehindWhenTheyAreDismissed) {
    const char* const departments[] = {"RECEPTION", "INTERNS", "DETECTIVES", "URBAN_SECURITY"};
    for (int round = 0; round < 60; ++round) {
        for (const char* department : departments)
            for (int i = 0; i < 2; ++i) Zone(department).workers.HireWorkers();
        if (Zone("RECEPTION_FILECABINET").criminalCases.CapacityLeft() > 1)
            File(CriminalCaseType::Traffic, "RECEPTION_FILECABINET");
        game->Advance(engine::Random::The().Float(5, 40));
        for (const char* department : departments)
            for (int i = 0; i < 2; ++i) Zone(department).workers.FireWorkers();
        ASSERT_THAT(Staff(), IsEmpty());
        for (const CriminalCaseController* criminalCase : Cases())
            if (criminalCase->model.IsCompleted()) game->Get<CriminalCasesSystem>().Remove(criminalCase->model.id);
        for (const CriminalCaseController* criminalCase : Cases())
            EXPECT_TRUE(criminalCase->Storage.SlotStoredIn() && criminalCase->Storage.IsAvailableToTransport())
                << "round " << round << ", case " << criminalCase->model.id;
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) {
            EXPECT_EQ(zone->criminalCases.Capacity() - zone->criminalCases.CapacityLeft(),
                      std::ssize(zone->criminalCases.StoredCriminalCases()))
                << "round " << round << ", " << id;
            for (const auto& slot : zone->slots.Slots()) {
                if (slot->IsFree() || dynamic_cast<ZoneParkingSlotController*>(zone.get())) continue; // or a vehicle's
                const bool isHeld = slot->Type() == SlotType::CriminalCase
                                        ? zone->criminalCases.Find(slot->PersonId()) != nullptr
                                        : game->Get<PeopleSystem>().Find(slot->PersonId()) != nullptr;
                EXPECT_TRUE(isHeld) << "round " << round << ", " << id << " " << slot->id;
            }
        }
    }
}

TEST_F(Workers, ComeBackWithTheSavedGame) {
    for (const char* department : {"RECEPTION", "RECEPTION", "INTERNS", "URBAN_SECURITY"})
        Zone(department).workers.HireWorkers();
    game->Advance(5);
    const double expenses = Expenses();
    Restart();
    EXPECT_THAT(Staff(), SizeIs(5));
    EXPECT_EQ(Zone("RECEPTION").workers.WorkersHired(), 2);
    EXPECT_DOUBLE_EQ(Expenses(), expenses);
    for (const WorkerController* worker : Staff()) EXPECT_TRUE(worker->AssociatedChildZone());
}

} // namespace
} // namespace game
