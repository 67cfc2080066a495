#include "game/money/money_service.h"

#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "framework/ui/sound/sound_service.h"
#include "game/hud/game_buttons.h"
#include "game/hud/quillan_main_menu.h"
#include "game/hud/ui_fx_service.h"
#include "game/lessons/tutorial.h"
#include "game/money/gems.h"
#include "game/money/money_balance.h"

namespace game {
namespace {

/// What the interface asks of the player's accounts: buttons with a price, and rewards that arrive.
class Accounts final : public engine::Object, public IMoneyBalance, public IRewardAccounts {
    double Money() const override { return _moneyService->Money(); }
    void AddMoney(double amount, std::string_view label) override { _moneyService->AddMoney(amount, label); }
    void AddGems(int amount) override { _gemsService->AddGems(amount); }

    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IGemsService> _gemsService;
};

const engine::Installer installer("MoneyModuleInstaller", [](engine::Container& container) {
    container.Bind<MoneyService>().To<MoneyService>();
    container.Bind<MoneyBalanceCalculatorService>().To<MoneyBalanceCalculatorService>();
    container.Bind<MoneyMultiplierService>().To<MoneyMultiplierService>();
    container.Bind<IMoneyBalance, IRewardAccounts>().To<Accounts>();
});

} // namespace

double MoneyService::Balance() const {
    return _balanceCalculator ? _balanceCalculator->MoneyBalance() : 0;
}

void MoneyService::Initialize() {
    _money = _moneyGeneratedAllTime = _moneySpentAllTime = 0;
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

void MoneyService::AddMoney(double amount, std::string_view) {
    if (!(amount >= 0)) return;
    _money += amount;
    _moneyGeneratedAllTime += amount;
    OnAdded(amount);
}

void MoneyService::SpendMoney(double amount, std::string_view) {
    if (!(amount >= 0)) return;
    amount = std::min(amount, _money);
    _money -= amount;
    _moneySpentAllTime -= amount;
    ShowTotal();
    Tell(amount, "pay_salary_sound");
}

void MoneyService::OnAdded(double amount) {
    ShowTotal();
    if (_tutorialService) _tutorialService->TryStartMoneyRelatedTutorial();
    Tell(amount, "cash_register_" + std::to_string(engine::Random::The().Int(1, 5)));
}

void MoneyService::ShowTotal() {
    if (!_mainMenu) return;
    _mainMenu->ShowMoney(_money, 1);
    _mainMenu->RefreshAlertIndicators();
}

void MoneyService::Tell(double amount, const std::string& sound) {
    if (_soundService) _soundService->PlaySound(sound);
    _messageBus->Notify(MoneyBusEvent{.moneyDelta = amount, .totalMoney = _money});
}

} // namespace game
