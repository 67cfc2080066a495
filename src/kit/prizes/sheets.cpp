#include "kit/prizes/sheets.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <thread>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "engine/frame.h"
#include "engine/record/fields.h"
#include "engine/web/web.h"
#include "framework/text/words.h"
#include "kit/prizes/gacha.h"

namespace game::kit {

using engine::Json;

// Where sheets come from

SheetSource SavedSheets(std::filesystem::path folder) {
    return [folder = std::move(folder)](const std::string& spreadsheetID, int sheetNumber) {
        const auto path = folder / spreadsheetID / (std::to_string(sheetNumber) + ".json");
        auto answer = engine::ReadFile(path);
        if (!answer) throw SheetError("there is no " + path.string());
        return *std::move(answer);
    };
}

SheetSource PublishedSheets(std::string address) {
    return [address = std::move(address)](const std::string& spreadsheetID, int sheetNumber) {
        constexpr std::chrono::milliseconds pause(10);
        const std::string url =
            fmt::format("{}/feeds/list/{}/{}/public/values?alt=json", address, spreadsheetID, sheetNumber);
        const engine::WebCall call = engine::Web::The().Get(url);
        while (!call.IsOver()) {
            std::this_thread::sleep_for(pause);
            engine::FrameLoop::The().Step(std::chrono::duration<double>(pause).count());
        }
        const engine::WebReply& reply = call.Reply();
        if (reply.IsNetworkError()) throw SheetError(url + ": " + reply.error);
        if (reply.IsHttpError()) throw SheetError(fmt::format("{}: error {}", url, reply.status));
        return reply.body;
    };
}

namespace {

void ReplaceAll(std::string& text, std::string_view what, std::string_view by) {
    std::string replaced;
    size_t at = 0;
    for (size_t end; (end = text.find(what, at)) != text.npos; at = end + what.size())
        replaced.append(text, at, end - at).append(by);
    text = replaced.append(text, at);
}

/// The rows of a sheet. Its id may come from a cell, so ids that could lead to another file or address are refused.
Json::Array RowsOf(const SheetSource& source, const std::string& spreadsheetID, int sheetNumber,
                   std::initializer_list<const char*> blanked) {
    constexpr auto isLetter = [](unsigned char letter) {
        return letter < 128 && (std::isalnum(letter) || letter == '-' || letter == '_');
    };
    if (spreadsheetID.empty() || !std::ranges::all_of(spreadsheetID, isLetter) || sheetNumber < 1)
        throw SheetError(fmt::format("\"{}\" has no sheet {}", spreadsheetID, sheetNumber));
    std::string answer = source(spreadsheetID, sheetNumber);
    for (const char* sign : blanked) ReplaceAll(answer, sign, "_");
    const Json document = Json::Parse(answer);
    const Json* feed = document.Find("feed");
    const Json* rows = feed ? feed->Find("entry") : nullptr;
    if (!rows || !rows->Is<Json::Array>()) throw engine::JsonError("this is no sheet");
    return *rows->As<Json::Array>();
}

std::string TextOf(const Json& cell) {
    const Json* text = cell.Find("_t");
    if (!text || !text->Is<std::string>()) throw engine::JsonError("a cell has no text");
    return *text->As<std::string>();
}

const Json* FindCell(const Json& row, const std::string& column) {
    return row.Find("gsx_" + column);
}

std::string Cell(const Json& row, const std::string& column) {
    const Json* cell = FindCell(row, column);
    if (!cell) throw engine::JsonError("there is no column " + column);
    return TextOf(*cell);
}

// What a cell says; null if it says something else

Json Text(const std::string& text) {
    return text;
}

Json Whole(const std::string& text) {
    const auto number = engine::ParseNumber<int>(engine::Trimmed(text));
    return number ? Json(*number) : Json();
}

Json WholeOrZero(const std::string& text) {
    const Json number = Whole(text);
    return number.IsNull() ? Json(0) : number;
}

Json Number(const std::string& text) {
    constexpr double maxExact = 1e15;
    const auto number = engine::ParseNumber<double>(engine::Trimmed(text));
    if (!number || !std::isfinite(*number)) return {};
    const bool isWhole = std::trunc(*number) == *number && std::abs(*number) < maxExact;
    return isWhole ? Json(static_cast<int64_t>(*number)) : Json(*number);
}

Json Truth(const std::string& text) {
    const std::string capitals = ToUpper(text);
    return std::ranges::count(std::initializer_list<std::string_view>{"TRUE", "VERDADERO", "SI", "SÍ"}, capitals) > 0;
}

/// "24/12/2025 18:30:00" in this machine's time zone.
Json Date(const std::string& text) {
    bool isDate = text.size() >= 19;
    const auto part = [&](size_t at, size_t length) {
        const auto number = isDate ? engine::ParseNumber<int>(std::string_view(text).substr(at, length)) : std::nullopt;
        isDate = number.has_value();
        return number.value_or(0);
    };
    std::tm date{};
    date.tm_mday = part(0, 2);
    date.tm_mon = part(3, 2) - 1;
    date.tm_year = part(6, 4) - 1900;
    date.tm_hour = part(11, 2);
    date.tm_min = part(14, 2);
    date.tm_sec = part(17, 2);
    date.tm_isdst = -1; // whatever it is on that day
    return isDate ? Json(static_cast<int>(std::mktime(&date))) : Json();
}

Json Each(const std::string& text, std::string_view separator, Json (*read)(const std::string&)) {
    Json::Array list;
    for (const std::string& part : Split(text, separator)) list.push_back(read(part));
    return list;
}

Json Texts(const std::string& text) {
    return Each(text, ",", [](const std::string& part) { return Json(engine::Trimmed(part)); });
}

Json Numbers(const std::string& text) {
    return Each(text, ",", &Number);
}

Json Matrix(const std::string& text) {
    return Each(text, "],[", [](const std::string& part) {
        std::string numbers = part;
        std::erase_if(numbers, [](char letter) { return letter == '[' || letter == ']'; });
        return Numbers(numbers);
    });
}

// Lotteries

Json PrizeLine(const Json& row, const std::string& number) {
    const bool hasProbability = FindCell(row, "probability" + number);
    return Json::Object{{"category", Cell(row, "prize" + number)},
                        {"qty", WholeOrZero(Cell(row, "qty" + number))},
                        {"force_qty", Cell(row, "forceqty" + number)},
                        {"probability", hasProbability ? Number(Cell(row, "probability" + number)) : Json(1)},
                        {"hightlight", Cell(row, "hightlight" + number) == "Yes"}};
}

Json ChestOf(const Json& row) {
    Json::Array prizes;
    for (int line = 1;; ++line) {
        const std::string number = std::to_string(line);
        if (!FindCell(row, "prize" + number) || Cell(row, "prize" + number) == "empty") break;
        prizes.push_back(PrizeLine(row, number));
    }
    return Json::Object{{"id", Cell(row, "name")},
                        {"weight", WholeOrZero(Cell(row, "weight"))},
                        {"force_total", WholeOrZero(Cell(row, "forcetotal"))},
                        {"force_total_columns", Each(Cell(row, "forcetotalcolumns"), ",", &Whole)},
                        {"prizes", std::move(prizes)}};
}

// Any sheet

/// What is in the columns whose names begin with `prefix`.
struct ColumnKind {
    std::string_view prefix;
    Json (*read)(const std::string& text);
    enum { Nothing, MayName, Names } row = Nothing; ///< what it does for the row's key
};
constexpr ColumnKind columnKinds[] = {
    {"int-", &Whole},
    {"bool-", &Truth},
    {"date-", &Date, ColumnKind::MayName},
    {"float-", &Number},
    {"list-", &Texts},
    {"listfloat-", &Numbers},
    {"matrixfloat-", &Matrix},
    {"listint-", &Numbers},
    {"calc-", nullptr}, // another sheet
    {"key-", &Text, ColumnKind::Names},
    {"", &Text, ColumnKind::MayName},
};

class SheetReader {
public:
    explicit SheetReader(const SheetSource& source) : _source(source) {}

    Json Read(const std::string& spreadsheetID, int sheetNumber) {
        const std::pair sheet(spreadsheetID, sheetNumber);
        if (std::ranges::count(_reading, sheet) > 0)
            throw SheetError(fmt::format("sheet {} of {} holds itself", sheetNumber, spreadsheetID));
        if (_reading.size() == deepest || ++_count > most) throw SheetError("too many sheets hold each other");
        _reading.push_back(sheet);
        engine::OrderedMap<std::string, Json> rows;
        for (const Json& row : RowsOf(_source, spreadsheetID, sheetNumber, {"$", "ç"})) {
            auto [key, fields] = ReadRow(row);
            rows.Set(key, std::move(fields));
        }
        _reading.pop_back();
        return engine::Write(rows);
    }

private:
    std::pair<std::string, Json> ReadRow(const Json& row) {
        const auto* members = row.As<Json::Object>();
        if (!members) throw engine::JsonError("a row has no columns");
        std::string key;
        Json fields = Json::Object();
        for (const auto& [member, cell] : *members) {
            if (member.find("gsx") == member.npos || member.find("ignorefield") != member.npos) continue;
            std::string name = member;
            ReplaceAll(name, "gsx_", "");
            const ColumnKind& kind = *std::ranges::find_if(
                columnKinds, [&](const ColumnKind& other) { return name.starts_with(other.prefix); });
            const std::string text = TextOf(cell);
            if (kind.row == ColumnKind::Names || (kind.row == ColumnKind::MayName && key.empty())) key = text;
            if (kind.read == &Texts && text.empty()) continue;
            fields[name.substr(kind.prefix.size())] = kind.read ? kind.read(text) : ReadOther(text);
        }
        return {std::move(key), std::move(fields)};
    }

    /// The sheet that a cell names: "document,2".
    Json ReadOther(const std::string& cell) {
        const auto parts = Split(cell, ",");
        const auto number = parts.size() == 2 ? engine::ParseNumber<int>(engine::Trimmed(parts[1])) : std::nullopt;
        if (!number) throw SheetError("\"" + cell + "\" names no sheet");
        return Read(std::string(engine::Trimmed(parts[0])), *number);
    }

    static constexpr size_t deepest = 50, most = 10000; // a few sheets can name each other without end

    const SheetSource& _source;
    std::vector<std::pair<std::string, int>> _reading; // from the outermost on
    size_t _count = 0;
};

} // namespace

std::string GachaParser::ParseExcelToJsonString(const SheetSource& source, const std::string& spreadsheetID,
                                                int prizesSheetID, int categorySheetID) {
    std::vector<std::string> troubles;
    const auto rowsOf = [&](int sheetNumber) {
        try {
            return RowsOf(source, spreadsheetID, sheetNumber, {"$"});
        } catch (const SheetError& error) {
            troubles.emplace_back(error.what());
            return Json::Array();
        }
    };
    Json categories = Json::Object(), gachas = Json::Object();
    for (const Json& row : rowsOf(categorySheetID))
        categories[Cell(row, "category")].Add(Json::Object{{"type", Cell(row, "type")}, {"json", Cell(row, "json")}});
    for (const Json& row : rowsOf(prizesSheetID)) gachas[Cell(row, "roulettename")].Add(ChestOf(row));
    if (troubles.size() == 2) throw SheetError(troubles.front());
    for (const std::string& trouble : troubles) engine::log::Error("{}", trouble);
    return Json(Json::Object{{"categories", std::move(categories)}, {"gachas", std::move(gachas)}}).Write();
}

Json GenericParser::ParseSheetToObject(const SheetSource& source, const std::string& spreadsheetID, int sheetNumber) {
    return SheetReader(source).Read(spreadsheetID, sheetNumber);
}

} // namespace game::kit
