#include "engine/base/random.h"
#include "game/cases/case_views.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "support/station.h"

namespace game {
namespace {

/// A station with a bit of everything, whose player can't decide.
struct BusyStation : Station {
    BusyStation() {
        for (const char* id : {"INTERNS_LOCKER_01", "DETECTIVES_DESK_01", "DETECTIVES_DESK_02"})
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
                if (auto* cabinet = department.FindCabinetInTheHierachy()) cabinet->build.LevelUp();
                return;
            case 3:
                return Restart();
            default:
                return department.workers.HireWorkers();
        }
    }
    /// As squads would.
    void ArrestSomebody() {
        const auto isSolved = [](const auto& file) { return file.model.IsCompleted(); };
        const auto solved = Zone("URBAN_SECURITY_FILECABINET").criminalCases.Find(isSolved);
        if (!solved.empty()) game->Get<CriminalCasesSystem>().Remove(solved[0]->model.id);
        arrests += static_cast<int>(!solved.empty());
    }

    /// Whatever is open lies on its shelf, for everybody to see, or somebody has it.
    void CheckFiles() {
        for (const CriminalCaseController* file : Cases()) {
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
                    EXPECT_TRUE(game->Get<CriminalCasesSystem>().Find(slot->PersonId()))
                        << name << " keeps a place for nothing";
    }

    int arrests = 0;

private:
    static constexpr const char* departments[] = {"RECEPTION", "INTERNS", "DETECTIVES"};

    static int Draw(int below) { return engine::Random::The().Int(0, below); }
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
};

TEST_F(BusyStation, LosesNoCaseHoweverStaffComesAndGoes) {
    for (int i = 0; i < 120 && !HasFailure(); ++i) {
        game->Advance(engine::Random::The().Float(1, 20));
        DoSomething();
        CheckFiles();
        ArrestSomebody();
    }
    EXPECT_GT(arrests, 5);
}

} // namespace
} // namespace game
