#include <gtest/gtest.h>

#include <limits>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/canvas/sprite.h"
#include "engine/record/enum_names.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"
#include "support/folder.h"

namespace engine {
namespace {

constexpr NumberCulture english{",", "."};
constexpr NumberCulture german{".", ","};

TEST(Number, IsWrittenInTheCultureItIsGiven) {
    struct Case {
        Number number;
        std::string_view format;
        std::string_view written;
        NumberCulture culture = english;
    };
    const Case cases[] = {
        {0, "N0", "0"},
        {999, "N0", "999"},
        {1234567, "N0", "1,234,567"},
        {-1234567.891, "N2", "-1.234.567,89", german},
        {99.5, "N2", "99.50"},
        {1.23456789f, "N3", "1.235"},
        {1e15, "N0", "1,000,000,000,000,000"},
        // Halves go away from zero, as they are read and not as they are stored.
        {2.5, "N0", "3"},
        {-2.5, "N0", "-3"},
        {1.005, "N2", "1.01"},
        {999.9995f, "N3", "1,000.000"},
        {0.5, "N0", "1"},
        {0.49, "N0", "0"},
        {-0.4, "N0", "0"},
        {0.25, "P0", "25%"},
        {1.255f, "P1", "125.5%"},
        {7, "00", "07"},
        {123, "00", "123"},
        {0, "#0", "0"},
        {1234, "#0", "1234"},
        {2.0, "0.#", "2"},
        {2.25, "0.#", "2.3"},
        {0.5, "#.0######", ".5"},
        {1234.5, "#,##0.00", "1.234,50", german},
        {3.0f, "", "3"},
        {0.1f, "", "0.1"},
        {-0.000125, "", "-0.000125"},
        {1.5, "wrong", "1.5"},
        {std::numeric_limits<double>::infinity(), "N0", "∞"},
        {std::numeric_limits<int64_t>::min(), "N0", "-9,223,372,036,854,775,808"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.number.Write(c.format, c.culture), c.written) << c.format;
}

TEST(FillText, FillsWhatItCanAndLeavesTheRest) {
    EXPECT_EQ(FillText("{0:00}:{1:00} {2}", 5, 7, "x"), "05:07 x");
    EXPECT_EQ(FillText("{1}{0}{1} {0:P0} {0:N0}", 0.25, "ab"), "ab0.25ab 25% 0");
    struct Case {
        std::string_view pattern, text;
    };
    const Case broken[] = {
        {"{1}", "{1}"},
        {"{", "{"},
        {"}", "}"},
        {"a {0", "a {0"},
        {"{-1}", "{-1}"},
        {"{name}", "{name}"},
        {"{}", "{}"},
        {"{0:}", "7"},
        {"{0:??}", "7"},
        {"{{0}}", "{0}"},
        {"{0:N999999}", "7"},
        {"{0 }", "{0 }"},
        {"{0{0}}", "{0{0}}"},
        {"", ""},
        {"{99999999999999999999}", "{99999999999999999999}"},
    };
    for (const Case& c : broken) EXPECT_EQ(FillText(c.pattern, 7), c.text);
}

TEST(Localization, SpeaksEveryLanguageOfTheGame) {
    Localization& texts = Localization::The();
    for (const Language& language : Localization::Languages()) {
        ASSERT_TRUE(texts.SwitchLanguage(language.code));
        EXPECT_EQ(texts.Current().code, language.code);
        EXPECT_EQ(FillText("{0:N0}", 1000).size(), 4 + language.culture.group.size());
        EXPECT_NE(Text("UI_UPGRADE"), "UI_UPGRADE");
    }
    texts.SwitchLanguage("EN");
    EXPECT_EQ(Text("UI_UPGRADE"), "Upgrade");
    EXPECT_EQ(ReportedContentErrors(), 0);
    EXPECT_EQ(Text("NO_SUCH_KEY", "ZONES"), "NO_SUCH_KEY");
    EXPECT_EQ(Text("NO_SUCH_KEY", "ZONES"), "NO_SUCH_KEY");
    EXPECT_EQ(ReportedContentErrors(), 1);
}

TEST(Localization, TextsAreInOrder) {
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 0);
}

TEST(Localization, TheCheckFindsWhatIsWrong) {
    const std::vector<Language>& languages = Localization::Languages();
    const TestData data;
    WriteFile(DataFolder() / "texts/lengths.txt", "UI SHORT 5 6\n");
    for (const Language& language : languages)
        WriteFile(DataFolder() / "texts" / language.code / "UI.json", R"({"SHORT": "{0} a", "LONG": "b"})");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 0);
    WriteFile(DataFolder() / "texts/DE/UI.json", R"({"SHORT": "{1} a", "LONG": "b"})");
    WriteFile(DataFolder() / "texts/JA/UI.json", R"({"SHORT": "{0} 署長", "MORE": "b"})"); // 8 wide, LONG missing
    WriteFile(DataFolder() / "texts/KO/UI.json", R"({"SHORT": 5})");                       // and so both missing
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 1 + 3 + 3);
    WriteFile(DataFolder() / "texts/TH/UI.json", "{}");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 1 + 3 + 3 + 1) << "nobody gets to read it";
    WriteFile(DataFolder() / "texts/FR/UI.json", R"({"SHORT": "{0} a", "LONG": "b", "LONG": "c"})");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 1 + 3 + 3 + 1 + 1) << "of two texts nobody knows which one is meant";
    WriteFile(DataFolder() / "texts/ES/UI.json", R"({"SHORT": "{0} สถานี", "LONG": "b\nб ñ 署"})");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 1 + 3 + 3 + 1 + 1 + 1) << "no font has Thai letters";
    WriteFile(DataFolder() / "texts/ES/UI.json", "{\"SHORT\": \"{0} !\", \"LONG\": \"«\u00a0b\u00a0»\u00a0!\"}");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), 1 + 3 + 3 + 1 + 1 + 1 + 1)
        << "a mark may begin a line, but for a space that holds it";
    const int before = ReportedContentErrors();
    WriteFile(DataFolder() / "texts/EN/SHOP.json", R"({"A": "a", "B": "b"})");
    CheckTexts();
    EXPECT_EQ(ReportedContentErrors(), before + std::ssize(languages) - 1) << "one for the sheet that each lacks";
}

TEST(Content, APictureThatIsntThereIsReportedWhereItIsNamed) {
    std::string told;
    const auto before = log::Listen([&told](LogLevel, std::string_view text) { told = text; });
    const Line line(std::make_shared<const std::string>("templates/x.txt"), 7, "Image sprite none");
    {
        const ReadingLine reading(line);
        EXPECT_TRUE(Sprite("none")) << "a marker shows it";
    }
    log::Listen(before);
    EXPECT_EQ(told, "templates/x.txt:7: there is no picture none");
    ForgetContentErrors();
}

TEST(Content, ATableLosesOnlyTheRowsThatCantBeRead) {
    const TestData data;
    WriteFile(DataFolder() / "rows.txt", "16777217\nx\n\n3\n");
    int sum = 0;
    const auto add = [&sum](Line& line) { sum += line.Integer("a number"); };
    ReadRows("rows.txt", add);
    ReadRows("none.txt", add);
    EXPECT_EQ(sum, 16777220) << "more digits than a float has";
    EXPECT_EQ(ReportedContentErrors(), 2);
}

TEST(SystemLanguage, IsToldByTheLocale) {
    struct Case {
        std::string_view locale, name;
    };
    const Case cases[] = {
        {"es_ES.UTF-8", "Spanish"},
        {"zh_TW", "ChineseTraditional"},
        {"zh_CN", "ChineseSimplified"},
        {"it", "Italian"},
        {"C", "English"},
        {"", "English"},
        {"esperanto", "English"},
    };
    for (const Case& c : cases) EXPECT_EQ(SystemLanguage::Of(c.locale).name, c.name) << c.locale;
}

} // namespace
} // namespace engine
