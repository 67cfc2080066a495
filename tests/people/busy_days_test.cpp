#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

#include "crime/criminal_cases_system.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/reports.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/menus/map_menu.h"
#include "game/money/money_service.h"
#include "game/zones/zone_kinds.h"
#include "game/zones/zones_system.h"
#include "people/criminal.h"
#include "people/people_system.h"
#include "people/people_view.h"
#include "people/vehicles/vehicles_system.h"
#include "people/workers/worker.h"
#include "support/played_game.h"

namespace game {
namespace {

constexpr int gameDay = 360; // seconds

int Setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// The station of a city, with a player who builds, hires, dismisses, leaves and comes back at any moment.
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
        const auto departments = Departments();
        ZoneQuillanController& department = *Any(departments);
        const int what = Draw(20);
        if (what == 0)
            Restart();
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
        CheckPeople();
        CheckVehicles();
        if (++_seconds % 15 == 0) CheckPlaces();
        if (_seconds % 15 == 0) CheckBooks();
    }
    static int Draw(int below) { return engine::Random::The().Int(0, below); }
    static int64_t Cases(const char* which) { return *engine::Reports::The().Ask("cases").Find(which)->As<int64_t>(); }

private:
    static constexpr int anHour = 100; // on the game clock
    static constexpr auto isAnything = [](const auto&) { return true; };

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
    void Restart() {
        const size_t files = CountFiles(), prisoners = CountPrisoners(anHour);
        const bool isSaved = Draw(4) > 0; // or the device has run out of power
        if (isSaved) engine::AppEvents::The().quitting.Raise();
        game.reset();
        game = std::make_unique<PlayedGame>();
        if (isSaved && City().Level() == GetParam()) {
            EXPECT_EQ(CountFiles(), files);
            EXPECT_GE(CountPrisoners(0), prisoners) << "somebody was let out too early";
        }
        EnterTheCity();
        _idle.clear();
        _underWay.clear();
    }
    size_t CountFiles() const {
        size_t files = 0;
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) files += zone->criminalCases.Save().size();
        return files;
    }
    /// Who still has so much time to serve, on the game clock.
    size_t CountPrisoners(int timeLeft) const {
        const auto stays = [timeLeft](const CriminalController& criminal) {
            return criminal.sentence.IsSentenced() && criminal.sentence.SentenceRemainingGameTime() >= timeLeft;
        };
        return game->Get<PeopleSystem>().FindAll<CriminalController>(stays).size();
    }

    /// Each place in the station is somebody's who has it, too.
    void CheckPlaces() const {
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) {
            for (const auto& slot : zone->slots.Slots()) {
                if (slot->IsFree() || dynamic_cast<ZoneParkingSlotController*>(zone.get())) continue; // or a vehicle's
                const bool isChair = dynamic_cast<ZoneInterrogationRoomController*>(zone.get()); // a prisoner's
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
    /// Whatever was opened is solved, was dropped, waits somewhere or is in somebody's hands.
    void CheckBooks() const {
        const auto waits = [](const auto& file) { return !file.model.IsCompleted() && file.Storage.SlotStoredIn(); };
        const auto waiting = std::ssize(game->Get<CriminalCasesSystem>().Find(waits));
        EXPECT_EQ(Cases("opened"), Cases("solved") + Cases("dropped") + Cases("inHand") + waiting);
    }
    /// Seconds.
    static double LongestStay(const PeopleQuillanController& person, std::string_view state) {
        if (state == "Serve") return person.model.quillanStaticModel.sentenceGameDuration / 100.0 * gameDay / 24 + 30;
        // Out with a squad, or on the way to a cell; cars may stand in traffic for up to a minute each way.
        return state == "OnDuty" ? 280 : state == "Escorted" ? 130 : 100;
    }
    void CheckPeople() {
        const auto isThere = [](const PeopleQuillanController& person) { return person.View() != nullptr; };
        for (const PeopleQuillanController* person : game->Get<PeopleSystem>().FindAll(isThere)) {
            const engine::Machine& machine = *person->Fsm();
            if (!machine.CurrentState()) continue;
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
        EXPECT_LT(game->Get<PeopleSystem>().FindAll(isAnything).size(), 200u);
    }
    /// Each place of the parking has one, and whichever has no squad is there or comes back.
    void CheckVehicles() {
        for (const auto& [id, vehicle] : game->Get<VehiclesSystem>().All()) {
            if (!vehicle->ParkingSlot()) continue;
            int& underWay = _underWay[id];
            underWay = vehicle->Group() || vehicle->IsFree() ? 0 : underWay + 1;
            EXPECT_LT(underWay, 150) << vehicle->View()->Host().Name() << " is lost";
        }
    }
    bool HasWork(const WorkerController& worker) const {
        const auto hasToStudy = [](const ZoneQuillanController* cabinet) {
            const auto isToStudy = [](const auto& file) {
                return file.Storage.IsAvailableToTransport() && !file.model.IsCompleted();
            };
            return cabinet && cabinet->IsBuilt() && !cabinet->criminalCases.Find(isToStudy).empty();
        };
        const ZoneQuillanController* own = game->Get<ZonesSystem>().Find(worker.ZoneId());
        if (own && own->Category() == ZoneCategory::Investigation)
            return worker.AssociatedChildZone() && hasToStudy(own->FindCabinetInTheHierachy());
        if (worker.model.peopleType != PeopleType::Intern) return false;
        bool hasFiles = false, hasRoom = false;
        for (const ZoneQuillanController* department : Departments()) {
            const ZoneQuillanController* cabinet = department->FindCabinetInTheHierachy();
            if (department->Category() == ZoneCategory::Logistic) hasFiles |= hasToStudy(cabinet);
            if (department->Category() == ZoneCategory::Investigation)
                hasRoom |= cabinet && cabinet->IsBuilt() && cabinet->criminalCases.CapacityLeft() > 0;
        }
        return hasFiles && hasRoom;
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
    std::map<int, int> _idle;     // seconds for which somebody has had work and hasn't done it
    std::map<int, int> _underWay; // and a vehicle without a squad hasn't come home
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
