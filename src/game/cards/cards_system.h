#pragma once

#include <string_view>

namespace game {

/// What the player's cards are good for.
struct ICardsSystem {
    virtual ~ICardsSystem() = default;
    /// What all unlocked cards of a type give together, in per cent.
    virtual float SumBonuses(std::string_view cardType) const = 0;
    /// What one card gives by its level; 0 if it is locked.
    virtual float Bonus(std::string_view cardId) const = 0;
};

} // namespace game
