#pragma once

#include "framework/ui/parts/widget.h"

namespace game {

/// What the shop sells at this moment.
struct IShopItemAvailabilityService {
    virtual ~IShopItemAvailabilityService() = default;
    virtual bool IsAvailable(std::string_view productId) const = 0;
};

/// On the HUD: leads to the shop's packs while there is one that can be bought.
class OffersWidget final : public BaseWidget {
public:
    void Refresh();

private:
    void InitializeInternal() override { Refresh(); }

    engine::MaybeInjected<IShopItemAvailabilityService> shopItemAvailabilityService;
};

} // namespace game
