#include "game/shop/shop_menu.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/text/numbers.h"
#include "framework/text/durations.h"
#include "game/away/away_service.h"
#include "game/money/hourly_balance.h"
#include "game/shop/card_pack_offers.h"

namespace game {

using engine::On;

const auto& shopMenu = engine::ComponentType::Of<ShopMenu>("ShopMenu");
const auto& opensShop = engine::ComponentType::Of<OpensShop>("OpensShop");

const engine::Installer installer("ShopGameInstaller", [](engine::Container& container) {
    BindMenu<ShopMenu, ShopMenuController, ITimeShop>(container);
    BindMenu<ShopGachaDetailMenu, ShopGachaDetailMenuController>(container);
});

void ShopMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("offlineLimitLabel", offlineLimitLabel)("incomeBonusLabel", incomeBonusLabel)("scrollView", scrollView);
}

void ShopMenu::InitializeInternal() {
    for (ShopOffer* offer : Host().AllBelow<ShopOffer>(engine::Include::Inactive)) {
        offers.emplace_back(offer);
        offer->Initialize();
    }
}

void ShopMenu::DisposeInternal() {
    for (const auto& offer : std::exchange(offers, {})) offer->Dispose();
}

void ShopMenu::SubscribeToEventsInternal() {
    messageBus->Subscribe(On<&ShopMenu::OnNews<SecondElapsedEvent>>(*this));
    messageBus->Subscribe(On<&ShopMenu::OnNews<GemsBusEvent>>(*this));
}

void ShopMenu::UnSubscribeToEventsInternal() {
    messageBus->UnSubscribe(On<&ShopMenu::OnNews<SecondElapsedEvent>>(*this));
    messageBus->UnSubscribe(On<&ShopMenu::OnNews<GemsBusEvent>>(*this));
}

void ShopMenu::Refresh() {
    offlineLimitLabel->SetText(
        awayService->HasUnlimitedTime() ? "∞" : ToShortReadableTime(awayService->CalculateTimeAwayLimit()));
    incomeBonusLabel->SetText(engine::FillText("+{0:P0}", moneyMultiplierService->CalculateMultiplier() - 1));
    for (const auto& offer : offers) offer->Refresh();
    for (const auto& section : scrollView->content->Host().Children()) {
        const auto inside = section->AllBelow<ShopOffer>(engine::Include::Inactive);
        const auto isOnSale = [](const ShopOffer* offer) { return offer->Host().IsActiveSelf(); };
        if (!inside.empty()) section->SetActive(std::ranges::any_of(inside, isOnSale));
    }
}

void ShopMenu::FocusOn(std::string_view section) {
    for (const auto& each : scrollView->content->Host().Children()) // offers may contain things of the same name
        if (each->Name() == section) savedFocus = engine::Ref(*each);
}

void ShopMenu::PreShow() {
    Refresh();
    if (savedFocus && savedFocus->IsActiveSelf()) scrollView->Center(*savedFocus->GetRect());
}

engine::Flow<> ShopMenuController::ShowSection(std::string section) {
    menu->FocusOn(section);
    return ShowMenu();
}

void OpensShop::InitializeInternal() {
    Use(Host().Need<ButtonBase>(), On<&OpensShop::Open>(*this));
}

} // namespace game
