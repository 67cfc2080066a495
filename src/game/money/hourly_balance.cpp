#include "game/money/hourly_balance.h"

#include <algorithm>

#include "engine/base/log.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events.h"
#include "game/money/income_bonus.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zone_controller.h"

namespace game {

float MoneyMultiplierService::CalculateMultiplier() {
    // They don't add up, but whoever hires somebody never earns less than before.
    return _multiplier = IsBonusOfUse() ? std::max(CalculateLastingMultiplier(), _incomeBonusService->Multiplier())
                                        : CalculateLastingMultiplier();
}

float MoneyMultiplierService::CalculateLastingMultiplier() const {
    return CalculateLastingMultiplier(_citySystem ? _citySystem->CurrentCity() : nullptr);
}

float MoneyMultiplierService::CalculateLastingMultiplier(const CityController* city) const {
    float multiplier = city && _rotatingEvents && _rotatingEvents->KeyWorksIn(*city) ? 2 : 1;
    if (_specialWorkers)
        for (const SpecialWorkerModel& worker : _specialWorkers->SpecialWorkers())
            if (city ? worker.WorksIn(*city) : worker.isUnlocked) multiplier += worker.moneyMultiplier - 1;
    return multiplier;
}

bool MoneyMultiplierService::IsBonusOfUse() const {
    const bool isAtHome = !_citySystem || !_citySystem->IsInEventCity();
    return isAtHome && _incomeBonusService && _incomeBonusService->FullMultiplier() > CalculateLastingMultiplier();
}

double MoneyBalanceCalculatorService::CalculateMoneyIncome() {
    return _income = CalculateTownIncome() + SumOfZones(&ZoneMoneySubController::CalculateMoneyGenerated);
}

double MoneyBalanceCalculatorService::CalculateTownIncome() const {
    const CityController* city = _citySystem ? _citySystem->CurrentCity() : nullptr;
    return city ? city->money.CalculateBaseIncome() : 0;
}

double MoneyBalanceCalculatorService::CalculateMoneySpent() {
    return _expenses = SumOfZones(&ZoneMoneySubController::CalculateMoneySpend);
}

double MoneyBalanceCalculatorService::SumOfZones(double (ZoneMoneySubController::*amount)(int) const) const {
    const CityController* city = _citySystem ? _citySystem->CurrentCity() : nullptr;
    if (!city) {
        engine::log::Info("Can't access to the zones of the current city."); // so it is between two cities
        return 0;
    }
    double sum = 0;
    for (const auto* zone : city->zones.Zones()) sum += (zone->money.*amount)(zone->model.level);
    return sum;
}

double MoneyBalanceCalculatorService::CalculateMoneyBalance() {
    _multiplierService->CalculateMultiplier();
    CalculateMoneyIncome();
    CalculateMoneySpent();
    _messageBus->Notify(MoneyBalanceEvent{.balance = MoneyBalance()});
    return MoneyBalance();
}

} // namespace game
