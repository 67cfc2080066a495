#include "kit/buildings/player_buildings.h"
#include "kit/buildings/player_resources.h"
#include "standin/kit/kit_command.h"

/// What players change about themselves, and buy for premium currency.
namespace game::standin {
namespace {

const KitCommand changeAvatar("User/ChangeAvatar", [](Request& request, KitRecords&) {
    request.account->player.data = request.Text("avatar");
});

void Buy(Request& request, const std::string& resource, int amount) {
    const auto resources = kit::ResourcesOf(request.account->player, request.server.Data());
    const ResourceStaticModel* bought = resources.GetDefinition(resource);
    if (!bought || bought->premium) throw Refusal{ErrorCodes::UserUnknownResource};
    if (amount < 0) throw Refusal{ErrorCodes::BadParameters};
    Pay(request, resources.GetPremiumId(), resources.CalculateConversionToPremium(resource, amount),
        ErrorCodes::UserFillWarehouseInsufficientPremium);
    Give(request, resource, amount);
}

const KitCommand convertResource("User/ConvertResource", [](Request& request, KitRecords&) {
    Buy(request, request.Text("resource"), request.Whole("amount"));
});

/// To the brim, or to a share of it in percent.
const KitCommand fillWarehouse("User/FillWarehouse", [](Request& request, KitRecords& records) {
    const std::string& resource = request.Text("resource");
    const engine::Json* share = request.parameters.Find("percentage");
    if (!request.server.Data().resources.Has(resource)) throw Refusal{ErrorCodes::UserUnknownResource};
    if (share && !share->IsNumber()) throw Refusal{ErrorCodes::BadParameters};
    const double percentage = share ? std::clamp(engine::detail::ToNumber(*share), 0.0, 100.0) : 100;
    kit::PlayerBuildings buildings;
    buildings.Load(request.server.Data(), records.Player(), request.account->player);
    const int wanted = static_cast<int>(buildings.GetMaxCapacity(resource) * percentage / 100);
    const int missing = wanted - request.account->player.resources[resource];
    if (missing <= 0) throw Refusal{ErrorCodes::UserFillAlreadyMax};
    Buy(request, resource, missing);
});

} // namespace
} // namespace game::standin
