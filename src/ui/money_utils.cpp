#include "ui/money_utils.h"

#include "kernel/text/amounts.h"

namespace game::MoneyUtils {

std::string ToReadableMoney(double money) {
    const auto [number, unit] = ToShortNeverDecimalsInUnit(money);
    return number + unit;
}

std::string ToReadableMoneyDelta(double money) {
    return (money < 0 ? "" : "+") + ToReadableMoney(money);
}

} // namespace game::MoneyUtils
