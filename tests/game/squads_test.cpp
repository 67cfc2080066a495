#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/canvas/label.h"
#include "game/city/city_system.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/vehicles/vehicles_system.h"
#include "support/station.h"

namespace game {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

/// The first station with two officers, and a cell.
struct Squads : Station {
    Squads() {
        for (const char* element : {"URBAN_SECURITY_LOCKER_01", "DUNGEON_CELL_01"})
            while (!Zone(element).IsBuilt()) Zone(element).build.LevelUpInstantly();
        Zone("URBAN_SECURITY").workers.HireWorkers();
        game->Advance(3);
    }
    ZoneCellController& Cell() const { return dynamic_cast<ZoneCellController&>(Zone("DUNGEON_CELL_01")); }
    const auto& Groups() const { return game->Get<PeopleGroupsSystem>().All(); }
    std::vector<CriminalController*> Criminals() const {
        return game->Get<PeopleSystem>().FindAll<CriminalController>();
    }
    /// Something to do for them.
    void FindCulprits() const { File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET"); }
};

TEST_F(Squads, BringTheCulpritsOfACaseToTheCellAndTheySitThereAfterARestart) {
    FindCulprits();
    ASSERT_TRUE(Within(10, [this] { return Groups().Size() == 1; }));
    game->Advance(1);
    const PeopleGroupController& squad = *Groups().begin()->second;
    EXPECT_THAT(squad.People(), SizeIs(2));
    EXPECT_TRUE(squad.Locker());
    ASSERT_TRUE(Within(250, [this] { return Groups().IsEmpty(); }));
    EXPECT_THAT(Cases(), IsEmpty());
    game->Advance(1);
    const size_t prisoners = Cell().CriminalsInside().size();
    ASSERT_GE(prisoners, 1);
    EXPECT_GT(Cell().CalculateMoneyGenerated(), 0);
    for (const CriminalController* criminal : Cell().CriminalsInside()) EXPECT_TRUE(criminal->sentence.IsSentenced());

    const int timeLeft = Cell().CriminalsInside()[0]->sentence.SentenceRemainingGameTime();
    Restart();
    ASSERT_THAT(Cell().CriminalsInside(), SizeIs(prisoners));
    const CriminalSentenceSubController& sentence = Cell().CriminalsInside()[0]->sentence;
    EXPECT_TRUE(sentence.IsSentenced());
    EXPECT_LE(sentence.SentenceRemainingGameTime(), timeLeft);
    EXPECT_GT(sentence.SentenceRemainingGameTime(), 0);
}

TEST_F(Squads, TakeTheirGearFromTheLocker) {
    FindCulprits();
    ASSERT_TRUE(Within(10, [this] { return Groups().Size() == 1; }));
    const auto isAtIt = [](const auto* officer) { return officer->View()->Animator().State() == "equip"; };
    EXPECT_TRUE(Within(20, [&] { return std::ranges::any_of(Groups().begin()->second->People(), isAtIt); }));
}

TEST_F(Squads, LoseNoFileWhenTheGameEndsDuringTheirRaid) {
    FindCulprits();
    ASSERT_TRUE(Within(60, [this] { return Cases().size() == 1 && !Cases()[0]->Storage.SlotStoredIn(); }));
    Restart();
    ASSERT_THAT(Cases(), SizeIs(1));
    EXPECT_EQ(Cases()[0]->Storage.SlotStoredIn()->ownerZone.model.id, "C01_URBAN_SECURITY_FILECABINET");
}

TEST_F(Squads, GoOnWithoutAMemberWhoIsDismissed) {
    FindCulprits();
    ASSERT_TRUE(Within(10, [this] { return Groups().Size() == 1; }));
    const PeopleGroupController& squad = *Groups().begin()->second;
    game->Advance(engine::Random::The().Float(1, 30));
    ASSERT_GE(squad.People().size(), 2);
    game->Get<PeopleSystem>().Remove(squad.People()[1]->model.id);
    ASSERT_TRUE(Within(200, [this] { return Groups().IsEmpty(); }));
    EXPECT_THAT(Cases(), IsEmpty());
    EXPECT_FALSE(Cell().CriminalsInside().empty());
}

/// Hired staff takes an officer along, so the other one goes alone.
TEST_F(Squads, LeaveNobodyBehindWhenAPairIsDismissed) {
    const auto& department = Zone("URBAN_SECURITY").workers;
    const std::vector<WorkerController*> officers = department.FindWorkers(anybody);
    Zone("RECEPTION").workers.HireWorkers();
    const engine::Ref<WorkerController> guest = Zone("RECEPTION").workers.FindWorkers(anybody).at(0);
    auto& groups = game->Get<PeopleGroupsSystem>();
    officers.at(0)->Group.AddToGroup(groups.Create(GroupType::Arrest));
    PeopleGroupController& squad = groups.Create(GroupType::Arrest);
    guest->Group.AddToGroup(squad);
    officers.at(1)->Group.AddToGroup(squad);
    Zone("URBAN_SECURITY").workers.FireWorkers();
    EXPECT_THAT(department.FindWorkers(anybody), IsEmpty());
    EXPECT_TRUE(guest);
}

TEST_F(Squads, StayWholeWhileOthersCanBeDismissed) {
    auto& department = Zone("URBAN_SECURITY").workers;
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    for (WorkerController* officer : department.FindWorkers(anybody)) officer->Group.AddToGroup(squad);
    Zone("URBAN_SECURITY_LOCKER_02").build.LevelUpInstantly();
    for (int i = 0; i < 5; ++i) {
        department.HireWorkers();
        department.FireWorkers();
    }
    EXPECT_EQ(squad.People().size(), 2);
}

/// To any machine that asks.
TEST_F(Squads, TellHowFarTheyAre) {
    WorkerController& officer = *Zone("URBAN_SECURITY").workers.FindWorkers(anybody).at(0);
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    const auto ask = [&officer, &squad](std::string_view action) {
        const std::string start = fmt::format("int PeopleId, Squad, Vehicle\npoint P\nStart: {}", action);
        officer.Fsm()->SetFile(engine::MachineFile::Read("test", start + " | YES -> Yes; NO -> No\nYes, No: | end\n"));
        officer.SetVariable("PeopleId", officer.model.id);
        officer.SetVariable("Squad", squad.id);
        officer.Fsm()->Update();
        return officer.Fsm()->CurrentState()->name;
    };
    constexpr const char* hasFinished = "PeopleGroupHasFinishedArrest(groupId = Squad; YES, NO)";
    constexpr const char* hasLocker = "PeopleGroupHasLockerAssigned(groupId = Squad; YES, NO)";
    constexpr const char* findVehicle = "WorkerFindFreeVehicle(false > Vehicle; YES, NO)";
    for (const char* question : {hasFinished, hasLocker, findVehicle}) EXPECT_EQ(ask(question), "No") << question;

    CriminalCaseController& file = File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET");
    file.model.processedLevelsByZones[1] = "C01_DETECTIVES"; // now it needs a car
    officer.CriminalCase.AssignCriminalCase(file);
    officer.Group.AddToGroup(squad);
    squad.AssignLocker(dynamic_cast<ZoneLockerController&>(Zone("URBAN_SECURITY_LOCKER_01")));
    squad.Arrest.PrepareOperation(file);
    squad.Arrest.StartOperation();
    EXPECT_EQ(ask(findVehicle), "Yes");
    EXPECT_EQ(ask(hasLocker), "Yes");
    EXPECT_EQ(ask(hasFinished), "No");
    EXPECT_TRUE(Within(200, [&] { return ask(hasFinished) == "Yes"; }));
    ask("PeopleGroupTeleport(P, groupId = Squad)");
    EXPECT_LT(glm::length(officer.View()->Position()), 1);
}

TEST_F(Squads, AllHearOfARaidThatIsEndedBeforeItsTime) {
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    const std::vector<WorkerController*> officers = Zone("URBAN_SECURITY").workers.FindWorkers(anybody);
    for (WorkerController* officer : officers) {
        officer->Fsm()->SetFile(engine::MachineFile::Read("test", "Start: | ARREST_FINISHED -> Done\nDone: | end\n"));
        officer->Group.AddToGroup(squad);
    }
    squad.Arrest.FinishOperation(); // there is none
    CriminalCaseController& file = File(CriminalCaseType::Traffic, "URBAN_SECURITY_FILECABINET");
    squad.Arrest.PrepareOperation(file);
    squad.Arrest.StartOperation();
    EXPECT_EQ(officers[0]->Fsm()->CurrentState()->name, "Start");
    squad.Arrest.FinishOperation();
    EXPECT_FALSE(squad.Arrest.CurrentOperation());
    for (const WorkerController* officer : officers) EXPECT_EQ(officer->Fsm()->CurrentState()->name, "Done");
}

TEST_F(Squads, StandApartThoughTwoBringTheirCulpritsToOneDoor) {
    const auto isDoor = [](const SlotController& slot) { return slot.Type() == SlotType::Entrance; };
    const glm::vec3 door = Cell().slots.FindSlots(isDoor)[0]->view->Position();
    std::vector<const CriminalController*> culprits;
    for (const WorkerController* officer : Zone("URBAN_SECURITY").workers.FindWorkers(anybody)) {
        PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
        for (int i = 0; i < 3; ++i) {
            CriminalController* culprit =
                game->Get<CitySystem>().CurrentCity()->people.CreateCriminal(CriminalCaseType::Theft);
            culprit->SpawnInWorld();
            culprit->Group.AddToGroup(squad);
            culprits.push_back(culprit);
            culprit->Navigation.Teleport(officer->View()->Position(), officer->View()->Rotation());
        }
        squad.Navigation.MoveTo(door);
    }
    game->Advance(20);
    std::vector<glm::vec3> places;
    for (const CriminalController* culprit : culprits) {
        places.push_back(culprit->View()->Position());
        EXPECT_FALSE(culprit->Navigation.IsMoving());
        EXPECT_LT(glm::distance(places.back(), door), 4);
        for (size_t i = 0; i + 1 < places.size(); ++i) EXPECT_GT(glm::distance(places.back(), places[i]), 0.35f);
    }
    EXPECT_THAT(places, SizeIs(6));
}

TEST_F(Squads, FillTheCellUntilThoseWithTheLeastTimeLeftMayGo) {
    for (const int hours : {10, 4, 7, 4, 15}) {
        CriminalController* criminal =
            game->Get<CitySystem>().CurrentCity()->people.CreateCriminal(CriminalCaseType::Theft);
        criminal->SpawnInWorld();
        criminal->sentence.Load(hours * 100);
        criminal->sentence.AssignCell(Cell());
        criminal->SendEvent("ADDED_TO_GROUP");
        criminal->SendEvent("REMOVED_FROM_GROUP");
    }
    game->Advance(0.5);
    std::vector<int> hoursLeft;
    for (const CriminalController* criminal : Cell().CriminalsInside())
        hoursLeft.push_back((criminal->sentence.SentenceRemainingGameTime() + 99) / 100);
    EXPECT_EQ(Cell().Capacity(), 3);
    EXPECT_THAT(hoursLeft, testing::ElementsAre(10, 7, 15));
    EXPECT_EQ(Cell().View()->Host().Find("Label")->Get<engine::Label>()->Text(), "3/3");
}

/// Officers who bring somebody to a cell don't stay there.
TEST_F(Squads, FindTheCellWithMostRoomForPrisoners) {
    auto& other = dynamic_cast<ZoneCellController&>(Zone("DUNGEON_CELL_02"));
    other.build.LevelUpInstantly();
    auto& groups = game->Get<PeopleGroupsSystem>();
    PeopleGroupController &first = groups.Create(GroupType::Arrest), &squad = groups.Create(GroupType::Arrest);
    for (WorkerController* officer : Zone("URBAN_SECURITY").workers.FindWorkers(anybody))
        officer->Group.AddToGroup(first);
    first.Arrest.cell = Cell();
    game->Get<CitySystem>().CurrentCity()->people.CreateCriminal(CriminalCaseType::Theft)->sentence.AssignCell(other);
    engine::Machine& machine = *squad.SpawnInWorld();
    machine.SetFile(engine::MachineFile::Read("test", R"(
int GroupId
string CellId
Start: PeopleGroupFindCellForPrisoners(> CellId) | end
)"));
    *machine.Variable<int>("GroupId") = squad.id;
    machine.Enable();
    machine.Update();
    EXPECT_EQ(squad.Arrest.cell.Get(), &Cell());
}

TEST_F(Squads, TakeAVehicleOfTheirDepartmentAndLoseItWithTheirLeader) {
    auto& vehicles = game->Get<VehiclesSystem>();
    const std::vector<WorkerController*> officers = Zone("URBAN_SECURITY").workers.FindWorkers(anybody);
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    for (WorkerController* officer : officers) officer->Group.AddToGroup(squad);
    engine::Machine& machine = *squad.SpawnInWorld();
    const auto board = [&] {
        machine.SetFile(engine::MachineFile::Read("test", R"(
int GroupId, VehicleId = -1
Start:  | GO -> Find
Find:   PeopleGroupFindVehicleAvailable(> VehicleId; YES, NO) | YES -> Take; NO -> OnFoot
Take:   PeopleGroupAssignVehicle(VehicleId); PeopleGroupEnterVehicle; PeopleGroupIsOnVehicle(VehicleId; YES, NO) | YES -> Aboard; NO -> OnFoot
Aboard: | OUT -> OnFoot
OnFoot: | end
)"));
        *machine.Variable<int>("GroupId") = squad.id;
        machine.Enable();
        machine.SendEvent("GO");
        return machine.CurrentState()->name;
    };
    vehicles.OnCityLeft();
    vehicles.Create(VehicleType::Van);
    EXPECT_EQ(board(), "OnFoot") << "that is for others";
    const VehicleController& car = vehicles.Create(VehicleType::Car);
    EXPECT_EQ(board(), "Aboard");
    EXPECT_EQ(car.GroupId(), squad.id);
    EXPECT_FALSE(officers[1]->View()->Look().IsEnabled());
    game->Get<PeopleSystem>().Remove(officers[0]->model.id);
    game->Advance(0.5);
    EXPECT_TRUE(car.IsFree());
    EXPECT_FALSE(officers[1]->Group.IsOnGroup());
    EXPECT_TRUE(officers[1]->View()->Look().IsEnabled());
}

/// Else they would go on while their people vanish one by one.
TEST_F(Squads, EndBeforeTheCityIsLeft) {
    std::vector<std::string> errors;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors.emplace_back(text);
    });
    PeopleGroupController& squad = game->Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    for (WorkerController* officer : Zone("URBAN_SECURITY").workers.FindWorkers(anybody))
        officer->Group.AddToGroup(squad);
    engine::Machine& machine = *squad.SpawnInWorld();
    machine.SetFile(engine::MachineFile::Read("test", R"(
int GroupId
Start:  | GO -> Walk
Walk:   PeopleGroupMoveToPoint([0, 0, 0]); Wait(100; LATE) | NAVIGATION_COMPLETED, LATE -> There
There:  PeopleGroupAssignVehicle(-5) | end
)"));
    *machine.Variable<int>("GroupId") = squad.id;
    machine.Enable();
    machine.SendEvent("GO");
    game->Advance(0.2);
    ASSERT_EQ(machine.CurrentState()->name, "Walk");
    game->Get<GameSystem>().Dispose();
    EXPECT_THAT(errors, IsEmpty());
    engine::log::Listen(before);
}

/// Nobody waits for a squad that is no more, and whoever it had caught goes to jail.
TEST_F(Squads, EndWellWheneverAnOfficerIsDismissed) {
    for (int round = 0; round < 12; ++round) {
        if (Zone("URBAN_SECURITY").workers.WorkersHired() == 0) Zone("URBAN_SECURITY").workers.HireWorkers();
        if (Cases().empty()) FindCulprits();
        game->Advance(engine::Random::The().Float(2, 110), 0.2);
        Zone("URBAN_SECURITY").workers.FireWorkers();
        game->Advance(0.5);
        EXPECT_TRUE(Groups().IsEmpty()) << "round " << round;
        EXPECT_FALSE(dynamic_cast<ZoneLockerController&>(Zone("URBAN_SECURITY_LOCKER_01")).group.HasGroupAssociated());
        for (const CriminalCaseController* criminalCase : Cases())
            EXPECT_TRUE(criminalCase->Storage.SlotStoredIn() && criminalCase->Storage.IsAvailableToTransport())
                << "round " << round;
        for (const CriminalController* criminal : Criminals())
            EXPECT_FALSE(criminal->Group.IsOnGroup()) << "round " << round;
    }
}

} // namespace
} // namespace game
