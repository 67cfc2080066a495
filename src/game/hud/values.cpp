#include "game/hud/values.h"

#include <cmath>

#include "engine/scene/template.h"
#include "engine/text/numbers.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_utils.h"

namespace game {
namespace {

using engine::ComponentType;

const ComponentType* const types[] = {
    &ComponentType::Of<CriminalCaseIndicator>("CriminalCaseIndicator"),
    &ComponentType::Of<IconedLabelWidget>("IconedLabelWidget"),
    &ComponentType::Of<StatDisplayerWidget>("StatDisplayerWidget"),
    &ComponentType::Of<TotalBalanceWidget>("TotalBalanceWidget"),
};

/// With a plus if it grows.
std::string Change(engine::Number change, bool grows, std::string_view format) {
    return (grows ? "+" : "") + change.Write(format, engine::NumberCulture::Device());
}

} // namespace

void CriminalCaseIndicator::Show(CriminalCaseType criminalCaseType, bool isNew) {
    _newArea->Host().SetActive(isNew);
    if (const auto* setup = _iconManager->FindSetup(criminalCaseType)) _icon->SetSprite(setup->icon);
}

void IconedLabelWidget::Configure(std::string_view text, const engine::Sprite& sprite) {
    icon->SetSprite(sprite);
    label->SetText(text);
}

void IconedLabelWidget::SetResourceValue(double value, bool autoHide) {
    if (autoHide) Host().SetActive(value > 0);
    label->SetText(MoneyUtils::ToReadableMoney(value));
}

// StatDisplayerWidget

void StatDisplayerWidget::List(engine::Fields& f) {
    f("currentValueLabel", currentValueLabel)("deltaValueLabel", deltaValueLabel);
    f("positiveDeltaColor", positiveDeltaColor)("negativeDeltaColor", negativeDeltaColor);
}

void StatDisplayerWidget::ShowMoney(double current, double next) {
    Show(std::abs(current) >= 1, std::abs(next) >= 1, MoneyUtils::ToReadableMoney(current), next - current,
         MoneyUtils::ToReadableMoneyDelta(next - current));
}

void StatDisplayerWidget::ShowInt(int current, int next) {
    Show(current != 0, next != 0, engine::Number(current).Write("N0", engine::NumberCulture::Device()), next - current,
         Change(next - current, next > current, "N0"));
}

void StatDisplayerWidget::ShowPercentage(float current, float next) {
    Show(std::abs(current) >= 0.01f, std::abs(next) >= 0.01f,
         engine::Number(current).Write("P0", engine::NumberCulture::Device()), next - current,
         Change(next - current, next > current, "P0"));
}

void StatDisplayerWidget::Show(bool hasCurrent, bool hasNext, const std::string& current, double change,
                               const std::string& changeText) {
    Host().SetActive(hasCurrent || hasNext);
    currentValueLabel->Host().SetActive(hasCurrent);
    currentValueLabel->SetText(current);
    deltaValueLabel->Host().SetActive(change != 0);
    deltaValueLabel->SetText(changeText);
    deltaValueLabel->SetColour(change > 0 ? positiveDeltaColor : negativeDeltaColor);
}

// TotalBalanceWidget

void TotalBalanceWidget::List(engine::Fields& f) {
    f("_incomeLabel", _incomeLabel)("_expensesLabel", _expensesLabel)("_totalLabel", _totalLabel);
    f("_positive", _positive)("_negative", _negative);
}

void TotalBalanceWidget::RefreshData() {
    const double income = _moneyBalanceService->CalculateMoneyIncome();
    const double expenses = _moneyBalanceService->CalculateMoneySpent();
    const double balance = income - expenses;
    const double earned = std::round(balance) + std::round(expenses); // so that it adds up
    _incomeLabel->SetText(MoneyUtils::ToReadableMoney(earned));
    _expensesLabel->SetText(MoneyUtils::ToReadableMoney(expenses));
    _totalLabel->SetText(MoneyUtils::ToReadableMoneyDelta(balance));
    _totalLabel->SetColour(balance >= 0 ? _positive : _negative);
}

} // namespace game
