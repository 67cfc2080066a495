#include "framework/gamedata/authored.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/record/fields.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/text/words.h"

namespace game {
namespace {

using engine::ContentError;
using engine::Json;

/// "server/player/items" is a table in the document server/player.
void Report(std::string_view folder, std::string_view table, std::string_view fault) {
    const size_t inner = table.find('/', table.find('/') + 1);
    const std::string file = fmt::format("{}/{}.json", folder, table.substr(0, inner));
    const std::string_view place = inner == table.npos ? "" : table.substr(inner + 1);
    engine::ReportContent(ContentError(file, 0, fmt::format("{}{}{}", place, place.empty() ? "" : ".", fault)));
}

/// The first value that stands in the document and isn't the same in what was written from it; empty if there is none.
std::string Lost(const Json& document, const Json* written) {
    if (document.IsNull()) return {};
    if (!written) return " isn't known";
    if (const auto* members = document.As<Json::Object>()) {
        for (const auto& [name, value] : *members)
            if (const std::string lost = Lost(value, written->Find(name)); !lost.empty()) return "." + name + lost;
        return {};
    }
    const auto* items = document.As<Json::Array>();
    const auto* writtenItems = written->As<Json::Array>();
    if (items && writtenItems && items->size() == writtenItems->size()) {
        for (size_t i = 0; i < items->size(); ++i)
            if (const std::string lost = Lost((*items)[i], &(*writtenItems)[i]); !lost.empty()) return lost;
        return {};
    }
    const bool isSame = document.IsNumber() && written->IsNumber()
                            ? engine::detail::ToNumber(document) == engine::detail::ToNumber(*written)
                            : document == *written;
    return isSame ? "" : " doesn't fit: " + document.Write();
}

/// A line of references.txt: what the names in a member of a table's records stand for.
struct Rule {
    std::string table;
    std::string type; // only records of this type; empty for all
    std::string member;
    std::string kind;
    std::string where;
    std::string pattern;
    std::vector<std::string> words;

    explicit Rule(engine::Line line) {
        table = line.Word("a table");
        if (const size_t colon = table.find(':'); colon != std::string::npos) {
            type = table.substr(colon + 1);
            table.resize(colon);
        }
        member = line.Word("a member");
        kind = line.Word("table, texts, file or one_of");
        if (kind == "table" || kind == "texts")
            where = line.Word("the name of the table or sheet");
        else if (kind != "file" && kind != "one_of")
            line.Fail("table, texts, file or one_of expected");
        pattern = line.AtEnd() || kind == "one_of" ? "{}" : line.Word("a pattern");
        while (kind == "one_of" && !line.AtEnd()) words.emplace_back(line.Word("a word"));
        line.End();
    }

    std::string Where() const {
        return kind == "file" ? "the data" : kind == "one_of" ? "the game" : kind + " " + where;
    }
    std::string Fill(std::string_view id, std::string_view name) const {
        const std::string capitals = ToUpper(name), small = ToLower(name);
        std::string filled = pattern;
        const std::pair<std::string_view, std::string_view> places[] = {
            {"{}", name}, {"{A}", capitals}, {"{a}", small}, {"{C}", id.substr(0, id.find('_'))}};
        for (const auto& [place, value] : places)
            if (const size_t at = filled.find(place); at != std::string::npos) filled.replace(at, place.size(), value);
        return filled;
    }
};

class References {
public:
    References(const Json& tables, const std::string& folder)
        : _tables(tables), _folder(folder), _texts(engine::Localization::Load("EN")) {}

    void Check(const Rule& rule) const {
        const Json* table = _tables.Find(rule.table);
        if (!table) return Report(_folder, rule.table, "missing or broken");
        for (const auto& [id, record] : *table->As<Json::Object>()) {
            const Json* type = record.Find("type");
            if (!rule.type.empty() && (!type || *type != Json(rule.type))) continue;
            std::vector<std::string> names;
            if (rule.member == "id")
                names.push_back(id);
            else
                Collect(record, rule.member, names);
            std::erase(names, "");
            if (names.empty() && rule.kind == "file")
                Report(_folder, rule.table, fmt::format("{}.{} is missing", id, rule.member));
            for (const std::string& name : names) {
                const std::string wanted = rule.Fill(id, name);
                if (!Exists(rule, wanted))
                    Report(_folder, rule.table,
                           fmt::format("{}.{}: {} has no {}", id, rule.member, rule.Where(), wanted));
            }
        }
    }

private:
    /// What a member holds: a name or a list of them. A dot leads to a member of it, or of each in a list.
    static void Collect(const Json& value, std::string_view member, std::vector<std::string>& names) {
        if (const auto* items = value.As<Json::Array>())
            for (const Json& item : *items) Collect(item, member, names);
        const size_t dot = member.find('.');
        const Json* found = value.Find(member.substr(0, dot));
        if (!found) return;
        if (dot != member.npos) return Collect(*found, member.substr(dot + 1), names);
        std::vector<std::string> held;
        engine::Codec<std::vector<std::string>>::Read(*found, held);
        names.insert(names.end(), held.begin(), held.end());
    }
    bool Exists(const Rule& rule, const std::string& wanted) const {
        if (rule.kind == "file") return engine::HasDataFile(wanted);
        if (rule.kind == "one_of") return std::ranges::count(rule.words, wanted) > 0;
        if (rule.kind == "texts") {
            const auto sheet = _texts.find(rule.where);
            return sheet != _texts.end() && sheet->second.contains(wanted);
        }
        // "inApps.sku": some record of inApps has that sku
        const size_t dot = rule.where.find('.');
        const Json* table = _tables.Find(rule.where.substr(0, dot));
        if (!table) return false;
        if (dot == std::string::npos) return table->Find(wanted) != nullptr;
        const auto& records = *table->As<Json::Object>();
        return std::any_of(records.begin(), records.end(), [&](const auto& record) {
            std::vector<std::string> names;
            Collect(record.second, rule.where.substr(dot + 1), names);
            return std::ranges::count(names, wanted) > 0;
        });
    }

    const Json& _tables;
    const std::string& _folder;
    const engine::Localization::Sheets _texts;
};

} // namespace

Json AuthoredGameData(const std::string& more) {
    Json tables = Json::Object();
    std::vector<std::string> files = engine::DataFiles("gamedata", ".json");
    if (!more.empty()) std::ranges::copy(engine::DataFiles(more, ".json"), std::back_inserter(files));
    for (const std::string& path : files) {
        try {
            Json table = Json::Parse(engine::ReadDataFile(path).value_or(""));
            const auto* records = table.As<Json::Object>();
            if (!records) throw engine::JsonError("it has to be an object of records");
            for (const auto& [id, record] : *records) {
                if (!record.Is<Json::Object>()) throw engine::JsonError("this isn't a record").In(id);
                const Json* ownId = record.Find("id");
                if (ownId && *ownId != Json(id)) throw engine::JsonError("its id says " + ownId->Write()).In(id);
            }
            Json& known = tables[std::filesystem::path(path).stem().string()];
            if (known.IsNull())
                known = std::move(table);
            else
                for (const auto& [id, record] : *records) known[id] = record;
        } catch (const engine::JsonError& error) {
            engine::ReportContent(ContentError(path, 0, error.what()));
        }
    }
    return Json::Object{{"gameData", std::move(tables)}};
}

bool CheckGameData(GameStaticModel& tables) {
    const Json document = AuthoredGameData();
    const Json& authored = *document.Find("gameData");
    try {
        engine::Read(authored, tables);
        CheckRead(authored, engine::Write(tables), "gamedata");
    } catch (const engine::JsonError& error) {
        engine::ReportContent(ContentError("gamedata", 0, error.what()));
        return false;
    }
    CheckReferences(authored, "gamedata");
    return true;
}

void CheckRead(const Json& tables, const Json& written, const std::string& folder) {
    for (const auto& [name, table] : *tables.As<Json::Object>()) {
        const Json* writtenTable = written.Find(name);
        if (!writtenTable) {
            Report(folder, name, "the game has no such table");
            continue;
        }
        for (const auto& [id, record] : *table.As<Json::Object>()) {
            if (const std::string lost = Lost(record, writtenTable->Find(id)); !lost.empty())
                Report(folder, name, id + lost);
            if (table.Find(id) != &record) Report(folder, name, id + " is there twice");
        }
    }
}

void CheckReferences(const Json& tables, const std::string& folder) {
    const References references(tables, folder);
    engine::ReadRows(folder + "/references.txt",
                     [&references](engine::Line& line) { references.Check(Rule(std::move(line))); });
}

} // namespace game
