#include "game/money/income_bonus.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/money/increase_income_menu.h"
#include "game/save/save_service.h"

namespace game {

const engine::Installer installer("IncomeBonusModuleInstaller", [](engine::Container& container) {
    container.Bind<IncomeBonusService, ISavedIncomeBonus>().To<IncomeBonusService>();
});

float IncomeBonusService::Multiplier() const {
    return _secondsRemaining > 0 ? FullMultiplier() : 1;
}

float IncomeBonusService::FullMultiplier() const {
    return _staticModel ? _staticModel->multiplier : 1;
}

float IncomeBonusService::MaxBonusTime() const {
    return _staticModel ? _staticModel->maxTime : 0;
}

bool IncomeBonusService::IsOfUse() const {
    return !_multiplierService || _multiplierService->IsBonusOfUse();
}

void IncomeBonusService::Initialize() {
    _staticModel = _gameStaticModel->incomeBonus.Find("INCOME_BONUS");
    if (!_staticModel) engine::log::Error("The game data has no INCOME_BONUS: there is no income bonus.");
    _secondsRemaining = 0;
}

void IncomeBonusService::AddTime(float seconds) {
    if (!_staticModel) return;
    // Time that was saved under a higher maximum stays.
    Change(std::max(_secondsRemaining, std::min(_secondsRemaining + seconds, MaxBonusTime())));
    if (_saveService) _saveService->SaveSoon();
}

void IncomeBonusService::Tick(float deltaTime) {
    if (IsRunning()) Change(std::max(_secondsRemaining - deltaTime, 0.0f));
}

/// The income changes when the bonus begins and when it ends.
void IncomeBonusService::Change(float seconds) {
    const float before = std::exchange(_secondsRemaining, seconds);
    if (_widget && seconds != before) seconds > 0 ? _widget->ShowRemainingTime(seconds) : _widget->HideRemainingTime();
    if (_balanceCalculator && (seconds > 0) != (before > 0)) _balanceCalculator->CalculateMoneyBalance();
}

} // namespace game
