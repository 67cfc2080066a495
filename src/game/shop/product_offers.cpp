#include "game/shop/product_offers.h"

#include "framework/text/amounts.h"
#include "framework/ui/parts/button.h"
#include "game/shop/native_in_apps.h"
#include "game/shop/shop_service.h"

namespace game {

using engine::On;

const auto& shopElementWidget = engine::ComponentType::Of<ShopElementWidget>("ShopElementWidget");

void ShopElementWidget::List(engine::Fields& f) {
    f("sku", sku)("gemsLabel", gemsLabel)("priceLabel", priceLabel)("buyButton", buyButton);
}

void ShopElementWidget::InitializeInternal() {
    Use(*buyButton, On<&ShopElementWidget::OnBuyButtonClicked>(*this));
}

void ShopElementWidget::Refresh() {
    const NativeInApp* product = shopService->FindInApp(sku);
    buyButton->SetInteractable(product != nullptr);
    if (product) priceLabel->SetText(product->DisplayedPrice());
    if (gemsLabel) gemsLabel->SetText(ToDotSeparated(shopService->GemsReward(sku), "N0"));
}

void ShopElementWidget::OnBuyButtonClicked() {
    shopService->Purchase(sku);
}

} // namespace game
