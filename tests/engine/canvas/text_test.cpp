#include <gtest/gtest.h>

#include "engine/canvas/painter.h"

namespace engine {
namespace {

std::string ToUtf8(std::u32string_view letters) {
    std::string text;
    for (const char32_t c : letters) {
        if (c < 0x80) {
            text += static_cast<char>(c);
        } else if (c < 0x800) {
            text += static_cast<char>(0xC0 | c >> 6);
            text += static_cast<char>(0x80 | (c & 0x3F));
        } else {
            text += static_cast<char>(0xE0 | c >> 12);
            text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
            text += static_cast<char>(0x80 | (c & 0x3F));
        }
    }
    return text;
}

/// The lines as they stand, with a stroke between them.
std::string Broken(const TextLayout& layout, std::string_view text) {
    const std::u32string letters = ToCodePoints(text);
    std::string result;
    for (const auto& line : layout.Lines()) {
        if (!result.empty()) result += "|";
        if (line.end > line.first) {
            const size_t from = layout.Items()[line.first].glyph.letter, to = layout.Items()[line.end - 1].glyph.letter;
            result += ToUtf8(std::u32string_view(letters).substr(from, to + 1 - from));
        }
        if (line.isCut) result += "…";
    }
    return result;
}

TEST(TextTest, MeasuresAsTheDrawingsOfTheInterfaceDo) {
    struct {
        const char* text;
        float size, width;
    } cases[] = {{"Yes", 34, 60.4f}, {"OK", 34, 55.0f}, {"Collect", 36, 132.8f}, {"Contact", 25, 107.0f}};
    for (auto& c : cases) {
        TextLayout layout;
        layout.SetText(c.text);
        EXPECT_NEAR(layout.Wanted(c.size).x, c.width, 0.2f) << c.text;
        EXPECT_FLOAT_EQ(layout.Wanted(c.size).y, c.size * 1.3f);
    }
}

TEST(TextTest, BreaksLinesAsEachScriptWants) {
    struct {
        const char* text;
        float width; // in letters
        const char* lines;
    } cases[] = {
        {"Do you want to leave?", 7.5f, "Do you want|to leave?"},
        {"Добрый день, шеф!", 6.5f, "Добрый|день, шеф!"},
        {"Where did -50 go", 6, "Where did|-50 go"},
        {"Bon voyage !", 4.4f, "Bon|voyage !"},
        {"first\nsecond", 50, "first|second"},
        {"欢迎你，所长！", 3.2f, "欢迎|你，|所长！"},
        {"접수처가 비었으니 뽑아요", 6, "접수처가|비었으니|뽑아요"}, // between words only
        {"Donaudampfschiff", 4, "Donau|dampf|schiff"},
    };
    for (auto& c : cases) {
        TextLayout layout;
        layout.SetText(c.text);
        layout.Wanted(20, c.width * 20);
        EXPECT_EQ(Broken(layout, c.text), c.lines);
    }
}

TEST(TextTest, KeepsJapaneseWordsWhole) {
    struct {
        const char* text;
        float width; // in letters
        const char* lines;
    } cases[] = {
        {"受付がからっぽなので、笑顔", 12, "受付がからっぽなので、|笑顔"},
        {"もう一度お試しください", 8.5f, "もう一度|お試しください"},
        {"刑事は取り調べで", 5.5f, "刑事は|取り調べで"},
        {"買い物を書く人", 6, "買い物を|書く人"},
        {"発電機", 2.5f, "発電|機"}, // there is no room for it
    };
    Fonts::The().SetLanguage("JA");
    for (auto& c : cases) {
        TextLayout layout;
        layout.SetText(c.text);
        layout.Wanted(20, c.width * 20);
        EXPECT_EQ(Broken(layout, c.text), c.lines);
    }
    Fonts::The().SetLanguage("EN");
}

TEST(TextTest, PrintsCyrillicAsHighAndThickAsTheLettersBeside) {
    const auto draw = [](std::u32string_view letter) {
        std::vector<Glyph> glyphs;
        Fonts::The().Shape(letter, glyphs);
        return Fonts::The().Draw(glyphs[0].face, glyphs[0].id, 200, 0, 0, 0);
    };
    /// How much of the row in its middle is covered.
    const auto stroke = [](const GlyphPicture& picture) {
        const auto row = picture.coverage.begin() + picture.height / 2 * picture.width;
        return std::count_if(row, row + picture.width, [](uint8_t value) { return value > 127; });
    };
    const GlyphPicture beside = draw(U"ь"), printed = draw(U"г"), pattern = draw(U"Г");
    EXPECT_NEAR(printed.height, beside.height, 2);
    EXPECT_NEAR(stroke(printed), stroke(pattern), 2) << "one upright stroke, as the capital";
    EXPECT_LT(draw(U"д").height, draw(U"g").height) << "it isn't the written one";
}

TEST(TextTest, ShrinksToThreeQuartersThenEndsInDots) {
    const char* const text = "Investigation department";
    TextLayout layout;
    layout.SetText(text);
    const float width = layout.Wanted(40).x;

    layout.Arrange(40, {width + 1, 50}, false);
    EXPECT_EQ(layout.Size(), 40);
    layout.Arrange(40, {width * 0.8f, 50}, false);
    EXPECT_NEAR(layout.Size(), 32, 0.5f);
    EXPECT_EQ(Broken(layout, text), text);
    layout.Arrange(40, {width * 0.5f, 50}, false);
    EXPECT_EQ(layout.Size(), 30);
    EXPECT_EQ(Broken(layout, text), "Investigation d…");
    EXPECT_LE(layout.Lines()[0].width * layout.Size(), width * 0.5f);

    layout.Arrange(20, {50, 50}, false);
    EXPECT_EQ(layout.Size(), 18) << "no text may get smaller";

    layout.Arrange(30, {210, 80}, true);
    EXPECT_EQ(Broken(layout, text), "Investigation|department");
    layout.Arrange(30, {210, 40}, true);
    EXPECT_EQ(layout.Lines().size(), 1u);
    EXPECT_TRUE(layout.Lines()[0].isCut);
}

TEST(TextTest, FitsWhereThereIsJustEnoughRoom) {
    TextLayout layout;
    for (int number = 0; number < 1000; ++number) {
        const std::string text = std::to_string(number);
        layout.SetText(text);
        const float width = layout.Wanted(25).x;
        layout.Arrange(25, {std::nextafter(width, 0.0f), 50}, false);
        EXPECT_EQ(layout.Size(), 25);
        EXPECT_EQ(Broken(layout, text), text);
    }
}

TEST(TextTest, TheDotsStandBehindTheLastLetter) {
    Atlas atlas;
    Painter painter(atlas);
    std::vector<CanvasVertex> corners;
    TextLayout layout;
    layout.SetText("Investigation department");
    layout.Arrange(40, {200, 50}, false);
    const TextLayout::Line& line = layout.Lines()[0];
    ASSERT_TRUE(line.isCut);
    painter.Begin(corners, 1);
    painter.SetPlace({}, 1, std::nullopt);
    painter.Text(layout, line, {0, 0}, {}, 1000);
    const CanvasVertex& last =
        *std::ranges::max_element(corners, {}, [](const auto& corner) { return corner.place.x; });
    EXPECT_NEAR(last.place.x, line.width * layout.Size(), 3);
}

TEST(TextTest, LeavesNoSingleWordForTheLastLine) {
    const char* const text = "Nothing was paid, please write to us.";
    TextLayout layout;
    layout.SetText(text);
    const float width = layout.Wanted(25).x - 5;
    layout.Wanted(25, width);
    EXPECT_EQ(Broken(layout, text), "Nothing was paid, please write to|us.");
    layout.Arrange(25, {width, 100}, true);
    EXPECT_EQ(Broken(layout, text), "Nothing was paid,|please write to us.");
}

TEST(TextTest, FollowsTagsAndShowsWhatIsNone) {
    TextLayout layout;
    layout.SetText("<color=#FF0000>7<color=#FFFFFF>/12</color> a<b> <size=50%>b</size><sprite=icons/money>");
    ASSERT_EQ(layout.Items().size(), 9u);
    EXPECT_EQ(layout.Items()[0].colour, Colour(1, 0, 0));
    EXPECT_EQ(layout.Items()[1].colour, Colour(1, 1, 1));
    EXPECT_EQ(layout.Items()[4].colour, std::nullopt);
    EXPECT_EQ(layout.Items()[7].scale, 0.5f);
    EXPECT_EQ(layout.Items()[8].sprite.Name(), "icons/money");
    layout.SetText("5 < 6 <3>");
    EXPECT_EQ(layout.Items().size(), 9u);
}

TEST(TextTest, TakesTheFaceOfTheLanguageForSharedSigns) {
    auto faces = [](std::u32string_view text) {
        std::vector<Glyph> glyphs;
        Fonts::The().Shape(text, glyphs);
        std::string found;
        for (const Glyph& glyph : glyphs) found += std::to_string(glyph.face);
        return found;
    };
    Fonts::The().SetLanguage("KO");
    EXPECT_EQ(faces(U"aЖ 경 a"), "000220"); // a blank goes with what stands before it
    Fonts::The().SetLanguage("ZH_TW");
    EXPECT_EQ(faces(U"門…a"), "440");
    Fonts::The().SetLanguage("EN");
    EXPECT_EQ(faces(U"門…"), "40");
}

TEST(TextTest, OutlinesMakeAGlyphLargerAllAround) {
    std::vector<Glyph> glyphs;
    Fonts::The().Shape(U"o", glyphs);
    const GlyphPicture plain = Fonts::The().Draw(0, glyphs[0].id, 40, 0, 0, 0);
    const GlyphPicture outlined = Fonts::The().Draw(0, glyphs[0].id, 40, 3, 2, 0);
    EXPECT_NEAR(outlined.width, plain.width + 6, 1);
    EXPECT_NEAR(outlined.height, plain.height + 6 + 2, 1);
    const auto middle = [](const GlyphPicture& picture) {
        return picture.coverage[static_cast<size_t>(picture.height / 2 * picture.width + picture.width / 2)];
    };
    EXPECT_EQ(middle(plain), 0) << "the o is open";
}

} // namespace
} // namespace engine
