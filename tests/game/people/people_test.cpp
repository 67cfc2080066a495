#include <gmock/gmock.h>

#include <set>

#include "engine/base/clock.h"
#include "engine/record/json.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/clock/time_service.h"
#include "game/money/money_service.h"
#include "game/people/citizen.h"
#include "game/people/criminal.h"
#include "game/people/people_looks.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker_speed.h"
#include "game/quests/gameplay_statistics.h"
#include "game/save/city_records.h"
#include "game/squads/people_groups_system.h"
#include "game/station/jobs/job_view.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "support/played_game.h"

namespace game {
namespace {

using enum CriminalCaseType;
using glm::vec3;

const glm::quat forwards(1, 0, 0, 0), backwards(0, 0, 1, 0);

struct People : testing::Test {
    PlayedGame game;
    PeopleSystem& people = game.Get<PeopleSystem>();
    CityController& city = *game.Get<CitySystem>().CurrentCity();
    ZoneCellController& cell = dynamic_cast<ZoneCellController&>(*game.Get<ZonesSystem>().Find("C01_DUNGEON_CELL_01"));

    People() { city.citizensAutoSpawn.IsSpawnEnabled = false; }
    /// Somebody in the hall who does nothing by themselves.
    PeopleQuillanController& Anybody() {
        PeopleQuillanController& person = *people.Create("DECOCITIZEN");
        person.SpawnInWorld();
        person.Fsm()->SetFile(nullptr);
        person.Navigation.Teleport(vec3(0, 0, 4), forwards);
        return person;
    }
    CriminalController& Prisoner(CriminalCaseType crime = Theft) {
        CriminalController& criminal = *city.people.CreateCriminal(crime);
        criminal.sentence.AssignCell(cell);
        return criminal;
    }
    PeopleGroupController& Squad() const { return game.Get<PeopleGroupsSystem>().Create(GroupType::Arrest); }
    static vec3 PlaceOf(const PeopleQuillanController& person) { return person.View()->Position(); }
    int Solved(const char* crime) {
        return game.Get<GameplayStatisticsService>().GetStatisticValue(std::string("CRIMINAL_CASES_FINISHED_") + crime);
    }
};

// Coming and going

TEST_F(People, CitizensComeAtTheRateOfTheirDistrict) {
    city.citizensAutoSpawn.IsSpawnEnabled = true;
    CityDistrictModel& district = city.districts.Districts().front()->model;
    ASSERT_TRUE(district.IsUnlocked());
    std::set<int> came;
    for (int i = 0; i < 360 * 2; ++i) { // a day
        PlayedGame::Advance(0.5, 0.5);
        const auto reports = [](const auto& citizen) { return citizen.CriminalCaseType() != Unknown; }; // no passer-by
        for (const auto* citizen : people.FindAll<CitizenController>(reports)) {
            came.insert(citizen->model.id);
            EXPECT_THAT(district.criminalCaseTypes, testing::Contains(citizen->CriminalCaseType()));
        }
    }
    EXPECT_NEAR(static_cast<double>(came.size()), double{district.GetCitizensPerDay(district.level)}, 1.5);
}

TEST_F(People, SomebodyComesFromANewDistrictAtOnceWithWhatIsNewThere) {
    CityDistrictController& district = *city.districts.FindCityDistrict(4);
    const auto reports = [](const auto& citizen) { return citizen.CriminalCaseType() == Forgery; };
    ASSERT_TRUE(people.FindAll<CitizenController>(reports).empty());
    game.Get<MoneyService>().AddMoney(district.GetLevelUpCost(1), "");
    game.Get<MapMenuController>().OnCityDistrictExpandButtonClicked(district);
    EXPECT_EQ(people.FindAll<CitizenController>(reports).size(), 1);
}

TEST(CitizensAutoSpawn, TurnsARateIntoATimeBetweenTwo) {
    const auto between = [](float citizensPerDay, int level) {
        CityDistrictStaticModel record{
            .id = "C01_DISTRICT_01", .initialLevel = level, .citizensPerDay = {citizensPerDay}};
        return CityCitizensAutoSpawnSubController::CalculateGameTimeBetweenSpawns(CityDistrictModel(record));
    };
    EXPECT_EQ(between(48, 1), 30);
    EXPECT_EQ(between(24, 1), 100);
    EXPECT_EQ(between(10, 1), 224);
    EXPECT_EQ(between(1, 1), 2400);
    EXPECT_EQ(between(2880, 1), 0) << "halves go to the even side";
    EXPECT_EQ(between(0, 1), std::nullopt);
    EXPECT_EQ(between(48, 0), std::nullopt) << "locked";
}

TEST(CitizensAutoSpawn, DrawsCrimesByTheirShares) {
    const auto draw = [](const std::vector<CriminalCaseType>& crimes, float chance) {
        return CityCitizensAutoSpawnSubController::SelectRandomCriminalCaseType({0.5f, 0.3f, 0.2f}, crimes, chance);
    };
    EXPECT_EQ(draw({Traffic, Theft, Drugs}, 0), Traffic);
    EXPECT_EQ(draw({Traffic, Theft, Drugs}, 0.6f), Theft);
    EXPECT_EQ(draw({Traffic, Theft, Drugs}, 1), Drugs);
    EXPECT_EQ(draw({Traffic, Theft}, 0.9f), Theft);
}

TEST_F(People, AreOfTheClassThatTheirTypeSays) {
    EXPECT_EQ(PeopleType::Of("CardArrest").kind, PeopleKind::SpecialWorker);
    EXPECT_EQ(PeopleType::Of("Criminal_Arms").kind, PeopleKind::Criminal);
    EXPECT_EQ(PeopleType::Of("citizen").kind, PeopleKind::None) << "names are spelt exactly";
    EXPECT_FALSE(people.Create("NOBODY"));
    EXPECT_EQ(people.Create("C01_CRIMINAL_THEFT")->model.id + 1, people.Create("C01_CITIZEN")->model.id);
}

TEST_F(People, ACrowdShowsEachLookBeforeOneComesAgain) {
    auto& looks = game.Get<GameVisualSettings>();
    std::set<std::string> seen;
    for (int i = 0; i < 8; ++i) seen.insert(looks.SelectRandomPrefab("Criminal"));
    EXPECT_EQ(seen.size(), 8);
    EXPECT_TRUE(seen.contains(looks.SelectRandomPrefab("Criminal")));
}

TEST_F(People, WhoGoesLeavesNothingBehind) {
    PeopleQuillanController& person = Anybody();
    SlotController& slot = *cell.slots.Slots().front();
    PeopleGroupController& group = Squad();
    person.Slots.AssignSlot(slot);
    person.Group.AddToGroup(group);
    person.Navigation.MoveTo(vec3(2, 0, 4));
    const int id = person.model.id;
    people.Remove(id);
    EXPECT_TRUE(slot.IsFree());
    EXPECT_TRUE(group.People().empty());
    EXPECT_FALSE(people.Find(id));
    PlayedGame::Advance(1);
    // Whoever has the same body next begins anew.
    PeopleQuillanController& next = Anybody();
    PlayedGame::Advance(1);
    EXPECT_EQ(PlaceOf(next), vec3(0, 0, 4));
}

TEST_F(People, WhoGoesLeavesNoBarOfWorkThatTheyLeftForOther) {
    ZoneQuillanController& window = *game.Get<ZonesSystem>().Find("C01_RECEPTION_WINDOW_01");
    if (!window.IsBuilt()) window.build.LevelUpInstantly();
    PeopleQuillanController& person = Anybody();
    for (int i = 0; i < 2; ++i) person.Job.StartJob(window.jobs.CreateJob(person.Job));
    people.Remove(person.model.id);
    PlayedGame::Advance(60);
    EXPECT_FALSE(game.Get<JobViewsPool>().Host().GetBelow<JobView>());
}

TEST_F(People, AllOfItWorksAgainAfterTheGameHasBegunAnew) {
    Anybody();
    city.people.SpawnCitizen();
    game.Get<GameSystem>().Dispose();
    EXPECT_TRUE(people.All().IsEmpty());
    PeopleQuillanController& person = Anybody();
    EXPECT_TRUE(person.View()->Host().IsActive());
}

// Walking

struct Events final : engine::Object, IPeopleNavigationEventsListener {
    int reached = 0, legs = 0, turns = 0;
    void OnTargetPointReached(PeopleQuillanController&) override { ++reached; }
    void OnPathNodeReached(PeopleQuillanController&, const vec3&) override { ++legs; }
    void OnLookDirectionReached(PeopleQuillanController&) override { ++turns; }
    void OnNavigationError(const std::string&) override {}
};

TEST_F(People, LookTheRightWayBeforeTheyCountAsArrived) {
    PeopleQuillanController& person = Anybody();
    Events events;
    person.Navigation.externalListener = events;
    person.Navigation.MoveTo(vec3(0, 0, 2.5f), forwards);
    while (events.reached == 0 && engine::Clock::The().Now() < 100) PlayedGame::Advance(1 / 60.0);
    EXPECT_LT(glm::distance(PlaceOf(person), vec3(0, 0, 2.5f)), 0.01f);
    EXPECT_GT(std::abs(glm::dot(person.View()->Rotation(), forwards)), 0.999f);
    EXPECT_FALSE(person.Navigation.IsMoving());
    EXPECT_GE(events.legs, 1);
    EXPECT_EQ(events.turns, 1);
}

TEST_F(People, StandOnceTheyHaveTurned) {
    PeopleQuillanController& person = Anybody();
    const auto isStepping = [&person] { return person.View()->Animator().GetBool("isMoving"); };
    person.Navigation.Look(backwards);
    PlayedGame::Advance(0.5);
    EXPECT_TRUE(isStepping());
    PlayedGame::Advance(1);
    EXPECT_FALSE(isStepping());
    person.Navigation.Look(forwards);
    PlayedGame::Advance(0.5);
    person.Navigation.Teleport(vec3(2, 0, 4), forwards);
    EXPECT_FALSE(isStepping());
}

TEST_F(People, ANewWayEndsTheOldOneWithItsLastTurn) {
    PeopleQuillanController& person = Anybody();
    Events events;
    person.Navigation.externalListener = events;
    person.Navigation.Look(backwards);
    PlayedGame::Advance(0.3);
    person.Navigation.MoveTo(vec3(0, 0, -4));
    PlayedGame::Advance(1);
    EXPECT_EQ(events.reached, 0);
    person.Navigation.MoveTo(vec3(0, 0, 4)); // is still looked for
    person.Navigation.Teleport(vec3(2, 0, 4), forwards);
    PlayedGame::Advance(3);
    EXPECT_EQ(PlaceOf(person), vec3(2, 0, 4));
    EXPECT_EQ(events.reached, 0);
}

TEST_F(People, TurnAndWalkWithoutAJerk) {
    PeopleQuillanController& person = Anybody();
    person.Navigation.MoveTo(vec3(0.3f, 0, 1), backwards); // through the hall, first of all right about
    vec3 place = PlaceOf(person), facing = person.View()->Rotation() * vec3(0, 0, 1);
    constexpr float frame = 1 / 60.0f;
    for (float time = 0; person.Navigation.IsMoving() && time < 10; time += frame) {
        PlayedGame::Advance(frame, frame);
        const vec3 next = PlaceOf(person), looks = person.View()->Rotation() * vec3(0, 0, 1);
        EXPECT_LT(glm::distance(place, next) / frame, person.View()->Speed() * 1.5f) << time;
        EXPECT_LT(glm::degrees(std::acos(std::min(1.0f, glm::dot(facing, looks)))) / frame, 520) << time;
        place = next;
        facing = looks;
    }
    EXPECT_LT(glm::distance(place, vec3(0.3f, 0, 1)), 0.1f);
}

TEST_F(People, DoBesideOthersWhatBothCameFor) {
    const vec3 cabinet(2, 0, 4);
    PeopleQuillanController& first = Anybody();
    first.Navigation.Teleport(cabinet, forwards);
    PeopleQuillanController& second = Anybody();
    PlayedGame::Advance(0.1);
    second.Navigation.MoveTo(cabinet);
    PlayedGame::Advance(3);
    EXPECT_FALSE(second.Navigation.IsMoving());
    EXPECT_GT(glm::distance(PlaceOf(first), PlaceOf(second)), 0.35f);
    EXPECT_LT(glm::distance(PlaceOf(first), PlaceOf(second)), 1);
}

TEST_F(People, StandStillWhileTheGameDoes) {
    PeopleQuillanController& person = Anybody();
    person.Navigation.MoveTo(vec3(0, 0, -6), backwards);
    PlayedGame::Advance(1);
    const vec3 place = PlaceOf(person);
    const glm::quat turn = person.View()->Rotation();
    game.Get<GameSystem>().Pause();
    PlayedGame::Advance(20);
    EXPECT_EQ(PlaceOf(person), place);
    EXPECT_EQ(person.View()->Rotation(), turn);
    game.Get<GameSystem>().Resume();
    PlayedGame::Advance(0.5);
    EXPECT_NE(PlaceOf(person), place);
}

// Prisoners

TEST_F(People, ASentencePassesInACellOnly) {
    CriminalController& criminal = Prisoner();
    CriminalSentenceSubController& sentence = criminal.sentence;
    sentence.Load(130);
    sentence.StartSentence();
    for (int i = 0; i < 89; ++i) sentence.OnGameMinuteElapsed();
    EXPECT_EQ(sentence.SentenceRemainingGameTime(), 1);
    sentence.FreeCell();
    sentence.OnGameMinuteElapsed();
    EXPECT_TRUE(sentence.IsSentenced());
    sentence.AssignCell(cell);
    sentence.OnGameMinuteElapsed();
    EXPECT_TRUE(sentence.HasFinished());
    EXPECT_FALSE(sentence.Cell());
    sentence.StartSentence();
    EXPECT_EQ(sentence.SentenceRemainingGameTime(), criminal.model.quillanStaticModel.sentenceGameDuration);
    sentence.AdvanceSentenceTime(10000);
    EXPECT_TRUE(sentence.HasFinished());
}

TEST_F(People, SentencesAndCasesSurviveASave) {
    CriminalController& criminal = Prisoner(Traffic);
    CriminalCaseController& file = *game.Get<CriminalCasesSystem>().Create(Traffic);
    file.model.processedLevelsByZones.Set(1, "C01_DETECTIVES");
    PeopleGroupController& squad = Squad();
    squad.SetCriminalCase(file);
    criminal.Group.AddToGroup(squad);
    criminal.Group.RemoveFromGroup(); // brought in
    criminal.sentence.StartSentence();
    criminal.sentence.AdvanceSentenceTime(100);
    const int remaining = criminal.sentence.SentenceRemainingGameTime();

    const std::string saved = engine::Write(criminal.Save()).Write();
    game.Get<CriminalCasesSystem>().Remove(file.model.id);
    CriminalSaveModel read;
    engine::Read(engine::Json::Parse(saved), read);
    CriminalController& loaded = Prisoner(Traffic);
    loaded.Load(read);
    EXPECT_FALSE(loaded.sentence.IsSentenced());
    loaded.sentence.StartSentence();
    EXPECT_EQ(loaded.sentence.SentenceRemainingGameTime(), remaining);
    EXPECT_EQ(engine::Write(loaded.Save()).Write(), saved) << "again and again";
}

TEST_F(People, PrisonersSitInTheirCellAndThenLeave) {
    CriminalController& criminal = Prisoner(Traffic);
    const int id = criminal.model.id;
    criminal.SpawnInWorld();
    criminal.sentence.AssignCell(cell);
    criminal.Navigation.Teleport(vec3(0, 0, 4), forwards);
    criminal.SendEvent("ADDED_TO_GROUP");
    criminal.SendEvent("REMOVED_FROM_GROUP");
    EXPECT_TRUE(criminal.sentence.IsSentenced());
    PlayedGame::Advance(30);
    ASSERT_TRUE(criminal.Slots.AssignedSlot());
    EXPECT_EQ(&criminal.Slots.AssignedSlot()->ownerZone, &cell);
    EXPECT_LT(glm::distance(PlaceOf(criminal), criminal.Slots.AssignedSlot()->view->RemotePlace().position), 0.1f);
    criminal.sentence.FinishSentence();
    PlayedGame::Advance(50);
    EXPECT_FALSE(people.Find(id));
}

TEST_F(People, AnArrestCountsOnce) {
    const int before = Solved("THEFT");
    CriminalController& criminal = Prisoner();
    criminal.sentence.AssignCell(cell); // as after an absence
    EXPECT_EQ(Solved("THEFT"), before + 1);
}

// Squads and desks

TEST_F(People, BelongToOneSquadAndHaveItsCase) {
    CriminalCaseController& file = *game.Get<CriminalCasesSystem>().Create(Theft);
    PeopleGroupController &squad = Squad(), &other = Squad();
    PeopleQuillanController& first = Anybody();
    CriminalController& criminal = Prisoner();
    first.Group.AddToGroup(squad);
    squad.SetCriminalCase(file);
    criminal.Group.AddToGroup(squad);
    first.Group.AddToGroup(other);
    EXPECT_EQ(first.Group.Group(), &squad);
    EXPECT_EQ(squad.Leader(), &first);
    EXPECT_EQ(criminal.CriminalCase.CriminalCase(), &file);
    first.Group.RemoveFromGroup();
    criminal.Group.RemoveFromGroup();
    EXPECT_FALSE(squad.Leader());
    EXPECT_FALSE(first.CriminalCase.CriminalCase());
    EXPECT_EQ(criminal.CriminalCase.CriminalCase(), &file) << "the arrested are still asked about it";
}

TEST_F(People, WorkFasterTheBetterTheirDepartmentIs) {
    const auto make = [this](const ZoneQuillanStaticModel& record, int level) {
        auto zone = game.Get<engine::Container>().Make<ZoneQuillanController>(record.id, record);
        zone->model.level = level;
        return zone;
    };
    ZoneQuillanStaticModel department, desk, coffee;
    department.maxLevel = 1;
    desk.zoneType = "Desk";
    coffee.zoneType = "Coffee";
    desk.maxLevel = coffee.maxLevel = 2;
    desk.workerSpeedBonus = {10, 40};
    coffee.workerSpeedBonus = {20, 30};
    const auto room = make(department, 1), own = make(desk, 1), like = make(desk, 2), machine = make(coffee, 0);
    for (const auto& each : {own.get(), like.get(), machine.get()}) room->hierarchy.Add(*each);
    PeopleQuillanStaticModel worker;
    worker.minSpeed = 1;
    worker.maxSpeed = 3;
    EXPECT_FLOAT_EQ(WorkerSpeed::CalculateProcessSpeedFactor(own.get()), 1.1f);
    EXPECT_FLOAT_EQ(WorkerSpeed::CalculateMovementSpeed(worker, own.get()), 1 + 2 * 1.1f / 1.4f);
    machine->model.level = 1;
    EXPECT_FLOAT_EQ(WorkerSpeed::CalculateProcessSpeedFactor(own.get()), 1.3f);
    EXPECT_FLOAT_EQ(WorkerSpeed::CalculateProcessSpeedFactor(nullptr), 1);
    EXPECT_FLOAT_EQ(WorkerSpeed::CalculateMovementSpeed(worker, nullptr), 3);
}

} // namespace
} // namespace game
