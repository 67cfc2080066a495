#include "engine/canvas/text_layout.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/parse.h"

namespace engine {
namespace {

constexpr char32_t picture = 0xFFFC; // stands in the text for a sprite
constexpr std::u32string_view pauses = U"!,.:;?‥…、。・！，．：；？～";
constexpr std::u32string_view closing = U"%)]}»’”〉》」』】〕〗％）］｝";
constexpr std::u32string_view joined = U"々ぁぃぅぇぉっゃゅょゎ゛゜ァィゥェォッャュョヮヵヶー"; // to the letter before
constexpr std::u32string_view opening = U"([{«‘“〈《「『【〔〖（［｛";

bool Contains(std::u32string_view letters, char32_t letter) {
    return letters.find(letter) != std::u32string_view::npos;
}

/// Signs between which a line may end without a blank: Chinese and kana. Korean is written in words.
bool StandsAlone(char32_t letter) {
    return (letter >= 0x2E80 && letter < 0x3130) || (letter >= 0x3190 && letter < 0xA4D0) ||
           (letter >= 0xF900 && letter < 0xFB00) || (letter >= 0xFF00 && letter < 0xFFE0) ||
           (letter >= 0x20000 && letter < 0x40000);
}

bool IsHiragana(char32_t letter) {
    return letter > 0x3040 && letter < 0x30A0;
}
bool IsKanji(char32_t letter) {
    return letter >= 0x3400 && letter < 0xA000;
}

/// Japanese has no blanks, but most of its words begin with kanji or katakana and end in hiragana. Better two words
/// that stay together than one in two halves.
bool BeginsJapaneseWord(std::u32string_view text, size_t at) {
    constexpr std::u32string_view stems = U"きぎしちびみりえけげせべめれ"; // 取り調べ, 落とし物
    const char32_t before = text[at - 1], after = text[at];
    const auto isPolite = [text](size_t i) { // お茶, ご飯
        return (text[i] == U'お' || text[i] == U'ご') && i + 1 < text.size() && IsKanji(text[i + 1]);
    };
    if (before == U'を' || Contains(pauses, before) || Contains(opening, after)) return true;
    if (IsHiragana(after)) return isPolite(at);
    if (!IsHiragana(before)) return Contains(closing, before);
    if (!IsKanji(after)) return true;
    const bool isStem = Contains(stems, before) || (before == U'い' && at > 1 && IsKanji(text[at - 2])); // 買い物
    return !isStem && !isPolite(at - 1);
}

/// Chinese may end a line anywhere, but a single sign after a pause is mostly half a word: "？夜|班".
bool FollowsLoneSign(std::u32string_view text, size_t at) {
    return at > 1 && IsKanji(text[at - 1]) && Contains(pauses, text[at - 2]);
}

/// Names of buttons stand in quotes: they are kept whole if possible, so that players recognise them.
bool IsInName(std::u32string_view text, size_t at) {
    const size_t open = text.find_last_of(U"“「", at - 1), close = text.find_first_of(U"”」", at);
    return open != text.npos && close != text.npos && close - open < 8 && text.find_first_of(U"”」", open) == close;
}

} // namespace

std::u32string ToCodePoints(std::string_view text) {
    std::u32string letters;
    letters.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const auto first = static_cast<uint8_t>(text[at++]);
        const int more = first < 0x80 ? 0 : first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
        char32_t letter = more == 0 ? first : first & (0x3F >> more);
        int found = 0;
        while (found < more && at < text.size() && IsContinuationByte(text[at])) {
            letter = letter << 6 | (text[at++] & 0x3F);
            ++found;
        }
        const bool isLetter = found == more && (first < 0x80 || first >= 0xC2) && letter < 0x110000;
        letters += isLetter ? letter : 0xFFFD;
    }
    return letters;
}

void TextLayout::SetText(std::string_view text) {
    _text.clear();
    _items.clear();
    _lines.clear();
    _ellipsis.clear(); // the language may be another one
    Style style;
    while (!text.empty()) {
        const size_t open = text.find('<');
        Add(text.substr(0, open), style);
        if (open == std::string_view::npos) break;
        text.remove_prefix(open);
        const size_t close = text.find('>');
        const bool isTag = close != std::string_view::npos && FollowTag(text.substr(1, close - 1), style);
        if (!isTag) Add("<", style);
        text.remove_prefix(isTag ? close + 1 : 1);
    }
    FindBreaks();
}

bool TextLayout::FollowTag(std::string_view tag, Style& style) {
    const size_t equals = tag.find('=');
    const std::string_view name = tag.substr(0, equals);
    const std::string_view value = equals == std::string_view::npos ? std::string_view() : tag.substr(equals + 1);
    if (name == "color") {
        style.colour = Colour::Parse(value);
        return style.colour.has_value();
    }
    if (name == "size") {
        float percent = 0;
        std::from_chars(value.data(), value.data() + value.size(), percent);
        if (percent > 0) style.scale = percent / 100;
        return percent > 0;
    }
    if (name == "sprite") {
        Item item{.sprite = Sprite(value), .colour = style.colour, .scale = style.scale};
        if (!item.sprite) return false;
        item.glyph.advance = TextLayout::pictureHeight * style.scale * item.sprite.Size().x / item.sprite.Size().y;
        item.glyph.letter = static_cast<uint32_t>(_text.size());
        _text += picture;
        _items.push_back(item);
        return true;
    }
    if (tag == "/color") style.colour.reset();
    if (tag == "/size") style.scale = 1;
    return tag == "/color" || tag == "/size" || tag == "b" || tag == "/b"; // everything is bold
}

void TextLayout::Add(std::string_view text, const Style& style) {
    const size_t start = _text.size();
    _text += ToCodePoints(text);
    std::u32string shown = _text.substr(start);
    std::replace(shown.begin(), shown.end(), U'\n', U' ');
    _glyphs.clear();
    Fonts::The().Shape(shown, _glyphs);
    for (Glyph& glyph : _glyphs) {
        glyph.letter += static_cast<uint32_t>(start);
        glyph.advance *= _text[glyph.letter] == U'\n' ? 0 : style.scale;
        _items.push_back({.glyph = glyph, .colour = style.colour, .scale = style.scale});
    }
}

void TextLayout::FindBreaks() {
    _breaks.assign(_items.size(), Break::No);
    const bool isJapanese = Fonts::The().IsJapanese();
    for (size_t i = 0; i < _items.size(); ++i) {
        if (_text[_items[i].glyph.letter] == U'\n')
            _breaks[i] = Break::Must;
        else if (i + 1 < _items.size() && _items[i + 1].glyph.letter > 0)
            _breaks[i] = BreakBefore(_items[i + 1].glyph.letter, isJapanese);
    }
}

TextLayout::Break TextLayout::BreakBefore(size_t letter, bool isJapanese) const {
    const char32_t before = _text[letter - 1], after = _text[letter];
    const bool isJoined = Contains(pauses, after) || Contains(closing, after) || Contains(joined, after);
    if (after == U' ' || isJoined || Contains(opening, before)) return Break::No;
    if (before == U' ') return Break::May;
    if (before == U'-' || before == U'–') return after > U'9' ? Break::May : Break::No; // "week-end", but not "-5"
    if (!StandsAlone(before) && !StandsAlone(after)) return Break::No;
    const bool isHalved = isJapanese ? !BeginsJapaneseWord(_text, letter) : FollowsLoneSign(_text, letter);
    const bool isInWord = IsInName(_text, letter) || isHalved;
    return isInWord ? Break::InWord : Break::May;
}

bool TextLayout::IsBlank(size_t item) const {
    const char32_t letter = _text[_items[item].glyph.letter];
    return letter == U' ' || letter == U'\n';
}

bool TextLayout::BreakLines(float width) {
    _lines.clear();
    bool wordsAreWhole = true;
    size_t first = 0, mayEnd = 0, mayEndInWord = 0;
    float x = 0;
    for (size_t i = 0; i < _items.size(); ++i) {
        x += _items[i].glyph.advance;
        if (x > width && i > first && !IsBlank(i)) {
            wordsAreWhole = wordsAreWhole && mayEnd > first;
            const size_t end = mayEnd > first ? mayEnd : mayEndInWord > first ? mayEndInWord : i;
            AddLine(first, end);
            first = end;
            x = 0;
            for (size_t j = first; j <= i; ++j) x += _items[j].glyph.advance;
        }
        if (_breaks[i] != Break::No) (_breaks[i] == Break::InWord ? mayEndInWord : mayEnd) = i + 1;
        if (_breaks[i] == Break::Must) {
            AddLine(first, i + 1);
            first = i + 1;
            x = 0;
        }
    }
    AddLine(first, _items.size());
    return wordsAreWhole;
}

void TextLayout::AddLine(size_t first, size_t end) {
    while (end > first && IsBlank(end - 1)) --end;
    Line line{first, end};
    for (size_t i = first; i < end; ++i) {
        _items[i].x = line.width;
        line.width += _items[i].glyph.advance;
    }
    _lines.push_back(line);
}

void TextLayout::Arrange(float size, glm::vec2 room, bool wraps) {
    const float least = std::max(size * narrowest, std::min(size, smallest));
    room.x += 0.01f; // what is just as wide still fits, however its sum was rounded
    size_t rows = std::numeric_limits<size_t>::max();
    _size = size;
    if (wraps) {
        for (;; _size = std::max(_size - 1, least)) {
            const bool wordsAreWhole = BreakLines(room.x / _size);
            // A line that is missing a little of its height still counts.
            const float fitting = std::floor(room.y / (_size * lineHeight) + 0.25f);
            if (fitting < 1000) rows = static_cast<size_t>(std::max(fitting, 1.0f));
            if (_size <= least || (wordsAreWhole && _lines.size() <= rows)) break;
        }
        FillLastLine(room.x / _size);
    } else {
        const glm::vec2 wanted = Wanted(size);
        if (wanted.x > room.x) _size = std::max(std::floor(size * room.x / wanted.x * 2) / 2, least);
    }
    const float width = room.x / _size;
    if (_lines.size() > rows) {
        _lines.resize(rows);
        Cut(_lines.back(), width);
    }
    for (Line& line : _lines)
        if (!line.isCut && line.width > width) Cut(line, width);
}

/// Avoids a last line with hardly a word on it: the lines above give it some of theirs.
void TextLayout::FillLastLine(float width) {
    const size_t count = _lines.size();
    if (count < 2 || _lines.back().width > width / 3) return;
    float tooNarrow = width / 2;
    for (int i = 0; i < 6; ++i) {
        const float between = (tooNarrow + width) / 2;
        const bool isEnough = BreakLines(between) && _lines.size() == count;
        (isEnough ? width : tooNarrow) = between;
    }
    BreakLines(width);
}

void TextLayout::Cut(Line& line, float width) {
    if (_ellipsis.empty()) {
        std::vector<Glyph> glyphs;
        Fonts::The().Shape(U"…", glyphs);
        for (const Glyph& glyph : glyphs) _ellipsis.push_back({.glyph = glyph});
        for (size_t i = 1; i < _ellipsis.size(); ++i) _ellipsis[i].x = _ellipsis[i - 1].x + glyphs[i - 1].advance;
    }
    const float dots = _ellipsis.back().x + _ellipsis.back().glyph.advance;
    while (line.end > line.first && (line.width + dots > width || IsBlank(line.end - 1)))
        line.width -= _items[--line.end].glyph.advance;
    line.width += dots;
    line.isCut = true;
}

glm::vec2 TextLayout::Wanted(float size, float width) {
    BreakLines(width / size);
    float widest = 0;
    for (const Line& line : _lines) widest = std::max(widest, line.width);
    return glm::vec2(widest, static_cast<float>(_lines.size()) * lineHeight) * size;
}

} // namespace engine
