#pragma once

#include <string>

/// Money as players read it.
namespace game::MoneyUtils {

/// "950", "12M"
std::string ToReadableMoney(double money);
/// The same with a plus, also for 0.
std::string ToReadableMoneyDelta(double money);

} // namespace game::MoneyUtils
