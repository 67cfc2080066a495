#include "game/money/money_service.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "framework/ui/sound/sound_service.h"
#include "game/city/city_controller.h"
#include "game/lessons/tutorial.h"
#include "game/money/hourly_balance.h"
#include "game/save/city_records.h"
#include "game/wanted/special_criminal_menu.h"

namespace game {
namespace {

const engine::Installer installer("MoneyModuleInstaller", [](engine::Container& container) {
    container.Bind<MoneyService, CityPart<MoneyService>>().To<MoneyService>();
    container.Bind<MoneyBalanceCalculatorService, CityPart<MoneyBalanceCalculatorService>>()
        .To<MoneyBalanceCalculatorService>();
    container.Bind<MoneyMultiplierService>().To<MoneyMultiplierService>();
});

void TellWhy(double amount, std::string_view reason) {
    if (engine::log::IsTraced("money")) engine::log::Traced("#Money# {:+.0f} {}", amount, reason);
}

} // namespace

double MoneyService::Balance() const {
    return _balanceCalculator ? _balanceCalculator->MoneyBalance() : 0;
}

void MoneyService::OnCityReady(CityController& city, const CitySaveModel* saved) {
    OnCityLeft();
    if (saved)
        Load(saved->money);
    else
        AddMoney(city.money.CalculateInitialMoney(), "INITIAL");
}

void MoneyService::Load(const MoneySaveModel& saved) {
    _money = saved.currentMoney;
    _moneyGeneratedAllTime = saved.moneyGeneratedAllTime;
    _moneySpentAllTime = saved.moneySpentAllTime;
    OnAdded(0);
}

MoneySaveModel MoneyService::Save() const {
    return {_money, _moneyGeneratedAllTime, _moneySpentAllTime, Balance()};
}

void MoneyService::AddMoney(double amount, std::string_view reason) {
    if (!(amount >= 0)) return;
    TellWhy(amount, reason);
    _money += amount;
    _moneyGeneratedAllTime += amount;
    OnAdded(amount);
}

void MoneyService::SpendMoney(double amount, std::string_view reason) {
    if (!(amount >= 0)) return;
    amount = std::min(amount, _money);
    TellWhy(-amount, reason);
    _money -= amount;
    _moneySpentAllTime -= amount;
    Tell(amount, "pay_salary_sound");
}

void MoneyService::PayHourlyBalance() {
    const double balance = _balanceCalculator->CalculateMoneyBalance();
    if (balance > 0)
        AddMoney(balance, "HOURLY_BALANCE");
    else
        SpendMoney(-balance, "HOURLY_BALANCE");
}

void MoneyService::OnAdded(double amount) {
    if (_tutorialService) _tutorialService->TryStartMoneyRelatedTutorial();
    Tell(amount, "cash_register_" + std::to_string(engine::Random::The().Int(1, 5)));
}

void MoneyService::Tell(double amount, const std::string& sound) {
    // The station goes on earning during the film of an arrest, in which nothing of the city is heard.
    const bool isInFilm = _specialCriminalMenuController && _specialCriminalMenuController->IsArresting();
    if (_soundService && !isInFilm) _soundService->PlaySound(sound);
    _messageBus->Notify(MoneyBusEvent{.moneyDelta = amount, .totalMoney = _money});
}

} // namespace game
