#include "standin/game_server.h"

#include <openssl/crypto.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto.h"
#include "framework/gamedata/authored.h"
#include "framework/server/calls/call.h"

namespace game::standin {
namespace {

using engine::Json;
using engine::WebReply;

constexpr std::string_view callPath = "index.php/", filePath = "bucket/", countryPath = "geoip",
                           bundlePath = "bundles/";
constexpr std::string_view idStart = "index"; // also the name of the script that makes players
constexpr size_t idDigits = 12;
constexpr int protocolVersion = 2;
constexpr int startingGems = 50;                                   // the first card pack is a present
constexpr int64_t lengthOfEvent = 5 * 24 * 3600, pause = 6 * 3600; // from one live event to the next
constexpr int64_t lastClaims = 600; // seconds after an event in which prizes that were won in time may be claimed
constexpr size_t longestCall = 32 << 20;
constexpr size_t maxAnswers = 50; // of each player, to the last calls that changed something

const WebReply dropped{.status = 0, .outcome = WebReply::Dropped, .error = "the connection broke"};

struct Served {
    Command::Answer answer;
    Command::Needs needs;
};
std::map<std::string, Served, std::less<>>& Commands(bool isForKit) {
    static std::map<std::string, Served, std::less<>> usual, forKit;
    return isForKit ? forKit : usual;
}
/// Null if there is none.
const Served* FindCommand(const std::string& name, bool isForKit) {
    const auto found = Commands(isForKit).find(name);
    if (found != Commands(isForKit).end()) return &found->second;
    return isForKit ? FindCommand(name, false) : nullptr;
}

const std::string* FieldOf(const engine::FormFields& form, std::string_view name) {
    const auto field = std::ranges::find(form, name, &engine::FormFields::value_type::first);
    return field == form.end() ? nullptr : &field->second;
}

/// Takes as long for a signature that is nearly right as for any other.
bool IsSame(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

bool IsPlayerId(std::string_view id) {
    return id.size() == idStart.size() + idDigits && id.starts_with(idStart) &&
           id.find_first_not_of("0123456789abcdef", idStart.size()) == id.npos;
}

bool IsClaimed(const Account& account, const std::string& quest) {
    return std::ranges::count(account.claimedQuests, quest) > 0;
}

/// As each answer has it. Clans and the like are the kit's alone.
Json RecordOf(const QuillanUserModel& player, bool isForKit) {
    constexpr std::string_view sent =
        "id_user nick device funnel first_session data_save_time resources social_network_data rotating_event_id "
        "rotating_events_claimed_rewards";
    Json record = engine::Write(player);
    if (!isForKit)
        std::erase_if(*record.As<Json::Object>(), [&](const auto& member) { return !HasWord(sent, member.first); });
    return record;
}

/// What an answer gave: all but the player's records as they were then.
Json Given(const Json& answer) {
    Json::Object given = *answer.As<Json::Object>();
    std::erase_if(given, [](const auto& part) { return HasWord("dynamicData gameData player", part.first); });
    return given;
}

/// Under this name the ledger keeps what the player's last calls gave, by their ids.
std::string AnswersOf(const Account& account) {
    return account.player.id_user + "/answers";
}

} // namespace

// Account

void Account::List(engine::Fields& f) {
    f("player", player)("progress", progress)("cards", cards)("claimedQuests", claimedQuests);
    f("reachedGoals", reachedGoals)("sales", sales)("receipts", receipts)("otherEvents", otherEvents);
    f("lastLogin", lastLogin)("isBanned", isBanned);
}

// Request

const std::string& Request::Text(std::string_view name, size_t longest) const {
    const Json* value = parameters.Find(name);
    const auto* text = value ? value->As<std::string>() : nullptr;
    if (!text || text->size() > longest) throw Refusal{ErrorCodes::BadParameters};
    return *text;
}

int Request::Whole(std::string_view name) const {
    const Json* value = parameters.Find(name);
    const auto* number = value ? value->As<int64_t>() : nullptr;
    if (!number || *number < INT32_MIN || *number > INT32_MAX) throw Refusal{ErrorCodes::BadParameters};
    return static_cast<int>(*number);
}

std::string Request::MaybeText(std::string_view name) const {
    return parameters.Find(name) ? Text(name) : "";
}

// Command

Command::Command(const char* name, Answer answer, Needs needs, bool isForKit) {
    Commands(isForKit)[name] = {std::move(answer), needs};
}

// GameServer

GameServer::GameServer(Setup setup) : ledger(setup.folder), _setup(std::move(setup)) {
    if (_setup.secret.empty()) throw std::invalid_argument("a game server without a secret would trust everybody");
    Json document = AuthoredGameData(IsForKit() ? "kit/tables" : "");
    if (IsForKit()) _setup.kit->addBundles(document["gameData"]);
    engine::Read(*document.Find("gameData"), _data);
    _dataText = document.Write();
    _dataCrc = engine::Md5(_dataText);
}

std::string GameServer::DataName() const {
    return "gamedata_" + _dataCrc + ".json";
}

WebReply GameServer::Answer(const std::string& path, const engine::FormFields& form) {
    const bool isCall = path.starts_with(callPath);
    const std::string command = isCall ? path.substr(callPath.size()) : "";
    const bool isFaulty = faults.count > 0 && (isCall || faults.kind == ServerFaults::Drop) &&
                          (faults.command.empty() || HasWord(faults.command, command)) && ++_asked % faults.every == 0;
    if (isFaulty) --faults.count;
    if (isFaulty && faults.kind != ServerFaults::Lose) return Fault();
    if (isCall) {
        const WebReply reply = AnswerCall(command, form);
        return isFaulty ? dropped : reply;
    }
    if (path.starts_with(filePath)) return AnswerFile(std::string_view(path).substr(filePath.size()));
    if (path != countryPath) return {.status = 404};
    return {.body = Json(Json::Object{{"geoplugin_status", "200"}, {"geoplugin_countryCode", _setup.country}}).Write()};
}

/// What comes in place of an answer.
WebReply GameServer::Fault() {
    switch (faults.kind) {
        case ServerFaults::Page:
            return WebReply{.status = 502, .body = "<html><body>502 Bad Gateway</body></html>"};
        case ServerFaults::Text:
            return WebReply{.body = "Please log in to use this network."};
        case ServerFaults::Broken:
            return WebReply{.body = R"({"result":1,"errorCode":99,"player":{"id_us)"};
        case ServerFaults::Refuse:
            return WebReply{
                .body = Json(Json::Object{{"result", ErrorCodes::ResultCallError}, {"errorCode", faults.errorCode}})
                            .Write()};
        default:
            return dropped;
    }
}

WebReply GameServer::AnswerCall(const std::string& command, const engine::FormFields& form) {
    Json reply;
    int result = ErrorCodes::ResultOK, code = ErrorCodes::None;
    try {
        reply = Run(command, form);
    } catch (const Refusal& refusal) {
        result = ErrorCodes::ResultCallError;
        code = refusal.errorCode;
    } catch (const std::exception& error) {
        engine::log::Error("game server, {}: {}", command, error.what());
        result = ErrorCodes::ResultFatalError;
        code = ErrorCodes::UnexpectedException;
    }
    reply["result"] = result;
    reply["errorCode"] = code;
    return {.body = reply.Write()};
}

Json GameServer::Run(const std::string& command, const engine::FormFields& form) {
    const std::string* data = FieldOf(form, "data");
    const std::string* signature = FieldOf(form, "data2");
    if (!data || !signature || data->size() > longestCall || !IsSame(*signature, engine::Md5(*data + _setup.secret)))
        throw Refusal{ErrorCodes::BadSign};
    Json parameters;
    try {
        parameters = Json::Parse(*data);
    } catch (const engine::JsonError&) {
        throw Refusal{ErrorCodes::BadParameters};
    }
    if (!parameters.Is<Json::Object>()) throw Refusal{ErrorCodes::BadParameters};

    Request request{.server = *this, .parameters = parameters};
    const Json* version = parameters.Find("version");
    if (!version || !version->IsNumber()) throw Refusal{ErrorCodes::BadParameters};
    if (isUnderMaintenance) throw Refusal{ErrorCodes::ServerUnderMaintenance};
    if (request.Whole("protocol_version") != protocolVersion ||
        engine::detail::ToNumber(*version) < engine::detail::Shortest(_setup.minVersion))
        throw Refusal{ErrorCodes::ClientVersionRequireUpdate};
    const Served* served = FindCommand(command, IsForKit());
    if (!served) throw Refusal{ErrorCodes::NotImplemented};
    if (served->needs == Command::Session) request.account = AccountOf(parameters);
    // A game may be saved twice. It is saved so often that it would soon drive out the answers that somebody waits for.
    const bool isDoneOnce = request.account && command != "Save/SaveData";
    const std::string callId = isDoneOnce ? request.MaybeText("call_id") : "";
    const Json* given = callId.empty() ? nullptr : ledger.Get(AnswersOf(*request.account)).Find(callId);
    if (given) { // the answer got lost: they get what was given then, and their records as they are by now
        request.reply = *given;
        request.reply["dynamicData"] = DynamicData(*request.account);
    } else {
        served->answer(request);
    }
    if (request.account) request.reply["player"] = RecordOf(request.account->player, IsForKit());
    // Whoever comes while the disk is full may look round, and hears of it when there is something to lose.
    if (request.account && !given && !IsKept(request, callId) && served->needs == Command::Session) Undo(request);
    return std::move(request.reply);
}

/// All that the call has changed, and what it gave.
bool GameServer::IsKept(Request& request, const std::string& callId) {
    request.AddToChanges(*request.account);
    std::erase_if(request.changes, [this](const auto& change) { return ledger.Get(change.first) == change.second; });
    if (!callId.empty() && !request.changes.empty()) {
        Json answers = ledger.Get(AnswersOf(*request.account));
        answers[callId] = Given(request.reply);
        if (auto& all = *answers.As<Json::Object>(); all.size() > maxAnswers) all.erase(all.begin());
        request.changes.emplace_back(AnswersOf(*request.account), std::move(answers));
    }
    return ledger.Keep(request.changes);
}

/// Everybody whom the call has changed is as they were kept last, and the call fails.
void GameServer::Undo(const Request& request) {
    for (const auto& [id, record] : request.changes) {
        const auto changed = _accounts.find(id);
        if (changed == _accounts.end()) continue;
        const std::string session = changed->second.session;
        _accounts.erase(changed);
        Account* before = FindAccount(id);
        (before ? before : Register(id))->session = session;
    }
    throw Refusal{ErrorCodes::UnexpectedException};
}

Account* GameServer::AccountOf(const Json& parameters) {
    const Json* session = parameters.Find("session");
    const auto* text = session ? session->As<std::string>() : nullptr;
    const auto owner = text ? _sessions.find(*text) : _sessions.end();
    Account* account = owner == _sessions.end() ? nullptr : FindAccount(owner->second);
    if (!account) throw Refusal{ErrorCodes::ResultSessionNotFound};
    if (account->isBanned) throw Refusal{ErrorCodes::UserBanned};
    if (account->session != *text) throw Refusal{ErrorCodes::ResultSessionAnotherDevice};
    TurnToEvent(*account, CurrentEvent().id);
    return account;
}

/// The game data, or a saved game: index/user_data/a/ab/abc/abcd/ID/NAME, where "a" is how the id goes on after
/// "index".
WebReply GameServer::AnswerFile(std::string_view path) {
    if (path == DataName()) return {.body = _dataText};
    if (IsForKit() && path.starts_with(bundlePath)) {
        const std::string bundle = _setup.kit->packBundle(path.substr(bundlePath.size()));
        return {.status = bundle.empty() ? 404 : 200, .body = bundle};
    }
    const size_t nameAt = path.rfind('/');
    const size_t idAt = nameAt == path.npos || nameAt == 0 ? path.npos : path.rfind('/', nameAt - 1);
    if (idAt == path.npos) return {.status = 404};
    const std::string_view id = path.substr(idAt + 1, nameAt - idAt - 1), name = path.substr(nameAt + 1);
    Account* account = FindAccount(id);
    const std::string* document = account ? account->documents.Find(name) : nullptr;
    if (!document) return {.status = 404};
    const std::string_view digits = id.substr(idStart.size());
    const std::string folders = fmt::format("{}/{}/{}/{}/{}/{}", digits.substr(0, 1), digits.substr(0, 2),
                                            digits.substr(0, 3), digits.substr(0, 4), id, name);
    if (path != "index/user_data/" + folders && path != "index/test_user_data/" + folders) return {.status = 404};
    return {.body = *document};
}

Account& GameServer::Register() {
    return *Register(std::string(idStart) + engine::ToHex(engine::RandomBytes(idDigits / 2)));
}

Account* GameServer::Register(const std::string& id) {
    if (!IsPlayerId(id)) return nullptr;
    Account& account = _accounts[id];
    account.player.id_user = id;
    account.player.first_session = Now();
    for (const auto& [name, resource] : _data.resources)
        account.player.resources[name] = resource.premium ? startingGems : resource.initial;
    if (IsForKit()) _setup.kit->begin(ledger, account);
    return &account;
}

Account* GameServer::FindAccount(std::string_view id) {
    if (!IsPlayerId(id)) return nullptr;
    const auto known = _accounts.find(id);
    if (known != _accounts.end()) return &known->second;
    const std::string name(id);
    const Json& record = ledger.Get(name);
    if (record.IsNull()) return nullptr;
    Account* account = Register(name);
    account->sales.Clear(); // those that were bought don't come again
    engine::Guarded("a player's record", [&] { engine::Read(record, *account); });
    account->player.id_user = name; // whatever the file says
    auto& documents = account->documents;
    if (const auto saved = _setup.folder.empty() ? std::nullopt : engine::ReadFile(DocumentsOf(name)))
        engine::Guarded("a player's saved games", [&] {
            engine::Codec<std::decay_t<decltype(documents)>>::Read(Json::Parse(*saved), documents);
        });
    return account;
}

Account* GameServer::FindAccount(const std::function<bool(const Account&)>& fits) {
    for (const std::string& name : ledger.Names()) FindAccount(name);
    const auto found = std::ranges::find_if(_accounts, [&](const auto& entry) { return fits(entry.second); });
    return found == _accounts.end() ? nullptr : &found->second;
}

void GameServer::KeepDocuments(Account& account, engine::OrderedMap<std::string, std::string> documents) {
    const std::filesystem::path file = DocumentsOf(account.player.id_user);
    if (!_setup.folder.empty() && !engine::WriteFile(file, engine::Write(documents).Write()))
        throw Refusal{ErrorCodes::UnexpectedException};
    account.documents = std::move(documents);
}

void GameServer::BeginSession(Account& account) {
    account.session = engine::ToHex(engine::RandomBytes(16));
    _sessions[account.session] = account.player.id_user;
}

RotatingEventDynamicModel GameServer::CurrentEvent() const {
    const auto datesOf = [](int64_t number) {
        const int64_t start = number * lengthOfEvent;
        return Plan{start, start + lengthOfEvent - pause};
    };
    const auto numberAt = [](int64_t time) { return time / lengthOfEvent; };
    const auto [start, finish, event] = plannedEvent.value_or(datesOf(numberAt(Now() + pause - lastClaims)));
    const auto templates = _data.rotatingEvents.Keys();
    if (templates.empty()) return {};
    const std::string chosen =
        !event.empty() ? event : templates[static_cast<size_t>(numberAt(start)) % templates.size()];
    return {.id = fmt::format("{}-{}", chosen, start),
            .templateID = chosen,
            .startTimestamp = start,
            .showTimestamp = start - pause,
            .finishTimestamp = finish};
}

int GameServer::CountFor(const Account& account, std::string_view goal) const {
    int caught = 0;
    if (goal == "WANTED_CAUGHT")
        for (const auto& [id, chain] : _data.questGroups) // the last quest of each is the arrest
            caught += !chain.quests.empty() && IsClaimed(account, chain.quests.back());
    return caught;
}

QuestDynamicModel GameServer::QuestOf(const Account& account, const QuestStaticModel& quest) const {
    const size_t goals = quest.goal_value.size();
    QuestDynamicModel made;
    made.id = made.template_id = quest.id;
    made.start_time = account.player.first_session;
    made.progress.resize(goals);
    made.visual_progress.resize(goals, "0");
    made.goal_start_amount.resize(goals);
    made.goal_completed.resize(goals);
    if (!quest.resolved_at_server) return made;
    for (size_t i = 0; i < std::min(goals, quest.goal_parameter.size()); ++i) {
        const int target = std::max(quest.goal_value[i], 1);
        const int amount = std::min(CountFor(account, quest.goal_parameter[i]), target);
        made.progress[i] = static_cast<float>(amount) / static_cast<float>(target);
        made.visual_progress[i] = fmt::format("{}/{}", amount, target);
        made.goal_completed[i] = amount == target;
    }
    made.is_completed = std::ranges::count(made.goal_completed, false) == 0;
    return made;
}

Json GameServer::DynamicData(Account& account) {
    const auto isOpen = [&](const std::string& quest) { return !IsClaimed(account, quest); };
    engine::OrderedMap<std::string, QuestGroupDynamicModel> groups;
    engine::OrderedMap<std::string, QuestDynamicModel> quests;
    for (const auto& [id, group] : _data.questGroups) {
        std::vector<std::string> open;
        std::ranges::copy_if(group.quests, std::back_inserter(open), isOpen);
        groups.Set(id, {id, id, group.start_date, group.end_date, open});
    }
    for (const auto& [id, quest] : _data.quests) quests.Set(id, QuestOf(account, quest));
    const RotatingEventDynamicModel event = CurrentEvent();
    TurnToEvent(account, event.id);
    Json data =
        Json::Object{{"progress", engine::Write(account.progress)}, {"premiumResearches", engine::Write(account.cards)},
                     {"rotatingEvent", engine::Write(event)},       {"sales", engine::Write(account.sales)},
                     {"questGroups", engine::Write(groups)},        {"quests", engine::Write(quests)}};
    if (IsForKit()) _setup.kit->addData(ledger, account, data);
    return data;
}

} // namespace game::standin
