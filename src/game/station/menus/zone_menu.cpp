#include "game/station/menus/zone_menu.h"

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_progress.h"
#include "game/money/money_service.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_group.h"
#include "game/station/jobs/world_fx.h"
#include "game/station/menus/management_menu.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

using engine::On;

const auto& zoneMenu = engine::ComponentType::Of<ZoneQuillanMenu>("ZoneQuillanMenu");

const engine::Installer installer("StationMenusInstaller", [](engine::Container& container) {
    BindMenu<ZoneQuillanMenu, ZoneMenuController>(container);
    BindMenu<ManagementMenu, ManagementMenuController>(container);
});

constexpr float wayBackDuration = 0.5f; // seconds

} // namespace

// The view

void ZoneQuillanMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("titleLabel", titleLabel)("background", background);
    f("workersWidget", workersWidget)("cabinetWidget", cabinetWidget);
    f("selectSubzoneWidget", selectSubzoneWidget)("buildWidget", buildWidget);
    f("resourcesWidget", resourcesWidget)("paginationWidget", paginationWidget);
    f("overworkAlert", overworkAlert)("capacityAlert", capacityAlert)("vehicleAlert", vehicleAlert)("staffAlert",
                                                                                                    staffAlert);
    f("progressSlider", progressSlider)("progressSliderFillImage", progressSliderFillImage);
    f("progressLabel", progressLabel);
    f("progressSliderInProgressColor", progressSliderInProgressColor);
    f("progressSliderCompletedColor", progressSliderCompletedColor);
}

std::array<engine::Ref<ZoneQuillanControllerWidget>, 5> ZoneQuillanMenu::Sides() const {
    return {resourcesWidget, workersWidget, cabinetWidget, paginationWidget, selectSubzoneWidget};
}

void ZoneQuillanMenu::InitializeInternal() {
    Subscribe(On<&ZoneQuillanMenu::OnMoneyEvent>(*this));
    buildWidget->Initialize();
    for (const auto& side : Sides()) side->Initialize();
}

void ZoneQuillanMenu::DisposeInternal() {
    LeaveDepartment();
    buildWidget->Dispose();
    for (const auto& side : Sides()) side->Dispose();
}

void ZoneQuillanMenu::SubscribeToEventsInternal() {
    background->onClick.Add(On<&ZoneQuillanMenu::OnBackgroundClicked>(*this));
}

void ZoneQuillanMenu::UnSubscribeToEventsInternal() {
    background->onClick.Remove(On<&ZoneQuillanMenu::OnBackgroundClicked>(*this));
}

/// A tap on the city leads back there, but money or a confession that waits over a room is answered as always.
void ZoneQuillanMenu::OnBackgroundClicked(const glm::vec2& place) {
    engine::SceneObject* tapped = _selectService->FindTapped(place);
    const bool isWaiting = tapped && (tapped->Name() == "Money" || tapped->Name() == "Confession");
    if (isWaiting) {
        _selectListener->OnSceneObjectSelected(*tapped);
        CountAsJustOpened(); // some people tap twice
    } else if (!HasJustOpened()) {
        OnAndroidBackButtonClicked();
    }
}

void ZoneQuillanMenu::SetData(ZoneQuillanController& department) {
    if (!zone) {
        // While the camera still comes back from another department, it isn't where the player had it.
        if (!_wayBack.IsRunning())
            savedView = {_cameraService->ViewportToWorldPoint({0.5f, 0.5f}), _cameraService->ZoomFactor()};
        _cameraService->Borrow();
    }
    zone = department;
    titleLabel->SetText(engine::Text(department.NameKey(), "ZONES"));
    for (const auto& side : Sides()) side->SetData(department);
    ShowAlerts();
    RefreshProgressSlider();
}

void ZoneQuillanMenu::Refresh() {
    if (!zone) return;
    buildWidget->RefreshButtons();
    for (const auto& side : Sides()) side->Refresh();
    ShowAlerts();
    RefreshProgressSlider();
}

void ZoneQuillanMenu::ShowAlerts() const {
    if (!zone) return;
    const ZoneQuillanController* cabinet = zone->FindCabinetInTheHierachy();
    const auto isOverworked = [](const WorkerController& worker) {
        return worker.CriminalCaseProcess.IsWorking() && worker.CriminalCaseProcess.CurrentOperation()->IsOverwork();
    };
    const auto lacksVehicle = [](const WorkerController& worker) {
        return worker.Group.IsOnGroup() && worker.Group.Group()->lacksVehicle;
    };
    const auto isForSale = [this](const ZoneParkingSlotController& place) {
        return !place.IsBuilt() && std::ranges::count(zone->model.department.vehicles, place.Vehicle());
    };
    capacityAlert->SetActive(cabinet && cabinet->criminalCases.IsFull());
    overworkAlert->SetActive(!zone->workers.FindWorkers(isOverworked).empty());
    staffAlert->SetActive(zone->workers.WorkerGroupsHired() == 0 && zone->workers.CanHireWorkers());
    vehicleAlert->SetActive(!zone->workers.FindWorkers(lacksVehicle).empty() &&
                            _zonesSystem->FindFirst<ZoneParkingSlotController>(isForSale));
}

void ZoneQuillanMenu::RefreshProgressSlider() {
    const float progress = _cityProgressCalculatorService->CalculateZoneProgress(*zone);
    progressSlider->SetValue(progress);
    progressSliderFillImage->SetColour(progress >= 1 ? progressSliderCompletedColor : progressSliderInProgressColor);
    progressLabel->SetText(ToDotSeparated(progress, "P0"));
}

void ZoneQuillanMenu::LeaveDepartment() {
    for (const auto& side : Sides()) side->DisposeData();
    workersWidget->StatsAnimationEnabled = false;
    zone = nullptr;
}

void ZoneQuillanMenu::PreHide() {
    if (!zone) return;
    _wayBack = _cameraService->CenterOnPoint(savedView.position, savedView.zoom, 0, wayBackDuration);
    _cameraService->GiveBack();
    LeaveDepartment();
}

// The controller

void ZoneMenuController::ShowMenu(ZoneQuillanController& zone) {
    ZoneQuillanController& department = zone.hierarchy.ParentZone() ? *zone.hierarchy.ParentZone() : zone;
    if (department.IsBuilt()) return Open(department, zone).Detach();
    _managementMenu->FocusOn(department);
    _uiSystem->Open("ManagementMenu");
}

engine::Flow<> ZoneMenuController::Open(engine::Ref<ZoneQuillanController> department,
                                        engine::Ref<ZoneQuillanController> chosen) {
    const Menu* before = _uiSystem->TopMostMenu();
    co_await WaitUntilSettled();
    const Menu* top = _uiSystem->TopMostMenu();
    const bool hasPopupCome = top && top != &*_menu && (top != before || top->IsShowing());
    if (!department || !chosen || hasPopupCome) co_return;
    _menu->SetData(*department);
    if (chosen != department) _menu->Select(*chosen);
    co_await MenuController::ShowMenu();
}

void ZoneMenuController::OnZoneElementUpgradeButtonClicked(ZoneQuillanController& element) {
    if (!element.build.CanLevelUp()) return;
    const int level = element.model.level + 1;
    const double cost = element.money.CalculateBuildCost(level);
    element.build.LevelUp();
    _moneyService->SpendMoney(cost, fmt::format("{}Level: {}", element.model.id, level));
    if (const ZoneView* view = element.View()) _worldFxService->AddBuildEffect(view->ZoomPoint().position);
    _menu->Refresh();
    _specialCriminalSystem->Refresh();
}

void ZoneMenuController::OnZoneHireWorkerButtonClicked(ZoneQuillanController& zone) {
    zone.workers.HireWorkers();
    _menu->Refresh();
}

void ZoneMenuController::OnZoneFireWorkerButtonClicked(ZoneQuillanController& zone) {
    zone.workers.FireWorkers();
    _menu->Refresh();
}

} // namespace game
