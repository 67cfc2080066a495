#include "engine/base/parse.h"
#include "standin/game_server.h"

/// The last copy of each player's game.
namespace game::standin {
namespace {

constexpr int64_t endOfYear9999 = 253402300799;

/// It becomes a part of an address.
const std::string& DocumentName(const Request& request) {
    constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-";
    const std::string& name = request.Text("data_name");
    if (name.empty() || name.find_first_not_of(allowed) != name.npos) throw Refusal{ErrorCodes::BadParameters};
    return name;
}

const Command saveData("Save/SaveData", [](Request& request) {
    const std::string &name = DocumentName(request), &body = request.Text("body", 8 << 20);
    const auto time = engine::ParseNumber<int64_t>(request.Text("data_time"));
    if (!time || *time <= 0 || *time > endOfYear9999) throw Refusal{ErrorCodes::BadParameters};
    auto documents = request.account->documents;
    if (!documents.Has(name)) RefuseBeyond(10, documents.Size());
    documents.Set(name, body);
    request.server.KeepDocuments(*request.account, std::move(documents));
    request.account->player.data_save_time = *time;
});

const Command loadData("Save/LoadData", [](Request& request) {
    const std::string* document = request.account->documents.Find(DocumentName(request));
    if (!document) throw Refusal{ErrorCodes::BadParameters};
    request.reply["body"] = *document;
});

} // namespace
} // namespace game::standin
