#include "standin/kit/kit_command.h"

#include "engine/base/files.h"
#include "engine/base/parse.h"
#include "engine/inject/installer.h"
#include "standin/kit/bundles.h"
#include "standin/server_service.h"

namespace game::standin {
namespace {

using engine::Json;

std::vector<KitLoginData::Add>& LoginData() {
    static std::vector<KitLoginData::Add> loginData;
    return loginData;
}

} // namespace

// KitRecords

Json KitRecords::Authored(const std::string& name) const {
    std::string text = engine::ReadDataFile("kit/server/" + name + ".json").value_or("null");
    for (size_t at = 1; _account && (at = text.find("U\"", at)) != text.npos; ++at)
        if (text[at - 1] == '"' || text[at - 1] == '-') text.replace(at, 1, _account->player.id_user);
    return Json::Parse(text);
}

void KitRecords::Settle(Request& request) const {
    for (const auto& [name, record] : _records) {
        Json now = record.write();
        if (now == record.before) continue;
        if (name.ends_with("/player"))
            for (const auto& [table, content] : *now.As<Json::Object>())
                if (content != *record.before.Find(table)) request.reply["dynamicData"][table] = content;
        request.changes.emplace_back(name, std::move(now));
    }
}

// KitCommand

int IntFromText(const Request& request, std::string_view name) {
    const auto number = engine::ParseNumber<int>(request.Text(name));
    if (!number) throw Refusal{ErrorCodes::BadParameters};
    return *number;
}

KitCommand::KitCommand(const char* name, void (*answer)(Request&, KitRecords&), Needs needs)
    : Command(
          name,
          [answer](Request& request) {
              KitRecords records(request.server.ledger, request.account);
              answer(request, records);
              records.Settle(request);
          },
          needs, true) {}

// KitLoginData

KitLoginData::KitLoginData(Add add) {
    LoginData().push_back(add);
}

// KitHalf

namespace {

void Begin(const Ledger& ledger, Account& account) {
    KitRecords records(ledger, &account);
    engine::Read(records.OfPlayer<Json>("user"), account.player);
    account.sales = records.Player().sales;
}

void AddData(const Ledger& ledger, const Account& account, Json& dynamicData) {
    KitRecords records(ledger, &account);
    const Json own = engine::Write(records.Player());
    for (const auto& [table, content] : *own.As<Json::Object>())
        if (table != "sales") dynamicData[table] = content; // those of the account: they go when they are bought
    for (const auto& [chapter, reached] : account.progress) dynamicData["progress"][chapter] = engine::Write(reached);
    for (const KitLoginData::Add add : LoginData()) add(account, records, dynamicData);
}

} // namespace

const KitHalf kitHalf{AddBundles, PackBundle, Begin, AddData};

const engine::Installer installer("KitServerInstaller",
                                  [](engine::Container& container) { container.Get<ServerService>().kit = &kitHalf; });

} // namespace game::standin
