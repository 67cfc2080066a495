#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/people/citizen.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/station/zones_system.h"
#include "support/played_game.h"

namespace game {
namespace {

/// Somebody in the first station who does what a test's machine says.
struct Verbs : testing::Test {
    Verbs() {
        for (const char* id : {"RECEPTION_SEAT_02", "DETECTIVES_DESK_01"}) Zone(id).build.LevelUpInstantly();
    }
    ZoneQuillanController& Zone(const std::string& id) const { return *game.Get<ZonesSystem>().Find("C01_" + id); }
    PeopleQuillanController& Spawn(std::string_view text) const {
        PeopleQuillanController& person = *game.Get<PeopleSystem>().Create("C01_CITIZEN");
        person.SpawnInWorld();
        person.Fsm()->SetFile(engine::MachineFile::Read("test",
                                                        "int PeopleId, Slot = -1, Case\nstring Zone\npoint P\n"
                                                        "rotation R\n" +
                                                            std::string(text)));
        person.SetVariable("PeopleId", person.model.id);
        person.Fsm()->Update();
        return person;
    }
    static const std::string& StateOf(const PeopleQuillanController& person) {
        return person.Fsm()->CurrentState()->name;
    }

    PlayedGame game;
};

TEST_F(Verbs, FindPlacesByWhatTheyAreFor) {
    Zone("RECEPTION_WINDOW_01").slots.FindSlot(0)->Associate(12345);
    const std::tuple<const char*, const char*, const char*> cases[] = {
        // A taken place is found by the one that doesn't care
        {R"(PeopleFindSlot("C01_RECEPTION_WINDOW_01", Use > Slot; YES, NO))", "Yes", ""},
        {R"(PeopleFindZoneFreeSlot("C01_RECEPTION_WINDOW_01", Use > Slot; YES, NO))", "No", ""},
        {R"(PeopleFindZoneFreeSlot("C01_NOWHERE", Use > Slot; YES, NO))", "No", ""},
        // What isn't built is a zone, but no child with places
        {R"(PeopleFindZone("Energy" > Zone; YES, NO))", "Yes", "C01_ENERGY"},
        {R"(PeopleFindChildZone("C01_RECEPTION", "Printer" > Zone; YES, NO))", "No", ""},
        {R"(PeopleFindChildZone("C01_RECEPTION", "FileCabinet" > Zone; YES, NO))", "Yes", "C01_RECEPTION_FILECABINET"},
        // Nobody sits there yet, so nobody can be served
        {R"(PeopleFindChildZoneWithFreeSlot("C01_RECEPTION", "ServiceWindow", CitizenOnlyUse, true, false, true > Zone, Slot; YES, NO))",
         "No", ""},
        {R"(PeopleFindChildZoneWithFreeSlot("C01_RECEPTION", "ServiceWindow", CitizenOnlyUse > Zone, Slot; YES, NO))",
         "Yes", "C01_RECEPTION_WINDOW_01"},
        // Leaving out a type hides the places of such a zone, not those of the zones in it
        {R"(PeopleFindFreeSlotFromAnyChild("C01_DETECTIVES", ["Detectives", "FileCabinet"], Use > Zone, Slot; YES, NO))",
         "Yes", "C01_DETECTIVES_DESK_01"},
    };
    for (const auto& [action, state, zone] : cases) {
        const auto& person = Spawn(fmt::format("Start: {} | YES -> Yes; NO -> No\nYes, No: | end\n", action));
        EXPECT_EQ(StateOf(person), state) << action;
        EXPECT_EQ(*person.Fsm()->Variable<std::string>("Zone"), zone) << action;
    }
}

TEST_F(Verbs, RestAtTheNearestPlaceButNotAtTheOneJustLeft) {
    const std::string rest =
        R"(Start: PeopleFindClosestVeskPoint([], true, 1, Zone, Slot > Zone, Slot; YES, NO) | YES, NO -> There
There: | AGAIN -> Start
)";
    PeopleQuillanController& person = Spawn(rest);
    const auto found = [&person, this] {
        const std::string& zone = *person.Fsm()->Variable<std::string>("Zone");
        return game.Get<ZonesSystem>().Find(zone)->slots.FindSlot(*person.Fsm()->Variable<int>("Slot"));
    };
    const SlotController* first = found();
    ASSERT_TRUE(first);
    for (const auto& [id, zone] : game.Get<ZonesSystem>().All())
        for (const auto& slot : zone->slots.Slots())
            if (zone->IsBuilt() && slot->Type() == SlotType::Vesk && slot->IsFree())
                EXPECT_GE(glm::distance(person.View()->Position(), slot->view->Position()),
                          glm::distance(person.View()->Position(), first->view->Position()) - 0.001f);
    person.SendEvent("AGAIN");
    EXPECT_NE(found(), first);
}

/// Who comes to the window, waits for the clerk, and speaks to whoever sits there.
TEST_F(Verbs, WaitForThePersonOppositeAndSpeakToThem) {
    PeopleQuillanController& clerk = Spawn(R"(
Start: Zone = "C01_RECEPTION_WINDOW_01"; PeopleFindSlot(Zone, Use > Slot); PeopleAssignSlot(Zone, Slot) | COME -> There
There: PeopleReachSlot(Zone, Slot) | HELLO -> Greeted
Greeted: | end
)");
    PeopleQuillanController& visitor = Spawn(R"(
Start: Zone = "C01_RECEPTION_WINDOW_01"; PeopleFindSlot(Zone, CitizenOnlyUse > Slot); PeopleAssignSlot(Zone, Slot)
       ; PeopleReachSlot(Zone, Slot); PeopleWaitForSlotToBeUsable(Zone, Slot; READY) | READY -> Speak
Speak: PeopleSendDataToPersonInLinkedSlot(Zone, Slot, "Zone", "told"); PeopleSendEvenToPeopleInLinkedSlot(Zone, Slot, "HELLO") | end
)");
    game.Advance(1);
    EXPECT_EQ(StateOf(visitor), "Start");
    clerk.SendEvent("COME");
    game.Advance(0.2);
    EXPECT_EQ(StateOf(visitor), "Speak");
    EXPECT_EQ(StateOf(clerk), "Greeted");
    EXPECT_EQ(*clerk.Fsm()->Variable<std::string>("Zone"), "told");
}

TEST_F(Verbs, TurnMoveAndLookOtherwiseOnTheSpot) {
    const auto& seat = *Zone("RECEPTION_SEAT_02").slots.FindSlot(0)->view;
    PeopleQuillanController& person = Spawn(R"(
Start:   PeopleRotateForSlot("C01_RECEPTION_SEAT_02", 0); PeopleRandomizeVisuals | NAVIGATION_COMPLETED -> Turned
Turned:  PeopleHasFinishedJob(true; YES, NO) | NO -> Idle; YES -> Wrong
Idle:    PeopleStartZoneJob("C01_DETECTIVES_DESK_01"); PeoplePlayAnimation("sit", false; OVER) | STOP -> Stopped
Stopped: PeopleStopAnimation("sit"); PeopleRotateTo(R); PeopleStopMoving; PeopleHasFinishedJob(true; YES, NO) | YES -> Worked; NO -> Wrong
Worked, Wrong: | end
)");
    game.Advance(2);
    EXPECT_EQ(StateOf(person), "Idle");
    EXPECT_GT(std::abs(glm::dot(person.View()->Rotation(), seat.Rotation())), 0.999f);
    person.SendEvent("STOP");
    EXPECT_EQ(StateOf(person), "Stopped");
    game.Advance(0.1);
    EXPECT_EQ(StateOf(person), "Worked");
}

/// For lessons and films that are still to be written.
TEST_F(Verbs, DarkenTheScreenWhileTheEveningComes) {
    const auto& person = Spawn(R"(
Start:   ShowBlackCover(0.2) | F -> Dark
Dark:    HideMainMenu | F -> Evening
Evening: SetGameTime(1800); LockCamera; PlayMusicPlaylist; SpecialWorkersRefreshAll; ShowMainMenu | F -> Seen
Seen:    HideBlackCover(0.2) | F -> Over
Over:    | end
)");
    game.Advance(2);
    EXPECT_EQ(StateOf(person), "Over");
    EXPECT_GE(game.Get<ITimeService>().GameTime(), 1800);
}

TEST_F(Verbs, OfSomebodyWhoIsGoneDoNothing) {
    const auto& person = Spawn(R"(
Start:  PeopleId = 99999; PeopleMoveToPoint(P); PeoplePlayAnimation("sit"); PeopleStartZoneJob("C01_RECEPTION")
        ; PeopleAssignSlot("C01_RECEPTION_SEAT_02", 0); PeopleCreateCriminalCase("Theft" > Case); PeopleDespawn | F -> Done
Done:   | end
)");
    EXPECT_EQ(StateOf(person), "Done");
    EXPECT_TRUE(Zone("RECEPTION_SEAT_02").slots.FindSlot(0)->IsFree());
    EXPECT_EQ(*person.Fsm()->Variable<int>("Case"), 0);
}

/// From the street to the window and away, as a trace tells it.
TEST_F(Verbs, MakeAVisitorsStory) {
    Zone("RECEPTION").workers.HireWorkers();
    CitizenController* visitor = game.Get<CitySystem>().CurrentCity()->people.SpawnCitizen();
    visitor->SetCriminalCaseType(CriminalCaseType::Theft);
    const std::string name = visitor->View()->Host().Name();
    std::string story;
    const auto before = engine::log::Listen([&](engine::LogLevel, std::string_view line) {
        if (line.find(name + " ") != line.npos) story += std::string(line.substr(32)) + "\n";
    });
    engine::log::Trace(name, true);
    const int id = visitor->model.id;
    for (int second = 0; second < 150 && game.Get<PeopleSystem>().Find(id); ++second) game.Advance(1);
    engine::log::Trace(name, false);
    engine::log::Listen(before);
    EXPECT_FALSE(game.Get<PeopleSystem>().Find(id));
    EXPECT_THAT(story, testing::ContainsRegex("-> Look YES -> ToWindow .*C01_RECEPTION_WINDOW_01(.|\n)*"
                                              "NAVIGATION_COMPLETED -> AtWindow(.|\n)*READY -> Tell(.|\n)*"
                                              "-> Told\nREADY -> Sign -> Filed\n"
                                              "READY -> Leave\nNAVIGATION_COMPLETED -> Gone"));
}

} // namespace
} // namespace game
