#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/input/input.h"
#include "engine/preferences.h"
#include "engine/sound/sound.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/clock/time_service.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/interrogation/confession_service.h"
#include "game/interrogation/interrogatory_menu.h"
#include "game/lessons/dialog_menu.h"
#include "game/money/money_service.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/quests/gameplay_statistics.h"
#include "game/save/city_records.h"
#include "game/squads/people_groups_system.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/wanted/special_criminals.h"
#include "kit/editor/cheats.h"
#include "support/station.h"

namespace game {
namespace {

using enum ConfessionStepChoiceType;

constexpr auto crime = CriminalCaseType::Traffic;

/// A first station with a room and two officers to question prisoners, and nobody in its cell yet.
struct Interrogations : Station {
    Interrogations() {
        for (const char* zone : {"INTERROGATION", "INTERROGATION_ROOM_01", "DUNGEON_CELL_01"})
            while (!Zone(zone).IsBuilt()) Zone(zone).build.LevelUpInstantly();
        Hire();
        game->Advance(1);
    }
    ZoneInterrogationRoomController& Room() const {
        return dynamic_cast<ZoneInterrogationRoomController&>(Zone("INTERROGATION_ROOM_01"));
    }
    ConfessionService& Confessions() const { return game->Get<ConfessionService>(); }
    InterrogatoryMiniGameMenu& Screen() const { return game->Get<InterrogatoryMiniGameMenu>(); }
    const auto& Parties() const { return game->Get<PeopleGroupsSystem>().All(); }
    std::vector<CriminalController*> Prisoners() const {
        return game->Get<PeopleSystem>().FindAll<CriminalController>(
            [](const auto& person) { return person.model.type.kind == PeopleKind::Criminal; });
    }
    int Count(const std::string& counter) const {
        return game->Get<GameplayStatisticsService>().GetStatisticValue(counter);
    }

    void Hire() const { Zone("INTERROGATION").workers.HireWorkers(); }
    /// Somebody for a traffic offence with so much time left, hour × 100 + minute, and maybe a thief.
    void Imprison(int timeLeft = 800, int thiefsTime = 0) const {
        auto& cell = dynamic_cast<ZoneCellController&>(Zone("DUNGEON_CELL_01"));
        ZoneCellSaveModel saved;
        saved.level = cell.model.level;
        saved.criminals = {{"", CriminalCaseSaveModel{"Traffic", {}}, timeLeft}};
        if (thiefsTime > 0) saved.criminals.push_back({"", CriminalCaseSaveModel{"Theft", {}}, thiefsTime});
        cell.Load(saved);
        cell.SpawnCriminals(game->Get<CitySystem>().CurrentCity()->people);
    }
    void TapRoom() const { game->Get<ISelectServiceEventsListener>().OnSceneObjectSelected(Room().View()->Host()); }
    /// With a finger.
    static void Tap(const glm::vec2& place) {
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up}) {
            engine::Input::The().Add({.kind = kind, .position = place});
            engine::FrameLoop::The().Step(0.02);
        }
    }
    /// Waits until somebody wants to confess.
    void Fetch() const {
        game->Get<SpecialCriminalSystem>().Find("C01_WANTED_TRAFFIC")->Reveal(); // else nobody wants confessions
        game->Advance(Confessions().CalculateTimeForConfession(crime) + 1, 1);
        Imprison();
        ASSERT_TRUE(Within(100, [this] { return Room().HasConfession(); }));
    }
    void Press(const std::string& path) const {
        Screen().Host().Find(path, engine::Include::Inactive)->Need<ButtonBase>().onClick.Raise();
    }
    std::string StateOfScreen() const {
        const engine::State* state = Screen().Host().Need<engine::Machine>().CurrentState();
        return state ? state->name : "";
    }
    /// Reads the answers to the current question, and gives one of this kind.
    void Answer(ConfessionStepChoiceType kind) const {
        ASSERT_TRUE(Within(5, [this] { return StateOfScreen() == "Pick"; }));
        const int asked = Screen().Machine().GetInt("currentStep");
        const ConfessionStepModel* step = Confessions().GetCurrentConfession(crime)->GetStep(asked);
        int place = 0;
        while (step->GetChoice(place)->type != kind) ++place;
        Press("Panels/Questions/Answer_" + std::to_string((place + 1) % 3 + 1)); // a hasty finger says nothing yet
        game->Advance(0.6);
        Press("Panels/Questions/Answer_" + std::to_string(place + 1));
    }
};

TEST_F(Interrogations, BringMoneyForTheHoursLeftUntilSomebodyMayConfess) {
    Imprison(530);
    ASSERT_TRUE(Within(100, [this] { return Room().AccumulatedMoney() > 0; }));
    const double hourly = game->Get<QuillanGameStaticModel>().people.Find("C01_CRIMINAL_TRAFFIC")->moneyGenerated;
    EXPECT_LE(Room().AccumulatedMoney(), 5 * hourly);
    EXPECT_GE(Room().AccumulatedMoney(), 2 * hourly) << "some of it passed on the way";
    EXPECT_EQ(Count("INTERROGATIONS_TRAFFIC"), 1);
    EXPECT_EQ(Count("INTERROGATIONS_ANY"), 1);
    EXPECT_TRUE(Within(60, [this] { return Prisoners().empty(); })) << "and nobody sits for what was paid";
    EXPECT_TRUE(Parties().IsEmpty());
    game->Get<ZoneMenuController>().ShowMenu(Room());
    game->Advance(2);
    const double before = game->Get<MoneyService>().Money(), found = Room().AccumulatedMoney();
    const auto sign = [this] { return Room().View()->Host().Find("Money/Icon")->GetRect()->ScreenPosition(); };
    const glm::vec2 overPage = sign();
    Tap(overPage);
    EXPECT_EQ(game->Get<MoneyService>().Money(), before + found);
    Tap(overPage);
    game->Advance(1);
    EXPECT_TRUE(game->Get<ZoneQuillanMenu>().IsVisible()) << "also for whoever taps twice";
    game->Get<QuillanUISystem>().HideTopMostMenu();
    game->Advance(1);
    Room().AddGeneratedMoney(1);
    const glm::vec2 overCity = sign();
    for (const bool isMeant : {false, true}) {
        Tap(overCity);
        if (!isMeant) Tap(overCity);
        game->Advance(1);
        EXPECT_EQ(game->Get<ZoneQuillanMenu>().IsVisible(), isMeant);
    }
}

TEST_F(Interrogations, BeginWithWhoeverHasMostTimeLeftOrWasPromisedToTalk) {
    for (const auto expected : {CriminalCaseType::Theft, crime}) {
        Imprison(800, 2300);
        ASSERT_TRUE(Within(30, [this] { return !Parties().IsEmpty(); }));
        EXPECT_EQ(Parties().begin()->second->Interrogation.Prisoner()->criminalType, expected);
        Restart();
        game->Get<SpecialCriminalSystem>().Find("C01_WANTED_TRAFFIC")->Reveal();
        game->Advance(Confessions().CalculateTimeForConfession(crime) + 1, 1);
    }
}

TEST_F(Interrogations, AreReachedByFingersAlsoWhereSomebodyStands) {
    const auto officers = game->Get<PeopleSystem>().FindAll<WorkerController>(
        [](const auto& person) { return person.model.type.name == "Interrogator"; });
    ASSERT_FALSE(officers.empty());
    const glm::vec3 chest = officers.front()->View()->Host().WorldPosition() + glm::vec3(0, 0.6f, 0);
    Tap(*game->Get<ICameraService>().Camera().ScreenPoint(chest));
    game->Advance(1);
    EXPECT_TRUE(game->Get<ZoneQuillanMenu>().IsVisible());
}

TEST_F(Interrogations, AreWonByThreeGoodAnswersAndLostByLess) {
    struct Case {
        std::vector<ConfessionStepChoiceType> answers;
        int won;
    };
    for (const auto& [answers, won] : {Case{{Good, Bad, Good}, 0}, Case{{Good, Good, Good}, 1}}) {
        Fetch();
        TapRoom();
        EXPECT_FALSE(Room().HasConfession());
        for (const ConfessionStepChoiceType answer : answers) Answer(answer);
        ASSERT_TRUE(Within(5, [this] { return StateOfScreen() == "Won" || StateOfScreen() == "Lost"; }));
        Press(StateOfScreen() == "Won" ? "Panels/Won/ContinueButton" : "Panels/Lost/ContinueButton");
        game->Advance(1);
        EXPECT_FALSE(game->Get<QuillanUISystem>().IsOnStack(Screen()));
        EXPECT_EQ(Count("CONFESSIONS_TRAFFIC"), won);
        EXPECT_EQ(Count("CONFESSIONS_ANY"), won);
        EXPECT_TRUE(Within(60, [this] { return Prisoners().empty(); }));
        EXPECT_TRUE(Parties().IsEmpty());
        EXPECT_FALSE(Confessions().GetCurrentConfession(crime));
    }
}

/// Each question is asked until the answer is good.
TEST_F(Interrogations, BeginWithOneThatTeachesHowTheyAreWon) {
    engine::Preferences::The().SetInt(ConfessionService::lesson, 0);
    const auto listen = [this] {
        EXPECT_TRUE(Within(5, [this] { return StateOfScreen() == "Teach" || StateOfScreen() == "Again"; }));
        Press("Panels/Advice/ContinueButton");
    };
    Fetch();
    TapRoom();
    listen();
    for (const ConfessionStepChoiceType answer : {Bad, Neutral, Good, Good, Bad, Good}) {
        Answer(answer);
        if (answer != Good) listen();
    }
    EXPECT_TRUE(Within(5, [this] { return StateOfScreen() == "Won"; }));
    Press("Panels/Won/ContinueButton");
    game->Advance(1);
    EXPECT_FALSE(ConfessionService::IsLesson());
}

TEST_F(Interrogations, BringNewQuestionsAlsoInTheNextRun) {
    std::set<std::string> heard;
    for (size_t run = 1; run <= 6; ++run) {
        ConfessionController& confession = Confessions().GenerateConfession(crime);
        for (const ConfessionStepModel& step : confession.Steps()) heard.insert(step.staticModel.id);
        confession.GetStep(0)->SelectChoice(0);
        Confessions().RemoveConfession(crime);
        EXPECT_EQ(heard.size(), 3 * run);
        Restart();
    }
}

/// Whoever leaves the game finds nobody stuck when they come back, and the same crime gives another confession.
TEST_F(Interrogations, MayBeLeftAtAnyMoment) {
    const std::vector<std::function<void()>> moments = {
        [] {},
        [this] { TapRoom(); },
        [this] { game->Advance(1); },
        [this] { Answer(Good); },
        [this] { Answer(Bad); },
        [this] { Answer(Good); },
        [this] { ASSERT_TRUE(Within(5, [this] { return StateOfScreen() == "Lost"; })); },
        [this] { Press("Panels/Lost/ContinueButton"); },
    };
    for (size_t last = 0; last < moments.size() && !HasFatalFailure(); ++last) {
        Fetch();
        for (size_t i = 0; i <= last; ++i) {
            moments[i]();
            Screen().OnAndroidBackButtonClicked(); // does nothing here
            engine::AppEvents::The().focused.Raise(false);
            engine::AppEvents::The().focused.Raise(true);
        }
        Restart();
        const bool isUnheard = last == 0;
        EXPECT_EQ(Parties().IsEmpty(), !isUnheard) << last;
        EXPECT_EQ(Room().HasConfession(), isUnheard) << last;
        EXPECT_EQ(static_cast<bool>(Confessions().GetCurrentConfession(crime)), isUnheard) << last;
    }
}

/// The player has two fingers, and one screen.
TEST_F(Interrogations, TakeTurnsIfTwoAreTappedAtOnce) {
    game->Get<TravelService>().TravelToCity(2).Detach();
    game->WaitUntilPlayed();
    kit::BuildEverything(*game->Get<CitySystem>().CurrentCity());
    for (SpecialCriminalController* criminal : game->Get<SpecialCriminalSystem>().All()) criminal->Reveal();
    Restart(7200);
    const auto rooms = game->Get<ZonesSystem>().FindAll<ZoneInterrogationRoomController>(
        [](const ZoneInterrogationRoomController& room) { return room.HasConfession(); });
    ASSERT_EQ(rooms.size(), 2u);
    const auto tap = [&](int room) {
        game->Get<ISelectServiceEventsListener>().OnSceneObjectSelected(rooms[room]->View()->Host());
    };
    tap(0);
    tap(1);
    for (const bool isFirst : {true, false}) {
        game->Advance(1);
        EXPECT_TRUE(Screen().IsVisible());
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(0.1);
        if (isFirst) tap(1); // the screen has yet to go
        game->Advance(1);
        EXPECT_FALSE(rooms[isFirst ? 0 : 1]->group.HasGroupAssociated());
        EXPECT_EQ(rooms[1]->HasConfession(), isFirst);
        if (isFirst) tap(1);
    }
}

TEST_F(Interrogations, WaitForThePlayerWhoTravelsUnheard) {
    game->Get<SpecialCriminalSystem>().Find("C01_WANTED_THEFT")->Reveal();
    EXPECT_FALSE(Confessions().FindTimeToNext(CriminalCaseType::Theft)) << "nobody steals in the first district";
    Fetch();
    EXPECT_GT(Confessions().CalculateTimeForConfession(crime), 0);
    EXPECT_TRUE(Confessions().FindTimeToNext(crime)) << "whoever closes the game now is called back";
    for (const int city : {2, 1}) {
        game->Get<TravelService>().TravelToCity(city).Detach();
        game->WaitUntilPlayed();
    }
    EXPECT_TRUE(Room().HasConfession());
}

TEST_F(Interrogations, AreWithTheSamePrisonerAfterARestart) {
    for (const char* id : {"C01_WANTED_TRAFFIC", "C01_WANTED_THEFT"})
        game->Get<SpecialCriminalSystem>().Find(id)->Reveal();
    for (const auto& district : game->Get<CitySystem>().CurrentCity()->districts.Districts())
        if (district->model.level == 0) district->LevelUp();
    game->Advance(Confessions().CalculateTimeForConfession(CriminalCaseType::Theft) + 1, 1);
    ConfessionsSaveModel last;
    last.lastConfessionTime.Set("Traffic", game->Get<ITimeService>().RealTime());
    Confessions().Load(last);
    Imprison(800, 800);
    ASSERT_TRUE(Within(300, [this] { return Room().HasConfession(); }));
    for (const int away : {0, 20}) {
        Restart(away);
        EXPECT_TRUE(Confessions().GetCurrentConfession(CriminalCaseType::Theft)) << away;
    }
}

TEST_F(Interrogations, KeepOnlyTheirOwnCityWaiting) {
    const auto waitIn = [this](int city) {
        game->Get<TravelService>().TravelToCity(city).Detach();
        game->WaitUntilPlayed();
        return Confessions().CalculateTimeForConfession(crime);
    };
    game->Advance(1000, 1);
    waitIn(2);
    game->Advance(1000, 1);
    waitIn(1);
    Confessions().GenerateConfession(crime);
    Confessions().RemoveConfession(crime); // it was heard
    EXPECT_EQ(waitIn(2), 0);
    EXPECT_GT(waitIn(1), 0);
}

TEST_F(Interrogations, ArePaidAlsoIfThePlayerLeavesInTheMiddle) {
    Imprison();
    ASSERT_TRUE(Within(100, [this] { return !Prisoners().front()->sentence.Cell(); }));
    EXPECT_EQ(Room().AccumulatedMoney(), 0);
    const double due = Prisoners().front()->CalculateMoneyLeft();
    Restart();
    EXPECT_GT(due, 0);
    EXPECT_EQ(Room().AccumulatedMoney(), due);
}

/// Whoever is called keeps their seat until the party leaves, also on the way there.
TEST_F(Interrogations, FindWhoeverComesAlongSitting) {
    for (const std::string_view state : {"Sit", "ToRest"}) {
        const auto isAtSeat = [state](const WorkerController& worker) {
            const SlotController* place = worker.Slots.AssignedSlot();
            return worker.model.type.name == "Interrogator" && worker.Fsm()->CurrentState()->name == state && place &&
                   place->view->animationName == "sit";
        };
        WorkerController* officer = nullptr;
        ASSERT_TRUE(Within(1000, [&] {
            officer = game->Get<PeopleSystem>().FindFirst<WorkerController>(isAtSeat);
            return officer != nullptr;
        }));
        PeopleGroupController& party = game->Get<PeopleGroupsSystem>().Create(GroupType::Interrogation);
        officer->Group.AddToGroup(party);
        game->Advance(30);
        EXPECT_TRUE(officer->View()->Animator().GetBool("sit")) << state;
        game->Get<PeopleGroupsSystem>().Remove(party.id);
    }
}

/// Whoever is called on the way to their bed lies down all the same.
TEST_F(Interrogations, FetchPrisonersWhoLieInBed) {
    Imprison();
    ASSERT_TRUE(Within(30, [this] { return !Parties().IsEmpty(); }));
    const PeopleView& prisoner = *Prisoners().front()->View();
    ASSERT_TRUE(Within(10, [&] { return prisoner.Animator().State() == "sleep"; }));
    game->Advance(0.5);
    const glm::vec3 bed = prisoner.Position();
    ASSERT_TRUE(Within(30, [&] { return prisoner.IsMoving(); }));
    EXPECT_GT(glm::distance(prisoner.Position(), bed), 0.3f) << "nobody sets out on their bed";
}

TEST_F(Interrogations, EndWithTheOfficersWhoMakeThem) {
    for (const double seconds : {2, 6, 15, 40}) {
        game->Get<SpecialCriminalSystem>().Find("C01_WANTED_TRAFFIC")->Reveal();
        game->Advance(Confessions().CalculateTimeForConfession(crime) + 1, 1);
        Imprison();
        game->Advance(seconds);
        const bool isQuestioned = std::ranges::any_of(Prisoners(), [](const CriminalController* prisoner) {
            return prisoner->Group.IsOnGroup() && !prisoner->sentence.Cell();
        });
        const double paid = Room().AccumulatedMoney();
        Zone("INTERROGATION").workers.FireWorkers();
        game->Advance(0.2);
        EXPECT_EQ(Room().AccumulatedMoney() > paid, isQuestioned) << "nobody is free for nothing " << seconds;
        EXPECT_TRUE(Parties().IsEmpty()) << seconds;
        EXPECT_FALSE(Room().HasConfession() || Room().group.HasGroupAssociated()) << seconds;
        EXPECT_FALSE(Confessions().GetCurrentConfession(crime)) << seconds;
        for (const auto& chair : Room().slots.Slots()) EXPECT_TRUE(chair->IsFree()) << seconds;
        Hire();
    }
}

/// What machines can do beside what the game's own ask for.
TEST_F(Interrogations, AreOpenToOtherMachines) {
    Imprison();
    ASSERT_TRUE(Within(100, [this] { return !Parties().IsEmpty() && Parties().begin()->second->Fsm(); }));
    PeopleGroupController& party = *Parties().begin()->second;
    CriminalCaseController& file = File(crime, "RECEPTION_FILECABINET");
    EXPECT_TRUE(file.SpawnInWorld());
    const auto dialog = game->Get<DialogMenuController>().ShowDialog({"INITIAL_1", "TUTORIAL", EDialogFace::Happy});
    game->Advance(2);
    engine::Machine& machine = *party.Fsm();
    machine.SetFile(engine::MachineFile::Read("test", fmt::format(R"(
int GroupId = {}
object Leader, Partner, Criminal
Start: GetInterrogatoryActors(> Leader, Partner, Criminal); CriminalCaseDespawnFromWorld({}); HideTutorialDialog | F -> Done
Done:  | end
)",
                                                                  party.id, file.model.id)));
    game->Advance(2);
    for (const char* actor : {"Leader", "Partner", "Criminal"})
        EXPECT_TRUE(std::any_cast<engine::Ref<engine::SceneObject>>(*machine.Variable<std::any>(actor))) << actor;
    EXPECT_EQ(machine.CurrentState()->name, "Done");
    EXPECT_FALSE(game->Get<DialogMenu>().IsVisible());
}

TEST_F(Interrogations, WaitLongerAlsoInTheNextRunIfSomebodyKeepsWhenTheLastOneWas) {
    game->Advance(100, 1);
    Confessions().GenerateConfession(crime);
    const ConfessionsSaveModel saved = Confessions().Save();
    Restart();
    const int forgotten = Confessions().CalculateTimeForConfession(crime);
    Confessions().Load(saved);
    EXPECT_GT(Confessions().CalculateTimeForConfession(crime), forgotten + 50);

    ConfessionsSaveModel ahead;
    ahead.lastConfessionTime.Set(std::string(engine::EnumName(crime)), std::numeric_limits<int>::max());
    Confessions().Load(ahead);
    EXPECT_LE(Confessions().CalculateTimeForConfession(crime), Confessions().GetMaxDelayForConfession(crime))
        << "the clock was set back";
}

TEST_F(Interrogations, BringNothingMoreToWhoeverStartsAgainUnheard) {
    Fetch();
    const int count = Count("INTERROGATIONS_TRAFFIC");
    const double money = Room().AccumulatedMoney();
    // Such crimes may be new, and the next confession not due.
    game->Get<CitySystem>().CurrentCity()->model.criminalCasesUnlocked.Set("Traffic",
                                                                           game->Get<ITimeService>().RealTime());
    for (int i = 0; i < 2; ++i) Restart(5);
    EXPECT_TRUE(Room().HasConfession());
    EXPECT_EQ(Count("INTERROGATIONS_TRAFFIC"), count);
    EXPECT_EQ(Room().AccumulatedMoney(), money);
}

TEST_F(Interrogations, GoOnWhileThePlayerIsAway) {
    game->Get<SpecialCriminalSystem>().Find("C01_WANTED_TRAFFIC")->Reveal();
    for (const char* zone : {"RECEPTION", "DETECTIVES", "URBAN_SECURITY"}) {
        for (ZoneQuillanController* element : Zone(zone).hierarchy.Children()) element->build.LevelUpInstantly();
        Zone(zone).workers.HireWorkers();
    }
    Restart(2 * 3600);
    EXPECT_GT(Room().AccumulatedMoney(), 0);
    EXPECT_GT(Count("INTERROGATIONS_ANY"), 1);
    ASSERT_TRUE(Room().HasConfession());
    while (game->Get<QuillanUISystem>().IsAnyMenuVisible()) {
        game->Get<QuillanUISystem>().HideTopMostMenu();
        game->Advance(1);
    }
    TapRoom();
    Answer(Good);
}

} // namespace
} // namespace game
