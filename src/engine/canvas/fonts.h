#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

/// A letter's shape as a font has it. Lengths are shares of the text's size.
struct Glyph {
    uint16_t face = 0;
    uint16_t id = 0;
    float advance = 0; ///< to the next one, with the room between letters
    glm::vec2 offset{0};
    uint32_t letter = 0; ///< the place in the text of what it draws
};

/// How much of each pixel a glyph covers, row by row from the top.
struct GlyphPicture {
    int width = 0;
    int height = 0;
    int left = 0; ///< of its first column, seen from the pen
    int top = 0;  ///< of its first row, above the baseline
    std::vector<uint8_t> coverage;
};

/// The game's fonts: a round face for Latin, Greek and Cyrillic, thickened a little, and a plain one for Chinese,
/// Japanese and Korean. Choosing and measuring glyphs needs no window.
class Fonts {
public:
    static Fonts& The();
    ~Fonts();

    /// Languages draw the signs that they share differently. Texts set from now on follow this one ("JA", "ZH_TW" …).
    void SetLanguage(std::string_view code);
    bool IsJapanese() const { return _isJapanese; }

    /// Appends the glyphs of a text without line breaks.
    void Shape(std::u32string_view text, std::vector<Glyph>& glyphs);

    /// Draws a glyph this many pixels large, thicker by `outline` pixels on each side, its pen `shift` pixels right of
    /// a pixel's edge. `drop` draws it again for every pixel that it falls.
    GlyphPicture Draw(uint16_t face, uint16_t glyph, float size, float outline, int drop, float shift);

private:
    Fonts();
    uint16_t FaceOf(char32_t letter, uint16_t before) const;

    struct Face;
    struct Tools;
    std::unique_ptr<Tools> _tools;
    std::vector<std::unique_ptr<Face>> _faces;
    uint16_t _asian = 1;
    bool _isAsian = false; // the language itself
    bool _isJapanese = false;
};

} // namespace engine
