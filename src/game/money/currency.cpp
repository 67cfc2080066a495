#include "game/money/currency.h"

namespace game {

void CurrencyController::SetMoney(double amount) {
    _model.money = 0;
    AddMoney(amount);
}

void CurrencyController::AddMoney(double amount) {
    _model.money += amount;
    _model.accumulatedMoney += amount;
    _model.lifetimeMoney += amount;
    if (_currencyEventListener) _currencyEventListener->OnMoneyAdded(amount, _model.money);
    if (!_currencyStatistic) return;
    _currencyStatistic->AddToAccumulatedMoney(amount);
    _currencyStatistic->SetCurrentMoney(_model.money);
    _currencyStatistic->SetMaxReachedMoney(_model.money);
}

bool CurrencyController::SpendMoney(double amount) {
    if (!CanAffordMoneyPrice(amount)) return false;
    _model.money -= amount;
    if (_currencyEventListener) _currencyEventListener->OnMoneySpent(amount, _model.money);
    if (_currencyStatistic) _currencyStatistic->SetCurrentMoney(_model.money);
    return true;
}

void CurrencyController::AddPremiumResource(int amount) {
    if (_premiumResourceProvider) _premiumResourceProvider->Add(amount);
}

bool CurrencyController::CanAffordPremiumPrice(int amount) const {
    return _premiumResourceProvider && _premiumResourceProvider->GetActualAmount() >= amount;
}

bool CurrencyController::SpendPremiumResource(int amount) {
    if (!CanAffordPremiumPrice(amount)) return false;
    _premiumResourceProvider->Spend(amount);
    return true;
}

} // namespace game
