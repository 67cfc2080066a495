#pragma once

#include "framework/server/server_time.h"
#include "framework/ui/parts/widget.h"

namespace game {

class ShopAvailability;

/// On the HUD: leads to the shop's packs while there is one that can be bought.
class OffersWidget final : public BaseWidget {
private:
    void InitializeInternal() override;
    void OnSecondElapsed(const SecondElapsedEvent&) { Refresh(); }
    void Refresh();

    engine::MaybeInjected<ShopAvailability> _availability;
};

} // namespace game
