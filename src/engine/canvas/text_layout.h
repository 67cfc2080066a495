#pragma once

#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/colour.h"
#include "engine/canvas/fonts.h"
#include "engine/canvas/sprite.h"

namespace engine {

/// The letters of a UTF-8 text. Bytes that are none read as U+FFFD.
std::u32string ToCodePoints(std::string_view text);

/// A text in glyphs and lines. Working it out needs no window, and it comes out alike on every screen.
///
/// Texts may hold tags: `<color=#FFCB33>` up to the next one or `</color>`, `<size=80%>` up to `</size>`, and
/// `<sprite=icons/money>` for a picture among the letters.
class TextLayout {
public:
    static constexpr float lineHeight = 1.3f;     ///< from line to line, in shares of the size
    static constexpr float baseline = 0.345f;     ///< below the middle of the capitals, in shares of the size
    static constexpr float pictureHeight = 1.25f; ///< of one among letters, in shares of the size
    static constexpr float smallest = 18;         ///< no text shrinks below this
    static constexpr float narrowest = 0.75f;     ///< nor below this share of its own size

    /// A glyph or a picture in its place.
    struct Item {
        Glyph glyph;
        Sprite sprite;
        std::optional<Colour> colour;
        float scale = 1;
        float x = 0; ///< from the line's start, in shares of the size
    };
    struct Line {
        size_t first = 0, end = 0; ///< among the items
        float width = 0;           ///< in shares of the size
        bool isCut = false;        ///< it ends in the ellipsis
    };

    void SetText(std::string_view text);

    /// Finds lines and a size for this much room. A text that doesn't fit shrinks; one that still doesn't ends in "…".
    void Arrange(float size, glm::vec2 room, bool wraps);

    /// The size that it was given in the end.
    float Size() const { return _size; }
    const std::vector<Line>& Lines() const { return _lines; }
    const std::vector<Item>& Items() const { return _items; }
    const std::vector<Item>& Ellipsis() const { return _ellipsis; }

    /// What it would take at its full size, broken only where its room ends.
    glm::vec2 Wanted(float size, float width = std::numeric_limits<float>::infinity());

private:
    enum class Break : uint8_t { No, InWord, May, Must }; // InWord: if there is no room for the whole word
    struct Style {
        std::optional<Colour> colour;
        float scale = 1;
    };

    bool FollowTag(std::string_view tag, Style& style);
    void Add(std::string_view text, const Style& style);
    void FindBreaks();
    Break BreakBefore(size_t letter, bool isJapanese) const;
    bool BreakLines(float width);
    void FillLastLine(float width);
    void AddLine(size_t first, size_t end);
    void Cut(Line& line, float width);
    bool IsBlank(size_t item) const;

    std::u32string _text; // without its tags
    std::vector<Glyph> _glyphs;
    std::vector<Item> _items;
    std::vector<Break> _breaks; // after each item
    std::vector<Line> _lines;
    std::vector<Item> _ellipsis;
    float _size = 0;
};

} // namespace engine
