#include <gtest/gtest.h>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/machine/machine.h"
#include "framework/server/accounts/user_model.h"
#include "framework/start/kernel.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/world/select_service.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/cities_menu.h"
#include "game/city/city_progress_widget.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/clock/time_service.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/save/city_records.h"
#include "game/save/save_service.h"
#include "game/station/menus/department_cards.h"
#include "game/station/menus/management_menu.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/menus/zone_widgets.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "support/folder.h"
#include "support/played_game.h"

namespace game {
namespace {

using engine::Colour;
using engine::SceneObject;

/// The first station, with a finger on it.
class StationMenusTest : public testing::Test {
protected:
    ZoneQuillanController& Zone(const char* id) { return *game.Get<ZonesSystem>().Find(id); }
    static SceneObject& At(const char* menu, const char* path) {
        return *engine::Scenes::The()
                    .Root()
                    .Find(menu, engine::Include::Inactive)
                    ->Find(path, engine::Include::Inactive);
    }
    SceneObject& Find(const char* path) const { return At("ZoneMenu", path); }
    void Tap(const char* name) {
        while (UISystem::IsCovered()) game.Advance(0.1);
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        ASSERT_EQ(trouble, "");
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
            engine::Input::The().Add({.kind = kind, .position = place});
        game.Advance(0.5);
    }
    void Open(const char* id) {
        game.Get<ZoneMenuController>().ShowMenu(Zone(id));
        game.Advance(1);
    }

    PlayedGame game;
    QuillanUISystem& ui = game.Get<QuillanUISystem>();
    MoneyService& money = game.Get<MoneyService>();
};

TEST_F(StationMenusTest, WhoeverTapsTwicePaysOnce) {
    auto& menu = game.Get<ManagementMenuController>();
    auto& gems = game.Get<GemsService>();
    ZoneQuillanController& department = Zone("C01_ENERGY");
    money.AddMoney(10000, "test");
    const double before = money.Money(), price = department.money.CalculateBuildCost(1);
    for (int i = 0; i < 2; ++i) menu.OnBuildButtonClicked(department);
    EXPECT_EQ(money.Money(), before - price);
    ASSERT_TRUE(department.build.IsBuilding());

    const int owned = gems.Gems();
    auto& account = *game.Get<UserModel>().resources.Find("gems");
    account = GemsService::GEMS_PER_MINUTE - 1;
    menu.OnFinishBuildButtonClicked(department);
    EXPECT_TRUE(department.build.IsBuilding()) << "there are too few";
    account = owned;
    for (int i = 0; i < 2; ++i) menu.OnFinishBuildButtonClicked(department);
    EXPECT_TRUE(department.IsBuilt());
    game.Advance(1);
    EXPECT_EQ(gems.Gems(), owned - GemsService::GEMS_PER_MINUTE);
    menu.OnBuildButtonClicked(department);
    EXPECT_EQ(department.model.level, 1) << "there is no second level to buy";
}

TEST_F(StationMenusTest, AnElementIsBoughtOnceAlsoAfterTheDepartmentWasChanged) {
    money.AddMoney(10000, "test");
    Open("C01_DETECTIVES");
    game.Get<ZoneMenuController>().OnZoneChanged(Zone("C01_RECEPTION"));
    game.Advance(0.5);
    const double before = money.Money();
    ZoneQuillanController& window = Zone("C01_RECEPTION_WINDOW_01");
    const int level = window.model.level;
    const double price = window.money.CalculateBuildCost(level + 1);
    EXPECT_EQ(Find("BuildWidget/BuildButton/Price/Label").Need<engine::Label>().Text(),
              MoneyUtils::ToReadablePrice(price));
    Tap("BuildButton");
    EXPECT_EQ(window.model.level, level + 1);
    EXPECT_NEAR(before - money.Money(), price, price / 3) << "an hour's income may have come, too";
    EXPECT_EQ(Find("BuildWidget/Level/Label").Need<engine::Label>().Text(), "Lv " + std::to_string(level + 1));
}

TEST_F(StationMenusTest, StaffIsHiredAndDismissedByTaps) {
    Open("C01_RECEPTION");
    const ZoneWorkersSubController& staff = Zone("C01_RECEPTION").workers;
    const auto& count = Find("HiredGroup/WorkersCountLabel").Need<engine::Label>();
    const auto& hire = Find("HireButton").Need<ButtonBase>();
    const auto& dismiss = Find("FireButton").Need<ButtonBase>();
    EXPECT_EQ(count.Text(), "0/1");
    EXPECT_FALSE(dismiss.IsInteractable());
    Tap("HireButton");
    EXPECT_EQ(staff.WorkersHired(), 1);
    EXPECT_EQ(count.Text(), "1/1");
    EXPECT_FALSE(hire.IsInteractable());
    Tap("FireButton");
    EXPECT_EQ(staff.WorkersHired(), 0);
    EXPECT_EQ(count.Text(), "0/1");
}

TEST_F(StationMenusTest, WhatAPurchaseLacksStandsOnRed) {
    const Colour red = Colour::Parse("danger").value();
    const auto& priced = Find("BuildWidget/BuildButton/Price/Plate").Need<engine::Image>();
    const auto& energy = Find("BuildWidget/Uses/Energy").Need<engine::Image>();
    Open("C01_RECEPTION");
    money.SpendMoney(money.Money(), "test");
    EXPECT_EQ(priced.Colour(), red);
    money.AddMoney(100000, "test");
    EXPECT_NE(priced.Colour(), red);
    // The printer is the only thing there that needs power, of which there is none yet.
    for (const SelectZoneButton* button : Find("PoolContainer").AllBelow<SelectZoneButton>())
        if (button->Zone()->ZoneType() == "Printer") button->Host().Need<ButtonBase>().onClick.Raise();
    EXPECT_EQ(energy.Colour(), red);
    EXPECT_NE(priced.Colour(), red);
    EXPECT_FALSE(Find("BuildWidget/BuildButton").Need<ButtonBase>().IsInteractable());
}

TEST_F(StationMenusTest, AQuietDepartmentWarnsOfNothingAlsoWhileItsMenuOpens) {
    game.Get<ZoneMenuController>().ShowMenu(Zone("C01_RECEPTION"));
    game.Advance(0.1);
    for (const char* alert : {"OverworkAlert", "CapacityAlert"}) EXPECT_FALSE(Find(alert).IsActiveSelf()) << alert;
}

TEST_F(StationMenusTest, TheCameraComesBackToWhereThePlayerHadItHoweverQuicklyMenusFollowEachOther) {
    auto& camera = game.Get<ICameraService>();
    const auto middle = [&camera] { return camera.ViewportToWorldPoint({0.5f, 0.5f}); };
    const glm::vec3 place = middle();
    const float zoom = camera.ZoomFactor();
    for (int i = 0; i < 4; ++i) {
        Open(i % 2 ? "C01_RECEPTION" : "C01_DETECTIVES");
        EXPECT_LT(camera.ZoomFactor(), zoom - 0.05f);
        ui.HideTopMostMenu();
        game.Advance(0.3); // it is still on its way back
    }
    game.Advance(1);
    EXPECT_NEAR(camera.ZoomFactor(), zoom, 0.01f);
    EXPECT_LT(glm::distance(middle(), place), 0.1f);
}

TEST_F(StationMenusTest, WhatAMenuShowsStaysInViewWhileALessonFollowsSomebody) {
    const auto follow = [this] {
        auto& lesson = engine::Scenes::The().Find("Quillan - Game")->AddChild("lesson").Add<engine::Machine>();
        const char* text = "object C01_URBAN_SECURITY\nStart: LockCameraOnElement(C01_URBAN_SECURITY) | end";
        lesson.SetFile(engine::MachineFile::Read("test", text));
        game.Advance(2);
    };
    const auto middle = [this] { return game.Get<ICameraService>().ViewportToWorldPoint({0.5f, 0.5f}); };
    follow();
    const glm::vec3 followed = middle();
    Open("C01_DETECTIVES");
    game.Advance(2);
    const glm::vec3 shown = middle();
    EXPECT_GT(glm::distance(shown, followed), 2);
    follow();
    EXPECT_LT(glm::distance(middle(), shown), 0.1f);
    ui.HideTopMostMenu();
    game.Advance(1);
    follow();
    EXPECT_LT(glm::distance(middle(), followed), 0.1f);
}

TEST_F(StationMenusTest, WhoTravelsWithAMenuOpenFindsItAsGoodAsNew) {
    Open("C01_RECEPTION");
    engine::Scenes::The().Root().GetBelow<Kernel>()->EnterScene(1);
    game.Advance(0.2);
    game.WaitUntilPlayed();
    EXPECT_FALSE(ui.IsAnyMenuVisible());
    Open("C01_DETECTIVES");
    const auto title = [this] { return Find("TitleLabel").Need<engine::Label>().Text(); };
    EXPECT_EQ(title(), "Detectives");
    engine::Gestures::The().swipeEnd.Raise({.position = {600, 900}, .startPosition = {200, 900}});
    EXPECT_EQ(title(), "Street patrol") << "one swipe turns one page";
    ui.HideTopMostMenu();
    game.Advance(1);
    ui.Open("ManagementMenu");
    game.Advance(1);
    EXPECT_TRUE(ui.IsAnyMenuVisible());
}

TEST_F(StationMenusTest, TwoFingersOverADepartmentDontTurnThePage) {
    using Kind = engine::InputEvent::Kind;
    Open("C01_DETECTIVES");
    const auto title = [this] { return Find("TitleLabel").Need<engine::Label>().Text(); };
    const auto touch = [this](Kind kind, float x, int finger) {
        engine::Input::The().Add({.kind = kind, .position = {x, 780}, .finger = finger});
        game.Advance(0.1);
    };
    touch(Kind::Down, 300, 0);
    touch(Kind::Down, 420, 1);
    touch(Kind::Move, 200, 0);
    touch(Kind::Move, 500, 1);
    touch(Kind::Up, 200, 0);
    EXPECT_EQ(title(), "Detectives");
    touch(Kind::Move, 560, 1); // it slides on as it is lifted
    touch(Kind::Up, 560, 1);
    EXPECT_EQ(title(), "Detectives");
    touch(Kind::Down, 300, 2);
    touch(Kind::Move, 500, 2);
    touch(Kind::Up, 500, 2);
    EXPECT_EQ(title(), "Street patrol");
}

TEST_F(StationMenusTest, TheListOpensWhereSomethingCanBeBuilt) {
    const auto open = [this] {
        ui.Open("ManagementMenu");
        game.Advance(1);
        return At("ManagementMenu", "List").Need<engine::ScrollView>().Offset().y;
    };
    money.SpendMoney(money.Money(), "test");
    EXPECT_EQ(open(), 0);
    ui.HideTopMostMenu();
    game.Advance(1);
    money.AddMoney(Zone("C01_ENERGY").money.CalculateBuildCost(1), "test");
    EXPECT_GT(open(), 0);
    EXPECT_EQ(engine::Pointers::FindTapPlace("BuildButton").trouble, "");
    money.SpendMoney(money.Money(), "test");
    game.Advance(0.1);
    EXPECT_EQ(engine::Pointers::FindTapPlace("BuildButton").trouble, "BuildButton is disabled");
}

TEST_F(StationMenusTest, TheListCountsTheFilesThatLieInADepartmentAsItsPageDoes) {
    // One more is on its way.
    auto& files = Zone("C01_DETECTIVES_FILECABINET").criminalCases;
    files.ReserveSlot(*game.Get<CriminalCasesSystem>().Create(CriminalCaseType::Traffic));
    money.SpendMoney(money.Money(), "test"); // so the list begins at its top
    ui.Open("ManagementMenu");
    game.Advance(1);
    std::string inList;
    for (const DepartmentWidgetBuilt* card : At("ManagementMenu", "List").AllBelow<DepartmentWidgetBuilt>())
        if (card->Host().Find("TitleLabel")->Need<engine::Label>().Text() == "Detectives")
            inList = card->Host().Find("CapacityArea/Label")->Need<engine::Label>().Text();
    ui.HideTopMostMenu();
    game.Advance(1);
    Open("C01_DETECTIVES");
    const std::string onPage = Find("CabinetWidget/CapacityLabel").Need<engine::Label>().Text();
    EXPECT_EQ(onPage.substr(0, 2), "0/");
    EXPECT_NE(inList.find(">0<"), inList.npos) << inList;
}

TEST_F(StationMenusTest, AnOpenCellTellsWhatItsPrisonersEarnByNow) {
    auto& cell = dynamic_cast<ZoneCellController&>(Zone("C01_DUNGEON_CELL_01"));
    Open("C01_DUNGEON_CELL_01");
    const SceneObject& earned = Find("BuildWidget/Stats/MoneyStat");
    EXPECT_FALSE(earned.IsActiveSelf()) << "nobody is there yet";
    cell.SpawnCriminal(game.Get<CitySystem>().CurrentCity()->people, {"", CriminalCaseSaveModel{"Theft", {}}, 0});
    game.Advance(1.5);
    EXPECT_TRUE(earned.IsActiveSelf());
}

TEST_F(StationMenusTest, TheBalanceOfTheListAddsUp) {
    auto& data = game.Get<QuillanGameStaticModel>();
    for (auto& [id, city] : data.cityLevels) city.moneyPerHour = 53.4;
    data.people.Find("C01_RECEPTIONIST")->moneyConsumed = 4.6;
    Zone("C01_RECEPTION").workers.HireWorkers();
    ui.Open("ManagementMenu");
    game.Advance(1);
    const auto shown = [](const char* path) {
        return std::atoi(At("ManagementMenu", path).Need<engine::Label>().Text().c_str());
    };
    EXPECT_EQ(shown("Income/Label") - shown("Expenses/Label"), shown("Total/Label"));
}

TEST_F(StationMenusTest, WhatTheListDoesNotShowSleeps) {
    ui.Open("ManagementMenu");
    game.Advance(1);
    const SceneObject& list = At("ManagementMenu", "List");
    const auto awake = list.AllBelow<DepartmentCategoryWidget>();
    EXPECT_GT(awake.size(), 0);
    EXPECT_LT(awake.size(), list.AllBelow<DepartmentCategoryWidget>(engine::Include::Inactive).size());
}

TEST_F(StationMenusTest, AWorkingDepartmentInTheListLeadsThere) {
    money.SpendMoney(money.Money(), "test"); // so the list begins at its top
    ui.Open("ManagementMenu");
    game.Advance(1);
    Tap("DepartmentBuilt");
    game.Advance(1);
    EXPECT_EQ(Find("TitleLabel").Need<engine::Label>().Text(), "Reception");
    ui.HideTopMostMenu();
    game.Advance(1);
    EXPECT_FALSE(ui.IsAnyMenuVisible()) << "the list went when the department came";
}

TEST_F(StationMenusTest, AButtonLeadsToADepartmentThatIsBuilt) {
    const auto button = [this](const std::string& type) -> engine::Button& {
        const TestData data;
        engine::WriteFile(data.path / "templates" / (type + ".txt"),
                          "object Way\n    Rect\n    Button\n    GoToZoneButton ZoneTypeID " + type);
        return engine::Create(type, ui.Host()).Need<engine::Button>();
    };
    for (const char* type : {"Tech", "Reception"}) {
        button(type).clicked.Raise();
        game.Advance(1);
        EXPECT_EQ(ui.IsAnyMenuVisible(), type == std::string("Reception"));
    }
}

TEST_F(StationMenusTest, ADepartmentDoesNotCoverWhatThePlayerIsToldAsTheListCloses) {
    game.Get<SimplePopupController>().ShowMenu("Wanted", "Somebody new").Detach();
    Open("C01_RECEPTION");
    EXPECT_EQ(ui.TopMostMenu()->Host().Name(), "SimplePopup");
}

// The map and the cities

TEST_F(StationMenusTest, AnEmptyRoomLeadsToTheListInWhichItCanBeBuilt) {
    game.Get<ISelectServiceEventsListener>().OnSceneObjectSelected(Zone("C01_TECH").View()->Host());
    game.Advance(1);
    EXPECT_EQ(ui.TopMostMenu()->Host().Name(), "ManagementMenu");
}

TEST_F(StationMenusTest, ADistrictIsBoughtOnTheMap) {
    const auto read = [](const char* path) { return At("MapMenu", path).Need<engine::Label>().Text(); };
    const auto isThere = [](const char* path) { return At("MapMenu", path).IsActive(); };
    const auto isOffered = [] { return At("MapMenu", "District_02/Landmark/Offer").Need<engine::Image>().IsEnabled(); };
    CityDistrictController& district = *game.Get<CitySystem>().CurrentCity()->districts.FindCityDistrict(2);
    money.AddMoney(district.GetLevelUpCost(1), "test");
    for (int i = 0; i < 2; ++i) { // it is as good the second time
        Tap("Button_map");
        EXPECT_EQ(read("DistrictNumberLabel"), "District 1");
        EXPECT_TRUE(isOffered());
        Tap("District_02");
        EXPECT_EQ(read("DistrictNumberLabel"), "District 2");
        if (i == 1) break;
        EXPECT_TRUE(isThere("CriminalCaseIndicator/NewArea"));
        ui.HideTopMostMenu();
        game.Advance(1);
    }
    const double before = money.Money(), price = district.GetLevelUpCost(1);
    const std::string citizens = read("TotalCitizensLabel");
    EXPECT_EQ(read("MoneyButton/Price/Label"), MoneyUtils::ToReadablePrice(price));
    Tap("MoneyButton");
    EXPECT_EQ(district.model.level, 1);
    EXPECT_FALSE(isOffered());
    EXPECT_NEAR(before - money.Money(), price, price / 3) << "an hour's income may have come, too";
    EXPECT_EQ(read("ProgressSlider/Label"), "1/5");
    EXPECT_NE(read("TotalCitizensLabel"), citizens);
    EXPECT_FALSE(isThere("CriminalCaseIndicator/NewArea"));
    money.SpendMoney(money.Money(), "test");
    game.Advance(0.1);
    EXPECT_FALSE(At("MapMenu", "MoneyButton").Need<ButtonBase>().IsInteractable());
    money.AddMoney(1e9, "test");
    game.Advance(0.1);
    for (int i = 1; i < 5; ++i) Tap("MoneyButton");
    EXPECT_TRUE(isThere("MaxLevelArea"));
    EXPECT_FALSE(isThere("MoneyButton"));
    EXPECT_FALSE(isThere("ValueDeltaLabel"));
}

TEST_F(StationMenusTest, StepsUnlockACityAndAButtonLeadsThere) {
    Tap("Button_cities");
    SceneObject* next = engine::Scenes::The().Root().Find("Button - Unlock");
    ASSERT_TRUE(next);
    EXPECT_EQ(engine::Pointers::FindTapPlace(*next).trouble, "Button - Unlock is disabled") << "it takes stars";
    ui.HideTopMostMenu();
    game.Advance(1);
    for (ZoneQuillanController* zone : game.Get<CitySystem>().CurrentCity()->zones.Zones())
        zone->model.level = zone->MaxLevel();
    game.Get<ProgressService>().RefreshProgress();
    Tap("Button_cities");
    Tap("Button - Unlock");
    game.Advance(1); // sooner it would be the second tap of a double click
    Tap("Button - Travel");
    game.WaitUntilPlayed();
    EXPECT_EQ(game.Get<CitySystem>().CurrentCity()->Level(), 2);
    game.Advance(1);
    EXPECT_FALSE(ui.IsAnyMenuVisible());
}

TEST_F(StationMenusTest, CitiesTellHowLongTheyEarnAndHowLongTheEventLasts) {
    game.Get<TravelService>().TravelToCity(2).Detach();
    game.WaitUntilPlayed();
    game.Advance(1);
    const auto isThere = [](const char* path) { return At("CitiesMenu", path).IsActive(); };
    Tap("Button_cities");
    EXPECT_EQ(At("CitiesMenu", "RemainingTimeLabel").Need<engine::Label>().Text(), "1h 59m");
    EXPECT_EQ(At("CitiesMenu", "TimeLeftLabel").Need<engine::Label>().Text(), "17h 59m");
    EXPECT_TRUE(isThere("EventCityWidget"));
    engine::Clock::The().Pass(18 * 3600);
    game.Advance(1.5);
    EXPECT_FALSE(isThere("EventCityWidget"));
    while (ui.IsAnyMenuVisible()) { // somebody is wanted meanwhile
        ui.HideTopMostMenu();
        game.Advance(1);
    }
    Tap("Button_cities");
    EXPECT_TRUE(isThere("ClosedContainer"));
    ui.HideTopMostMenu();
    game.Advance(1);
    game.Get<CitySystem>().FindCity(1)->progress.Complete();
    Tap("Button_cities");
    EXPECT_FALSE(isThere("ClosedContainer")) << "nobody can go there any more";
}

TEST_F(StationMenusTest, WhatIsCalledTooLateDoesNothing) {
    auto& row = *ui.Host().GetBelow<SelectSubzoneWidget>(engine::Include::Inactive);
    auto& stars = *ui.Host().GetBelow<CityProgressWidget>(engine::Include::Inactive);
    auto& map = game.Get<MapMenu>();
    for (BaseWidget* widget : {static_cast<BaseWidget*>(&row), static_cast<BaseWidget*>(&stars)}) widget->Dispose();
    for (int i = 0; i < 2; ++i) map.Dispose();
    game.Get<ISaveService>().Dispose();

    row.SetData(Zone("C01_DETECTIVES"));
    stars.SetData(3);
    game.Get<ISaveService>().Load();
    EXPECT_EQ(stars.UnlockedStepsCount(), 0);
}

TEST(MoveTransform, PutsAThingAtOnePlaceAndMovesItToAnother) {
    engine::Container nothing;
    SceneObject& scene = engine::Scenes::The().Make("Scene", nothing);
    const auto add = [&scene](const char* name, float x) -> SceneObject& {
        SceneObject& object = scene.AddChild(name);
        object.SetPosition({x, 0, 0});
        return object;
    };
    SceneObject &moved = add("Moved", 50), &self = add("Self", 0);
    add("A", 10);
    add("B", 20);
    const auto file = engine::MachineFile::Read("test", R"(
Start: MoveTransform("Moved", "A", "B", 1, true; THERE)  | THERE -> Back
Back:  MoveTransform("Moved", "B", "A", 1, false; BEGUN) | BEGUN -> End
End:   | end
)");
    const auto& machine = self.Add<engine::Machine>(file);
    PlayedGame::Advance(0.6);
    EXPECT_NEAR(moved.Position().x, 17, 3);
    EXPECT_EQ(machine.CurrentState()->name, "Start");
    PlayedGame::Advance(0.7);
    EXPECT_EQ(machine.CurrentState()->name, "End");
    PlayedGame::Advance(1);
    EXPECT_EQ(moved.Position().x, 10);
    engine::Scenes::The().Clear();
}

} // namespace
} // namespace game
