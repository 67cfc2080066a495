#include "game/city/map_menu.h"

#include <cmath>

#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/amounts.h"
#include "game/city/city_system.h"
#include "game/hud/values.h"
#include "game/money/money_service.h"
#include "game/quests/gameplay_events.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::FillText;
using engine::On;
using engine::Text;

const auto& mapMenu = ComponentType::Of<MapMenu>("MapMenu");
const auto& districtWidget = ComponentType::Of<CityDistrictWidget>("CityDistrictWidget");

/// To a tenth, as a level may add less than one.
float CitizensPerDay(const CityDistrictController& district, int level) {
    return std::round(district.model.GetCitizensPerDay(level) * 10) / 10;
}
std::string ToText(float citizens) {
    return ToDotSeparated(citizens, std::abs(citizens - std::round(citizens)) < 0.05f ? "N0" : "N1");
}

} // namespace

// The chosen district

void CityDistrictWidget::List(engine::Fields& f) {
    f("_criminalCasesContainer", _criminalCasesContainer)("_criminalCaseIndicatorPrefab", _criminalCaseIndicatorPrefab);
    f("_moneyButton", _moneyButton)("_maxLevelArea", _maxLevelArea);
    f("_districtNumberLabel", _districtNumberLabel)("_districtNameLabel", _districtNameLabel);
    f("_districtDescriptionLabel", _districtDescriptionLabel);
    f("progressSlider", progressSlider)("progressLabel", progressLabel)("starArea", starArea)("starLabel", starLabel);
    f("valueLabel", valueLabel)("valueDeltaLabel", valueDeltaLabel);
}

void CityDistrictWidget::InitializeInternal() {
    constexpr size_t usualAmount = 6;
    _indicatorsPool.emplace(_criminalCaseIndicatorPrefab, *_criminalCasesContainer, usualAmount);
    Use(*_moneyButton, On<&CityDistrictWidget::OnExpandButtonClicked>(*this));
}

void CityDistrictWidget::DisposeInternal() {
    _criminalCaseIndicatorsInScene.clear();
    _indicatorsPool.reset();
}

void CityDistrictWidget::SetData(CityDistrictController& cityDistrict, int districtNumber) {
    CityDistrict = cityDistrict;
    DistrictNumber = districtNumber;
    RefreshData();
}

void CityDistrictWidget::OnExpandButtonClicked() {
    if (!CityDistrict) return;
    _controller->OnCityDistrictExpandButtonClicked(*CityDistrict);
    RefreshData();
}

void CityDistrictWidget::RefreshData() {
    RefreshExpandButton();
    RefreshCriminalCases();
    RefreshLabels();
    RefreshProgress();
    RefreshStat();
}

void CityDistrictWidget::RefreshExpandButton() {
    if (!CityDistrict) return;
    const bool isAtMaxLevel = CityDistrict->model.IsAtMaxLevel();
    _maxLevelArea->SetActive(isAtMaxLevel);
    _moneyButton->Host().SetActive(!isAtMaxLevel);
    if (!isAtMaxLevel) _moneyButton->SetPrice(CityDistrict->GetLevelUpCost(CityDistrict->model.level + 1));
}

void CityDistrictWidget::RefreshCriminalCases() {
    for (const auto& indicator : std::exchange(_criminalCaseIndicatorsInScene, {}))
        _indicatorsPool->Despawn(*indicator);
    const CityDistrictsSubController& districts = _citySystem->CurrentCity()->districts;
    const std::vector<CriminalCaseType> known = districts.GetUnlockedCriminalCaseTypes();
    for (const CriminalCaseType type : districts.GetUnlockedCriminalCaseTypesFromDistrict(DistrictNumber)) {
        CriminalCaseIndicator& indicator = _indicatorsPool->Spawn();
        indicator.Show(type, std::ranges::count(known, type) == 0);
        _criminalCaseIndicatorsInScene.emplace_back(indicator);
    }
}

void CityDistrictWidget::RefreshLabels() {
    _districtNumberLabel->SetText(FillText(Text("UI_DISTRICT_NUMBER_FORMAT"), DistrictNumber));
    _districtNameLabel->SetText(Text(CityDistrict->NameKey(), "DISTRICTS"));
    _districtDescriptionLabel->SetText(Text(CityDistrict->DescriptionKey(), "DISTRICTS"));
}

void CityDistrictWidget::RefreshProgress() {
    const int level = CityDistrict->model.level, maxLevel = CityDistrict->model.MaxLevel();
    progressSlider->SetValue(maxLevel > 0 ? static_cast<float>(level) / static_cast<float>(maxLevel) : 1);
    progressLabel->SetText(FillText(Text("UI_COVERAGE_PROGRESS_FORMAT"), level, maxLevel));
    const float stars = _cityProgressCalculatorService->StepsOfDistrictLevel();
    starArea->SetActive(stars > 0 && !CityDistrict->model.IsAtMaxLevel());
    starLabel->SetText(FillText("+{0:P0}", stars));
}

void CityDistrictWidget::RefreshStat() {
    const int level = CityDistrict->model.level;
    const float now = CitizensPerDay(*CityDistrict, level), next = CitizensPerDay(*CityDistrict, level + 1);
    valueLabel->SetText((level == 0 ? "+" : "") + ToText(now)); // nobody comes from there yet
    valueDeltaLabel->Host().SetActive(next != now);
    valueDeltaLabel->SetText("+" + ToText(next - now));
}

// The map

void MapMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_mapContainer", _mapContainer)("_cityDistrictWidget", _cityDistrictWidget);
    f("_totalCitizensLabel", _totalCitizensLabel);
}

void MapMenu::InitializeInternal() {
    prefabLoader.emplace("ui", "map_city_", *_mapContainer);
    _cityDistrictWidget->Initialize();
}

void MapMenu::DisposeInternal() {
    prefabLoader->Dispose();
    prefabLoader.reset();
    _cityDistrictWidget->Dispose();
}

std::vector<DistrictButton*> MapMenu::Buttons() const {
    const engine::SceneObject* map = prefabLoader ? prefabLoader->InstanceInScene() : nullptr;
    return map ? map->AllBelow<DistrictButton>(engine::Include::Inactive) : std::vector<DistrictButton*>();
}

void MapMenu::LoadMap() {
    prefabLoader->Load(fmt::format("{:02}", _citySystem->CurrentCity()->Level()));
    int number = 0;
    for (DistrictButton* button : Buttons()) button->districtId = ++number;
    Refresh();
}

/// As it opens: with the first district chosen.
void MapMenu::PrepareInternal() {
    LoadMap();
    if (CityDistrictController* first = _citySystem->CurrentCity()->districts.FindCityDistrict(1))
        _cityDistrictWidget->SetData(*first, 1);
    if (!Buttons().empty()) Buttons().front()->Select();
}

void MapMenu::PreShow() {
    LoadMap();
    for (DistrictButton* button : Buttons()) {
        const int number = button->districtId;
        if (!_citySystem->CurrentCity()->districts.FindCityDistrict(number)) {
            engine::log::Error("Unable to find district {} for button {}", number, button->Host().Name());
            continue;
        }
        button->Initialize();
        button->onClicked.Add(On<&MapMenu::OnDistrictClicked>(*this));
        button->onSelected.Add(On<&MapMenu::OnDistrictSelected>(*this));
        button->onDeselected.Add(On<&MapMenu::OnDistrictDeselected>(*this));
        button->Deselect();
        button->SetInteractable(true);
    }
    SelectDistrict(std::exchange(_focus, 1));
}

void MapMenu::PostHide() {
    if (selectedDistrict) selectedDistrict->Deselect();
    for (DistrictButton* button : Buttons()) {
        button->onClicked.Remove(On<&MapMenu::OnDistrictClicked>(*this));
        button->onSelected.Remove(On<&MapMenu::OnDistrictSelected>(*this));
        button->onDeselected.Remove(On<&MapMenu::OnDistrictDeselected>(*this));
        button->Dispose();
    }
}

void MapMenu::TickInternal(float deltaTime) {
    _cityDistrictWidget->Tick(deltaTime);
    const CityDistrictsSubController& districts = _citySystem->CurrentCity()->districts;
    const double money = _moneyService->Money();
    for (DistrictButton* button : Buttons()) {
        const CityDistrictController* district = districts.FindCityDistrict(button->districtId);
        button->ShowOffer(district && district->CanBeUnlockedFor(money));
    }
}

void MapMenu::Refresh() {
    const CityDistrictsSubController& districts = _citySystem->CurrentCity()->districts;
    for (DistrictButton* button : Buttons())
        if (const CityDistrictController* district = districts.FindCityDistrict(button->districtId))
            district->model.IsUnlocked() ? button->ShowAsUnlocked() : button->ShowAsLocked();
    float citizens = 0;
    for (const auto& district : districts.Districts())
        if (district->model.IsUnlocked()) citizens += CitizensPerDay(*district, district->model.level);
    _totalCitizensLabel->SetText(ToText(citizens));
    _cityDistrictWidget->RefreshExpandButton();
}

void MapMenu::SelectDistrict(int districtNumber) {
    for (DistrictButton* button : Buttons())
        if (button->districtId == districtNumber) return button->Select();
}

void MapMenu::OnDistrictSelected(DistrictButton& button) {
    if (selectedDistrict == &button) return;
    if (selectedDistrict) selectedDistrict->Deselect();
    selectedDistrict = button;
    ShowDistrict(button.districtId);
    _soundService->PlaySound(AudioConstants::ELEMENT_SELECTED);
}

void MapMenu::OnDistrictDeselected(DistrictButton& button) {
    if (selectedDistrict == &button) selectedDistrict = nullptr;
}

void MapMenu::ShowDistrict(int districtNumber) {
    _gameplayEventsListener->OnDistrictShownInMap(districtNumber);
    if (CityDistrictController* district = _citySystem->CurrentCity()->districts.FindCityDistrict(districtNumber))
        _cityDistrictWidget->SetData(*district, districtNumber);
}

// The controller

void MapMenuController::OnCityDistrictExpandButtonClicked(CityDistrictController& cityDistrict) {
    const double cost = cityDistrict.GetLevelUpCost(cityDistrict.model.level + 1);
    if (cityDistrict.model.IsAtMaxLevel() || _moneyService->Money() < cost) return;
    _moneyService->SpendMoney(cost, "DISTRICT_EXPANSION");
    cityDistrict.LevelUp();
    if (cityDistrict.model.level == 1) _citySystem->CurrentCity()->citizensAutoSpawn.SpawnFirstCitizen(cityDistrict);
    _progressService->RefreshProgress();
    _menu->Refresh();
    _gameplayEventsListener->OnCityExpanded();
    _specialCriminalSystem->Refresh();
}

} // namespace game
