#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <map>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/reports.h"
#include "framework/ui/world/select_service.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/events/rotating_events_rewards.h"
#include "game/events/rotating_events_service.h"
#include "game/hud/quillan_ui_system.h"
#include "game/interrogation/interrogatory_menu.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/save/city_records.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicles_system.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"
#include "support/planned_event.h"
#include "support/played_game.h"

namespace game {
namespace {

constexpr int gameDay = 360; // seconds

int Setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// The station of a city, with a player who builds, hires, dismisses, questions prisoners, hunts the wanted, leaves and
/// comes back at any moment.
class BusyDays : public testing::TestWithParam<int> {
protected:
    BusyDays() {
        engine::Random::The().Seed(static_cast<uint64_t>(Setting("SEED", 1)));
        engine::log::Listen([](engine::LogLevel level, std::string_view text) {
            if (level == engine::LogLevel::Error) ADD_FAILURE() << text;
        });
        EnterTheCity();
        game->Get<MoneyService>().AddMoney(1e12, "test");
    }
    ~BusyDays() override { engine::log::Listen({}); }

    void DoSomething() {
        const int what = Draw(20);
        const bool isArresting = game->Get<SpecialCriminalMenuController>().IsArresting();
        if (what < (isArresting ? 8 : 1)) return Leave();
        if (game->Get<QuillanUISystem>().IsAnyMenuVisible()) return;
        const auto departments = Departments();
        ZoneQuillanController& department = *Any(departments);
        if (what == 1)
            HuntSomebody();
        else if (what < 7)
            department.workers.FireWorkers();
        else if (what < 10)
            BuildSomething();
        else if (CanHire(department))
            department.workers.HireWorkers();
    }
    void HireEverybody() {
        for (ZoneQuillanController* department : Departments())
            while (CanHire(*department)) department->workers.HireWorkers();
    }
    /// As the menus allow it. Mostly it is finished with gems.
    void BuildSomething() {
        std::vector<ZoneQuillanController*> next;
        for (ZoneQuillanController* zone : City().zones.Zones())
            if (zone->IsParentBuilt() && zone->HaveEnoughtToUpgrade()) next.push_back(zone);
        if (next.empty()) return;
        ZoneQuillanController& zone = *Any(next);
        zone.build.LevelUp();
        if (Draw(3) > 0) zone.build.FinishBuildingProcess();
    }
    void BuyDistrict() { game->Get<MapMenuController>().OnCityDistrictExpandButtonClicked(*Any(Districts())); }
    bool IsBuiltToTheEnd() const {
        return std::ranges::all_of(City().zones.Zones(), [](const auto* zone) { return zone->IsAtMaxLevel(); }) &&
               std::ranges::all_of(Districts(), [](const auto& district) { return district->model.IsAtMaxLevel(); });
    }

    /// A second, with a look at everybody.
    void Pass() {
        game->Advance(1);
        AnswerTheScreen();
        CheckPeople();
        CheckVehicles();
        CheckFiles();
        if (++_seconds % 15 != 0) return;
        CheckPlaces();
        CheckPrisoners();
        CheckBooks();
    }
    /// What squads and parties were doing when the player left, and how often.
    std::string Interrupted() const {
        std::string text;
        for (const auto& [what, count] : _interrupted) text += fmt::format("{} {}, ", what, count);
        return text;
    }
    static int Draw(int below) { return engine::Random::The().Int(0, below); }
    static int64_t Cases(const char* which) { return *engine::Reports::The().Ask("cases").Find(which)->As<int64_t>(); }

private:
    static constexpr int soon = 200; // on the game clock: a start takes an hour of it

    template <class T>
    static const T& Any(const std::vector<T>& list) {
        return list[static_cast<size_t>(Draw(static_cast<int>(list.size())))];
    }
    CityController& City() const { return *game->Get<CitySystem>().CurrentCity(); }
    const std::vector<engine::Owned<CityDistrictController>>& Districts() const { return City().districts.Districts(); }
    std::vector<ZoneQuillanController*> Departments() const {
        std::vector<ZoneQuillanController*> departments = City().zones.Zones();
        std::erase_if(departments,
                      [](const auto* zone) { return !zone->HasWorkerType() || zone->hierarchy.Children().empty(); });
        return departments;
    }
    /// As the menu allows it.
    static bool CanHire(const ZoneQuillanController& department) {
        return department.workers.WorkersHired() < department.workers.WorkersCapacity();
    }

    void EnterTheCity() {
        if (City().Level() == GetParam()) return;
        game->Get<TravelService>().TravelToCity(GetParam()).Detach();
        while (game->Get<TravelService>().IsTraveling()) game->Advance(0.1);
        game->WaitUntilPlayed();
        ASSERT_EQ(City().Level(), GetParam());
    }
    /// For a moment, for hours, or to another city.
    void Leave() {
        for (const auto& [id, group] : game->Get<PeopleGroupsSystem>().All())
            if (group->Fsm() && group->Fsm()->CurrentState()) ++_interrupted[group->Fsm()->CurrentState()->name];
        if (game->Get<SpecialCriminalMenuController>().IsArresting()) ++_interrupted["film"];
        _idle.clear();
        _out.clear();
        _held.clear();
        const int where = Draw(6);
        if (where == 0 && !game->Get<SpecialCriminalMenuController>().IsArresting()) return VisitAnotherCity();
        Restart(where == 1 ? Draw(10 * 3600) : 0);
    }
    void VisitAnotherCity() {
        game->Get<TravelService>().TravelToCity(GetParam() == 1 ? 2 : 1).Detach();
        while (game->Get<TravelService>().IsTraveling()) game->Advance(0.1);
        game->WaitUntilPlayed();
        game->Advance(Draw(30));
        EnterTheCity();
    }
    void Restart(int secondsAway) {
        const size_t files = CountFiles(), prisoners = CountPrisoners(soon);
        const bool isSaved = Draw(4) > 0; // or the device has run out of power
        if (isSaved) engine::AppEvents::The().quitting.Raise();
        game.reset();
        engine::Clock::The().Pass(secondsAway);
        game = std::make_unique<PlayedGame>();
        if (isSaved && secondsAway == 0 && City().Level() == GetParam()) {
            EXPECT_EQ(CountFiles(), files);
            EXPECT_GE(CountPrisoners(0), prisoners) << "somebody was let out too early";
        }
        EnterTheCity();
    }

    /// The next step towards a wanted criminal, if there is one.
    void HuntSomebody() {
        if (City().IsEventCity()) return WinPrize();
        auto& menu = game->Get<SpecialCriminalMenuController>();
        const auto isFree = [](const auto& criminal) { return criminal.IsDetected() && !criminal.IsArrested(); };
        for (SpecialCriminalController* criminal : game->Get<SpecialCriminalSystem>().FindAll(isFree)) {
            const SpecialCriminalProgressSubController& chain = criminal->progress;
            menu.OnRevealCriminalButtonClicked(*criminal);
            for (int quest = 0; quest < chain.QuestsCount(); ++quest)
                if (chain.IsQuestCompleted(quest) && !chain.IsQuestClaimed(quest))
                    return menu.OnClaimQuestClicked(*criminal, quest); // the server is asked, and the player waits
            if (chain.CanBeArrested()) return menu.OnArrestCriminalButtonClicked(*criminal);
        }
    }
    void WinPrize() {
        const auto& goals = game->Get<RotatingEventsService>().CurrentEvent()->Goals;
        for (int criminal = 0; criminal < goals.CriminalsCount(); ++criminal) {
            const int arrest = goals.GetArrestGoalIndex(criminal);
            if (goals.IsGoalClaimable(criminal, arrest))
                return game->Get<RotatingEventsRewardsService>().ArrestCriminal(criminal).Detach();
            for (int goal = 0; goal < arrest; ++goal)
                if (goals.IsGoalClaimable(criminal, goal)) return goals.ClaimGoal(criminal, goal).Detach();
        }
    }
    /// Questions a prisoner, mostly well, closes all else, and fetches what waits in the interrogation rooms.
    void AnswerTheScreen() {
        auto& screen = game->Get<QuillanUISystem>();
        const Menu* const top = screen.TopMostMenu();
        if (Draw(3) > 0) return;
        if (top == &game->Get<InterrogatoryMiniGameMenu>()) {
            std::vector<ButtonBase*> buttons = top->Host().AllBelow<ButtonBase>();
            std::erase_if(buttons, [](const ButtonBase* button) { return !button->IsInteractable(); });
            const engine::Json answers = engine::Reports::The().Ask("confession")["answers"];
            const auto* kinds = answers.As<engine::Json::Array>();
            const auto good = kinds ? std::ranges::find(*kinds, engine::Json("Good")) - kinds->begin() : 0;
            if (kinds && buttons.size() == kinds->size() && Draw(8) > 0)
                buttons[static_cast<size_t>(good)]->onClick.Raise();
            else if (!buttons.empty())
                Any(buttons)->onClick.Raise();
        } else if (top) {
            screen.HideTopMostMenu();
        } else {
            const auto calls = [](const auto& room) { return room.HasConfession() || room.AccumulatedMoney() > 0; };
            for (const auto* room : game->Get<ZonesSystem>().FindAll<ZoneInterrogationRoomController>(calls))
                return game->Get<ISelectServiceEventsListener>().OnSceneObjectSelected(room->View()->Host());
        }
    }

    size_t CountFiles() const {
        size_t files = 0;
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) files += zone->criminalCases.Save().size();
        return files;
    }
    /// Who sits and still has so much time to serve, on the game clock. Whoever is too many may go in the next frames.
    size_t CountPrisoners(int timeLeft) const {
        const auto stays = [timeLeft](const CriminalController* criminal) {
            return criminal->sentence.SentenceRemainingGameTime() >= timeLeft;
        };
        int prisoners = 0;
        for (const ZoneCellController* cell : game->Get<ZonesSystem>().FindAll<ZoneCellController>())
            prisoners += std::min<int>(std::ranges::count_if(cell->CriminalsInside(), stays), cell->Capacity());
        return static_cast<size_t>(prisoners);
    }

    /// Each place in the station is somebody's who has it, too.
    void CheckPlaces() const {
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) {
            for (const auto& slot : zone->slots.Slots()) {
                if (slot->IsFree() || dynamic_cast<ZoneParkingSlotController*>(zone.get())) continue; // or a vehicle's
                const bool isChair = dynamic_cast<ZoneInterrogationRoomController*>(zone.get());      // a prisoner's
                if (slot->Type() == SlotType::CriminalCase && !isChair) {
                    EXPECT_TRUE(game->Get<CriminalCasesSystem>().Find(slot->PersonId()))
                        << id << " keeps room for none";
                    continue;
                }
                const PeopleQuillanController* holder = game->Get<PeopleSystem>().Find(slot->PersonId());
                EXPECT_TRUE(holder && holder->Slots.AssignedSlot() == slot.get())
                    << id << " " << slot->id << " is kept for " << (holder ? holder->View()->Host().Name() : "nobody");
            }
        }
    }
    /// Whoever serves their time sits in a cell, or is being questioned; and all that the station earns is known.
    void CheckPrisoners() const {
        bool isAnyNew = false; // brought in this very frame
        for (const CriminalController* criminal : game->Get<PeopleSystem>().FindAll<CriminalController>()) {
            const CriminalSentenceSubController& sentence = criminal->sentence;
            const ZoneCellController* cell = sentence.Cell();
            isAnyNew |= cell && !sentence.IsSentenced();
            if (sentence.IsSentenced() && !criminal->Group.IsOnGroup())
                EXPECT_TRUE(cell && std::ranges::count(cell->CriminalsInside(), criminal)) << criminal->model.id;
        }
        auto& balance = game->Get<MoneyBalanceCalculatorService>();
        const double known = balance.MoneyBalance();
        if (!isAnyNew) EXPECT_DOUBLE_EQ(known, balance.CalculateMoneyBalance());
    }
    /// Every vehicle is on a trip for a squad, or will soon be free for the next one.
    void CheckVehicles() {
        for (const auto& [id, vehicle] : game->Get<VehiclesSystem>().All()) {
            if (!vehicle->ParkingSlot()) continue; // it only passes
            int& out = _out[id];
            out = vehicle->IsFree() ? 0 : out + 1;
            EXPECT_LT(out, 300) << "vehicle " << id << " is lost";
        }
    }
    /// Whoever has a file solves it or puts it down, as soon as there is room for it.
    void CheckFiles() {
        for (const auto& [id, file] : game->Get<CriminalCasesSystem>().All()) {
            int& held = _held[id];
            held = file->Storage.SlotStoredIn() || (held % 100 == 99 && HasNoRoomFor(id)) ? 0 : held + 1;
            EXPECT_LT(held, 400) << "file " << id << " is lost";
        }
    }
    bool HasNoRoomFor(int file) const {
        return game->Get<PeopleSystem>().FindFirst<WorkerController>([file](const WorkerController& worker) {
            const engine::State* state = worker.Fsm()->CurrentState();
            const int* held = worker.Fsm()->Variable<int>("CaseId");
            return held && *held == file && state && (state->name == "Full" || state->name == "Hold");
        });
    }
    /// Whatever was opened is solved, was dropped, waits somewhere or is in somebody's hands.
    void CheckBooks() const {
        const auto waits = [](const auto& file) { return !file.model.IsCompleted() && file.Storage.SlotStoredIn(); };
        const auto waiting = std::ssize(game->Get<CriminalCasesSystem>().FindAll(waits));
        EXPECT_EQ(Cases("opened"), Cases("solved") + Cases("dropped") + Cases("inHand") + waiting);
    }
    /// Seconds.
    static double LongestStay(const PeopleQuillanController& person, std::string_view state) {
        if (state == "Serve") return person.model.quillanStaticModel.sentenceGameDuration / 100.0 * gameDay / 24 + 30;
        // Out with a squad, or on the way to a cell; cars may stand in traffic for up to a minute each way.
        return state == "OnDuty" || state == "Away" ? 300 : state == "Escorted" ? 180 : 100;
    }
    void CheckPeople() {
        const auto isThere = [](const PeopleQuillanController& person) { return person.View() != nullptr; };
        for (const PeopleQuillanController* person : game->Get<PeopleSystem>().FindAll(isThere)) {
            const engine::Machine& machine = *person->Fsm();
            if (!machine.CurrentState() || machine.CurrentState()->isEnd) continue;
            const std::string& state = machine.CurrentState()->name;
            const std::string who = person->View()->Host().Name() + " in " + state;
            EXPECT_TRUE(state == "Duty" || machine.StateTime() < LongestStay(*person, state)) << who << " is stuck";
            EXPECT_TRUE(person->View()->Look().IsEnabled() || person->Group.IsOnGroup()) << who << " can't be seen";
            const auto* worker = dynamic_cast<const WorkerController*>(person);
            const bool isLazy = worker && (state == "Rest" || state == "Sit" || state == "Pause") && HasWork(*worker);
            int& idle = _idle[person->model.id];
            idle = isLazy ? idle + 1 : 0;
            EXPECT_LT(idle, 30) << who << " rests although there is work";
        }
        EXPECT_LT(game->Get<PeopleSystem>().All().Size(), 250u); // a full capital has 200
    }
    bool HasWork(const WorkerController& worker) const {
        const auto hasToStudy = [](const ZoneQuillanController* cabinet) {
            const auto isToStudy = [](const auto& file) {
                return file.Storage.IsAvailableToTransport() && !file.model.IsCompleted();
            };
            return cabinet && cabinet->IsBuilt() && !cabinet->criminalCases.Find(isToStudy).empty();
        };
        const ZoneQuillanController* own = game->Get<ZonesSystem>().Find(worker.ZoneId());
        if (own && own->IsFor(Purpose::Investigation))
            return worker.AssociatedChildZone() && hasToStudy(own->FindCabinetInTheHierachy());
        if (worker.model.type.name != "Intern") return false;
        bool hasFiles = false, hasRoom = false;
        for (const ZoneQuillanController* department : Departments()) {
            const ZoneQuillanController* cabinet = department->FindCabinetInTheHierachy();
            if (department->IsFor(Purpose::Visits) || department->IsFor(Purpose::Calls))
                hasFiles |= hasToStudy(cabinet);
            if (department->IsFor(Purpose::Investigation))
                hasRoom |= cabinet && cabinet->IsBuilt() && cabinet->criminalCases.CapacityLeft() > 0;
        }
        return hasFiles && hasRoom;
    }

    const PlannedEvent _event{0, 365 * 24 * 3600};
    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
    std::map<int, int> _idle; // seconds for which somebody has had work and hasn't done it
    std::map<int, int> _out;  // seconds for which a vehicle has been on its trip
    std::map<int, int> _held; // seconds for which a file has lain nowhere
    std::map<std::string, int> _interrupted;
    int _seconds = 0;
};

/// Two days; DAYS=100 for a long run, SEED for another one.
TEST_P(BusyDays, LeaveNobodyStuck) {
    const int end = gameDay * Setting("DAYS", 2);
    for (int second = 0; second < end && !HasFailure(); ++second) {
        Pass();
        if (Draw(20) == 0) DoSomething();
        if (Draw(100) == 0) BuyDistrict();
    }
    std::printf("The player left during: %s\n", Interrupted().c_str());
}

/// With the tables as they are.
TEST_P(BusyDays, GoOnWhileTheCityIsBuiltToTheEnd) {
    for (int second = 0; second < 2 * gameDay && !IsBuiltToTheEnd() && !HasFailure(); ++second) {
        HireEverybody();
        for (int i = 0; i < 3; ++i) BuildSomething();
        BuyDistrict();
        Pass();
    }
    EXPECT_TRUE(IsBuiltToTheEnd());
    const int64_t opened = Cases("opened"), solved = Cases("solved");
    for (int second = 0; second < gameDay / 3 && !HasFailure(); ++second) Pass();
    EXPECT_GT(Cases("opened"), opened);
    EXPECT_GT(Cases("solved"), solved);
}

INSTANTIATE_TEST_SUITE_P(Cities, BusyDays, testing::Values(1, 2, 3, 4, 9999));

} // namespace
} // namespace game
