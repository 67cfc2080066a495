#include "kit/prizes/sheets.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "engine/base/files.h"
#include "engine/web/web.h"

namespace game::kit {
namespace {

using engine::Json;

/// The zone in which this machine stands, for as long as it lives.
class Zone {
public:
    explicit Zone(const char* name) { Set(name); }
    ~Zone() { _before ? Set(_before->c_str()) : (unsetenv("TZ"), tzset()); }

private:
    static void Set(const char* name) {
        setenv("TZ", name, 1);
        tzset();
    }
    const std::optional<std::string> _before = std::getenv("TZ") ? std::optional(std::getenv("TZ")) : std::nullopt;
};

Json Expected(const std::string& file) {
    return Json::Parse(engine::ReadDataFile("kit/" + file).value());
}

const SheetSource saved = SavedSheets(engine::DataFolder() / "kit/sheets");

/// One sheet of one row.
SheetSource Row(const std::string& cells) {
    return [cells](const std::string&, int) { return R"({"feed":{"entry":[{)" + cells + "}]}}"; };
}
std::string Cell(const std::string& column, const std::string& text) {
    return "\"gsx$" + column + R"(":{"$t":)" + Json(text).Write() + "}";
}

TEST(SheetsTest, MakeLotteries) {
    EXPECT_EQ(Json::Parse(GachaParser::ParseExcelToJsonString(saved, "lotteries")), Expected("server/lotteries.json"));
    EXPECT_EQ(Json::Parse(GachaParser::ParseExcelToJsonString(saved, "oddities")),
              Expected("sheets/oddities/expected.json"));
}

TEST(SheetsTest, MakeAnything) {
    const Zone zone("UTC0");
    EXPECT_EQ(GenericParser::ParseSheetToObject(saved, "things", 1), Expected("sheets/things/expected.json"));
}

TEST(SheetsTest, ReadEachColumnByItsName) {
    const Zone zone("CET-1CEST,M3.5.0,M10.5.0/3");
    const struct {
        const char *column, *text, *row;
    } cases[] = {
        {"int-a", " 7 ", R"({"":{"a":7}})"},
        {"int-a", "7.5", R"({"":{"a":null}})"},
        {"float-a", "nan", R"({"":{"a":null}})"},
        {"float-a", "-0.25", R"({"":{"a":-0.25}})"},
        {"bool-a", "SÍ", R"({"":{"a":true}})"},
        {"date-a", "15/01/2026 12:00:00", R"({"15/01/2026 12:00:00":{"a":1768474800}})"},
        {"date-a", "15/07/2026 12:00:00", R"({"15/07/2026 12:00:00":{"a":1784109600}})"},
        {"date-a", "soon", R"({"soon":{"a":null}})"},
        {"list-a", "", R"({"":{}})"},
        {"listint-a", "1,x", R"({"":{"a":[1,null]}})"},
        {"key-a", "7", R"({"7":{"a":"7"}})"},
        {"ignorefield", "7", R"({"":{}})"},
        {"a", "ç$", R"({"__":{"a":"__"}})"},
    };
    for (const auto& [column, text, row] : cases)
        EXPECT_EQ(GenericParser::ParseSheetToString(Row(Cell(column, text)), "any", 1), row) << column << " " << text;
}

TEST(SheetsTest, CantLeadElsewhere) {
    for (const char* other : {"../server,1", "a/b,1", "a?b,1", ",1", "other,0", "other,1/2", "other", "any,1"})
        EXPECT_THROW(GenericParser::ParseSheetToObject(Row(Cell("calc-a", other)), "any", 1), SheetError) << other;
    EXPECT_THROW(GenericParser::ParseSheetToObject(saved, "..", 1), SheetError);
    const SheetSource chain = [](auto& document, int sheet) { // each holds the next one twice
        const std::string next = fmt::format("any,{}", sheet + 1);
        return Row(Cell("calc-a", next) + "," + Cell("calc-b", next))(document, sheet);
    };
    EXPECT_THROW(GenericParser::ParseSheetToObject(chain, "any", 1), SheetError);
}

TEST(SheetsTest, SayWhatCantBeRead) {
    const SheetSource prizesOnly = [](const std::string& document, int sheet) {
        if (sheet != 1) throw SheetError("it is gone");
        return saved(document, sheet);
    };
    const Json lotteries = Json::Parse(GachaParser::ParseExcelToJsonString(prizesOnly, "lotteries"));
    EXPECT_EQ(*lotteries.Find("categories"), Json(Json::Object()));
    EXPECT_EQ(*lotteries.Find("gachas"), *Expected("server/lotteries.json").Find("gachas"));
    EXPECT_THROW(GachaParser::ParseExcelToJsonString(saved, "unknown"), SheetError);
    EXPECT_THROW(GachaParser::ParseExcelToJsonString(Row(Cell("name", "A")), "any"), engine::JsonError);
    EXPECT_THROW(GenericParser::ParseSheetToObject([](auto&, int) { return "{}"; }, "any", 1), engine::JsonError);
}

TEST(SheetsTest, ComeFromTheirService) {
    const std::string address = "http://sheets.test";
    engine::Web::The().AnswerFrom(address, [&](const engine::WebRequest& request) {
        if (request.url != address + "/feeds/list/things/2/public/values?alt=json")
            return engine::WebReply{.status = 404};
        return engine::WebReply{.body = saved("things", 2)};
    });
    EXPECT_EQ(GenericParser::ParseSheetToString(PublishedSheets(address), "things", 2),
              GenericParser::ParseSheetToString(saved, "things", 2));
    EXPECT_THROW(GenericParser::ParseSheetToString(PublishedSheets(address), "things", 1), SheetError);
    engine::Web::The().faults.drop = true;
    EXPECT_THROW(GenericParser::ParseSheetToString(PublishedSheets(address), "things", 2), SheetError);
    engine::Web::The().faults = {};
    engine::Web::The().AnswerFrom(address, nullptr);
}

} // namespace
} // namespace game::kit
