#pragma once

#include "framework/analytics.h"
#include "framework/game_settings.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "kit/items/characters.h"
#include "kit/social/clans.h"

/// What players do with clans.
namespace game::kit {

/// How it went. From 1700 on they are the server's codes; those that aren't listed come from it, too.
enum class EClanOperationError {
    ServerUnknownError = -1,
    ServerException = 3,
    None = 1700, ///< it worked
    InvalidName,
    NameAlreadyInUse,
    NotEnoughLevel,
    NotEnoughResources,
    AlreadyInClan,
    ExitDelayNotExpired,
    NotInClan,
    NotEnoughPermissions,
    NoClanFound,
    MemberLimitReached,
};

struct ClanOperation;

/// Asks the server, and remembers how much it knows of each clan and since when. What can't work isn't asked: the call
/// answers false, and has told the callback why. Each callback has to be there. It is called once, but never after its
/// scene was left.
class ClanSystem final : public engine::Object {
public:
    using Visuals = engine::OrderedMap<std::string, std::string>;
    /// Null if there is none.
    using OnClan = std::function<void(const Clan* clan, EClanOperationError error)>;
    using OnClans = std::function<void(const std::vector<const Clan*>& clans, EClanOperationError error)>;
    using OnDone = std::function<void(EClanOperationError error)>;

    bool Create(const std::string& name, const std::string& description, const Visuals& visuals, OnClan callback);
    bool Find(const std::string& fuzzyName, OnClans callback);
    bool FindSuggestions(OnClans callback);
    /// At once, if all of it was told not long ago.
    bool GetClan(const std::string& clanId, OnClan callback);
    bool Join(const std::string& clanId, OnClan callback);
    bool Leave(const std::string& clanId, OnDone callback);
    bool KickPlayer(const std::string& clanId, const std::string& userId, OnDone callback);
    /// An empty description and visuals that aren't named stay as they are.
    bool UpdateDetails(const std::string& description, const std::optional<Visuals>& visuals, OnClan callback);
    bool UpdateDescription(const std::string& description, OnClan callback) {
        return UpdateDetails(description, {}, std::move(callback));
    }
    bool UpdateVisuals(const Visuals& visuals, OnClan callback) {
        return UpdateDetails("", visuals, std::move(callback));
    }

    // As far as the game knows. Without arguments, of the player, whose expulsion shows only after a call such as
    // CoreInBoxSystem::Refresh

    bool CanKickPlayers() const { return IsMember() && IsLeader(); }
    bool IsMember() const;
    bool IsMember(std::string_view memberId, std::string_view clanId) const;
    bool IsLeader() const;
    bool IsLeader(std::string_view memberId, std::string_view clanId) const;
    bool CanJoin() const { return !IsMember() && CalculateRemainigTimeToJoin() <= 0; }
    bool CanCreate() const { return !IsMember() && HasResourcesToCreate() && HasLevelToCreate(); }
    /// Seconds for which whoever left a clan, or was thrown out, has to wait.
    int CalculateRemainigTimeToJoin() const;

    /// Takes in what answers have brought.
    void RefreshWarehouses();

    /// "NOT_IN_CLAN"; UNKNOWN_ERROR for what isn't listed.
    static std::string_view FromErrorToString(EClanOperationError error);

private:
    void OnMade() override;
    const ConfigurationStaticModel& Rules() const;
    bool HasResourcesToCreate() const;
    bool HasLevelToCreate() const;

    template <class Callback, class OnOk>
    bool Ask(const ClanOperation& operation, EClanOperationError refusal, const engine::Json::Object& parameters,
             Callback callback, OnOk onOk);
    template <class Callback>
    void Fail(const ClanOperation& operation, EClanOperationError error, const Callback& callback) const;
    void Tell(const ClanOperation& operation, DesignEvent::Texts parameters = {}) const;
    const Clan* Refresh(const std::string& id, bool isComplete);
    std::vector<const Clan*> RefreshFound(const CallBase& answer);

    engine::Injected<UserModel> _user;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<GameSettings> _settings;
    engine::Injected<ServerTimeController> _time;
    engine::Injected<IWarehouse<Character>> _characters;
    engine::Injected<IWarehouse<IClan>> _clans;
    engine::Injected<CallFactory> _calls;
    engine::Injected<IMessageBusGlobalSubscriber> _bus;
    engine::Injected<IAnalyticsProvider> _analytics;
    std::optional<ExpirablePartialUniqueList<std::string>> _known; // ids of those that the server has told of
};
using IClanSystem = ClanSystem;

} // namespace game::kit
