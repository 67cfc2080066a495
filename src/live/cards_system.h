#pragma once

#include <string_view>

namespace game {

/// What the player's cards are good for.
struct ICardsSystem {
    virtual ~ICardsSystem() = default;
    /// What all unlocked cards of a type give together, in per cent.
    virtual float SumBonuses(std::string_view cardType) const = 0;
};

} // namespace game
