#include "game/money/money_utils.h"

#include <cmath>

#include "framework/text/amounts.h"

namespace game::MoneyUtils {
namespace {

/// An amount in millions, billions and so on shows only whole ones.
double UnitOf(double money) {
    double unit = money < 1e8 ? 1 : 1e6;
    while (unit > 1 && money / unit >= 1000) unit *= 1000;
    return unit;
}

template <class Show>
engine::Tween Count(engine::Label& label, double from, double to, float duration, Show show) {
    return engine::Animate(label, [from] { return from; }, show, to, duration).SetEase(engine::Ease::OutQuad);
}

} // namespace

std::string ToReadableMoney(double money) {
    const auto [number, unit] = ToShortNeverDecimalsInUnit(money);
    return number + unit;
}

std::string ToReadableMoneyDelta(double money) {
    return (money < 0 ? "" : "+") + ToReadableMoney(money);
}

std::string ToReadablePrice(double price) {
    constexpr double error = 0.01; // of a price that cards have changed
    const double unit = UnitOf(price);
    return ToReadableMoney(std::ceil((price - error) / unit) * unit);
}

std::string ToReadableFunds(double money) {
    const double unit = UnitOf(money);
    return ToReadableMoney(std::floor(money / unit) * unit);
}

engine::Tween DOMoney(engine::Label& label, double initialMoney, double targetMoney, float duration) {
    const auto show = [&label](double money) { label.SetText(ToReadableFunds(money)); };
    return Count(label, initialMoney, targetMoney, duration, show);
}

engine::Tween DOMoneyBalance(engine::Label& label, double initialMoney, double targetMoney,
                             const engine::Colour& possitiveColor, const engine::Colour& negativeColor,
                             float duration) {
    const auto show = [&label, possitiveColor, negativeColor](double money) {
        label.SetColour(money < 0 ? negativeColor : possitiveColor);
        label.SetText(ToReadableMoneyDelta(money));
    };
    return Count(label, initialMoney, targetMoney, duration, show);
}

} // namespace game::MoneyUtils
