#include "game/shop/shop_availability.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "game/adverts/video_button.h"
#include "game/special_workers/special_workers_system.h"

namespace game {
namespace {

const engine::Installer installer("ShopAvailabilityInstaller", [](engine::Container& container) {
    container.Bind<ShopAvailability>().To<ShopAvailability>();
});

/// On sale as long as fewer than `enough` of these people are hired. What isn't listed always is.
struct StaffOffer {
    std::string_view sku;
    int enough;
    std::initializer_list<std::string_view> staff;
};
const StaffOffer staffOffers[] = {
    {"quillan_starter_pack", 2, {"MONEY_50", "OFFLINE_01"}},
    {"quillan_advanced_pack", 2, {"MONEY_100", "OFFLINE_03"}},
    {"quillan_corporate_pack", 3, {"OFFLINE_01", "OFFLINE_03", "OFFLINE_07", "OFFLINE_12"}},
    {"quillan_all_i_ever_wanted",
     6,
     {"OFFLINE_01", "OFFLINE_03", "OFFLINE_07", "OFFLINE_12", "MONEY_50", "MONEY_100", "NO_ADS"}},
    {"quillan_money_50", 1, {"MONEY_50"}},
    {"quillan_money_100", 1, {"MONEY_100"}},
    {"quillan_offline_01", 1, {"OFFLINE_01"}},
    {"quillan_offline_03", 1, {"OFFLINE_03"}},
    {"quillan_offline_07", 1, {"OFFLINE_07"}},
    {"quillan_offline_12", 1, {"OFFLINE_12"}},
    {"quillan_no_ads", 1, {"NO_ADS"}},
};

constexpr int videosBeforeNoAds = 9;

} // namespace

bool ShopAvailability::IsAvailable(std::string_view sku) const {
    const auto* offer = std::ranges::find(staffOffers, sku, &StaffOffer::sku);
    if (offer == std::end(staffOffers)) return true;
    if (sku == "quillan_no_ads" && _videoService->TotalVideosWatched() <= videosBeforeNoAds) return false;
    return std::ranges::count_if(offer->staff, [this](auto id) { return _specialWorkers->IsHired(id); }) <
           offer->enough;
}

} // namespace game
