#include <gmock/gmock.h>

#include <set>

#include "engine/canvas/label.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/collider.h"
#include "engine/scene/scenes.h"
#include "engine/text/content.h"
#include "framework/gamedata/authored.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "game/save/city_records.h"
#include "game/station/jobs/building_sign.h"
#include "game/station/jobs/job_view.h"
#include "game/station/zone_events.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

using engine::Model;
using engine::SceneObject;
using testing::ElementsAre;

/// The station of a city: its model's zones, with the game's own tables, and whoever hears of them.
class Station : public engine::Object, public IZonesEventsListenerProxy, public ICardsSystem {
public:
    explicit Station(const std::string& city = "city_01", const std::vector<ZoneSetup>& setups = departments) {
        engine::Read(*AuthoredGameData().Find("gameData"), data);
        container->Bind<QuillanGameStaticModel>().To(data);
        container->Bind<IZonesEventsListenerProxy, ICardsSystem>().To(*this);
        container->Bind<ZoneSettings>().To<ZoneSettings>();
        container->Bind<MoneyMultiplierService>().To<MoneyMultiplierService>();
        container->Bind<ZonesSystem>().To<ZonesSystem>();
        container->Bind<JobsSystem>().To<JobsSystem>();
        container->Bind<CriminalCasesSystem>().To<CriminalCasesSystem>();
        container->Bind<ZoneBuildJobViewsPool>().From(&engine::InScene<ZoneBuildJobViewsPool>);
        container->Bind<MoneyService>().To<MoneyService>();
        container->Bind<EnergyService>().To<EnergyService>();
        container->Bind<TechService>().To<TechService>();
        engine::Installer::Run("DIMessageBusInstaller", *container);

        SceneObject& scene = engine::Scenes::The().Make("City", *container);
        engine::Create("world/zone_signs", scene);
        auto& model = scene.AddChild("City").Add<engine::ModelView>();
        model.Show("cities/" + city);
        views = AddZoneViews(model, setups);
        for (ZoneView* view : views) {
            ZoneQuillanController* zone = zones().Create(view->id, view->templateId);
            if (!zone) continue;
            if (const ZoneView* department = view->ParentZoneView()) (*this)[department->id].hierarchy.Add(*zone);
            zone->model.level = view->initialLevel;
            zone->BindView(*view);
        }
    }
    ~Station() override {
        zones().Dispose();
        engine::Scenes::The().Unload("City");
    }

    ZonesSystem& zones() { return container->Get<ZonesSystem>(); }
    JobViewsPool& jobViews() { return *engine::Scenes::The().Root().GetBelow<JobViewsPool>(); }
    ZoneQuillanController& operator[](std::string_view id) { return *zones().Find(id); }
    static std::string LookOf(const ZoneQuillanController& zone) {
        const SceneObject& object = zone.View()->Host();
        const SceneObject* room = object.Find("Room", engine::Include::Inactive);
        return (room ? *room : object).Need<engine::ModelView>().ModelName();
    }
    static bool IsSeen(const ZoneQuillanController& zone) { return zone.View()->Host().IsActive(); }

    void OnZoneBuildFinished(ZoneQuillanController& zone) override { finished.push_back(zone.model.id); }
    void OnWorkersHired() override {}
    void OnWorkersFired() override {}
    float SumBonuses(std::string_view type) const override { return type == "COSTS_REDUCTION_INVESTIGATION" ? 25 : 0; }
    float Bonus(std::string_view) const override { return 0; }

    static inline const std::vector<ZoneSetup> departments = {
        {.name = "C01_RECEPTION", .level = 1},
        {.name = "C01_RECEPTION_WINDOW_01", .level = 1},
        {.name = "C01_DETECTIVES", .level = 1},
        {.name = "C01_DUNGEON", .level = 1},
        {.name = "C01_ENERGY"},
        {.name = "C01_CITIZENREPORTS"},
    };
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    QuillanGameStaticModel data;
    std::vector<ZoneView*> views;
    std::vector<std::string> finished;
};

/// Whoever has a place keeps it when the furniture gets better, so later looks only add places at the end.
TEST(Zones, OfAllCitiesHaveARecordAndALookForEachLevel) {
    for (const char* city : {"city_01", "city_02", "city_03", "city_04", "city_9999"}) {
        std::vector<ZoneSetup> setups;
        for (const Model::Part& part : Model::Get("cities/" + std::string(city))->parts)
            if (part.name.starts_with("C0") || part.name.starts_with("C9")) setups.push_back({.name = part.name});
        Station station(city, setups);
        std::set<std::string> templates;
        for (ZoneView* view : station.views) {
            ASSERT_TRUE(station.zones().Find(view->id)) << view->id;
            ZoneQuillanController& zone = station[view->id];
            if (!templates.insert(view->templateId).second) continue;
            std::vector<SlotType> places;
            for (int level = 1; level <= zone.MaxLevel(); ++level) {
                view->ShowLevel(level);
                EXPECT_TRUE(Model::Exists(Station::LookOf(zone))) << view->id << " " << level;
                ASSERT_GE(view->Slots().size(), places.size()) << view->id << " " << level;
                for (size_t i = 0; i < places.size(); ++i) EXPECT_EQ(view->Slots()[i]->type, places[i]) << view->id;
                places.clear();
                for (const auto& slot : view->Slots()) places.push_back(slot->type);
            }
            for (const char* look : {"building", "locked", "00"})
                EXPECT_TRUE(
                    Model::Exists(Station::LookOf(zone).substr(0, Station::LookOf(zone).rfind('/') + 1) + look));
        }
        for (const std::string& id : station.data.zones.Keys())
            if (id.starts_with(setups[0].name.substr(0, setups[0].name.find('_') + 1)))
                EXPECT_TRUE(templates.contains(id)) << id << " stands nowhere";
    }
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

TEST(Zones, WhatStandsInADepartmentIsSeenOnceThatIsBuilt) {
    Station station;
    ZoneQuillanController& energy = station["C01_ENERGY"];
    ZoneQuillanController& generator = station["C01_ENERGY_GENERATOR_01"];
    EXPECT_EQ(Station::LookOf(energy), "zones/city_01/energy/00");
    EXPECT_FALSE(Station::IsSeen(generator));
    EXPECT_TRUE(Station::IsSeen(station["C01_RECEPTION_WINDOW_02"])) << "as a place for one";
    EXPECT_EQ(Station::LookOf(station["C01_RECEPTION_WINDOW_02"]), "zones/service_window/00");

    EXPECT_TRUE(energy.build.LevelUp()); // 20 seconds
    EXPECT_EQ(Station::LookOf(energy), "zones/city_01/energy/building");
    energy.Tick(5);
    EXPECT_FLOAT_EQ(energy.build.Progress(), 0.25f);
    EXPECT_FLOAT_EQ(energy.build.RemainingTime(), 15);
    EXPECT_FALSE(energy.build.LevelUp()) << "it would be paid for twice";
    energy.Tick(3600);
    EXPECT_EQ(Station::LookOf(energy), "zones/city_01/energy/1");
    EXPECT_TRUE(Station::IsSeen(generator));
    EXPECT_FALSE(generator.IsBuilt());
    EXPECT_FALSE(energy.build.LevelUp()) << "there is only one level";

    EXPECT_TRUE(generator.build.LevelUp()); // takes no time
    EXPECT_TRUE(generator.IsBuilt());
    EXPECT_EQ(Station::LookOf(generator), "zones/generator/1");
    EXPECT_THAT(station.finished, ElementsAre("C01_ENERGY", "C01_ENERGY_GENERATOR_01"));
}

TEST(Zones, AreFinishedWithGemsAndBuiltFasterBySettings) {
    Station station;
    station.container->Get<ZoneSettings>().buildSpeedFactors = {2, 4};
    ZoneQuillanController& energy = station["C01_ENERGY"];
    energy.build.LevelUp();
    EXPECT_FLOAT_EQ(energy.build.RemainingTime(), 10);
    energy.build.SpeedUp();
    energy.build.SpeedUp();
    EXPECT_EQ(energy.build.SpeedLevel(), 1);
    EXPECT_FLOAT_EQ(energy.build.RemainingTime(), 5);
    energy.build.FinishBuildingProcess();
    energy.build.FinishBuildingProcess();
    EXPECT_EQ(energy.model.level, 1);
    EXPECT_THAT(station.finished, ElementsAre("C01_ENERGY"));
}

TEST(Zones, UnderWorkHaveASignThatTellsHowLong) {
    Station station;
    const auto sign = [] { return engine::Scenes::The().Root().GetBelow<ZoneBuildJobView>(); };
    const auto textOf = [](const ZoneBuildJobView& view) { return view.Host().GetBelow<engine::Label>()->Text(); };
    ZoneQuillanController& reports = station["C01_CITIZENREPORTS"];
    EXPECT_FALSE(sign());
    reports.build.LevelUp();
    ASSERT_TRUE(sign());
    EXPECT_EQ(textOf(*sign()), "2m");
    reports.Tick(60.5f);
    EXPECT_EQ(textOf(*sign()), "59s");
    reports.build.FinishBuildingProcess();
    EXPECT_FALSE(sign());
    reports.build.LevelUp();
    EXPECT_FALSE(sign()) << "there is no second level";
}

TEST(Zones, AreBuiltWhileThereIsEnoughForThem) {
    Station station;
    ZoneQuillanController& desk = station["C01_DETECTIVES_DESK_01"];
    station.data.zones.Find("C01_DETECTIVES_DESK")->energyConsumed = {0, 2};
    station.data.zones.Find("C01_DETECTIVES_DESK")->techConsumed = {0, 1};
    station.data.zones.Find("C01_ENERGY_GENERATOR")->techGenerated = {5};
    auto& money = station.container->Get<MoneyService>();
    EXPECT_FALSE(desk.HaveEnoughtToUpgrade());
    money.AddMoney(150 * 0.75, "a card makes it cheaper");
    EXPECT_TRUE(desk.HaveEnoughtToUpgrade());
    desk.build.LevelUp();
    money.AddMoney(1e6, "");
    EXPECT_FALSE(desk.HaveEnoughtToUpgrade()) << "for want of energy";
    station["C01_ENERGY"].build.LevelUpInstantly();
    station["C01_ENERGY_GENERATOR_01"].build.LevelUp();
    station.container->Get<EnergyService>().RefreshData();
    EXPECT_FALSE(desk.HaveEnoughtToUpgrade()) << "for want of tech";
    station.container->Get<TechService>().RefreshData();
    EXPECT_TRUE(desk.HaveEnoughtToUpgrade());
    while (desk.build.LevelUp()) continue;
    EXPECT_FALSE(desk.HaveEnoughtToUpgrade()) << "there is no better desk";
}

TEST(Zones, ComeBackFromASaveAsTheyWere) {
    std::vector<std::unique_ptr<ZoneQuillanSaveModel>> saved;
    const auto write = [](const auto& records) { return engine::Write(records).Write(); };
    {
        Station station;
        station["C01_ENERGY"].build.LevelUp();
        station["C01_ENERGY"].Tick(12);
        for (int i = 0; i < 4; ++i) station["C01_DETECTIVES_DESK_02"].build.LevelUp();
        auto cell = std::make_unique<ZoneCellSaveModel>();
        cell->level = 2;
        cell->criminals.push_back({"C01_CRIMINAL_THEFT", CriminalCaseSaveModel{"Theft", {}}, 130});
        station["C01_DUNGEON_CELL_01"].Load(*cell);
        for (const auto& [id, zone] : station.zones().All()) saved.push_back(zone->Save());
    }
    Station station;
    for (const auto& record : saved) station[record->id].Load(*record);
    EXPECT_EQ(Station::LookOf(station["C01_ENERGY"]), "zones/city_01/energy/building");
    EXPECT_FLOAT_EQ(station["C01_ENERGY"].build.Progress(), 0.6f);
    EXPECT_EQ(Station::LookOf(station["C01_DETECTIVES_DESK_02"]), "zones/desk/2");
    EXPECT_TRUE(station.finished.empty());
    std::vector<std::unique_ptr<ZoneQuillanSaveModel>> again;
    for (const auto& [id, zone] : station.zones().All()) again.push_back(zone->Save());
    EXPECT_EQ(write(again), write(saved));
}

/// The tables may be corrected between two starts of a player's game.
TEST(Zones, LoseNothingWhenTheirTableChanges) {
    Station station;
    ZoneQuillanStaticModel& energy = *station.data.zones.Find("C01_ENERGY");
    ZoneQuillanSaveModel saved;
    saved.buildJob = BuildJobSaveModel{20, 12, 7};
    energy.buildDuration = {10};
    station["C01_ENERGY"].Load(saved);
    EXPECT_EQ(station["C01_ENERGY"].model.level, 1) << "it takes less time now";

    saved.level = 3;
    station["C01_DETECTIVES_DESK_01"].Load(saved);
    EXPECT_FALSE(station["C01_DETECTIVES_DESK_01"].build.IsBuilding()) << "it takes none";
    EXPECT_EQ(station["C01_DETECTIVES_DESK_01"].model.level, 4);

    saved.level = 12;
    ZoneQuillanController& desk = station["C01_DETECTIVES_DESK_02"];
    desk.Load(saved);
    EXPECT_EQ(desk.model.level, 10);
    EXPECT_FALSE(desk.build.IsBuilding());
    EXPECT_EQ(desk.Save()->level, 12);
    EXPECT_EQ(desk.Save()->buildJob, saved.buildJob);

    EXPECT_FALSE(station.zones().Create("C01_LIFT", "C01_LIFT")) << "no such record";
}

TEST(Zones, PlacesStayTakenWhenTheFurnitureGetsBetter) {
    Station station;
    ZoneQuillanController& cabinet = station["C01_DETECTIVES_FILECABINET"];
    const auto isShelf = [](const SlotController& slot) { return slot.Type() == SlotType::CriminalCase; };
    cabinet.build.LevelUp();
    const size_t room = cabinet.slots.FindSlots(isShelf).size();
    SlotController& shelf = *cabinet.slots.FindSlots(isShelf).back();
    shelf.Associate(7);
    shelf.OnPersonReachesSlot();
    cabinet.build.LevelUp();
    EXPECT_GT(cabinet.slots.FindSlots(isShelf).size(), room);
    EXPECT_EQ(cabinet.slots.FindSlot(shelf.id), &shelf);
    EXPECT_EQ(shelf.PersonId(), 7);
    EXPECT_TRUE(shelf.CanStartUsing());
    EXPECT_NEAR(glm::distance(shelf.view->Position(), cabinet.View()->Host().WorldPosition()), 0.5, 0.5);
    shelf.Free();
    EXPECT_TRUE(shelf.IsFree());
    EXPECT_FALSE(shelf.CanStartUsing());
    EXPECT_FALSE(cabinet.slots.FindSlot(-1));
    EXPECT_FALSE(cabinet.slots.GetRandomSlot([](auto&) { return false; }));
}

TEST(Zones, ACitizenWaitsForWhoeverWorksThere) {
    Station station;
    ZoneQuillanController& window = station["C01_RECEPTION_WINDOW_01"];
    const auto find = [&](SlotType type) {
        return window.slots.GetRandomSlot([type](const SlotController& slot) { return slot.Type() == type; });
    };
    SlotController& citizen = *find(SlotType::CitizenOnlyUse);
    SlotController& clerk = *find(SlotType::Use);
    citizen.OnPersonReachesSlot();
    EXPECT_FALSE(citizen.CanStartUsing());
    clerk.OnPersonReachesSlot();
    EXPECT_TRUE(citizen.CanStartUsing());
    clerk.OnPersonLeavesSlot();
    EXPECT_FALSE(citizen.CanStartUsing());
}

TEST(Zones, AreChosenInTheMenuWithoutChangingWhatTheyAre) {
    Station station;
    const auto materialOf = [](const ZoneQuillanController& zone) {
        return zone.View()->Host().Need<engine::ModelView>().MaterialName();
    };
    ZoneQuillanController& desk = station["C01_DETECTIVES_DESK_01"];
    desk.View()->ShowPlaceholder();
    EXPECT_EQ(Station::LookOf(desk), "zones/desk/1");
    EXPECT_EQ(materialOf(desk), "placeholder");
    EXPECT_FALSE(desk.IsBuilt());
    desk.View()->HidePlaceholder();
    EXPECT_EQ(Station::LookOf(desk), "zones/desk/00");
    desk.build.LevelUp();
    desk.View()->ShowSelectionHighlight();
    EXPECT_EQ(materialOf(desk), "highlight");
    desk.View()->HideSelectionHighlight();
    EXPECT_EQ(materialOf(desk), "plain");
    EXPECT_TRUE(station["C01_DETECTIVES"].View()->Host().Get<engine::Collider>()) << "it can be tapped";
}

TEST(Zones, CostAndEarnWhatTheirTableSays) {
    Station station;
    station.container->Get<MoneyMultiplierService>().CalculateMultiplier();
    const ZoneQuillanController& desk = station["C01_DETECTIVES_DESK_01"];
    EXPECT_EQ(desk.money.CalculateBuildCost(2), 340 * 0.75) << "a card makes investigation cheaper";
    EXPECT_EQ(station["C01_RECEPTION_WINDOW_01"].money.CalculateBuildCost(1),
              station.data.zones.Find("C01_RECEPTION_WINDOW")->moneyCost[0]);
    EXPECT_EQ(desk.money.CalculateMoneyGenerated(0), 0);
    EXPECT_EQ(desk.money.CalculateMoneyGenerated(2), 9);
    EXPECT_EQ(desk.money.CalculateMoneyGenerated(99), 460) << "the last level's";
    EXPECT_EQ(desk.NameKey(), "DESK_NAME");
}

struct Worker : engine::Object, IJobEventsListener {
    void OnJobStarted(JobController&) override { heard += "started "; }
    void OnJobProgress(JobController& job) override { heard += fmt::format("{:.1f} ", job.Progress()); }
    void OnJobFinished(JobController&) override { heard += "finished "; }
    std::string heard;
};

TEST(Zones, WorkGoesFasterBesideACoffeeCorner) {
    Station station;
    ZoneQuillanController& desk = station["C01_DETECTIVES_DESK_01"];
    ZoneQuillanController& coffee = station["C01_DETECTIVES_COFFEE_01"];
    station.data.zones.Find("C01_DETECTIVES_DESK")->jobDuration = {10};
    station.data.zones.Find("C01_DETECTIVES_COFFEE")->workerSpeedBonus = {100};
    desk.build.LevelUp();
    const auto work = [&] {
        Worker worker;
        desk.jobs.CreateJob(worker).Start();
        for (int i = 0; i < 10; ++i) desk.Tick(2.5f);
        return worker.heard;
    };
    EXPECT_EQ(work(), "started 0.2 0.5 0.8 finished ");
    coffee.build.LevelUp();
    EXPECT_EQ(work(), "started 0.5 finished ");

    auto worker = engine::MakeOwned<Worker>();
    desk.jobs.CreateJob(worker.get()).Start();
    worker.reset(); // sent home
    desk.Tick(100);
}

TEST(Zones, AllWorkIsKnownForAsLongAsSomebodyHasIt) {
    struct Lamp final : engine::Object, IJobEffect {
        std::string heard;
        void Start() override { heard += "on "; }
        void Apply(float progress) override { heard += fmt::format("{:.1f} ", progress); }
        void Finish() override { heard += "off"; }
    } lamp;
    Station station;
    Worker worker;
    auto& jobs = station.container->Get<JobsSystem>();
    const JobController& atDesk = station["C01_DETECTIVES_DESK_01"].jobs.CreateJob(worker);
    auto own = jobs.Create(2, worker, {lamp});
    EXPECT_THAT(jobs.CurrentJobs(), ElementsAre(&atDesk, own.get()));
    EXPECT_EQ(jobs.Find(2), own.get());
    own->Start();
    own->Tick(1);
    own->Tick(1);
    EXPECT_EQ(lamp.heard, "on 0.5 off");
    own.reset();
    EXPECT_FALSE(jobs.Find(2));
}

TEST(Zones, TellWhoTakesAPlaceAndWhoLeavesIt) {
    struct Porter final : engine::Object, ISlotEventsListener {
        std::string heard;
        void OnSlotAssigned(SlotController& slot) override { heard += fmt::format("{} comes ", slot.PersonId()); }
        void OnSlotFreed(SlotController& slot) override { heard += slot.IsFree() ? "free " : "taken "; }
    } porter;
    Station station;
    station.container->Bind<ISlotEventsListener>().To(porter);
    SlotController& slot = *station["C01_RECEPTION_WINDOW_01"].slots.Slots().front();
    slot.Associate(7);
    slot.OnPersonReachesSlot();
    slot.Free();
    EXPECT_EQ(porter.heard, "7 comes free ");
}

TEST(Zones, WorkIsShownByABarThatLeavesWithIt) {
    Station station;
    const engine::SceneObject& bar = station.jobViews().Provide().Host();
    Worker worker;
    JobController job(2, worker);
    const auto sizeAfter = [&bar](float seconds) {
        engine::FrameLoop::The().Step(seconds);
        engine::FrameLoop::The().Step(seconds);
        return bar.Find("Container")->Scale().x;
    };
    job.Start();
    EXPECT_EQ(sizeAfter(0.3f), 0);
    job.BindView(*bar.Get<JobView>()); // who comes late sees it, too
    EXPECT_EQ(sizeAfter(0.3f), 1);
    job.Tick(1);
    EXPECT_EQ(sizeAfter(0.3f), 1);
    job.Tick(1);
    EXPECT_EQ(sizeAfter(0.3f), 0);
    EXPECT_EQ(worker.heard, "started 0.5 finished ");
}

} // namespace
} // namespace game
