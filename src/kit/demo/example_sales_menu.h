#pragma once

#include <optional>

#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "framework/ui/menu/menu.h"
#include "framework/views/pools.h"
#include "kit/sales/sales.h"

namespace game::kit {

/// Buys a sale, once. Its picture tells how that ended. While a sale is being paid, no other button reacts either.
class SaleButton final : public engine::Component {
public:
    /// An attempt is over, either way.
    struct SaleCompletedEvent : IMessageBusEvent {};

    void AssociateWith(const std::string& saleId);
    /// For the next sale.
    void Clean();

    void List(engine::Fields& f) override;

private:
    void OnAwake() override;
    void OnClick();
    engine::Flow<> Buy();

    std::string _saleId;
    bool _isBuying = false;
    engine::Ref<engine::Label> _label;
    engine::Sprite _normalSprite, _successSprite, _errorSprite;
    engine::Injected<SalesSystem> _sales;
    engine::Injected<IMessageBus> _messageBus;
};

/// A button for each sale that the player has. After a purchase new ones are added, and the old ones stay until the
/// menu is opened again.
class ExampleSalesMenu final : public Menu {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }
    void PreShow() override { RefreshSalesButtons(true); }

    void OnSalePurchased(const SaleButton::SaleCompletedEvent&) { RefreshSalesButtons(false); }
    void RefreshSalesButtons(bool removePrevious);

    engine::Ref<engine::SceneObject> _salesContainer;
    engine::TemplateName _saleButton;
    std::optional<InternalPool<SaleButton>> _saleButtonPool;
    std::vector<engine::Ref<SaleButton>> _buttons;
    engine::Injected<SalesWarehouse> _sales;
};

} // namespace game::kit
