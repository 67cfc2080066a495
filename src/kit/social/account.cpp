#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/accounts/call_user_controller.h"
#include "framework/server/accounts/user_controller.h"
#include "kit/buildings/player_buildings.h"
#include "kit/buildings/player_resources.h"
#include "kit/services/service_section.h"

/// What players change about themselves.
namespace game::kit {
namespace {

using namespace GameEditorUI;

class AccountSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        const std::string& nick = _user->GetNick();
        Label(fmt::format("{}, {} points, level {}", nick.empty() ? "No nick" : nick, _user->GetElo(),
                          _user->GetUserCurrentLevel()));
        _text = TextField("Text", _text);
        StartRow();
        const bool mayChoose = nick.empty(); // the server takes only one
        if (mayChoose && !_text.empty() && Button("Nick")) _calls->ChangeNick(_text).Detach();
        if (Button("Avatar")) _calls->ChangeAvatar(_text).Detach();
        EndRow();
        Label("For gems:");
        PlayerBuildings buildings;
        buildings.Load(*_gameData, *_data, *_player);
        for (const auto& [id, resource] : _gameData->resources) {
            if (resource.premium || resource.min_warehouse_capacity < most) continue;
            StartRow();
            const int amount = _user->GetResourceAmount(id);
            Label(fmt::format("{} {}", id, amount));
            if (amount < buildings.GetMaxCapacity(id) && Button("Fill " + id)) _calls->FillWarehouse(id).Detach();
            if (Button("Buy " + id))
                answer = _user->ConvertResourcesFromPremium(premium, id, most) ? "" : "There are too few gems";
            EndRow();
        }
    }

private:
    static constexpr int most = 100; ///< that is bought at a time
    static constexpr const char* premium = "gems";

    engine::Injected<UserController> _user;
    engine::Injected<CallUserController> _calls;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<UserModel> _player;
    std::string _text;
};

class PremiumPrices final : public engine::Object, public IPremiumPrices {
    int GetPremiumForResource(const std::string& resource, int amount) const override {
        return ResourcesOf(*_player, *_gameData).CalculateConversionToPremium(resource, amount);
    }
    engine::Injected<UserModel> _player;
    engine::Injected<GameStaticModel> _gameData;
};

} // namespace

const engine::Installer account("AccountInstaller", [](engine::Container& container) {
    container.Bind<IPremiumPrices>().To<PremiumPrices>();
    container.Bind<engine::Each<ServiceSection>>().To<AccountSection>("Account");
});

} // namespace game::kit
