#include "standin/kit/kit_command.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "engine/inject/installer.h"
#include "standin/server_service.h"

namespace game::standin {
namespace {

using engine::Json;

std::vector<KitGreeting::Add>& Greetings() {
    static std::vector<KitGreeting::Add> greetings;
    return greetings;
}

constexpr char copyEnd[] = ".copy"; // of the file that stands in for a damaged one

/// Null if there is nothing to be read.
Json Kept(const std::filesystem::path& file) {
    Json kept;
    if (const auto content = engine::ReadFile(file))
        engine::Guarded(file.filename().string(), [&] { kept = Json::Parse(*content); });
    return kept;
}

/// What data/kit/server says. "U" stands for the player there, alone or at the end of an id.
Json Authored(const std::string& name, const std::string& player) {
    std::string text = engine::ReadDataFile("kit/server/" + name + ".json").value_or("null");
    for (size_t at = 1; (at = text.find("U\"", at)) != text.npos; ++at)
        if (text[at - 1] == '"' || text[at - 1] == '-') text.replace(at, 1, player);
    return Json::Parse(text);
}

} // namespace

const engine::Installer installer("KitServerInstaller",
                                  [](engine::Container& container) { container.Get<ServerService>().isForKit = true; });

// KitDocuments

const Json& KitDocuments::Get(const std::string& name, const std::string& player) {
    const std::string path = PathOf(name, player);
    const auto known = _documents.find(path);
    if (known != _documents.end()) return known->second;
    Json document;
    if (!_folder.empty()) document = Kept(_folder / path);
    if (!_folder.empty() && document.IsNull()) document = Kept(_folder / (path + copyEnd));
    if (document.IsNull()) document = Authored(name, player);
    return _documents[path] = std::move(document);
}

void KitDocuments::Keep(const std::string& name, const std::string& player, Json document) {
    const std::string path = PathOf(name, player);
    if (document == _documents[path]) return;
    if (!_folder.empty()) {
        const std::string content = document.Write();
        engine::WriteFile(_folder / (path + copyEnd), content); // first, as the file itself decides
        if (!engine::WriteFile(_folder / path, content)) throw Refusal{ErrorCodes::UnexpectedException};
    }
    _documents[path] = std::move(document);
}

// KitCommand

int Digits(const Request& request, std::string_view name) {
    const auto number = engine::ParseNumber<int>(request.Text(name));
    if (!number) throw Refusal{ErrorCodes::BadParameters};
    return *number;
}

KitCommand::KitCommand(const char* name, void (*answer)(Request&, KitRecords&), Needs needs)
    : Command(
          name,
          [answer](Request& request) {
              KitRecords records(*request.server.Kit(), request.account);
              answer(request, records);
              try {
                  records.Keep();
              } catch (const Refusal&) {
                  if (request.account) request.server.Undo(*request.account);
                  throw;
              }
          },
          needs, true) {}

// KitGreeting

KitGreeting::KitGreeting(Add add) {
    Greetings().push_back(add);
}

void BeginForKit(KitDocuments& documents, Account& account) {
    engine::Read(documents.Get("user", account.player.id_user), account.player);
    account.sales = KitRecords(documents, &account).Player().sales;
}

void AddKitData(KitDocuments& documents, const Account& account, Json& dynamicData) {
    KitRecords records(documents, &account);
    const Json own = engine::Write(records.Player());
    for (const auto& [table, content] : *own.As<Json::Object>())
        if (table != "sales") dynamicData[table] = content; // those of the account: they go when they are bought
    for (const auto& [chapter, reached] : account.progress) dynamicData["progress"][chapter] = engine::Write(reached);
    for (const KitGreeting::Add add : Greetings()) add(account, records, dynamicData);
}

} // namespace game::standin
