#include "game/hud/counters.h"

#include <cmath>

#include "engine/text/numbers.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/menu/ui_system.h"
#include "game/clock/time_service.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/money/resources.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const ComponentType* const types[] = {
    &ComponentType::Of<MoneyWidget>("MoneyWidget"), &ComponentType::Of<MoneyDeltaWidget>("MoneyDeltaWidget"),
    &ComponentType::Of<GemsWidget>("GemsWidget"),   &ComponentType::Of<EnergyWidget>("EnergyWidget"),
    &ComponentType::Of<TechWidget>("TechWidget"),   &ComponentType::Of<TimeWidget>("TimeWidget"),
};

std::string Whole(int number) {
    return engine::Number(number).Write("N0", engine::NumberCulture::Device());
}

/// Writes a number that changes at once.
void Write(engine::Label& label, int number) {
    const std::string text = Whole(number);
    if (text == label.Text()) return;
    label.SetText(text);
    UIAnimations::Punch(label.Host());
}

} // namespace

// Money

void MoneyWidget::InitializeInternal() {
    SetAmount(0);
    Subscribe(On<&MoneyWidget::OnMoney>(*this));
}

void MoneyWidget::OnMoney(const MoneyBusEvent& event) {
    ShowAmount(std::floor(event.totalMoney), 1);
}

engine::Sequence MoneyWidget::ShowAmount(double amount, float duration) {
    if (amount != _amount) UIAnimations::Punch(label->Host());
    engine::Sequence sequence(*this);
    sequence.Append(MoneyUtils::DOMoney(*label, _amount, amount, duration));
    sequence.AppendCallback([this, amount] { _amount = amount; });
    return sequence;
}

void MoneyWidget::SetAmount(double amount) {
    _amount = amount;
    label->SetText(MoneyUtils::ToReadableFunds(amount));
}

void MoneyDeltaWidget::List(engine::Fields& f) {
    f("label", label)("possitiveColor", possitiveColor)("negativeColor", negativeColor);
}

void MoneyDeltaWidget::InitializeInternal() {
    SetDelta(0);
    Subscribe(On<&MoneyDeltaWidget::OnBalance>(*this));
}

void MoneyDeltaWidget::OnBalance(const MoneyBalanceEvent& event) {
    ShowDelta(event.balance, 1);
}

engine::Tween MoneyDeltaWidget::ShowDelta(double moneyDelta, float duration) {
    if (moneyDelta != _moneyDelta) UIAnimations::Punch(label->Host());
    return MoneyUtils::DOMoneyBalance(*label, _moneyDelta, moneyDelta, possitiveColor, negativeColor, duration)
        .OnComplete([this, moneyDelta] { _moneyDelta = moneyDelta; });
}

void MoneyDeltaWidget::SetDelta(double moneyDelta) {
    _moneyDelta = moneyDelta;
    label->SetText(MoneyUtils::ToReadableMoneyDelta(moneyDelta));
}

// Gems

void GemsWidget::InitializeInternal() {
    SetAmount(_gemsService->Gems());
    Subscribe(On<&GemsWidget::OnGems>(*this));
}

void GemsWidget::ShowAmount(int amount, float duration) {
    _sequence.Kill();
    if (amount == _amount) return;
    UIAnimations::Punch(gemsLabel->Host());
    _sequence = engine::Animate(*this, &GemsWidget::Amount, &GemsWidget::SetAmount, amount, duration);
}

void GemsWidget::SetAmount(int amount) {
    _amount = amount;
    gemsLabel->SetText(Whole(amount));
}

// Energy and tech

void EnergyWidget::List(engine::Fields& f) {
    SlidingWidget::List(f);
    f("label", label)("button", button);
}

void EnergyWidget::InitializeInternal() {
    Use(*button, On<&EnergyWidget::GoToZone>(*this));
    Subscribe(On<&EnergyWidget::OnEnergy>(*this));
}

void EnergyWidget::OnEnergy(const EnergyBusEvent& event) {
    Show(event.used, event.capacity);
}

void EnergyWidget::Show(int used, int capacity) {
    Write(*label, capacity - used);
    engine::SceneObject& area = *Host().Parent();
    if (capacity > 0) {
        SlidingWidget::Show();
        area.SetActive(true);
    } else {
        Hide().OnComplete([this, &area] { area.SetActive(IsVisible()); });
    }
}

void EnergyWidget::GoToZone() {
    const auto makesEnergy = [](const ZoneQuillanController& zone) {
        return zone.IsFor(Purpose::Energy) && zone.IsBuilt();
    };
    if (ZoneQuillanController* zone = _zonesSystem->FindFirst(makesEnergy)) _zoneMenuController->ShowMenu(*zone);
}

void TechWidget::InitializeInternal() {
    Use(*button, On<&TechWidget::GoToZone>(*this));
    Subscribe(On<&TechWidget::OnTech>(*this));
}

void TechWidget::OnTech(const TechBusEvent& event) {
    Show(event.used, event.capacity);
}

void TechWidget::Show(int used, int capacity) {
    Write(*label, capacity - used);
    Host().SetActive(FindZone() != nullptr);
}

ZoneQuillanController* TechWidget::FindZone() const {
    return _zonesSystem->FindFirst([](const ZoneQuillanController& zone) { return zone.IsFor(Purpose::Tech); });
}

void TechWidget::GoToZone() {
    if (ZoneQuillanController* zone = FindZone()) _zoneMenuController->ShowMenu(*zone);
}

// The clock

void TimeWidget::InitializeInternal() {
    Subscribe(On<&TimeWidget::OnMinute>(*this));
}

void TimeWidget::OnMinute(const GameMinuteEvent& event) {
    ShowTime(event.unifiedTime);
}

void TimeWidget::ShowTime(int unifiedTime) {
    timeLabel->SetText(_timeService->ToReadableGameTime(unifiedTime));
}

} // namespace game
