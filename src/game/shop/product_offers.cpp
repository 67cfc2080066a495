#include "game/shop/product_offers.h"

#include <algorithm>
#include <cmath>

#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "engine/world/particles.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "framework/ui/parts/button.h"
#include "game/shop/native_in_apps.h"
#include "game/shop/shop_availability.h"
#include "game/shop/shop_service.h"
#include "game/special_workers/special_workers_system.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<ShopElementFeature>("ShopElementFeature"),
    &ComponentType::Of<ShopElementWidget>("ShopElementWidget"),
    &ComponentType::Of<NoAdsOfferWidget>("NoAdsOfferWidget"),
    &ComponentType::Of<ShopElementSpecialWorkerWidget>("ShopElementSpecialWorkerWidget"),
};

} // namespace

// ShopElementFeature

void ShopElementFeature::List(engine::Fields& f) {
    f("resourceType", resourceType)("valueLabel", valueLabel)("unitsLabel", unitsLabel);
}

void ShopElementFeature::SetData(int income, int hoursAway) {
    const bool isIncome = resourceType == "income";
    const int amount = isIncome ? income : hoursAway;
    Host().SetActive(amount > 0);
    valueLabel->SetText(isIncome ? engine::FillText("+{0}%", amount) : "");
    unitsLabel->SetText(isIncome ? Text("UI_INCOME") : engine::FillText(Text("UI_OFFLINE_COLOR_FORMAT"), amount));
}

// ShopElementWidget

void ShopElementWidget::List(engine::Fields& f) {
    f("sku", sku)("staff", staff)("gemsLabel", gemsLabel)("priceLabel", priceLabel)("buyButton", buyButton);
}

void ShopElementWidget::InitializeInternal() {
    Use(*buyButton, On<&ShopElementWidget::OnBuyButtonClicked>(*this));
}

void ShopElementWidget::Refresh() {
    Host().SetActive(_availability->IsAvailable(sku));
    ShowPrice();
    if (gemsLabel) gemsLabel->SetText(ToDotSeparated(_shopService->GemsReward(sku), "N0"));
    if (staff) ShowStaff();
}

/// Nobody is hired twice, so only the others bring something.
void ShopElementWidget::ShowStaff() {
    int income = 0, hoursAway = 0;
    for (const SpecialWorkerModel& worker : _specialWorkers->SpecialWorkers()) {
        const engine::SceneObject* face = staff->Find(worker.staticModel.id, engine::Include::Inactive);
        if (!face) continue;
        face->Find("Hired", engine::Include::Inactive)->SetActive(worker.isUnlocked);
        if (worker.isUnlocked) continue;
        income += static_cast<int>(std::lround(100 * (worker.moneyMultiplier - 1)));
        hoursAway += worker.offlineHours;
    }
    for (ShopElementFeature* feature : Host().AllBelow<ShopElementFeature>(engine::Include::Inactive))
        feature->SetData(income, hoursAway);
}

void ShopElementWidget::ShowPrice() {
    const NativeInApp* product = _shopService->FindInApp(sku);
    buyButton->SetInteractable(_availability->IsAvailable(sku));
    if (product) priceLabel->SetText(product->DisplayedPrice());
    if (priceLabel->Text().empty()) priceLabel->SetText("…"); // whoever taps without a store is told so
}

void ShopElementWidget::OnBuyButtonClicked() {
    _shopService->Purchase(sku);
}

void NoAdsOfferWidget::List(engine::Fields& f) {
    ShopElementWidget::List(f);
    f("messageLabel", messageLabel);
}

void NoAdsOfferWidget::Refresh() {
    ShopElementWidget::Refresh();
    // The shop opens here by itself, and so says why.
    if (messageLabel)
        messageLabel->SetText(engine::FillText(Text("UI_NO_ADS_MESSAGE"), _videoService->TotalVideosWatched()));
}

void NoAdsOfferWidget::InitializeInternal() {
    ShopElementWidget::InitializeInternal();
    Subscribe(On<&NoAdsOfferWidget::OnAdverts>(*this));
    Refresh();
}

// ShopElementSpecialWorkerWidget

void ShopElementSpecialWorkerWidget::List(engine::Fields& f) {
    ShopElementWidget::List(f);
    f("specialWorkerId", specialWorkerId)("nameLabel", nameLabel)("descriptionLabel", descriptionLabel);
    f("bonusLabel", bonusLabel)("bonusValueLabel", bonusValueLabel)("purchasedArea", purchasedArea);
    f("notPurchasedArea", notPurchasedArea);
}

void ShopElementSpecialWorkerWidget::Refresh() {
    ShowPrice();
    const auto& workers = _specialWorkers->SpecialWorkers();
    const auto worker =
        std::ranges::find(workers, specialWorkerId, [](const auto& each) { return each.staticModel.id; });
    if (worker == workers.end()) return;
    nameLabel->SetText(Text("SHOP_" + specialWorkerId + "_NAME", "SHOP"));
    descriptionLabel->SetText(Text("SHOP_" + specialWorkerId + "_DESCRIPTION", "SHOP"));
    const bool isForTime = worker->offlineHours > 0;
    bonusLabel->SetText(Text(isForTime ? "UI_CURRENT_OFFLINE_LIMIT" : "UI_EXTRA_EARNINGS_COUNT"));
    bonusValueLabel->SetText(isForTime ? "+" + ToShortReadableTime(worker->offlineHours * 3600)
                                       : engine::FillText("+{0:P0}", worker->moneyMultiplier - 1));
    purchasedArea->SetActive(worker->isUnlocked);
    notPurchasedArea->SetActive(!worker->isUnlocked);
    auto* burst = purchasedArea->GetBelow<engine::Particles>(); // none as long as it is out of sight
    if (burst && worker->isUnlocked && isHired == false) burst->Play();
    isHired = worker->isUnlocked;
}

} // namespace game
