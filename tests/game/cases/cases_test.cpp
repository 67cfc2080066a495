#include <gmock/gmock.h>

#include "game/cases/case_process.h"
#include "game/cases/case_transport.h"
#include "game/cases/case_views.h"
#include "game/city/city_system.h"
#include "game/save/city_records.h"
#include "game/save/save_service.h"
#include "support/station.h"

namespace game {
namespace {

using enum CriminalCaseType;
using testing::ElementsAre;
using testing::IsEmpty;

/// A new game with its station, and whoever works there.
struct Cases : Station, engine::Object, ICriminalCaseProcessEventsListener {
    CriminalCasesSystem& cases = game->Get<CriminalCasesSystem>();
    ZoneQuillanController& reception = Zone("RECEPTION_FILECABINET");
    ZoneQuillanController& detectives = Zone("DETECTIVES_FILECABINET");
    std::string heard;
    int changes = 0;
    void OnCaseCountChanged() { ++changes; }

    static std::vector<int> Ids(const ZoneQuillanController& zone) {
        std::vector<int> ids;
        for (const CriminalCaseController* stored : zone.criminalCases.StoredCriminalCases())
            ids.push_back(stored->model.id);
        return ids;
    }
    template <class View>
    static size_t Seen() {
        return engine::Scenes::The().Root().AllBelow<View>().size();
    }
    engine::Owned<CriminalCaseProcessOperation> Study(CriminalCaseController& criminalCase, std::string department,
                                                      const char* desk = nullptr, bool isSpecial = false) {
        const CriminalCaseProcessOperation::Worker worker{std::move(department), desk ? &Zone(desk) : nullptr,
                                                          isSpecial};
        return game->Get<engine::Container>().Make<CriminalCaseProcessOperation>(criminalCase, worker, this);
    }
    void OnProcessStarted(CriminalCaseProcessOperation&) override { heard += "started "; }
    void OnProcessFinished(CriminalCaseProcessOperation&) override { heard += "finished "; }
};

TEST_F(Cases, AreOfTypesThatHappenInTheCity) {
    EXPECT_EQ(cases.Create(Theft)->model.id, 1);
    EXPECT_FALSE(cases.Create(Murder));
    EXPECT_FALSE(cases.Create(Unknown));
    std::map<CriminalCaseType, int> drawn;
    for (int i = 0; i < 200; ++i) ++drawn[cases.CreateRandom()->model.type];
    EXPECT_EQ(drawn.size(), 2);
    EXPECT_NEAR(drawn[Traffic], drawn[Vandalism], 60);
    EXPECT_EQ(ToCriminalCaseType("tHEFT"), Theft);
    EXPECT_EQ(ToCriminalCaseType("Shoplifting"), Unknown);
}

TEST_F(Cases, StandOnTheShelvesOfACabinetUntilItIsFull) {
    const int capacity = reception.criminalCases.Capacity();
    ASSERT_EQ(capacity, 4);
    reception.criminalCases.OnCaseCountChanged.Add(engine::On<&Cases::OnCaseCountChanged>(static_cast<Cases&>(*this)));
    for (int i = 0; i < capacity; ++i) {
        EXPECT_FALSE(reception.criminalCases.IsFull());
        CriminalCaseController& filed = File(i % 2 ? Theft : Traffic, reception);
        EXPECT_EQ(filed.View()->Host().WorldPosition(), filed.Storage.SlotStoredIn()->view->Position());
    }
    EXPECT_TRUE(reception.criminalCases.IsFull());
    EXPECT_EQ(reception.criminalCases.FindSlotIndexToStoreCriminalCase(), -1);
    EXPECT_EQ(Seen<CriminalCaseView>(), 4);
    cases.Remove(2);
    EXPECT_THAT(Ids(reception), ElementsAre(1, 3, 4));
    EXPECT_EQ(Seen<CriminalCaseView>(), 3);
    EXPECT_EQ(changes, 5);

    reception.build.LevelUpInstantly();
    EXPECT_GT(reception.criminalCases.Capacity(), capacity);
    for (const CriminalCaseController* filed : reception.criminalCases.StoredCriminalCases())
        EXPECT_EQ(filed->View()->Host().WorldPosition(), filed->Storage.SlotStoredIn()->view->Position());
}

/// A cabinet shows all its places while it gets better, and may have fewer afterwards.
TEST_F(Cases, StayInACabinetThatHasNoPlaceForThemAnyMore) {
    reception.View()->ShowBuilding();
    reception.slots.RefreshSlots();
    for (int i = 0; i < 6; ++i) File(Theft, reception);
    reception.Refresh();
    EXPECT_LT(reception.criminalCases.CapacityLeft(), 0);
    for (int id = 1; id <= 6; ++id) {
        ASSERT_TRUE(cases.Find(id)->Storage.SlotStoredIn());
        cases.Remove(id);
    }
    EXPECT_EQ(reception.criminalCases.CapacityLeft(), reception.criminalCases.Capacity());
}

TEST_F(Cases, AreSolvedOnceAllTheirLevelsHaveBeenStudied) {
    CriminalCaseController& theft = File(Theft, detectives);
    const auto study = Study(theft, "C01_DETECTIVES", "DETECTIVES_DESK_01");
    study->PrepareProcess();
    EXPECT_FALSE(theft.Storage.IsAvailableToTransport()) << "somebody else would take it";
    EXPECT_THAT(Ids(detectives), ElementsAre(1)) << "a save still has it";
    study->StartProcess({1, 2, 3});
    EXPECT_THAT(Ids(detectives), IsEmpty());
    EXPECT_EQ(Seen<CriminalCaseView>(), 0);
    EXPECT_EQ(Seen<CriminalCaseProcessView>(), 1);
    study->Tick(theft.model.staticModel.durationPerLevel - 1, {1, 2, 3});
    EXPECT_EQ(heard, "started ");
    EXPECT_FALSE(theft.model.IsCompleted());
    study->Tick(1, {1, 2, 3});
    CriminalCaseSaveModel saved = theft.Save();
    saved.processedLevelsByZones.Set(2, "C01_DETECTIVES");
    CriminalCaseController& older = File(Theft, reception);
    older.Load(saved);
    EXPECT_TRUE(older.model.IsCompleted()) << "thefts needed more levels when it was saved";
    study->FinishProcess();
    EXPECT_EQ(heard, "started finished ");
    EXPECT_TRUE(theft.model.IsCompleted());
    EXPECT_TRUE(theft.model.IsProcessedBy("C01_DETECTIVES"));
    game->Advance(1);
    EXPECT_EQ(Seen<CriminalCaseProcessView>(), 0);
}

TEST_F(Cases, ThatNobodyBeganToStudyAreBackInTheirPlace) {
    CriminalCaseController& theft = File(Theft, detectives);
    const auto study = Study(theft, "C01_DETECTIVES");
    study->PrepareProcess();
    engine::SceneObject& hand = engine::Scenes::The().Root().AddChild("Hand");
    theft.View()->CarryAt(hand);
    study->FinishProcess(); // dismissed on the way to the desk
    EXPECT_TRUE(theft.Storage.IsAvailableToTransport());
    EXPECT_EQ(theft.View()->Host().WorldPosition(), theft.Storage.SlotStoredIn()->view->Position());
    EXPECT_EQ(theft.model.CurrentLevel(), 0);
    hand.Destroy();
}

TEST_F(Cases, OfSomebodyWhoIsDismissedAreBackOnTheirShelf) {
    ZoneQuillanController& department = Zone("DETECTIVES");
    Zone("DETECTIVES_DESK_01").build.LevelUpInstantly();
    const CriminalCaseController& theft = File(Theft, detectives);
    department.workers.HireWorkers();
    for (int i = 0; i < 300 && !theft.View()->IsCarried(); ++i) game->Advance(0.1);
    ASSERT_TRUE(theft.View()->IsCarried());
    department.workers.FireWorkers();
    ASSERT_TRUE(theft.View());
    EXPECT_EQ(theft.View()->Host().WorldPosition(), theft.Storage.SlotStoredIn()->view->Position());
    EXPECT_TRUE(theft.Storage.IsAvailableToTransport());
}

TEST_F(Cases, ThatAreSolvedAreInTheHandsOfWhoeverBringsThemToTheOfficers) {
    Zone("DETECTIVES_DESK_01").build.LevelUpInstantly();
    CriminalCaseController& theft = File(Theft, detectives);
    theft.Load({"", {{1, "C01_DETECTIVES"}}});
    Zone("DETECTIVES").workers.HireWorkers();
    for (int i = 0; i < 300 && !theft.View()->IsCarried(); ++i) game->Advance(0.1);
    EXPECT_TRUE(theft.View()->IsCarried());
}

TEST_F(Cases, TakeLongerWhereTheyDontBelong) {
    struct {
        CriminalCaseType type;
        const char* studiedBy;
        const char* desk;
        bool isSpecial;
        bool isOverwork;
    } const table[] = {
        {Traffic, "", "DETECTIVES_DESK_01", false, false},
        {Traffic, "C01_DETECTIVES", "DETECTIVES_DESK_01", false, true},
        {Traffic, "C01_DETECTIVES", "DETECTIVES_DESK_01", true, false},
        {Traffic, "C01_RECEPTION", nullptr, false, false},
        {Traffic, "", "RECEPTION_WINDOW_01", false, true},
    };
    for (const auto& row : table) {
        CriminalCaseController& criminalCase = *cases.Create(row.type);
        if (*row.studiedBy) criminalCase.Load({"", {{1, row.studiedBy}}});
        const auto study = Study(criminalCase, "C01_DETECTIVES", row.desk, row.isSpecial);
        EXPECT_EQ(study->IsOverwork(), row.isOverwork) << row.studiedBy << " " << (row.desk ? row.desk : "");
        study->StartProcess({});
        study->Tick(criminalCase.model.staticModel.durationPerLevel, {});
        EXPECT_EQ(study->IsFinished(), !row.isOverwork);
    }
}

TEST_F(Cases, AreCarriedAsFarAsThereAreHandsAndRoom) {
    for (const CriminalCaseType type : {Traffic, Theft, Traffic, Traffic}) File(type, reception);
    reception.criminalCases.Find(1)->Storage.Reserve();
    File(Theft, detectives);
    CriminalCasesTransportOperation trip(reception, detectives);
    EXPECT_EQ(trip.CalculateCriminalCasesToTransport(Traffic, SlotType::CriminalCase, 5).size(), 2);
    const int room = detectives.criminalCases.CapacityLeft();
    trip.PrepareTransport();
    trip.PrepareTransport();
    EXPECT_EQ(detectives.criminalCases.CapacityLeft(), room - 2);

    CriminalCasesTransportOperation other(reception, detectives);
    EXPECT_THAT(other.CalculateCriminalCasesToTransport(Traffic, SlotType::CriminalCase, 5), IsEmpty());
    for (int asked = 0; asked < 2; ++asked)
        EXPECT_EQ(other.CalculateCriminalCasesToTransport(Theft, SlotType::CriminalCase, 5).size(), 1);
    other.PrepareTransport();
    other.UnprepareTransport();
    EXPECT_EQ(detectives.criminalCases.CapacityLeft(), room - 2);
    EXPECT_TRUE(reception.criminalCases.Find(2)->Storage.IsAvailableToTransport());

    trip.StartTransport();
    EXPECT_THAT(Ids(reception), ElementsAre(1, 2));
    EXPECT_FALSE(trip.IsFinished());
    trip.FinishTransport();
    EXPECT_THAT(Ids(detectives), ElementsAre(5, 3, 4));
    EXPECT_EQ(detectives.criminalCases.CapacityLeft(), room - 2);
    EXPECT_TRUE(cases.Find(3)->Storage.IsAvailableToTransport());
}

TEST_F(Cases, LieInOneCabinetWhoeverMovesThem) {
    ZoneQuillanController& officers = Zone("URBAN_SECURITY_FILECABINET");
    CriminalCaseController& moved = File(Traffic, reception);
    CriminalCasesTransportOperation trip(reception, detectives);
    trip.CalculateCriminalCasesToTransport(Traffic, SlotType::CriminalCase, 1);
    trip.PrepareTransport();
    officers.criminalCases.StoreCriminalCase(moved, officers.criminalCases.FindSlotIndexToStoreCriminalCase());
    EXPECT_THAT(Ids(reception), IsEmpty());
    trip.StartTransport();
    trip.FinishTransport();
    EXPECT_THAT(Ids(officers), IsEmpty());
    EXPECT_THAT(Ids(detectives), ElementsAre(1));
}

using SavedCases = Station;

TEST_F(SavedCases, LieWhereTheyLay) {
    for (const CriminalCaseType type : {Traffic, Theft, Forgery}) File(type, "DETECTIVES_FILECABINET");
    game->Get<CriminalCasesSystem>().Find(2)->Load({"", {{1, "C01_DETECTIVES"}}});
    game->Get<CriminalCasesSystem>().Create(Vandalism); // in somebody's hands
    Restart();
    std::vector<std::string> found;
    for (const CriminalCaseController* filed : Cases())
        found.push_back(fmt::format("{} {} {}", engine::EnumName(filed->model.type), filed->model.CurrentLevel(),
                                    filed->Storage.SlotStoredIn()->ownerZone.model.id));
    EXPECT_THAT(found, ElementsAre("Traffic 0 C01_DETECTIVES_FILECABINET", "Theft 1 C01_DETECTIVES_FILECABINET",
                                   "Forgery 0 C01_DETECTIVES_FILECABINET"));
}

} // namespace
} // namespace game
