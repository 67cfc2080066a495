#include "game/money/money_button.h"

#include "game/money/money_service.h"
#include "game/money/money_utils.h"

namespace game {

const auto& moneyButton = engine::ComponentType::Of<MoneyButton>("MoneyButton");

void MoneyButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("priceLabel", priceLabel)("lackingPlate", lackingPlate);
}

void MoneyButton::SetPrice(double newPrice) {
    price = newPrice;
    priceLabel->SetText(MoneyUtils::ToReadablePrice(price));
    Refresh();
}

void MoneyButton::Refresh() {
    const bool isEnough = _moneyService->Money() >= price;
    SetInteractable(isEnough);
    if (lackingPlate) lackingPlate->SetEnabled(!isEnough);
}

} // namespace game
