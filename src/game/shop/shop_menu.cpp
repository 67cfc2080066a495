#include "game/shop/shop_menu.h"

#include <algorithm>
#include <cmath>

#include "engine/inject/installer.h"
#include "engine/text/numbers.h"
#include "framework/text/durations.h"
#include "framework/ui/parts/toggles.h"
#include "game/adverts/video_button.h"
#include "game/away/away_service.h"
#include "game/city/city_system.h"
#include "game/money/hourly_balance.h"
#include "game/shop/card_pack_offers.h"

namespace game {

using engine::On;

const auto& shopMenu = engine::ComponentType::Of<ShopMenu>("ShopMenu");
const auto& opensShop = engine::ComponentType::Of<OpensShop>("OpensShop");

const engine::Installer installer("ShopGameInstaller", [](engine::Container& container) {
    BindMenu<ShopMenu, ShopMenuController>(container);
    BindMenu<ShopGachaDetailMenu, ShopGachaDetailMenuController>(container);
});

void ShopMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("offlineLimitLabel", offlineLimitLabel)("incomeBonusLabel", incomeBonusLabel)("scrollView", scrollView);
    f("staffNotes", staffNotes)("tabs", tabs);
}

void ShopMenu::InitializeInternal() {
    for (ShopOffer* offer : Host().AllBelow<ShopOffer>(engine::Include::Inactive)) {
        offers.emplace_back(offer);
        offer->Initialize();
    }
    for (OpensShop* button : tabs->Host().AllBelow<OpensShop>(engine::Include::Inactive)) {
        sectionButtons.emplace_back(button);
        button->Initialize();
    }
    tabs->Initialize();
    Subscribe(On<&ShopMenu::OnNews<GemsBusEvent>>(*this));
    Subscribe(On<&ShopMenu::OnNews<AdvertsBusEvent>>(*this)); // staff was hired
}

void ShopMenu::DisposeInternal() {
    scrolling.Kill();
    tabs->Dispose();
    for (const auto& button : std::exchange(sectionButtons, {})) button->Dispose();
    for (const auto& offer : std::exchange(offers, {})) offer->Dispose();
}

void ShopMenu::Refresh() {
    offlineLimitLabel->SetText(
        _awayService->HasUnlimitedTime() ? "∞" : ToShortReadableTime(_awayService->CalculateTimeAwayLimit()));
    incomeBonusLabel->SetText(engine::FillText("+{0:P0}", _moneyMultiplierService->CalculateMultiplier() - 1));
    for (const auto& note : staffNotes) note->SetActive(_citySystem->IsInEventCity());
    for (const auto& offer : offers) offer->Refresh();
    for (const auto& section : scrollView->content->Host().Children()) {
        const auto inside = section->AllBelow<ShopOffer>(engine::Include::Inactive);
        const auto isOnSale = [](const ShopOffer* offer) { return offer->Host().IsActiveSelf(); };
        if (!inside.empty()) section->SetActive(std::ranges::any_of(inside, isOnSale));
    }
    for (const auto& button : sectionButtons) button->Host().SetActive(FindSection(button->Section())->IsActiveSelf());
}

// Its sections

engine::SceneObject* ShopMenu::FindSection(std::string_view name) const {
    for (const auto& section : scrollView->content->Host().Children()) // offers may contain things of the same name
        if (section->Name() == name) return &*section;
    return nullptr;
}

void ShopMenu::FocusOn(std::string_view section) {
    savedFocus = engine::Ref(FindSection(section));
}

void ShopMenu::Center(const engine::SceneObject& section) {
    scrollView->Center(*section.GetRect());
    const float cut = (section.GetRect()->Size().y - scrollView->GetRect().Size().y) / 2;
    const glm::vec2 offset = scrollView->Offset();
    if (cut > 0) scrollView->SetOffset({offset.x, std::max(offset.y - cut, 0.0f)});
}

void ShopMenu::ScrollTo(std::string_view section) {
    const engine::SceneObject* wanted = FindSection(section);
    if (!wanted || !wanted->IsActiveSelf()) return;
    scrolling.Kill();
    const glm::vec2 start = scrollView->Offset();
    Center(*wanted);
    const glm::vec2 end = scrollView->Offset();
    scrollView->SetOffset(start);
    scrolling = engine::Animate(*scrollView, &engine::ScrollView::Offset, &engine::ScrollView::SetOffset, end, 0.5f)
                    .SetEase(engine::Ease::OutBack);
}

/// Selects the tab of the section that is nearest to the middle.
void ShopMenu::TickInternal(float) {
    if (scrolling.IsActive()) return;
    const auto isFar = [this](const engine::Ref<OpensShop>& button) {
        const auto view = scrollView->GetRect().Corners();
        const auto section = FindSection(button->Section())->GetRect()->Corners();
        const float way = std::abs(section[0].y + section[2].y - view[0].y - view[2].y) / 2;
        return button->Host().IsActiveSelf() ? way - std::abs(section[0].y - section[2].y) / 2 : INFINITY;
    };
    const auto seen = std::ranges::min_element(sectionButtons, {}, isFar);
    const int index = static_cast<int>(seen - sectionButtons.begin());
    if (index != tabs->SelectedTabButtonIndex()) tabs->Select(index);
}

void ShopMenu::PreShow() {
    if (savedFocus && savedFocus->IsActiveSelf()) Center(*savedFocus);
}

engine::Flow<> ShopMenuController::ShowSection(std::string section) {
    if (_uiSystem->IsOnStack(*_menu)) {
        _menu->ScrollTo(section);
        co_return;
    }
    _menu->FocusOn(section);
    co_await ShowMenu();
}

void OpensShop::InitializeInternal() {
    Use(Host().Need<ButtonBase>(), On<&OpensShop::Open>(*this));
}

} // namespace game
