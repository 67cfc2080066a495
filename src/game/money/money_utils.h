#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "engine/tween/tween.h"

/// Money as players read it.
namespace game::MoneyUtils {

/// "950", "12M"
std::string ToReadableMoney(double money);
/// The same with a plus, also for 0.
std::string ToReadableMoneyDelta(double money);
/// Rounded up, as the money in hand is rounded down: whoever reads that they have enough does have it.
std::string ToReadablePrice(double price);
std::string ToReadableFunds(double money);

/// Counts the money in hand from one amount to the other, fast first.
engine::Tween DOMoney(engine::Label& label, double initialMoney, double targetMoney, float duration);
/// The same for a balance, with a sign and in the colour that goes with it.
engine::Tween DOMoneyBalance(engine::Label& label, double initialMoney, double targetMoney,
                             const engine::Colour& possitiveColor, const engine::Colour& negativeColor, float duration);

} // namespace game::MoneyUtils
