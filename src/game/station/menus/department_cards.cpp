#include "game/station/menus/department_cards.h"

#include <cmath>

#include "engine/base/clock.h"
#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "game/city/city_progress.h"
#include "game/events/rotating_events.h"
#include "game/hud/values.h"
#include "game/money/gems.h"
#include "game/money/money_utils.h"
#include "game/station/menus/management_menu.h"
#include "game/station/menus/zone_widgets.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

using engine::Colour;
using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<DepartmentWidgetBuilt>("DepartmentWidgetBuilt"),
    &ComponentType::Of<DepartmentWidgetBuilding>("DepartmentWidgetBuilding"),
    &ComponentType::Of<DepartmentWidgetNotBuilt>("DepartmentWidgetNotBuilt"),
    &ComponentType::Of<DepartmentCategoryWidget>("DepartmentCategoryWidget"),
};

constexpr const char* ZONES_SHEET = "ZONES";

/// Six digits, as tags in texts want it.
std::string Digits(const Colour& colour) {
    const auto byte = [](float part) { return static_cast<int>(std::lround(part * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}", byte(colour.r), byte(colour.g), byte(colour.b));
}

} // namespace

// What all show

void DepartmentWidget::List(engine::Fields& f) {
    f("titleLabel", titleLabel)("descriptionLabel", descriptionLabel)("icon", icon);
    f("criminalCasesContainer", criminalCasesContainer)("criminalCaseIndicatorPrefab", criminalCaseIndicatorPrefab);
}

void DepartmentWidget::SetData(ZoneQuillanController& zone) {
    Zone = zone;
    const std::string& iconId = zone.model.quillanStaticModel.iconID;
    icon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/" + iconId));
    titleLabel->SetText(Text(zone.NameKey(), ZONES_SHEET));
    descriptionLabel->SetText(Text(zone.DescriptionKey(), ZONES_SHEET));
    ShowCriminalCases();
    Refresh();
}

void DepartmentWidget::ShowCriminalCases() {
    if (!_indicatorsPool) _indicatorsPool.emplace(criminalCaseIndicatorPrefab, *criminalCasesContainer, 1);
    for (const auto& indicator : _criminalCaseIndicatorsInScene) _indicatorsPool->Despawn(*indicator);
    _criminalCaseIndicatorsInScene.clear();
    for (const CriminalCaseType type : Zone->model.criminalCasesTypesProcessed) {
        const bool isProcessed = _zonesSystem->FindFirst([type](const ZoneQuillanController& zone) {
            return zone.IsBuilt() && zone.criminalCases.CanStoreCriminalCaseType(type);
        });
        CriminalCaseIndicator& indicator = _indicatorsPool->Spawn();
        indicator.Show(type, !isProcessed);
        _criminalCaseIndicatorsInScene.emplace_back(indicator);
    }
}

// One that works

namespace {

/// Of the department and all that is built in it.
template <class Value>
double Sum(const ZoneQuillanController& department, Value&& valueOf) {
    double all = valueOf(department);
    for (const ZoneQuillanController* element : department.hierarchy.Children())
        if (element->IsBuilt()) all += valueOf(*element);
    return all;
}

} // namespace

void DepartmentWidgetBuilt::List(engine::Fields& f) {
    DepartmentWidget::List(f);
    f("values", values)("energyArea", energyArea)("techArea", techArea)("lineSeparator", lineSeparator)("bottomPanel",
                                                                                                        bottomPanel);
    f("capacityArea", capacityArea)("capacityLabelNumber", capacityLabelNumber)("gradient", gradient);
    f("workersLabelNumber", workersLabelNumber)("energyLabel", energyLabel)("techLabel", techLabel);
    f("moneyArea", moneyArea)("moneyIncomeArea", moneyIncomeArea)("moneyIncomeLabel", moneyIncomeLabel);
    f("moneyExpensesArea", moneyExpensesArea)("moneyExpensesLabel", moneyExpensesLabel);
    f("progressSlider", progressSlider)("progressSliderFillImage", progressSliderFillImage);
    f("progressSliderInProgressColor", progressSliderInProgressColor);
    f("progressSliderCompletedColor", progressSliderCompletedColor);
}

void DepartmentWidgetBuilt::Refresh() {
    const bool givesEnergy = Zone->IsFor(Purpose::Energy), givesTech = Zone->IsFor(Purpose::Tech);
    const auto energyOf = [](const auto& zone) { return zone.model.GetEnergyGenerated(zone.model.level); };
    const auto techOf = [](const auto& zone) { return zone.model.GetTechGenerated(zone.model.level); };
    energyArea->SetActive(givesEnergy);
    energyLabel->SetText(fmt::format("+{}", Sum(*Zone, energyOf)));
    techArea->SetActive(givesTech);
    techLabel->SetText(fmt::format("+{}", Sum(*Zone, techOf)));
    RefreshMoney();
    lineSeparator->SetActive((givesEnergy || givesTech) && moneyArea->IsActiveSelf());
    RefreshStaff();
    RefreshCapacity();
    values->SetActive(givesEnergy || givesTech || moneyArea->IsActiveSelf() || bottomPanel->IsActiveSelf());
    RefreshProgress();
}

void DepartmentWidgetBuilt::OnPointerClick(engine::Pointer& pointer) {
    const Menu* menu = pointer.isHasty ? Host().GetAbove<Menu>() : nullptr;
    if (menu && menu->HasJustOpened()) return; // the second half of a double click on what has opened it
    _controller->OnDepartmentClicked(*Zone);
}

void DepartmentWidgetBuilt::RefreshMoney() {
    const auto incomeOf = [](const auto& zone) { return zone.money.CalculateMoneyGenerated(zone.model.level); };
    const auto expensesOf = [](const auto& zone) { return zone.money.CalculateMoneySpend(zone.model.level); };
    const double income = Sum(*Zone, incomeOf), expenses = Sum(*Zone, expensesOf);
    moneyArea->SetActive(income > 0 || expenses > 0);
    moneyIncomeArea->SetActive(income > 0);
    moneyIncomeLabel->SetText(MoneyUtils::ToReadableMoneyDelta(income));
    moneyExpensesArea->SetActive(expenses > 0);
    moneyExpensesLabel->SetText(MoneyUtils::ToReadableMoneyDelta(-expenses));
}

void DepartmentWidgetBuilt::RefreshStaff() {
    bottomPanel->SetActive(Zone->HasWorkerType());
    workersLabelNumber->SetText(fmt::format("{}/{}", Zone->workers.WorkersHired(), Zone->workers.WorkersCapacity()));
}

void DepartmentWidgetBuilt::RefreshCapacity() {
    const ZoneQuillanController* cabinet = Zone->FindCabinetInTheHierachy();
    capacityArea->SetActive(cabinet != nullptr);
    if (!cabinet) return;
    const int total = cabinet->criminalCases.Capacity();
    const int used = static_cast<int>(cabinet->criminalCases.StoredCriminalCases().size()); // as its own page counts
    const float share = total > 0 ? static_cast<float>(used) / static_cast<float>(total) : 0;
    constexpr float filling = 0.6f; // the share that has the colour in the middle
    const glm::vec4 colour =
        share < filling ? glm::mix(glm::vec4(gradient[0]), glm::vec4(gradient[1]), share / filling)
                        : glm::mix(glm::vec4(gradient[1]), glm::vec4(gradient[2]), (share - filling) / (1 - filling));
    capacityLabelNumber->SetText(fmt::format("<color=#{}>{}<color=#FFFFFF>/{}", Digits(colour), used, total));
}

void DepartmentWidgetBuilt::RefreshProgress() {
    const float progress = _cityProgressCalculatorService->CalculateZoneProgress(*Zone);
    progressSlider->SetValue(progress);
    progressSliderFillImage->SetColour(progress >= 1 ? progressSliderCompletedColor : progressSliderInProgressColor);
}

// One under construction

void DepartmentWidgetBuilding::List(engine::Fields& f) {
    DepartmentWidget::List(f);
    f("_gemsLabel", _gemsLabel)("_remainingTimeLabel", _remainingTimeLabel)("_progressSlider", _progressSlider);
    f("finishNowButton", finishNowButton);
}

void DepartmentWidgetBuilding::InitializeInternal() {
    _timeMade = engine::Clock::The().Now();
    Use(*finishNowButton, On<&DepartmentWidgetBuilding::OnFinishNowClicked>(*this));
}

void DepartmentWidgetBuilding::TickInternal(float) {
    Refresh();
    RefreshButtons();
}

void DepartmentWidgetBuilding::OnFinishNowClicked() {
    // After a slow frame, the second half of a double click on "Build" finds this button there.
    if (engine::Clock::The().Now() - _timeMade < 0.5) return;
    _controller->OnFinishBuildButtonClicked(*Zone);
}

void DepartmentWidgetBuilding::Refresh() {
    const float remaining = Zone->build.RemainingTime();
    _remainingTimeLabel->SetText(ToShortReadableTime(remaining));
    _gemsLabel->SetText(ToDotSeparated(_controller->GemsToFinish(*Zone), "N0"));
    _progressSlider->SetValue(Zone->build.Progress());
}

void DepartmentWidgetBuilding::RefreshButtons() {
    const int price = _controller->GemsToFinish(*Zone);
    finishNowButton->SetInteractable(Zone->build.IsBuilding() && _gemsService->HasEnoughtGems(price) &&
                                     !_rotatingEvents->IsTooLateHere());
}

// One that can be built

void DepartmentWidgetNotBuilt::List(engine::Fields& f) {
    DepartmentWidget::List(f);
    f("price", price)("buildButton", buildButton)("timeArea", timeArea)("timeLabel", timeLabel);
}

void DepartmentWidgetNotBuilt::InitializeInternal() {
    Use(*buildButton, On<&DepartmentWidgetNotBuilt::OnBuildClicked>(*this));
}

void DepartmentWidgetNotBuilt::OnBuildClicked() {
    _controller->OnBuildButtonClicked(*Zone);
}

void DepartmentWidgetNotBuilt::Refresh() {
    price->Show(*Zone);
    const float duration = Zone->model.GetBuildDuration(Zone->model.level + 1);
    timeArea->SetActive(duration > 0);
    timeLabel->SetText(ToShortReadableTime(duration));
}

void DepartmentWidgetNotBuilt::RefreshButtons() {
    buildButton->SetInteractable(Zone->HaveEnoughtToUpgrade());
}

} // namespace game
