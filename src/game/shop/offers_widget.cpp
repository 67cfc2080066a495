#include "game/shop/offers_widget.h"

#include <algorithm>

#include "engine/scene/scene_object.h"

namespace game {

const auto& offersWidget = engine::ComponentType::Of<OffersWidget>("OffersWidget");

constexpr const char* packs[] = {"quillan_starter_pack", "quillan_advanced_pack", "quillan_corporate_pack",
                                 "quillan_all_i_ever_wanted"};

void OffersWidget::Refresh() {
    const auto isAvailable = [this](const char* pack) { return shopItemAvailabilityService->IsAvailable(pack); };
    Host().SetActive(shopItemAvailabilityService && std::ranges::any_of(packs, isAvailable));
}

} // namespace game
