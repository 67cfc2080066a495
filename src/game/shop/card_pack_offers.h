#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "framework/ui/menu/popups.h"
#include "game/shop/shop_menu.h"

/// Packs of cards, which are sold for gems.
namespace game {

class CardPacksOpenerService;
class EventBoosterInfoMenuController;
class QuillanGameStaticModel;
class ShopGachaDetailMenuController;
struct GachaSpinStaticModel;
struct IAnalyticsProvider;
struct IAssetProvider;
struct IRotatingEventsService;

/// A pack on sale, with its price. A tap tells what is in it.
class CardPackWidget : public ShopOffer {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

protected:
    void InitializeInternal() override;
    virtual void OnDetailButtonClicked();
    virtual void OnBuyButtonClicked() { OnDetailButtonClicked(); }

    const GachaSpinStaticModel* Spin() const;
    bool CanBePaid() const;

    std::string spinId;
    engine::Ref<ButtonBase> detailButton, buyButton;
    engine::Ref<engine::Label> priceLabel;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<IGemsService> _gemsService;
    engine::Injected<ShopGachaDetailMenuController> _gachaDetailMenuController;
};

/// The pack of the live event, which is bought at once. It is there as long as the event, but for its last minutes.
class ShopEventGachaWidget final : public CardPackWidget {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    void OnDetailButtonClicked() override;
    void OnBuyButtonClicked() override;
    engine::Flow<> Buy();

    engine::Ref<engine::Label> timeLeftLabel, messageLabel;
    engine::Flow<> purchase;
    engine::Injected<CardPacksOpenerService> _cardPacksOpenerService;
    engine::Injected<EventBoosterInfoMenuController> _boosterInfoMenuController;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::MaybeInjected<IRotatingEventsService> _rotatingEvents;
};

/// At least so many cards of a rarity are in the pack.
class ShopGachaDetailRarityAmountWidget final : public engine::Component {
public:
    /// Hidden for none.
    void SetData(int amount);
    void List(engine::Fields& f) override { f("amountLabel", amountLabel); }

private:
    engine::Ref<engine::Label> amountLabel;
};

/// What is in a pack, and the button that buys it.
class ShopGachaDetailMenu final : public Popup {
public:
    void SetData(const GachaSpinStaticModel& spin);
    void Refresh() override;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnBuyButtonClicked();
    engine::Flow<> Buy();

    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> cardsCountLabel, priceLabel;
    engine::Ref<ShopGachaDetailRarityAmountWidget> rareWidget, epicWidget, legendaryWidget;
    engine::Ref<ButtonBase> buyButton;

    const GachaSpinStaticModel* spin = nullptr;
    engine::Flow<> purchase;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<IGemsService> _gemsService;
    engine::Injected<CardPacksOpenerService> _cardPacksOpenerService;
};

class ShopGachaDetailMenuController final : public MenuController<ShopGachaDetailMenu> {
public:
    engine::Flow<> ShowMenu(const GachaSpinStaticModel& spin) { return ShowMenuWith(std::cref(spin)); }
};

} // namespace game
