#include "game/shop/offers_widget.h"

#include <algorithm>

#include "engine/scene/scene_object.h"
#include "game/shop/shop_availability.h"

namespace game {

const auto& offersWidget = engine::ComponentType::Of<OffersWidget>("OffersWidget");

constexpr const char* packs[] = {"quillan_starter_pack", "quillan_advanced_pack", "quillan_corporate_pack",
                                 "quillan_all_i_ever_wanted"};

void OffersWidget::InitializeInternal() {
    Hear(engine::On<&OffersWidget::OnSecondElapsed>(*this));
    Refresh();
}

void OffersWidget::Refresh() {
    const auto isAvailable = [this](const char* pack) { return _availability->IsAvailable(pack); };
    Host().SetActive(_availability && std::ranges::any_of(packs, isAvailable));
}

} // namespace game
