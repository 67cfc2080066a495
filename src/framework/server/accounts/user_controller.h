#pragma once

#include "engine/inject/container.h"
#include "framework/server/accounts/user_model.h"

namespace game {

class CallBase;
class CallFactory;
class GameDynamicModel;
class IMessageBusGlobalSubscriber;
struct CallSuccessEvent;

/// What a resource is worth in premium currency. Games without such prices don't bind it.
struct IPremiumPrices {
    virtual ~IPremiumPrices() = default;
    virtual int GetPremiumForResource(const std::string& resource, int amount) const = 0;
};

/// What the server says that the player has. A resource that it doesn't know can't be changed, and counts as 0.
class UserController final : public engine::Object {
public:
    int GetResourceAmount(std::string_view resourceName) const;
    /// Both give the new amount, which may be below 0.
    int AddResourceAmount(std::string_view resourceName, int amount);
    int SpendResource(std::string_view resourceName, int amount) { return AddResourceAmount(resourceName, -amount); }
    /// Buys this amount for premium currency. It is there at once; if the server says no, the game starts over. False
    /// if no premium currency would be left.
    bool ConvertResourcesFromPremium(const std::string& premiumResource, const std::string& resourceName, int amount);

    /// For what the game has done at once, before the server does it. Until this call is answered, answers to earlier
    /// ones bring records from before that: each time, the resources get back the amounts that they have now, and
    /// `again` does the same for whatever else has changed. If the server refuses, this class undoes nothing.
    void Predict(const CallBase& call, const std::vector<std::string>& resources, std::function<void()> again = {});

    using Handler = engine::Handler<const int&>;
    /// Calls the handler at each change. False, and nothing, for a resource that the server doesn't know.
    bool SubscribeLocal(std::string_view resourceName, const Handler& handler);
    void SubscribeElo(const Handler& handler) { SubscribeLocal(elo, handler); }
    void UnSubscribeLocal(std::string_view resourceName, const Handler& handler);
    /// Everybody who has subscribed here.
    void UnSubscribeLocalAll();

    const std::string& GetIdUser() const { return _user->id_user; }
    const std::string& GetNick() const { return _user->nick; }
    int GetElo() const { return _user->elo; }
    const std::string& GetShieldUntil() const { return _user->shield_until; }
    const std::string& GetLastAttackRecieved() const { return _user->last_attack_recieved; }
    /// Of their main character; -1 if there is none.
    int GetUserCurrentLevel() const;
    const engine::OrderedMap<std::string, UserModel::SocialNetworkData>& GetSocialNetworkData() const {
        return _user->social_network_data;
    }
    /// Null if no account of that network is linked.
    const UserModel::SocialNetworkData* GetSocialNetworkDataByName(std::string_view socialNetwork) const {
        return _user->social_network_data.Find(socialNetwork);
    }

private:
    static constexpr std::string_view elo = ""; ///< no resource is called so
    struct Prediction {
        engine::Ref<const CallBase> call;
        std::vector<std::pair<std::string, int>> resources;
        std::function<void()> again;
    };

    void OnCallSuccess(const CallSuccessEvent& event);
    engine::Observable<int>* Find(std::string_view name) const;
    void OnConversionFailed(CallBase&);

    std::vector<Prediction> _predictions; // in the order in which they were made
    bool _hearsOfAnswers = false;
    std::vector<std::pair<std::string, Handler>> _localSubscriptions; // by resource
    engine::Injected<UserModel> _user;
    engine::Injected<GameDynamicModel> _dynamicModel;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::MaybeInjected<IPremiumPrices> _prices;
};

} // namespace game
