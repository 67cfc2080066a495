#pragma once

#include "engine/canvas/controls.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/station/menus/zone_widgets.h"

namespace game {

struct ISelectService;
struct ISelectServiceEventsListener;
class IMessageBus;
struct MoneyBusEvent;
class CityProgressCalculatorService;
class ManagementMenu;
class MoneyService;
class SpecialCriminalSystem;
class WorldFxService;
class ZonesSystem;

/// A department: its elements, what the chosen one offers, its staff and its files. The camera looks at the chosen
/// element meanwhile.
class ZoneQuillanMenu final : public SlidingMenu {
public:
    /// Shows a department; also another one while it is open.
    void SetData(ZoneQuillanController& zone);
    /// One of its elements.
    void Select(const ZoneQuillanController& element) { selectSubzoneWidget->Select(element); }
    void Refresh() override;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void PostShow() override { workersWidget->StatsAnimationEnabled = true; }
    void PreHide() override;

    /// The parts that show the department, in the order in which they get it.
    std::array<engine::Ref<ZoneQuillanControllerWidget>, 5> Sides() const;
    void LeaveDepartment();
    void RefreshProgressSlider();
    void ShowAlerts() const;
    void OnMoneyEvent(const MoneyBusEvent&) { Refresh(); }
    void OnBackgroundClicked(const glm::vec2& place);

    engine::Ref<engine::Label> titleLabel, progressLabel;
    engine::Ref<WorkersWidget> workersWidget;
    engine::Ref<CabinetWidget> cabinetWidget;
    engine::Ref<SelectSubzoneWidget> selectSubzoneWidget;
    engine::Ref<BuildWidget> buildWidget;
    engine::Ref<ZoneResourcesUsedWidget> resourcesWidget;
    engine::Ref<PaginationWidget> paginationWidget;
    engine::Ref<ZoneMenuBackground> background;
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Image> progressSliderFillImage;
    engine::Colour progressSliderInProgressColor, progressSliderCompletedColor;
    engine::Ref<engine::SceneObject> overworkAlert, capacityAlert, vehicleAlert, staffAlert;

    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ISelectService> _selectService;
    engine::Injected<ISelectServiceEventsListener> _selectListener;
    engine::Injected<CityProgressCalculatorService> _cityProgressCalculatorService;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Ref<ZoneQuillanController> zone;
    ZoneZoomPoint savedView; // of the camera, before it went to the department
    engine::Flow<> _wayBack; // to that
};

/// Does what the player asks for in a department's menu.
class ZoneMenuController final : public MenuController<ZoneQuillanMenu> {
public:
    /// Opens it for a department, or for one of its elements. A department that isn't there yet is shown where it can
    /// be built.
    void ShowMenu(ZoneQuillanController& zone);
    /// Turns to another department while the menu is open.
    void OnZoneChanged(ZoneQuillanController& zone) { _menu->SetData(zone); }
    /// Buys an element's next level, unless one is being built or there is none. Ask HaveEnoughtToUpgrade first.
    void OnZoneElementUpgradeButtonClicked(ZoneQuillanController& childElement);
    /// One group more or less; their salaries are paid by the hour.
    void OnZoneHireWorkerButtonClicked(ZoneQuillanController& zone);
    void OnZoneFireWorkerButtonClicked(ZoneQuillanController& zone);

private:
    engine::Flow<> Open(engine::Ref<ZoneQuillanController> department, engine::Ref<ZoneQuillanController> chosen);

    engine::Injected<ManagementMenu> _managementMenu;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<WorldFxService> _worldFxService;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
};

} // namespace game
