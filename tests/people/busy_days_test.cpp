#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

#include "crime/criminal_cases_system.h"
#include "engine/base/random.h"
#include "game/zones/zone_cells.h"
#include "game/zones/zones_system.h"
#include "people/people_system.h"
#include "people/people_view.h"
#include "people/workers/worker.h"
#include "support/played_game.h"

namespace game {
namespace {

constexpr int gameDay = 360; // seconds

/// The first station, with a player who builds, hires, dismisses, leaves and comes back at any moment.
class BusyDays {
public:
    BusyDays() {
        for (const char* id : {"C01_CITIZENREPORTS", "C01_CITIZENREPORTS_DESK_01", "C01_INTERNS_LOCKER_01",
                               "C01_DETECTIVES_DESK_01", "C01_URBAN_SECURITY_LOCKER_01"})
            Zone(id).build.LevelUpInstantly();
        for (const char* id : departments) HireFor(Zone(id));
    }

    void DoSomething() {
        ZoneQuillanController& department = Zone(departments[static_cast<size_t>(Draw(6))]);
        const auto& elements = department.hierarchy.Children();
        const int what = Draw(20);
        if (what == 0)
            Restart();
        else if (what < 7)
            department.workers.FireWorkers();
        else if (what < 10)
            elements[static_cast<size_t>(Draw(static_cast<int>(elements.size())))]->build.LevelUp();
        else
            HireFor(department);
    }
    /// Each place in the station is somebody's who has it, too.
    void CheckPlaces() const {
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) {
            for (const auto& slot : zone->slots.Slots()) {
                if (slot->IsFree() || slot->Type() == SlotType::CriminalCase) continue;
                const PeopleQuillanController* holder = game->Get<PeopleSystem>().Find(slot->PersonId());
                EXPECT_TRUE(holder && holder->Slots.AssignedSlot() == slot.get())
                    << id << " " << slot->id << " is kept for " << (holder ? holder->View()->Host().Name() : "nobody");
            }
        }
    }
    /// To be called once a second.
    void CheckPeople() {
        for (const PeopleQuillanController* person : game->Get<PeopleSystem>().FindAll(isAnything)) {
            const engine::Machine& machine = *person->Fsm();
            if (!machine.CurrentState()) continue;
            const std::string& state = machine.CurrentState()->name;
            const std::string who = person->View()->Host().Name() + " in " + state;
            EXPECT_TRUE(state == "Duty" || machine.StateTime() < LongestStay(state)) << who << " is stuck";
            const auto* worker = dynamic_cast<const WorkerController*>(person);
            const bool isLazy = worker && (state == "Rest" || state == "Sit" || state == "Pause") && HasWork(*worker);
            int& idle = _idle[person->model.id];
            idle = isLazy ? idle + 1 : 0;
            EXPECT_LT(idle, 30) << who << " rests although there is work";
        }
        EXPECT_LT(game->Get<PeopleSystem>().FindAll(isAnything).size(), 60u);
    }

    void Advance(double seconds) const { game->Advance(seconds); }

private:
    static constexpr const char* departments[] = {"C01_RECEPTION",  "C01_CITIZENREPORTS", "C01_INTERNS",
                                                  "C01_DETECTIVES", "C01_URBAN_SECURITY", "C01_DUNGEON"};
    static constexpr auto isAnything = [](const auto&) { return true; };

    /// Seconds.
    static double LongestStay(std::string_view state) {
        if (state == "Serve") return gameDay + 10; // the longest sentence here
        if (state == "OnDuty") return 150;         // out with a squad
        return 100;
    }
    static int Draw(int below) { return engine::Random::The().Int(0, below); }
    ZoneQuillanController& Zone(std::string_view id) const { return *game->Get<ZonesSystem>().Find(id); }

    /// As the menu allows it.
    static void HireFor(ZoneQuillanController& department) {
        if (department.workers.WorkerGroupsHired() < department.workers.WorkerGroupsCapacity())
            department.workers.HireWorkers();
    }
    void Restart() {
        const auto before = FilesAndPrisoners();
        engine::AppEvents::The().quitting.Raise();
        game.reset();
        game = std::make_unique<PlayedGame>();
        _idle.clear();
        EXPECT_EQ(FilesAndPrisoners(), before);
    }
    std::pair<size_t, size_t> FilesAndPrisoners() const {
        size_t files = 0, prisoners = 0;
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) {
            files += zone->criminalCases.Save().size();
            if (const auto* cell = dynamic_cast<const ZoneCellController*>(zone.get()))
                prisoners += cell->CriminalsInside().size();
        }
        return {files, prisoners};
    }
    bool HasWork(const WorkerController& worker) const {
        const auto isToStudy = [](const auto& file) {
            return file.Storage.IsAvailableToTransport() && !file.model.IsCompleted();
        };
        const ZoneCriminalCaseSubController& toStudy = Zone("C01_DETECTIVES_FILECABINET").criminalCases;
        if (worker.model.peopleType == PeopleType::Detective)
            return worker.AssociatedChildZone() && !toStudy.Find(isToStudy).empty();
        return worker.model.peopleType == PeopleType::Intern && toStudy.CapacityLeft() > 0 &&
               !Zone("C01_RECEPTION_FILECABINET").criminalCases.Find(isToStudy).empty();
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
    std::map<int, int> _idle; // seconds for which somebody has had work and hasn't done it
};

/// Two days; DAYS=100 for a long run, SEED for another one.
TEST(BusyDays, LeaveNobodyStuck) {
    const char *days = std::getenv("DAYS"), *seed = std::getenv("SEED");
    if (seed) engine::Random::The().Seed(std::strtoull(seed, nullptr, 10));
    BusyDays station;
    const int end = gameDay * (days ? std::atoi(days) : 2);
    for (int second = 0; second < end && !testing::Test::HasFailure(); ++second) {
        station.Advance(1);
        station.CheckPeople();
        if (second % 15 == 0) station.CheckPlaces();
        if (engine::Random::The().Int(0, 20) == 0) station.DoSomething();
    }
}

} // namespace
} // namespace game
