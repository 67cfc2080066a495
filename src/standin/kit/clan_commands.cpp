#include "engine/crypto.h"
#include "framework/text/words.h"
#include "standin/kit/kit_command.h"

/// Clans of all players, some of them samples.
namespace game::standin {
namespace {

using engine::Json;
using Clans = engine::OrderedMap<std::string, ClanDynamicModel>;
using Visuals = engine::OrderedMap<std::string, std::string>;

constexpr size_t maxFound = 20, maxVisuals = 20, maxClans = 1000, longestDescription = 1000, longestVisual = 200;

Clans& All(KitRecords& records) {
    return records.Shared<Clans>("clans");
}

ClanDynamicModel& ClanOf(KitRecords& records, const std::string& id) {
    ClanDynamicModel* clan = All(records).Find(id);
    if (!clan) throw Refusal{ErrorCodes::ClanDoesNotExists};
    return *clan;
}

/// The player's own, of which they have to be the leader.
ClanDynamicModel& LedClan(Request& request, KitRecords& records) {
    const UserModel& player = request.account->player;
    ClanDynamicModel* clan = All(records).Find(player.clanId);
    if (!clan) throw Refusal{ErrorCodes::ClanNotInClan};
    if (clan->leaderId != player.id_user) throw Refusal{ErrorCodes::ClanNotEnoughtPermissions};
    return *clan;
}

/// As a player may see it. Whoever knows somebody's id can log in as them, so members are kept by their ids and shown
/// by names that only this server turns back. Only the own id stays as it is.
Json SeenBy(const Account& account, const Ledger& ledger, ClanDynamicModel clan) {
    for (auto& [id, member] : clan.members) {
        const Json* player = ledger.Get(id).Find("player"); // samples have none; others may have a new nick
        const Json* nick = player ? player->Find("nick") : nullptr;
        if (nick && *nick != Json("")) member.nick = *nick->As<std::string>();
    }
    const std::string& own = account.player.id_user;
    if (ClanMember* self = clan.members.Find(own)) self->Id = own;
    if (const ClanMember* leader = clan.members.Find(clan.leaderId)) clan.leaderId = leader->Id;
    for (const auto& [id, member] : std::exchange(clan.members, {})) clan.members.Set(member.Id, member);
    return engine::Write(clan);
}

void Reply(Request& request, const ClanDynamicModel& clan) {
    request.reply["dynamicData"]["clans"][clan.id] = SeenBy(*request.account, request.server.ledger, clan);
}

/// None if the call doesn't say.
std::optional<Visuals> AskedVisuals(const Request& request) {
    const Json* asked = request.parameters.Find("visuals");
    if (!asked) return std::nullopt;
    Visuals visuals;
    try {
        engine::Codec<Visuals>::Read(*asked, visuals);
    } catch (const engine::JsonError&) {
        throw Refusal{ErrorCodes::BadParameters};
    }
    if (visuals.Size() > maxVisuals) throw Refusal{ErrorCodes::BadParameters};
    for (const auto& [element, value] : visuals)
        if (element.size() + value.size() > longestVisual) throw Refusal{ErrorCodes::BadParameters};
    return visuals;
}

void Enter(Request& request, KitRecords& records, ClanDynamicModel& clan) {
    UserModel& player = request.account->player;
    const CharacterDynamicModel* hero = records.Player().GetMainCharacter();
    const std::string& nick = player.nick;
    clan.members.Set(player.id_user, {.Id = "member_" + engine::ToHex(engine::RandomBytes(8)),
                                      .nick = nick.empty() ? "Sample Chief" : nick, // as in the rankings
                                      .elo = player.elo.Get(),
                                      .level = hero ? hero->level.Get() : 0});
    clan.membersCount = static_cast<int>(clan.members.Size());
    player.clanId = clan.id;
    player.clanName = clan.name;
    Reply(request, clan);
}

/// If the leader leaves, the next member leads; the last one takes the clan with them. Returns the clan as it is then.
ClanDynamicModel Leave(Clans& clans, ClanDynamicModel& clan, const std::string& member) {
    clan.members.Remove(member);
    clan.membersCount = static_cast<int>(clan.members.Size());
    if (clan.leaderId == member) clan.leaderId = clan.members.IsEmpty() ? "" : clan.members.Keys().front();
    const ClanDynamicModel left = clan;
    if (left.members.IsEmpty()) clans.Remove(left.id);
    return left;
}

void MarkLeft(UserModel& player, int64_t UserModel::* date) {
    player.clanId = player.clanName = "";
    player.*date = Now();
}

void ExpectNoClan(const Request& request, KitRecords& records) {
    if (All(records).Has(request.account->player.clanId)) throw Refusal{ErrorCodes::ClanUserAlreadyBelongsToAClan};
}

const KitCommand create("Clan/CreateClan", [](Request& request, KitRecords& records) {
    const ConfigurationStaticModel& rules = *request.server.Data().GetConfiguration();
    const std::string &id = request.Text("clanId"), &name = request.Text("name");
    ClanDynamicModel clan{.id = id,
                          .name = name,
                          .description = request.Text("description", longestDescription),
                          .leaderId = request.account->player.id_user,
                          .visuals = AskedVisuals(request).value_or(Visuals()),
                          .maxMembers = rules.clan_max_members,
                          .countryCode = "ES"};
    Clans& clans = All(records);
    ExpectNoClan(request, records);
    if (id.empty() || clans.Has(id)) throw Refusal{ErrorCodes::BadParameters};
    if (name.empty()) throw Refusal{ErrorCodes::ClanCreateInvalidName};
    for (const auto& [other, record] : clans)
        if (record.name == name) throw Refusal{ErrorCodes::ClanCreateNameAlreadyUsed};
    const CharacterDynamicModel* hero = records.Player().GetMainCharacter();
    if (!hero || hero->level.Get() < rules.clan_creation_min_level) throw Refusal{ErrorCodes::ClanCreateNotEnoughLevel};
    RefuseBeyond(maxClans, clans.Size());
    if (!rules.clan_creation_resource.empty())
        Pay(request, rules.clan_creation_resource, rules.clan_creation_resource_amount,
            ErrorCodes::ClanCreateNotEnoughResources);
    Enter(request, records, clans.Set(id, std::move(clan)));
});

const KitCommand join("Clan/JoinClan", [](Request& request, KitRecords& records) {
    constexpr int hour = 3600;
    const ConfigurationStaticModel& rules = *request.server.Data().GetConfiguration();
    const UserModel& player = request.account->player;
    ClanDynamicModel& clan = ClanOf(records, request.Text("clanId"));
    ExpectNoClan(request, records);
    if (Now() < player.clanLeaveDate + int64_t{hour} * rules.clan_join_min_hours ||
        Now() < player.clanExpelDate + int64_t{hour} * rules.clan_expel_min_hours)
        throw Refusal{ErrorCodes::ClanUserMustWaitAfterJoinOrBeExpelled};
    if (clan.membersCount >= clan.maxMembers) throw Refusal{ErrorCodes::ClanJoinMemberLimitReached};
    Enter(request, records, clan);
});

const KitCommand leave("Clan/LeaveClan", [](Request& request, KitRecords& records) {
    UserModel& player = request.account->player;
    const std::string& id = request.Text("clanId");
    ClanDynamicModel* clan = All(records).Find(id);
    if (!clan || id != player.clanId) throw Refusal{ErrorCodes::ClanNotInClan};
    Reply(request, Leave(All(records), *clan, player.id_user));
    MarkLeft(player, &UserModel::clanLeaveDate);
});

const KitCommand kick("Clan/KickPlayer", [](Request& request, KitRecords& records) {
    const std::string& name = request.Text("memberId");
    ClanDynamicModel& clan = LedClan(request, records);
    std::string member;
    for (const auto& [id, known] : clan.members)
        if (known.Id == name) member = id;
    if (member.empty()) throw Refusal{ErrorCodes::ClanNotInClan};
    if (request.Text("clanId") != clan.id || member == clan.leaderId) throw Refusal{ErrorCodes::BadParameters};
    Reply(request, Leave(All(records), clan, member));
    if (Account* kicked = request.server.FindAccount(member)) { // samples have none
        MarkLeft(kicked->player, &UserModel::clanExpelDate);
        request.AddToChanges(*kicked);
    }
});

const KitCommand update("Clan/UpdateClanVisuals", [](Request& request, KitRecords& records) {
    ClanDynamicModel& clan = LedClan(request, records);
    if (request.parameters.Find("description")) clan.description = request.Text("description", longestDescription);
    const Visuals visuals = AskedVisuals(request).value_or(Visuals());
    for (const auto& [element, value] : visuals) clan.visuals.Set(element, value); // the others stay, as in the game
    if (clan.visuals.Size() > maxVisuals) throw Refusal{ErrorCodes::BadParameters};
    Reply(request, clan);
});

const KitCommand getInfo("Clan/GetClanInfo", [](Request& request, KitRecords& records) {
    Reply(request, ClanOf(records, request.Text("clanId")));
});

/// Answers with the clans for which this is true, `maxFound` at most.
template <class Filter>
void ReplyFound(Request& request, KitRecords& records, Filter&& isWanted) {
    Json ids = Json::Array();
    for (const auto& [id, clan] : All(records)) {
        if (!isWanted(clan)) continue;
        Reply(request, clan);
        ids.Add(id);
        if (ids.As<Json::Array>()->size() == maxFound) break;
    }
    request.reply["clanIds"] = ids;
}

const KitCommand find("Clan/FindClan", [](Request& request, KitRecords& records) {
    const std::string name = ToUpper(request.Text("fuzzyName"));
    ReplyFound(request, records,
               [&](const ClanDynamicModel& clan) { return ToUpper(clan.name).find(name) != std::string::npos; });
});

const KitCommand findSuggestions("Clan/FindSuggestions", [](Request& request, KitRecords& records) {
    ReplyFound(request, records, [](const ClanDynamicModel& clan) { return clan.membersCount < clan.maxMembers; });
});

const KitLoginData ownClan([](const Account& account, KitRecords& records, Json& dynamicData) {
    if (const ClanDynamicModel* clan = All(records).Find(account.player.clanId))
        dynamicData["clans"][clan->id] = SeenBy(account, records.ledger, *clan);
});

} // namespace
} // namespace game::standin
