#pragma once

#include "engine/canvas/label.h"
#include "framework/ui/parts/button.h"

namespace game {

class MoneyService;

/// Buys something for money. It can be used while there is enough, else its price stands on red; its owner refreshes it
/// when the money changes.
class MoneyButton final : public ButtonBase {
public:
    void SetPrice(double newPrice);
    void Refresh();

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Label> priceLabel;
    engine::Ref<engine::Image> lackingPlate; // may be missing
    engine::Injected<MoneyService> _moneyService;
    double price = 0;
};

} // namespace game
