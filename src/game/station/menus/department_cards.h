#pragma once

#include "engine/canvas/controls.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/button.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"
#include "game/station/menus/level_price.h"

/// The cards of the management menu: one for each department, in the form that goes with its state.
namespace game {

class CityProgressCalculatorService;
class CriminalCaseIndicator;
class GemsService;
class ManagementMenuController;
class ZoneQuillanController;
class ZonesSystem;
struct IRotatingEventsService;

/// What all three show.
class DepartmentWidget : public BaseWidget {
public:
    void SetData(ZoneQuillanController& zone);
    /// Shows what may have changed.
    virtual void Refresh() = 0;
    /// Its button, if it has one, can be used while there is enough of what it costs; until then it can't.
    virtual void RefreshButtons() {}
    virtual void DisableInteraction() {}

    void List(engine::Fields& f) override;

protected:
    engine::Ref<ZoneQuillanController> Zone;
    engine::Injected<ManagementMenuController> _controller;

private:
    void ShowCriminalCases();

    engine::Ref<engine::Label> titleLabel, descriptionLabel;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::SceneObject> criminalCasesContainer;
    engine::TemplateName criminalCaseIndicatorPrefab;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<ZonesSystem> _zonesSystem;
    std::optional<InternalPool<CriminalCaseIndicator>> _indicatorsPool;
    std::vector<engine::Ref<CriminalCaseIndicator>> _criminalCaseIndicatorsInScene;
};

/// A department that works: what it earns and costs, its staff, its files, and how far its elements are. A tap leads
/// there.
class DepartmentWidgetBuilt final : public DepartmentWidget, public engine::PointerListener {
public:
    void Refresh() override;
    void OnPointerClick(engine::Pointer& pointer) override;

    void List(engine::Fields& f) override;

private:
    void RefreshMoney();
    void RefreshStaff();
    void RefreshCapacity();
    void RefreshProgress();

    engine::Ref<engine::SceneObject> values, energyArea, techArea, lineSeparator, bottomPanel, capacityArea;
    engine::Ref<engine::SceneObject> moneyArea, moneyIncomeArea, moneyExpensesArea;
    engine::Ref<engine::Label> moneyIncomeLabel, moneyExpensesLabel, capacityLabelNumber, workersLabelNumber;
    engine::Ref<engine::Label> energyLabel, techLabel; ///< what the others get from it
    std::vector<engine::Colour> gradient;              // of an empty cabinet, one that is filling up, and a full one
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Image> progressSliderFillImage;
    engine::Colour progressSliderInProgressColor, progressSliderCompletedColor;
    engine::Injected<CityProgressCalculatorService> _cityProgressCalculatorService;
};

/// A department under construction, which gems finish at once.
class DepartmentWidgetBuilding final : public DepartmentWidget {
public:
    void Refresh() override;
    void RefreshButtons() override;
    void DisableInteraction() override { finishNowButton->SetInteractable(false); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void TickInternal(float) override;
    void OnFinishNowClicked();

    double _timeMade = 0; ///< seconds since the start
    engine::Ref<engine::Label> _gemsLabel, _remainingTimeLabel;
    engine::Ref<engine::Slider> _progressSlider;
    engine::Ref<ButtonBase> finishNowButton;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

/// A department that can be built, with all that it takes.
class DepartmentWidgetNotBuilt final : public DepartmentWidget {
public:
    void Refresh() override;
    void RefreshButtons() override;
    void DisableInteraction() override { buildButton->SetInteractable(false); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnBuildClicked();

    engine::Ref<LevelPrice> price;
    engine::Ref<ButtonBase> buildButton;
    engine::Ref<engine::SceneObject> timeArea;
    engine::Ref<engine::Label> timeLabel;
};

/// The headline of a category, with its cards below.
class DepartmentCategoryWidget final : public engine::Component {
public:
    void SetCategoryName(std::string_view localizedName) { nameLabel->SetText(localizedName); }
    void AddWidget(DepartmentWidget& widget) { widget.Host().SetParent(*container, engine::SceneObject::Keep::Local); }

    void List(engine::Fields& f) override { f("container", container)("nameLabel", nameLabel); }

private:
    engine::Ref<engine::SceneObject> container;
    engine::Ref<engine::Label> nameLabel;
};

} // namespace game
