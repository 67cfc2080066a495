#pragma once

#include "engine/canvas/label.h"
#include "game/adverts/video_button.h"
#include "game/shop/shop_menu.h"

/// What the shop sells for money.
namespace game {

class ShopAvailability;
class ShopService;
struct ISpecialWorkersSystem;

/// What the staff in a pack brings. It is gone when that is nothing.
class ShopElementFeature final : public engine::Component {
public:
    void SetData(int income, int hoursAway);
    void List(engine::Fields& f) override;

private:
    std::string resourceType; ///< "income": per cent of it; else hours away
    engine::Ref<engine::Label> valueLabel, unitsLabel;
};

/// A product of the store, with its price there. It is gone when it can't be bought any more.
class ShopElementWidget : public ShopOffer {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

protected:
    void InitializeInternal() override;
    void ShowPrice();
    void ShowStaff();
    void OnBuyButtonClicked();

    std::string sku;
    engine::Ref<engine::Label> gemsLabel, priceLabel;
    engine::Ref<engine::SceneObject> staff; // of a pack, each named after their worker
    engine::Ref<ButtonBase> buyButton;
    engine::Injected<ShopAvailability> _availability;
    engine::Injected<ShopService> _shopService;
    engine::Injected<ISpecialWorkersSystem> _specialWorkers;
};

/// Ends all adverts. It stands wherever a video is offered, too, and goes as soon as there are no more.
class NoAdsOfferWidget final : public ShopElementWidget {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnAdverts(const AdvertsBusEvent&) { Refresh(); }

    engine::Ref<engine::Label> messageLabel; // may be missing
    engine::Injected<IVideoService> _videoService;
};

/// Somebody who can be hired. Whoever is hired stays in the shop, with a tick.
class ShopElementSpecialWorkerWidget final : public ShopElementWidget {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    std::string specialWorkerId;
    engine::Ref<engine::Label> nameLabel, descriptionLabel, bonusLabel, bonusValueLabel;
    engine::Ref<engine::SceneObject> purchasedArea, notPurchasedArea;
    std::optional<bool> isHired; // as shown
};

} // namespace game
