#pragma once

#include "engine/canvas/controls.h"
#include "game/menus/level_price.h"
#include "kernel/assets/assets.h"
#include "kernel/views/pools.h"
#include "ui/buttons/button.h"
#include "ui/menu/widget.h"

/// The cards of the management menu: one for each department, in the form that goes with its state.
namespace game {

class CityProgressCalculatorService;
class CitySystem;
class CriminalCaseIndicator;
class GemsService;
class ManagementMenuController;
class ZoneQuillanController;

/// What all three show. A card keeps its form until the menu spawns its cards anew.
class DepartmentWidget : public BaseWidget {
public:
    void SetData(ZoneQuillanController& zone);
    void Refresh();
    /// Switches its button by what the player has. Until the menu stands, and once it goes, the button is off.
    virtual void RefreshButtons() {}
    virtual void DisableInteraction() {}

    void List(engine::Fields& f) override;

protected:
    void InitializeInternal() override;
    void DisposeInternal() override;
    virtual void RefreshInternal() {}

    engine::Ref<ZoneQuillanController> Zone;
    engine::Injected<ManagementMenuController> controller;

private:
    void RefreshCriminalCases();

    engine::Ref<engine::Label> titleLabel, descriptionLabel;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::SceneObject> criminalCasesContainer;
    engine::TemplateName criminalCaseIndicatorPrefab;
    engine::Injected<IAssetProvider> assetProvider;
    engine::Injected<CitySystem> citySystem;
    std::optional<InternalPool<CriminalCaseIndicator>> _indicatorsPool;
    std::vector<engine::Ref<CriminalCaseIndicator>> _criminalCaseIndicatorsInScene;
};

/// A department that works: what it earns and costs, its files, and how far its elements are.
class DepartmentWidgetBuilt final : public DepartmentWidget {
public:
    void List(engine::Fields& f) override;

private:
    void RefreshInternal() override;
    void RefreshMoney();
    void RefreshCapacity();
    void RefreshProgress();

    engine::Ref<engine::SceneObject> energyArea, techArea, lineSeparator, bottomPanel, capacityArea;
    engine::Ref<engine::SceneObject> moneyArea, moneyIncomeArea, moneyExpensesArea;
    engine::Ref<engine::Label> moneyIncomeLabel, moneyExpensesLabel, capacityLabelNumber;
    std::vector<engine::Colour> gradient; // of an empty cabinet, of a full one, and between
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Image> progressSliderFillImage;
    engine::Colour progressSliderInProgressColor, progressSliderCompletedColor;
    engine::Injected<CityProgressCalculatorService> _cityProgressCalculatorService;
};

/// A department under construction, which gems finish at once.
class DepartmentWidgetBuilding final : public DepartmentWidget {
public:
    void RefreshButtons() override;
    void DisableInteraction() override { finishNowButton->SetInteractable(false); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void TickInternal(float) override { RefreshInternal(); }
    void RefreshInternal() override;
    void OnFinishNowClicked();

    engine::Ref<engine::Label> _gemsLabel, _remainingTimeLabel;
    engine::Ref<engine::Slider> _progressSlider;
    engine::Ref<ButtonBase> finishNowButton;
    engine::Injected<GemsService> gemsService;
};

/// A department that can be built, with all that it takes.
class DepartmentWidgetNotBuilt final : public DepartmentWidget {
public:
    void RefreshButtons() override;
    void DisableInteraction() override { buildButton->SetInteractable(false); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void RefreshInternal() override;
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
