#include "game/station/zone_money.h"

#include "game/cards/cards_system.h"
#include "game/money/hourly_balance.h"
#include "game/station/zone_cells.h"

namespace game {
namespace {

/// The cards that make a category cheaper.
std::string_view CostReduction(ZoneCategory category) {
    switch (category) {
        case ZoneCategory::Logistic:
            return "COSTS_REDUCTION_LOGISTIC";
        case ZoneCategory::Resources:
            return "COSTS_REDUCTION_RESOURCES";
        case ZoneCategory::Investigation:
            return "COSTS_REDUCTION_INVESTIGATION";
        case ZoneCategory::Arrest:
            return "COSTS_REDUCTION_ARREST";
        default:
            return {};
    }
}

} // namespace

double ZoneMoneySubController::Reduced(std::string_view cardType) const {
    return cardType.empty() ? 1 : 1 - double{_cardsSystem->SumBonuses(cardType)} / 100;
}

double ZoneMoneySubController::CalculateBuildCost(int level) const {
    return zone.model.GetMoneyCost(level) * Reduced(CostReduction(zone.Category()));
}

double ZoneMoneySubController::CalculateMoneyGenerated(int level) const {
    const auto* cell = dynamic_cast<const ZoneCellController*>(&zone);
    const double money = cell ? cell->CalculateMoneyGenerated() : zone.model.GetMoneyGenerated(level);
    return money * _moneyMultiplierService->Multiplier();
}

double ZoneMoneySubController::CalculateSalaries() const {
    const double salaries = zone.workers.CalculateMoneySpentInSalaries();
    return salaries > 0 ? salaries * Reduced("SALARY_REDUCTION") : 0; // most zones pay none
}

double ZoneMoneySubController::CalculateMoneySpend(int level) const {
    const bool isGenerator = zone.model.GetEnergyGenerated(level) > 0;
    const double upkeep = zone.model.GetMoneyConsumed(level) * Reduced(isGenerator ? "ELECTRIC_BILL_REDUCTION" : "");
    return CalculateSalaries() + upkeep;
}

} // namespace game
