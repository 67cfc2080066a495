#pragma once

#include <optional>

#include "engine/canvas/controls.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"
#include "framework/views/prefab_collection_loader.h"
#include "game/city/district_button.h"
#include "game/money/money_button.h"

namespace game {

class CityDistrictController;
class CityProgressCalculatorService;
class CitySystem;
class CriminalCaseIndicator;
class GameplayEventsListener;
class MapMenuController;
class MoneyService;
class ProgressService;
class SpecialCriminalSystem;

/// The chosen district: what it brings to the city, how well it is covered, and what more of that costs.
class CityDistrictWidget final : public BaseWidget {
public:
    void SetData(CityDistrictController& cityDistrict, int districtNumber);
    void RefreshExpandButton();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void TickInternal(float) override { _moneyButton->Refresh(); }
    void OnExpandButtonClicked();
    void RefreshData();
    void RefreshCriminalCases();
    void RefreshLabels();
    void RefreshProgress();
    void RefreshStat();

    engine::Ref<engine::SceneObject> _criminalCasesContainer;
    engine::TemplateName _criminalCaseIndicatorPrefab;
    engine::Ref<MoneyButton> _moneyButton;
    engine::Ref<engine::SceneObject> _maxLevelArea; // in its place at the highest level
    engine::Ref<engine::Label> _districtNumberLabel, _districtNameLabel, _districtDescriptionLabel;
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Label> progressLabel, valueLabel, valueDeltaLabel;
    engine::Ref<engine::SceneObject> starArea; // how much of a star the next level brings
    engine::Ref<engine::Label> starLabel;

    engine::Injected<CityProgressCalculatorService> _cityProgressCalculatorService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MapMenuController> _controller;
    engine::Ref<CityDistrictController> CityDistrict;
    int DistrictNumber = 0;
    std::optional<InternalPool<CriminalCaseIndicator>> _indicatorsPool;
    std::vector<engine::Ref<CriminalCaseIndicator>> _criminalCaseIndicatorsInScene;
};

/// The map of the city that is played. Each of its districts is a button; one is chosen.
class MapMenu final : public SlidingMenu {
public:
    /// Shows what is unlocked by now, and how many citizens come from there a day.
    void Refresh() override;
    /// By its number, from 1 on.
    void SelectDistrict(int districtNumber);
    /// When it appears the next time, this one is chosen.
    void FocusOn(int districtNumber) { _focus = districtNumber; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PrepareInternal() override;
    void LoadMap(); ///< of the city that is played
    void PreShow() override;
    void PostHide() override;
    void TickInternal(float deltaTime) override;

    /// Of the map that is shown, in the order of their numbers.
    std::vector<DistrictButton*> Buttons() const;
    void OnDistrictClicked(DistrictButton& button) { SelectDistrict(button.districtId); }
    void OnDistrictSelected(DistrictButton& button);
    void OnDistrictDeselected(DistrictButton& button);
    void ShowDistrict(int districtNumber);

    engine::Ref<engine::SceneObject> _mapContainer;
    engine::Ref<CityDistrictWidget> _cityDistrictWidget;
    engine::Ref<engine::Label> _totalCitizensLabel;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<ISoundService> _soundService;
    std::optional<PrefabCollectionLoader> prefabLoader;
    engine::Ref<DistrictButton> selectedDistrict;
    int _focus = 1;
};

class MapMenuController final : public MenuController<MapMenu> {
public:
    /// Buys a district's next level, if there is one and enough money.
    void OnCityDistrictExpandButtonClicked(CityDistrictController& cityDistrict);

private:
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<CitySystem> _citySystem;
};

} // namespace game
