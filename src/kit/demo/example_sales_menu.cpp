#include "kit/demo/example_sales_menu.h"

#include "framework/ui/menu/ui_animations.h"

namespace game::kit {
namespace {

const auto saleButton = engine::ComponentType::Of<SaleButton>("SaleButton");
const auto salesMenu = engine::ComponentType::Of<ExampleSalesMenu>("ExampleSalesMenu");

} // namespace

// SaleButton

void SaleButton::List(engine::Fields& f) {
    f("label", _label)("normalSprite", _normalSprite)("successSprite", _successSprite)("errorSprite", _errorSprite);
}

void SaleButton::OnAwake() {
    Host().Need<engine::Button>().clicked.Add(engine::On<&SaleButton::OnClick>(*this));
}

void SaleButton::AssociateWith(const std::string& saleId) {
    _saleId = saleId;
    _label->SetText(saleId);
    Host().Need<engine::Button>().interactable = true;
}

void SaleButton::Clean() {
    _saleId.clear();
    Host().Need<engine::Button>().interactable = true;
    Host().Need<engine::Image>().SetSprite(_normalSprite);
}

void SaleButton::OnClick() {
    const auto all = Host().Parent()->AllBelow<SaleButton>(engine::Include::Inactive);
    if (!_saleId.empty() && std::ranges::none_of(all, &SaleButton::_isBuying)) Buy().Detach();
}

/// The purchase goes on without this button, which may have got another sale by its end.
engine::Flow<> SaleButton::Buy() {
    const std::string saleId = _saleId;
    engine::Flow<bool> purchase = _sales->Purchase(saleId);
    _isBuying = true;
    const bool isBought = co_await purchase;
    _isBuying = false;
    if (_saleId == saleId) {
        Host().Need<engine::Button>().interactable = false;
        Host().Need<engine::Image>().SetSprite(isBought ? _successSprite : _errorSprite);
    }
    _messageBus->Notify(SaleCompletedEvent());
}

// ExampleSalesMenu

void ExampleSalesMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("salesContainer", _salesContainer)("saleButton", _saleButton);
}

void ExampleSalesMenu::InitializeInternal() {
    Subscribe(engine::On<&ExampleSalesMenu::OnSalePurchased>(*this));
    _saleButtonPool.emplace(_saleButton, *_salesContainer, 0);
}

void ExampleSalesMenu::DisposeInternal() {
    _saleButtonPool.reset();
    _buttons.clear();
}

engine::Tween ExampleSalesMenu::ShowInternal() {
    return UIAnimations::AppearVertical(Group(), -200, 0);
}

engine::Tween ExampleSalesMenu::HideInternal() {
    return UIAnimations::DisappearVertical(Group(), 0, -200);
}

void ExampleSalesMenu::RefreshSalesButtons(bool removePrevious) {
    if (removePrevious)
        for (const auto& button : std::exchange(_buttons, {})) {
            button->Clean();
            _saleButtonPool->Despawn(*button);
        }
    for (const Sale& sale : *_sales) {
        SaleButton& button = _saleButtonPool->Spawn();
        button.AssociateWith(sale.data.id);
        _buttons.emplace_back(&button);
    }
}

} // namespace game::kit
