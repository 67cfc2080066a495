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

std::string FileOf(std::string_view table) {
    return fmt::format("gamedata/{}.json", table);
}

void Report(std::string_view table, std::string_view fault) {
    engine::ReportContent(ContentError(FileOf(table), 0, fault));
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
    explicit References(const Json& tables) : _tables(tables), _texts(engine::Localization::Load("EN")) {}

    void Check(const Rule& rule) const {
        const Json* table = _tables.Find(rule.table);
        if (!table) return Report(rule.table, "missing");
        for (const auto& [id, record] : *table->As<Json::Object>()) {
            const Json* type = record.Find("type");
            if (!rule.type.empty() && (!type || *type != Json(rule.type))) continue;
            std::vector<std::string> names; // a member may hold one or a list of them
            if (const Json* member = record.Find(rule.member))
                engine::Codec<std::vector<std::string>>::Read(*member, names);
            std::erase(names, "");
            for (const std::string& name : names) {
                const std::string wanted = rule.Fill(id, name);
                if (!Exists(rule, wanted))
                    Report(rule.table, fmt::format("{}.{}: {} has no {}", id, rule.member, rule.Where(), wanted));
            }
        }
    }

private:
    bool Exists(const Rule& rule, const std::string& wanted) const {
        if (rule.kind == "file") return engine::HasDataFile(wanted);
        if (rule.kind == "one_of") return std::ranges::count(rule.words, wanted) > 0;
        if (rule.kind == "texts") {
            const auto sheet = _texts.find(rule.where);
            return sheet != _texts.end() && sheet->second.contains(wanted);
        }
        // "inApps.sku": any record's member of that value
        const size_t dot = rule.where.find('.');
        const Json* table = _tables.Find(rule.where.substr(0, dot));
        if (!table) return false;
        if (dot == std::string::npos) return table->Find(wanted) != nullptr;
        const auto& records = *table->As<Json::Object>();
        return std::any_of(records.begin(), records.end(), [&](const auto& record) {
            const Json* value = record.second.Find(rule.where.substr(dot + 1));
            return value && *value == Json(wanted);
        });
    }

    const Json& _tables;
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
            if (!records) throw engine::JsonError("no object of records");
            for (const auto& [id, record] : *records) {
                if (!record.Is<Json::Object>()) throw engine::JsonError("no record").In(id);
                const Json* ownId = record.Find("id");
                if (ownId && *ownId != Json(id)) throw engine::JsonError("its id is another one").In(id);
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
    } catch (const engine::JsonError& error) {
        engine::ReportContent(ContentError("gamedata", 0, error.what()));
        return false;
    }
    const Json written = engine::Write(tables);
    for (const auto& [name, table] : *authored.As<Json::Object>()) {
        const Json* writtenTable = written.Find(name);
        if (!writtenTable) {
            Report(name, "no table of the game");
            continue;
        }
        for (const auto& [id, record] : *table.As<Json::Object>()) {
            if (const std::string lost = Lost(record, writtenTable->Find(id)); !lost.empty()) Report(name, id + lost);
            if (table.Find(id) != &record) Report(name, id + " is there twice");
        }
    }
    const References references(authored);
    engine::ReadRows("gamedata/references.txt",
                     [&references](engine::Line& line) { references.Check(Rule(std::move(line))); });
    return true;
}

} // namespace game
