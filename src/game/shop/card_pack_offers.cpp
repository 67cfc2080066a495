#include "game/shop/card_pack_offers.h"

#include <numeric>

#include "engine/base/log.h"
#include "engine/text/localization.h"
#include "framework/assets/assets.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "game/analytics/once.h"
#include "game/cards/card_packs.h"
#include "game/events/event_summary_menu.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<CardPackWidget>("CardPackWidget"),
    &ComponentType::Of<ShopEventGachaWidget>("ShopEventGachaWidget"),
    &ComponentType::Of<ShopGachaDetailRarityAmountWidget>("ShopGachaDetailRarityAmountWidget"),
    &ComponentType::Of<ShopGachaDetailMenu>("ShopGachaDetailMenu"),
};

} // namespace

// In the shop

void CardPackWidget::List(engine::Fields& f) {
    f("spinId", spinId)("detailButton", detailButton)("buyButton", buyButton)("priceLabel", priceLabel);
}

const GachaSpinStaticModel* CardPackWidget::Spin() const {
    return _gameStaticModel->spins.Find(spinId);
}

bool CardPackWidget::CanBePaid() const {
    return Spin() && _gemsService->HasEnoughtGems(Spin()->amount);
}

void CardPackWidget::InitializeInternal() {
    Use(*detailButton, On<&CardPackWidget::OnDetailButtonClicked>(*this));
    Use(*buyButton, On<&CardPackWidget::OnBuyButtonClicked>(*this));
    if (!Spin()) engine::log::Error("Failed to setup widget for gacha spin {}", spinId);
    Host().SetActive(Spin() != nullptr);
    if (Spin()) priceLabel->SetText(ToDotSeparated(Spin()->amount, "N0"));
}

void CardPackWidget::Refresh() {
    buyButton->SetInteractable(CanBePaid());
}

void CardPackWidget::OnDetailButtonClicked() {
    _gachaDetailMenuController->ShowMenu(*Spin()).Detach();
}

void ShopEventGachaWidget::List(engine::Fields& f) {
    CardPackWidget::List(f);
    f("timeLeftLabel", timeLeftLabel)("messageLabel", messageLabel);
}

void ShopEventGachaWidget::Refresh() {
    const RotatingEventController* event =
        _rotatingEvents && _rotatingEvents->IsEventActive() ? _rotatingEvents->CurrentEvent() : nullptr;
    const bool isOnSale = Spin() && event && !event->IsAlmostOver();
    Host().SetActive(isOnSale);
    if (!isOnSale) return;
    constexpr int parts = 2;
    timeLeftLabel->SetText(ToShortReadableTime(event->TimeToFinish(), parts));
    messageLabel->SetText(
        Text(_rotatingEvents->HasEventMasterKey() ? "UI_KEY_OWNED_MESSAGE" : "UI_KEY_INSIDE_MESSAGE"));
    CardPackWidget::Refresh();
}

void ShopEventGachaWidget::OnDetailButtonClicked() {
    _boosterInfoMenuController->ShowMenu().Detach();
}

/// A second tap buys no second one.
void ShopEventGachaWidget::OnBuyButtonClicked() {
    if (CanBePaid() && !purchase.IsRunning()) purchase = Buy();
}

engine::Flow<> ShopEventGachaWidget::Buy() {
    co_await _cardPacksOpenerService->OpenCardsPack(spinId);
    if (const RotatingEventController* event = _rotatingEvents->CurrentEvent())
        SendOnce(*_analyticsProvider, "RotatingEvent/Progress/GoldItem/HasTried" + event->UniqueId(),
                 DesignEvent("HasTried", {}, {"RotatingEvent", "Progress", "GoldItem"}));
    Refresh();
}

// What is in a pack

void ShopGachaDetailRarityAmountWidget::SetData(int amount) {
    Host().SetActive(amount > 0);
    amountLabel->SetText(fmt::format("x{}", amount));
}

void ShopGachaDetailMenu::List(engine::Fields& f) {
    Popup::List(f);
    f("icon", icon)("cardsCountLabel", cardsCountLabel)("priceLabel", priceLabel);
    f("rareWidget", rareWidget)("epicWidget", epicWidget)("legendaryWidget", legendaryWidget)("buyButton", buyButton);
}

void ShopGachaDetailMenu::InitializeInternal() {
    Use(*buyButton, On<&ShopGachaDetailMenu::OnBuyButtonClicked>(*this));
}

void ShopGachaDetailMenu::SetData(const GachaSpinStaticModel& shown) {
    spin = &shown;
    const std::vector<int>& amounts = spin->amount_by_rarity;
    const auto amountOf = [&amounts](size_t rarity) { return rarity < amounts.size() ? amounts[rarity] : 0; };
    Popup::SetData(Text("UI_" + spin->id), "");
    icon->SetSprite(_assetProvider->ProvideResourceByName("icon_" + spin->gacha));
    cardsCountLabel->SetText(fmt::format("x{}", std::reduce(amounts.begin(), amounts.end(), int64_t{0})));
    priceLabel->SetText(ToDotSeparated(spin->amount, "N0"));
    rareWidget->SetData(amountOf(1));
    epicWidget->SetData(amountOf(2));
    legendaryWidget->SetData(amountOf(3));
}

void ShopGachaDetailMenu::Refresh() {
    if (spin) buyButton->SetInteractable(_gemsService->HasEnoughtGems(spin->amount));
}

/// A second tap buys no second one.
void ShopGachaDetailMenu::OnBuyButtonClicked() {
    if (_gemsService->HasEnoughtGems(spin->amount) && !purchase.IsRunning()) purchase = Buy();
}

engine::Flow<> ShopGachaDetailMenu::Buy() {
    co_await _cardPacksOpenerService->OpenCardsPack(spin->id);
    Refresh();
}

} // namespace game
