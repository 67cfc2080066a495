#include <gmock/gmock.h>

#include <climits>

#include "engine/base/random.h"
#include "engine/scene/template.h"
#include "framework/start/kernel.h"
#include "game/city/city_events.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/money_service.h"
#include "game/quests/statistics.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_controller.h"
#include "game/station/zones_system.h"
#include "kit/editor/cheats.h"
#include "support/played_game.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(RoadView, LeadsFromNodeToNode) {
    const RoadView road({{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {20, 0, 10}});
    EXPECT_EQ(road.EndNodeIndex(), 3);
    EXPECT_THAT(road.CalculatePath(1, 2), ElementsAre(glm::vec3(10, 0, 0), glm::vec3(20, 0, 0)));
    EXPECT_THAT(road.CalculatePath(2, 1), IsEmpty());
    EXPECT_EQ(road.GetPosition(4), glm::vec3(0));
    EXPECT_EQ(road.FindClosestNode({15, 0, 0}), 1) << "the first of two that are as near";
    EXPECT_EQ(RoadView().FindClosestNode({1, 2, 3}), 0);
}

TEST(ExteriorElement, ShowsTheLastLookAboveWhoseMarkTheProgressIs) {
    const ExteriorElement element{"", {{0, "small"}, {0.3f, "better"}, {0.6f, "grand"}}};
    const std::pair<float, std::string> looks[] = {
        {0.0f, "small"}, {0.3f, "small"}, {0.31f, "better"}, {0.6f, "better"}, {1.0f, "grand"}};
    for (const auto& [progress, look] : looks) EXPECT_EQ(element.FindSetupForProgress(progress)->model, look);
    EXPECT_EQ(ExteriorElement().FindSetupForProgress(1), nullptr);
}

TEST(CityDistrict, CostsMoreWithEachLevelAndHasALastOne) {
    const CityDistrictStaticModel record{
        .id = "C01_DISTRICT_02", .city = 1, .unlockCost = {320, 1600}, .citizensPerDay = {24, 48}};
    CityDistrictModel district(record);
    EXPECT_EQ(district.number, 2);
    EXPECT_FALSE(district.IsUnlocked());
    EXPECT_EQ(district.GetUnlockCost(1), 320);
    EXPECT_EQ(district.GetUnlockCost(2), 1600);
    EXPECT_EQ(district.GetCitizensPerHour(0), 1) << "as at level 1";
    EXPECT_EQ(district.GetCitizensPerHour(7), 2) << "as at the last level that is known";
    district.level = 2;
    EXPECT_TRUE(district.IsAtMaxLevel());
    for (const char* id : {"C01_DISTRICT_", "DISTRICT", ""}) {
        const CityDistrictStaticModel nameless{.id = id};
        EXPECT_EQ(CityDistrictModel(nameless).number, 0) << id;
    }
}

/// What a save has to bring back.
struct Totals {
    explicit Totals(const PlayedGame& game) : Totals(*game.Get<CitySystem>().CurrentCity()->Save()) {}
    explicit Totals(const CitySaveModel& city)
        : money(city.money.currentMoney),
          earned(city.money.moneyGeneratedAllTime),
          spent(city.money.moneySpentAllTime) {
        for (const auto& zone : city.zones) levels[zone->id] = zone->level;
        for (const auto& district : city.cityDistricts) levels[district.id] = district.level;
        for (const auto& [name, value] : city.statistics.intValues) statistics[name] = value;
    }
    bool operator==(const Totals&) const = default;

    double money, earned, spent;
    std::map<std::string, int> levels, statistics;
};

/// As the menus do it.
void BuySomething(const PlayedGame& game) {
    const auto& zones = game.Get<CitySystem>().CurrentCity()->zones.Zones();
    ZoneQuillanController& zone =
        *zones[static_cast<size_t>(engine::Random::The().Int(0, static_cast<int>(zones.size())))];
    if (!zone.IsParentBuilt() || !zone.HaveEnoughtToUpgrade()) return;
    const double cost = zone.money.CalculateBuildCost(zone.model.level + 1);
    zone.build.LevelUp();
    game.Get<MoneyService>().SpendMoney(cost, "test");
}

TEST(City, IsTheSameAfterAYearWithRestartsInBetween) {
    auto game = std::make_unique<PlayedGame>();
    constexpr double hour = 15;
    for (int day = 0; day < 365; ++day) {
        for (int i = 0; i < 24; ++i) {
            game->Advance(hour, hour);
            BuySomething(*game);
        }
        if (day % 30 > 0) continue;
        engine::AppEvents::The().quitting.Raise();
        const Totals left(*game);
        game.reset();
        game = std::make_unique<PlayedGame>();
        const Totals found(*game);
        EXPECT_EQ(found.levels, left.levels);
        EXPECT_EQ(found.statistics, left.statistics);
        EXPECT_EQ(found.spent, left.spent);
        EXPECT_GT(found.money, left.money) << "each start brings an hour's balance";
    }
    game->Get<ISaveService>().Save();
    const Totals played(*game);
    game.reset();

    // read by a game that doesn't begin to play
    App app;
    while (!engine::Scenes::The().IsLoaded("City_01")) engine::FrameLoop::The().Step(0.01);
    auto& saves = engine::Scenes::The().Find("Quillan - Game")->Home().Get<ISaveService>();
    const Totals saved(*saves.SaveModel().GetCitySaveModel(1));
    EXPECT_EQ(saved, played);
    EXPECT_GT(played.levels.at("C01_RECEPTION_WINDOW_01"), 3);
}

TEST(City, TellsWhatAStarIsGoodForOnceNoNoticeIsInTheWay) {
    const PlayedGame game;
    PlayedGame::Advance(3);
    auto& ui = game.Get<QuillanUISystem>();
    const CityController& city = *game.Get<CitySystem>().CurrentCity();
    const engine::SceneObject& news =
        *ui.quillanMainMenu->Host().Find("TopBar/ProgressWidget/StarNews", engine::Include::Inactive);
    for (ZoneQuillanController* zone : city.zones.Zones())
        if (city.progress.NormalStepsUnlocked() == 0) zone->build.LevelUpInstantly();
    ASSERT_TRUE(ui.IsConstructionNoticeShown()) << "as soon as a department is ready";
    for (int i = 0; i < 900 && !news.IsActive(); ++i) PlayedGame::Advance(0.1);
    EXPECT_TRUE(news.IsActive());
    EXPECT_LT(news.Need<engine::CanvasGroup>().Alpha(), 1) << "it fades in";
    EXPECT_FALSE(ui.IsConstructionNoticeShown());

    game.Get<ZoneMenuController>().ShowMenu(*game.Get<ZonesSystem>().Find("C01_RECEPTION"));
    PlayedGame::Advance(20);
    EXPECT_TRUE(news.IsActive()) << "whoever is building reads it later";
    ui.HideTopMostMenu();
    PlayedGame::Advance(6);
    EXPECT_FALSE(news.IsActive());
}

TEST(City, StopsTellingOfStarsWhenNoCityIsLeftToOpen) {
    const PlayedGame game;
    auto& ui = game.Get<QuillanUISystem>();
    const auto& cities = game.Get<CitySystem>().Cities();
    const CityController& city = *game.Get<CitySystem>().CurrentCity();
    for (const auto& other : cities)
        if (other->Level() < 4) other->progress.Unlock();
    const engine::SceneObject& news =
        *ui.quillanMainMenu->Host().Find("TopBar/ProgressWidget/StarNews", engine::Include::Inactive);
    const auto earn = [&] {
        const int stars = city.progress.NormalStepsUnlocked();
        for (ZoneQuillanController* zone : city.zones.Zones())
            while (city.progress.NormalStepsUnlocked() == stars && !zone->IsAtMaxLevel())
                zone->build.LevelUpInstantly();
        EXPECT_GT(city.progress.NormalStepsUnlocked(), stars);
    };
    earn();
    for (int i = 0; i < 900 && !news.IsActive(); ++i) PlayedGame::Advance(0.1);
    ASSERT_TRUE(news.IsActive());
    PlayedGame::Advance(1);
    game.Get<CitySystem>().FindCity(4)->progress.Unlock(); // under Cities
    PlayedGame::Advance(0.5);
    earn();
    PlayedGame::Advance(60);
    EXPECT_FALSE(news.IsActive()) << news.Find("Label", engine::Include::Inactive)->Need<engine::Label>().Text();
}

/// The third city takes a badge. Without being told, nobody looks for it under Cities.
TEST(City, AsksToBeCompletedOnceTheNextOneLacksNothingElse) {
    const PlayedGame game;
    auto& records = game.Get<QuillanGameStaticModel>().cityLevels;
    records.Find("CITY_01")->criminalsWeight = 0;
    records.Find("CITY_03")->normalStepsRequired = records.Find("CITY_01")->normalStepsProvides;
    CityController& city = *game.Get<CitySystem>().CurrentCity();
    game.Get<CitySystem>().FindCity(2)->progress.Visit();
    const engine::SceneObject& hud = game.Get<QuillanUISystem>().quillanMainMenu->Host();
    const auto isMarked = [&] {
        PlayedGame::Advance(2);
        return hud.Find("Button_cities/NextCity")->Need<engine::Image>().IsEnabled();
    };
    EXPECT_FALSE(isMarked());
    records.Find("CITY_03")->normalStepsRequired = 0;
    EXPECT_FALSE(isMarked()) << "there is none that could be completed";
    kit::BuildEverything(city);
    game.Get<ProgressService>().RefreshProgress();
    EXPECT_TRUE(isMarked());
    PlayedGame::Advance(20);
    EXPECT_EQ(hud.Find("StarNews/Label", engine::Include::Inactive)->Need<engine::Label>().Text(),
              "Now complete a city under “Cities”");
    city.progress.Complete();
    EXPECT_TRUE(isMarked()) << "now the next one can be opened";
    game.Get<CitySystem>().FindCity(3)->progress.Visit();
    EXPECT_FALSE(isMarked());
}

TEST(City, IsThereAgainWhenTheSameSceneIsEnteredAgain) {
    PlayedGame game;
    for (int i = 0; i < 50; ++i) BuySomething(game);
    const Totals left(game);
    const float progress = game.Get<CitySystem>().CurrentCity()->progress.Progress();
    game.Get<ZonesSystem>().Create("ANNEX", "C01_ENERGY");
    auto& kernel = *engine::Scenes::The().Root().GetBelow<Kernel>();
    for (int i = 0; i < 2; ++i) {
        kernel.EnterScene(1);
        game.Advance(0.2);
        game.WaitUntilPlayed();
    }
    EXPECT_FALSE(game.Get<ZonesSystem>().Find("ANNEX")) << "it isn't in the scene";
    EXPECT_EQ(Totals(game).levels, left.levels);
    EXPECT_EQ(game.Get<CitySystem>().CurrentCity()->progress.Progress(), progress);
    EXPECT_EQ(game.Get<CitySystem>().PreviousCityLevel(), 1);
    game.Advance(30);
    EXPECT_GT(Totals(game).money, left.money);
}

TEST(City, CountsWhatAMendedTableFinishesWhileItIsLoaded) {
    PlayedGame game;
    game.Get<CitySystem>().CurrentCity()->zones.FindZone("C01_ENERGY")->build.LevelUp();
    game.Advance(12);
    game.Get<QuillanGameStaticModel>().zones.Find("C01_ENERGY")->buildDuration = {10};
    engine::Scenes::The().Root().GetBelow<Kernel>()->EnterScene(1);
    game.Advance(0.2);
    game.WaitUntilPlayed();
    EXPECT_EQ(Totals(game).levels["C01_ENERGY"], 1);
    EXPECT_EQ(Totals(game).statistics["ZONE_LEVEL_ENERGY"], 1);
}

TEST(City, BeginsAtOnceWhateverLevelsItsTableGives) {
    PlayedGame game;
    CityController& city = *game.Get<CitySystem>().CurrentCity();
    city.districts.Districts().front()->model.level = INT_MAX;
    game.Get<CityEventsListener>().OnCityReady(city, nullptr);
    EXPECT_EQ(Totals(game).statistics["CITY_DISTRICT_01_LEVEL"], INT_MAX);
    EXPECT_EQ(Totals(game).statistics["ZONE_QUANTITY_LVL_1_RECEPTION_SERVICEWINDOW"], 1);
}

/// As after an update that took something away, and later gives it back.
TEST(City, SavesOnWhatItDoesntKnow) {
    PlayedGame game;
    CityController& city = *game.Get<CitySystem>().CurrentCity();
    CitySaveModel saved;
    auto zone = std::make_unique<ZoneCellSaveModel>();
    zone->id = "C01_OBSERVATORY";
    zone->level = 7;
    zone->criminals.push_back({"C01_CRIMINAL_THEFT", {}, 130});
    saved.zones.push_back(std::move(zone));
    saved.cityDistricts = {{"C01_DISTRICT_77", 3}, {"C01_DISTRICT_02", 99}};
    city.zones.LoadPersistentData(saved.zones);
    city.districts.LoadPersistentData(saved.cityDistricts);

    const auto kept = city.Save();
    const auto* cell = dynamic_cast<ZoneCellSaveModel*>(kept->zones.back().get());
    ASSERT_TRUE(cell);
    EXPECT_EQ(cell->level, 7);
    EXPECT_EQ(cell->criminals.size(), 1u);
    EXPECT_EQ(Totals(*kept).levels["C01_DISTRICT_77"], 3);
    EXPECT_EQ(Totals(*kept).levels["C01_DISTRICT_02"], 99);
    const CityDistrictModel& district = city.districts.FindCityDistrict(2)->model;
    EXPECT_EQ(district.level, district.MaxLevel()) << "it doesn't make up for others";
}

TEST(City, WithoutASceneIsNotEntered) {
    PlayedGame game;
    auto& cities = game.Get<CitySystem>();
    auto gone = cities.GoToCity(7);
    EXPECT_FALSE(gone.IsRunning());
    EXPECT_EQ(cities.CurrentCity()->Level(), 1) << "there is no city 7 at all";
}

} // namespace
} // namespace game
