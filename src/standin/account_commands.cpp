#include "standin/game_server.h"

/// Who plays: registration, login, links to other networks, and the game data that comes with it.
namespace game::standin {
namespace {

using engine::Json;

constexpr int day = 24 * 3600;

/// What registration and login have in common.
void LetIn(Request& request, Account& account) {
    for (const char* asked : {"lang", "country", "IDFA", "IDFV"}) request.Text(asked);
    if (account.isBanned) throw Refusal{ErrorCodes::UserBanned};
    const int64_t now = Now();
    request.account = &account;
    request.server.BeginSession(account);
    request.reply = Json::Object{
        {"session", account.session},
        {"time_reference", now},
        {"keepsAnswers", true},
        {"first_session_of_day", account.lastLogin / day != now / day},
        {"gameDataBundle", Json::Object{{"bundleName", request.server.DataName()}, {"crc", request.server.DataCrc()}}}};
    request.reply["dynamicData"] = request.server.DynamicData(account);
    account.lastLogin = now;
}

/// Whoever has this account at another network.
Account* FindLinked(GameServer& server, const std::string& socialNetwork, const std::string& id) {
    return server.FindAccount([&](const Account& account) {
        const auto* link = account.player.social_network_data.Find(socialNetwork);
        return link && link->id == id;
    });
}

const Command registerUser(
    "User/Register",
    [](Request& request) {
        const std::string &device = request.Text("device"), id = request.MaybeText("socialNetworkId");
        Account& account = request.server.Register();
        account.player.device = device;
        if (!id.empty() && !FindLinked(request.server, request.Text("socialNetwork"), id))
            account.player.social_network_data[request.Text("socialNetwork")] = {
                .id = id, .social_network = request.Text("socialNetwork")};
        LetIn(request, account);
    },
    Command::Nothing);

const Command login(
    "User/Login",
    [](Request& request) {
        const std::string& id = request.Text("id_user");
        Account* account = request.server.FindAccount(id);
        // Who plays on after the server's folder was deleted isn't locked out.
        if (!account && !request.server.IsStrict()) account = request.server.Register(id);
        if (!account) throw Refusal{ErrorCodes::UnableToLoadUser};
        LetIn(request, *account);
    },
    Command::Nothing);

const Command refreshGameData("GameData/Refresh", [](Request& request) {
    request.reply["gameData"] = *Json::Parse(request.server.DataText()).Find("gameData");
});

/// Only tells whether somebody has it: a player's id is all that a login needs.
const Command checkLink("User/CheckLink", [](Request& request) {
    const std::string& id = request.Text("id");
    const auto hasLink = [&](const Account& account) {
        for (const auto& [network, link] : account.player.social_network_data)
            if (link.id == id) return true;
        return false;
    };
    if (!request.server.FindAccount(hasLink)) throw Refusal{ErrorCodes::SocialNetworkLinkDoesNotExist};
    request.reply["playerLevel"] = 0;
});

const Command updateLink("User/UpdateLink", [](Request& request) {
    const std::string &id = request.Text("id"), &network = request.Text("socialNetwork");
    if (request.Text("idUser") != request.account->player.id_user || id.empty())
        throw Refusal{ErrorCodes::BadParameters};
    const Json* forced = request.parameters.Find("forceOverride");
    Account* owner = FindLinked(request.server, network, id);
    if (owner && owner != request.account) {
        if (!forced || *forced != Json(true)) throw Refusal{ErrorCodes::SocialNetworkLinkAlreadyExists};
        owner->player.social_network_data.Remove(network);
        request.AddToChanges(*owner);
    }
    auto& links = request.account->player.social_network_data;
    if (!links.Has(network)) RefuseBeyond(10, links.Size());
    links[network] = {.id = id,
                      .social_network = network,
                      .real_name = request.MaybeText("realName"),
                      .email = request.MaybeText("email"),
                      .extra = request.MaybeText("extra")};
});

const Command updateNick("User/UpdateNick", [](Request& request) {
    const std::string& nick = request.Text("nick");
    const auto hasNick = [&](const Account& account) { return account.player.nick.Get() == nick; };
    if (!request.account->player.nick.Get().empty()) throw Refusal{ErrorCodes::UserAlreadyHasNick};
    if (nick.empty() || request.server.FindAccount(hasNick)) throw Refusal{ErrorCodes::UsedOrInvalidNick};
    request.account->player.nick = nick;
});

const Command updateToken("User/UpdateToken", [](Request& request) {
    request.Text("token");
    request.reply["session"] = request.account->session;
});

const Command setProgress("Progress/Set", [](Request& request) {
    const std::string& chapter = request.Text("chapter");
    const ProgressDynamicModel progress{chapter, request.Whole("current_level")};
    if (!request.account->progress.Has(chapter)) RefuseBeyond(100, request.account->progress.Size());
    request.account->progress.Set(chapter, progress);
    request.reply["dynamicData"]["progress"][chapter] = engine::Write(progress);
});

const Command echo(
    "echo", [](Request& request) { request.reply["message"] = request.Text("voice"); }, Command::Nothing);

} // namespace
} // namespace game::standin
