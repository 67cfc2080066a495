#include <gtest/gtest.h>

#include "crime/case_views.h"
#include "crime/criminal_cases_system.h"
#include "engine/base/random.h"
#include "game/zones/zones_system.h"
#include "people/people_system.h"
#include "people/people_view.h"
#include "people/workers/worker.h"
#include "support/played_game.h"

namespace game {
namespace {

/// A station with a bit of everything, whose player can't decide.
class BusyStation {
public:
    BusyStation() {
        for (const char* id : {"C01_INTERNS_LOCKER_01", "C01_DETECTIVES_DESK_01", "C01_DETECTIVES_DESK_02"})
            Zone(id).build.LevelUpInstantly();
        for (const char* id : departments) Zone(id).workers.HireWorkers();
    }

    void DoSomething() {
        ZoneQuillanController& department = Zone(departments[static_cast<size_t>(Draw(3))]);
        switch (Draw(8)) {
            case 0:
            case 1:
                return department.workers.FireWorkers();
            case 2:
                department.FindCabinetInTheHierachy() ? department.FindCabinetInTheHierachy()->build.LevelUp() : false;
                return;
            case 3:
                engine::AppEvents::The().quitting.Raise();
                game.reset();
                game = std::make_unique<PlayedGame>();
                return;
            default:
                return department.workers.HireWorkers();
        }
    }
    /// As squads would.
    void ArrestSomebody() {
        const auto isSolved = [](const auto& file) { return file.model.IsCompleted(); };
        const auto solved = Zone("C01_URBAN_SECURITY_FILECABINET").criminalCases.Find(isSolved);
        if (!solved.empty()) Cases().Remove(solved[0]->model.id);
        arrests += static_cast<int>(!solved.empty());
    }

    /// Whatever is open lies on its shelf, for everybody to see, or somebody has it.
    void CheckFiles() {
        for (const CriminalCaseController* file : Cases().Find([](const auto&) { return true; })) {
            const int id = file->model.id;
            const SlotController* slot = file->Storage.SlotStoredIn();
            if (!slot || !slot->IsPersonInSlot()) {
                EXPECT_TRUE(IsInHand(*file)) << "nobody has case " << id;
                continue;
            }
            EXPECT_EQ(slot->PersonId(), id);
            EXPECT_EQ(slot->ownerZone.criminalCases.Find(id), file);
            ASSERT_TRUE(file->View()) << "nobody sees case " << id;
            EXPECT_EQ(file->View()->Host().WorldPosition(), slot->view->Position());
        }
        for (const auto& [name, zone] : game->Get<ZonesSystem>().All())
            for (const auto& slot : zone->slots.Slots())
                if (slot->Type() == SlotType::CriminalCase && !slot->IsFree())
                    EXPECT_TRUE(Cases().Find(slot->PersonId())) << name << " keeps a place for nothing";
    }

    void Advance(double seconds) const { game->Advance(seconds); }
    int arrests = 0;

private:
    static constexpr const char* departments[] = {"C01_RECEPTION", "C01_INTERNS", "C01_DETECTIVES"};

    static int Draw(int below) { return engine::Random::The().Int(0, below); }
    ZoneQuillanController& Zone(std::string_view id) const { return *game->Get<ZonesSystem>().Find(id); }
    CriminalCasesSystem& Cases() const { return game->Get<CriminalCasesSystem>(); }
    bool IsInHand(const CriminalCaseController& file) const {
        return game->Get<PeopleSystem>().FindFirst<WorkerController>([&file](const WorkerController& worker) {
            const auto* study = worker.CriminalCaseProcess.CurrentOperation();
            const auto* trip = worker.CriminalCasesTransport.CurrentOperation();
            const auto carries = [&file](const auto& load) { return load.criminalCase.Get() == &file; };
            const int* handled = worker.Fsm()->Variable<int>("CaseId");
            return (study && study->CriminalCase() == &file) || (trip && std::ranges::any_of(trip->Loads(), carries)) ||
                   (handled && *handled == file.model.id);
        });
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
};

TEST(BusyStation, LosesNoCaseHoweverStaffComesAndGoes) {
    BusyStation station;
    for (int i = 0; i < 120 && !testing::Test::HasFailure(); ++i) {
        station.Advance(engine::Random::The().Float(1, 20));
        station.DoSomething();
        station.CheckFiles();
        station.ArrestSomebody();
    }
    EXPECT_GT(station.arrests, 5);
}

} // namespace
} // namespace game
