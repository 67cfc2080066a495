#pragma once

#include "engine/inject/container.h"

namespace game {

class MoneyMultiplierService;
class ZoneQuillanController;
struct ICardsSystem;

/// What a zone costs and earns at a level.
class ZoneMoneySubController {
public:
    explicit ZoneMoneySubController(ZoneQuillanController& zone) : zone(zone) {}

    /// To raise it to this level from the one below.
    double CalculateBuildCost(int level) const;

    // In a game hour

    double CalculateMoneyGenerated(int level) const;
    /// Of those who work there today.
    double CalculateSalaries() const;
    /// With these salaries, whatever the level.
    double CalculateMoneySpend(int level) const;

private:
    /// The share that is still to be paid with the cards of a type; without a type all of it.
    double Reduced(std::string_view cardType) const;

    ZoneQuillanController& zone;
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
    engine::Injected<ICardsSystem> _cardsSystem;
};

} // namespace game
