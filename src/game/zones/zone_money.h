#pragma once

#include "engine/inject/container.h"

namespace game {

class MoneyMultiplierService;
class ZoneQuillanController;

/// What a zone costs and earns at a level.
class ZoneMoneySubController {
public:
    explicit ZoneMoneySubController(ZoneQuillanController& zone) : zone(zone) {}

    /// To raise it to this level from the one below.
    double CalculateBuildCost(int level) const;

    // A game hour

    double CalculateMoneyGenerated(int level) const;
    double CalculateMoneySpend(int level) const;

private:
    ZoneQuillanController& zone;
    engine::MaybeInjected<MoneyMultiplierService> moneyMultiplierService;
};

} // namespace game
