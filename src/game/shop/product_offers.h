#pragma once

#include "engine/canvas/label.h"
#include "game/shop/shop_menu.h"

/// What the shop sells for money.
namespace game {

class ShopService;

/// A product of the store, with its price there.
class ShopElementWidget : public ShopOffer {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

protected:
    void InitializeInternal() override;
    void OnBuyButtonClicked();

    std::string sku;
    engine::Ref<engine::Label> gemsLabel, priceLabel;
    engine::Ref<ButtonBase> buyButton;
    engine::Injected<ShopService> shopService;
};

} // namespace game
