#pragma once

#include "engine/inject/container.h"
#include "framework/server/accounts/user_model.h"

namespace game {

/// What the server says that the player has. A resource that it doesn't know can't be changed, and counts as 0.
class UserController final : public engine::Object {
public:
    int GetResourceAmount(std::string_view resourceName) const;
    /// Both give the new amount, which may be below 0.
    int AddResourceAmount(std::string_view resourceName, int amount);
    int SpendResource(std::string_view resourceName, int amount) { return AddResourceAmount(resourceName, -amount); }

    /// Calls the handler at each change. False, and nothing, for a resource that the server doesn't know.
    bool SubscribeLocal(std::string_view resourceName, const engine::Handler<const int&>& handler);
    void UnSubscribeLocal(std::string_view resourceName, const engine::Handler<const int&>& handler);

    const std::string& GetIdUser() const { return _user->id_user; }
    const std::string& GetNick() const { return _user->nick; }
    /// Null if no account of that network is linked.
    const UserModel::SocialNetworkData* GetSocialNetworkDataByName(std::string_view socialNetwork) const {
        return _user->social_network_data.Find(socialNetwork);
    }

private:
    engine::Injected<UserModel> _user;
};

} // namespace game
