#include "kit/buildings/resources_warehouse.h"
#include "standin/kit/kit_command.h"

/// What players change about themselves, and buy for premium currency.
namespace game::standin {
namespace {

const KitCommand changeAvatar("User/ChangeAvatar", [](Request& request, KitRecords&) {
    request.account->player.data = request.Text("avatar");
    request.ReplyPlayer();
});

void Buy(Request& request, const std::string& resource, int amount) {
    kit::ResourcesWarehouse prices;
    for (const auto& [id, definition] : request.server.Data().resources) prices.definitions.Set(id, definition);
    auto& owned = request.account->player.resources;
    const auto* bought = prices.GetDefinition(resource);
    if (!bought || bought->premium || amount < 0) throw Refusal{ErrorCodes::BadParameters};
    const int price = prices.CalculateConversionToPremium(resource, amount);
    auto& premium = owned[prices.GetPremiumId()];
    if (premium < price) throw Refusal{ErrorCodes::InGameInsufficientResources};
    premium = premium - price;
    auto& stock = owned[resource];
    stock = static_cast<int>(std::min<int64_t>(int64_t{stock} + amount, INT32_MAX));
    request.ReplyPlayer();
}

const KitCommand convertResource("User/ConvertResource", [](Request& request, KitRecords&) {
    Buy(request, request.Text("resource"), request.Whole("amount"));
});

/// To the brim, or to a share of it in percent.
const KitCommand fillWarehouse("User/FillWarehouse", [](Request& request, KitRecords&) {
    const std::string& resource = request.Text("resource");
    const ResourceStaticModel* kind = request.server.Data().resources.Find(resource);
    const engine::Json* share = request.parameters.Find("percentage");
    if (!kind || (share && !share->IsNumber())) throw Refusal{ErrorCodes::BadParameters};
    const double percentage = share ? std::clamp(engine::detail::ToNumber(*share), 0.0, 100.0) : 100;
    const int wanted = static_cast<int>(kind->min_warehouse_capacity * percentage / 100);
    Buy(request, resource, std::max(0, wanted - request.account->player.resources[resource]));
});

} // namespace
} // namespace game::standin
