#include "kit/social/clan_system.h"

#include <fmt/format.h>

#include <limits>

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/catalogue.h"
#include "framework/text/words.h"

namespace game::kit {

using engine::Json;
using Error = EClanOperationError;
using Severity = ErrorEvent::ESeverity;

namespace {

/// What each error is called in analytics (`name`), and by FromErrorToString (`text`).
constexpr struct {
    Error error;
    std::string_view name, text;
} errors[] = {
    {Error::ServerUnknownError, "ServerUnknownError", "SERVER_UNKOWN_ERROR"},
    {Error::ServerException, "ServerException", "SERVER_EXCEPTION"},
    {Error::None, "None", "NONE"},
    {Error::InvalidName, "InvalidName", "INVALID_NAME"},
    {Error::NameAlreadyInUse, "NameAlreadyInUse", "NAME_ALREADY_IN_USE"},
    {Error::NotEnoughLevel, "NotEnoughLevel", "NOT_ENOUGH_LEVEL"},
    {Error::NotEnoughResources, "NotEnoughResources", "NOT_ENOUGH_RESOURCES"},
    {Error::AlreadyInClan, "AlreadyInClan", "ALREADY_IN_CLAN"},
    {Error::ExitDelayNotExpired, "ExitDelayNotExpired", "EXIT_DELAY_NOT_EXPIRED"},
    {Error::NotInClan, "NotInClan", "NOT_IN_CLAN"},
    {Error::NotEnoughPermissions, "NotEnoughPermissions", "NOT_ENOUGH_PERMISSIONS"},
    {Error::NoClanFound, "NoClanFound", "NO_CLAN_FOUND"},
    {Error::MemberLimitReached, "MemberLimitReached", "MEMBER_LIMIT_REACHED"},
};

std::string NameOf(Error error) {
    for (const auto& known : errors)
        if (known.error == error) return std::string(known.name);
    return std::to_string(static_cast<int>(error));
}

} // namespace

/// What analytics hear of it. Some failures only show that a player tried what isn't allowed yet.
struct ClanOperation {
    const CallKind& call;
    std::string event; ///< with _FAILED at its end if it fails
    const char* failure;
    Severity trial = Severity::Error;      ///< of such a failure …
    Error firstTrial = Error::NoClanFound; ///< … from this code up to NotEnoughPermissions, except NotInClan

    Severity SeverityOf(Error error) const {
        const bool isTrial = error >= firstTrial && error <= Error::NotEnoughPermissions && error != Error::NotInClan;
        return isTrial ? trial : Severity::Error;
    }
};

namespace {

const ClanOperation create{CallCreateClan, "CLAN_CREATION", "Failed to create clan with error ", Severity::Debug,
                           Error::InvalidName},
    find{CallFindClan, "CLAN_FIND", "Failed to find clan with error "},
    suggest{CallFindClanSuggestions, "CLAN_FIND_SUGGESTIONS", "Failed to find clan suggestions with error "},
    getInfo{CallGetClanInfo, "CLAN_GET_INFO", "Failed to get info of a clan with error "},
    join{CallJoinClan, "CLAN_JOIN", "Failed to join a clan with error ", Severity::Warning, Error::InvalidName},
    leave{CallLeaveClan, "CLAN_LEAVE", "Failed to leave a clan with error "},
    kick{CallKickPlayerFromClan, "CLAN_KICK_PLAYER", "Failed to kick player from a clan with error ", Severity::Warning,
         Error::NotEnoughPermissions},
    update{CallUpdateClanDetails, "CLAN_UPDATE_DETAILS", "Failed to update clan details with error "};

} // namespace

std::string_view ClanSystem::FromErrorToString(Error error) {
    for (const auto& known : errors)
        if (known.error == error) return known.text;
    return "UNKNOWN_ERROR";
}

void ClanSystem::OnMade() {
    _known.emplace(*_time, _settings->CLANS_CACHE_EXPIRATION_TIME);
}

// What is known

bool ClanSystem::IsMember(std::string_view memberId, std::string_view clanId) const {
    const Clan* clan = _clans->Find(clanId);
    return clan && std::ranges::any_of(clan->Members(), [&](const auto* member) { return member->Id == memberId; });
}

bool ClanSystem::IsMember() const {
    return !_user->clanId.empty() && _user->clanId != "none" && IsMember(_user->id_user, _user->clanId);
}

bool ClanSystem::IsLeader(std::string_view memberId, std::string_view clanId) const {
    return IsMember(memberId, clanId) && _clans->Find(clanId)->LeaderId() == memberId;
}

bool ClanSystem::IsLeader() const {
    return IsMember() && IsLeader(_user->id_user, _user->clanId);
}

const ConfigurationStaticModel& ClanSystem::Rules() const {
    static const ConfigurationStaticModel none;
    const ConfigurationStaticModel* rules = _gameData->GetConfiguration();
    return rules ? *rules : none;
}

bool ClanSystem::HasResourcesToCreate() const {
    const ConfigurationStaticModel& rules = Rules();
    return rules.clan_creation_resource.empty() ||
           _user->AmountOf(rules.clan_creation_resource) >= rules.clan_creation_resource_amount;
}

bool ClanSystem::HasLevelToCreate() const {
    const Character* hero = _characters->Find("MAIN_PLAYER-" + _user->id_user);
    return hero && hero->Level() >= Rules().clan_creation_min_level;
}

int ClanSystem::CalculateRemainigTimeToJoin() const {
    constexpr int64_t hour = 3600;
    const ConfigurationStaticModel& rules = Rules();
    const int64_t afterLeaving = _user->clanLeaveDate + hour * rules.clan_join_min_hours;
    const int64_t afterExpulsion = _user->clanExpelDate + hour * rules.clan_expel_min_hours;
    const int64_t left = std::max(afterLeaving, afterExpulsion) - _time->GetServerTimestamp();
    return static_cast<int>(std::clamp<int64_t>(left, 0, std::numeric_limits<int>::max()));
}

void ClanSystem::RefreshWarehouses() {
    AddNewClans(*_data, *_clans);
}

/// The server has just told of it. Null if it didn't.
const Clan* ClanSystem::Refresh(const std::string& id, bool isComplete) {
    const Clan* clan = _clans->Find(id);
    if (!clan) return nullptr;
    if (!_known->Contains(id)) _known->Add(id);
    _known->SetAsUpdated(id);
    isComplete ? _known->SetAsComplete(id) : _known->SetAsPartial(id);
    return clan;
}

std::vector<const Clan*> ClanSystem::RefreshFound(const CallBase& answer) {
    std::vector<const Clan*> found;
    for (const std::string& id : answer.clanIds)
        if (const Clan* clan = Refresh(id, false)) found.push_back(clan);
    return found;
}

// Asking

void ClanSystem::Tell(const ClanOperation& operation, DesignEvent::Texts parameters) const {
    _analytics->SendEvent(DesignEvent(operation.event, std::move(parameters), {"Clan", "Operations"}));
}

template <class Callback>
void ClanSystem::Fail(const ClanOperation& operation, Error error, const Callback& callback) const {
    _analytics->SendEvent(
        ErrorEvent(operation.event + "_FAILED", operation.SeverityOf(error), operation.failure + NameOf(error)));
    if constexpr (std::is_same_v<Callback, OnDone>)
        callback(error);
    else
        callback({}, error);
}

template <class Callback, class OnOk>
bool ClanSystem::Ask(const ClanOperation& operation, Error refusal, const Json::Object& parameters, Callback callback,
                     OnOk onOk) {
    if (refusal != Error::None) {
        Fail(operation, refusal, callback);
        return false;
    }
    const auto call = _calls->Create(operation.call);
    for (const auto& [name, value] : parameters) call->Set(name, value);
    call->Call(
        [self = engine::Ref(this), onOk = std::move(onOk)](CallBase& answer) {
            if (!self) return;
            self->RefreshWarehouses();
            engine::Guarded(answer.Command(), [&] { onOk(answer); }); // so that no second answer follows if it throws
        },
        [self = engine::Ref(this), &operation, callback](CallBase& answer) {
            if (!self) return;
            engine::Guarded(answer.Command(),
                            [&] { self->Fail(operation, static_cast<Error>(answer.errorCode), callback); });
        });
    return true;
}

bool ClanSystem::Create(const std::string& name, const std::string& description, const Visuals& visuals,
                        OnClan callback) {
    const Error refusal = IsMember()                ? Error::AlreadyInClan
                          : !HasResourcesToCreate() ? Error::NotEnoughResources
                          : !HasLevelToCreate()     ? Error::NotEnoughLevel
                                                    : Error::None;
    const std::string id = "CLAN_" + GenerateNewId(); // everybody sees it, so it tells nothing of the player
    const Json::Object parameters{
        {"clanId", id}, {"name", name}, {"description", description}, {"visuals", engine::Write(visuals)}};
    return Ask(create, refusal, parameters, callback, [this, id, name, callback](CallBase&) {
        const Clan* clan = Refresh(id, true);
        Tell(create, {{"name", name}});
        const ConfigurationStaticModel& rules = Rules();
        if (rules.clan_creation_resource_amount > 0)
            _analytics->SendEvent(ResourceEvent(ResourceEvent::EType::Substraction, "Clan Operations", "Creation",
                                                rules.clan_creation_resource_amount, rules.clan_creation_resource));
        callback(clan, Error::None);
    });
}

bool ClanSystem::Find(const std::string& fuzzyName, OnClans callback) {
    return Ask(find, Error::None, {{"fuzzyName", fuzzyName}}, callback, [this, fuzzyName, callback](CallBase& answer) {
        const auto found = RefreshFound(answer);
        Tell(find, {{"name", fuzzyName}});
        callback(found, Error::None);
    });
}

bool ClanSystem::FindSuggestions(OnClans callback) {
    return Ask(suggest, Error::None, {}, callback, [this, callback](CallBase& answer) {
        const auto found = RefreshFound(answer);
        Tell(suggest);
        callback(found, Error::None);
    });
}

bool ClanSystem::GetClan(const std::string& clanId, OnClan callback) {
    const auto give = [this, clanId, callback](const Clan* clan) {
        if (!clan) return Fail(getInfo, Error::NoClanFound, callback);
        Tell(getInfo, {{"clanId", clanId}});
        callback(clan, Error::None);
    };
    const Clan* clan = _clans->Find(clanId);
    if (clan && _known->Contains(clanId) && _known->IsComplete(clanId) && !_known->IsExpired(clanId)) {
        give(clan);
        return true;
    }
    return Ask(getInfo, Error::None, {{"clanId", clanId}}, callback,
               [this, clanId, give](CallBase&) { give(Refresh(clanId, true)); });
}

bool ClanSystem::Join(const std::string& clanId, OnClan callback) {
    const Error refusal = IsMember()                          ? Error::AlreadyInClan
                          : CalculateRemainigTimeToJoin() > 0 ? Error::ExitDelayNotExpired
                                                              : Error::None;
    return Ask(join, refusal, {{"clanId", clanId}}, callback, [this, clanId, callback](CallBase&) {
        const Clan* clan = Refresh(clanId, true);
        if (!clan) return Fail(join, Error::NoClanFound, callback);
        _bus->Notify(ClanMemberJoinEvent{.ClanId = clanId});
        Tell(join, {{"clanId", clanId}});
        callback(clan, Error::None);
    });
}

bool ClanSystem::Leave(const std::string& clanId, OnDone callback) {
    const Error refusal = IsMember() ? Error::None : Error::NotInClan;
    return Ask(leave, refusal, {{"clanId", clanId}}, callback, [this, clanId, callback](CallBase&) {
        _bus->Notify(ClanMemberLeaveEvent{.ClanId = clanId});
        Tell(leave, {{"clanId", clanId}});
        callback(Error::None);
    });
}

bool ClanSystem::KickPlayer(const std::string& clanId, const std::string& userId, OnDone callback) {
    const Error refusal = !IsMember()         ? Error::NotInClan
                          : !CanKickPlayers() ? Error::NotEnoughPermissions
                                              : Error::None;
    const Json::Object parameters{{"clanId", clanId}, {"memberId", userId}};
    return Ask(kick, refusal, parameters, callback, [this, clanId, userId, callback](CallBase&) {
        Refresh(clanId, true);
        Tell(kick, {{"clanId", clanId}, {"userId", userId}});
        callback(Error::None);
    });
}

bool ClanSystem::UpdateDetails(const std::string& description, const std::optional<Visuals>& visuals, OnClan callback) {
    const Error refusal = !IsMember() ? Error::NotInClan : !IsLeader() ? Error::NotEnoughPermissions : Error::None;
    Json::Object parameters;
    if (!description.empty()) parameters.emplace_back("description", description);
    if (visuals) parameters.emplace_back("visuals", engine::Write(*visuals));
    return Ask(update, refusal, parameters, callback, [this, callback](CallBase&) {
        const Clan* clan = Refresh(_user->clanId, true);
        Tell(update);
        callback(clan, Error::None);
    });
}

} // namespace game::kit
