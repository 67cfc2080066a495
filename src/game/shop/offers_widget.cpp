#include <algorithm>

#include "engine/scene/scene_object.h"
#include "framework/ui/parts/widget.h"
#include "game/adverts/video_button.h"
#include "game/shop/shop_availability.h"

namespace game {

/// A button on the HUD that is there while the shop still sells one of these products.
class OffersWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("products", products); }

private:
    void InitializeInternal() override {
        Subscribe(engine::On<&OffersWidget::OnAdverts>(*this));
        Refresh();
    }
    void OnAdverts(const AdvertsBusEvent&) { Refresh(); } // also whenever staff is hired
    void Refresh() {
        const auto isAvailable = [this](const std::string& sku) { return _availability->IsAvailable(sku); };
        Host().SetActive(std::ranges::any_of(products, isAvailable));
    }

    std::vector<std::string> products;
    engine::Injected<ShopAvailability> _availability;
};

const auto& offersWidget = engine::ComponentType::Of<OffersWidget>("OffersWidget");

} // namespace game
