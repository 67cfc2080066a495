#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/canvas/atlas.h"
#include "engine/canvas/colour.h"
#include "engine/canvas/rect.h"
#include "engine/canvas/text_layout.h"

namespace engine {

struct CanvasVertex {
    glm::vec2 place;   ///< in pixels of the screen
    glm::vec2 at;      ///< in pixels of the page
    uint8_t colour[4]; ///< with its opacity multiplied in
    uint8_t page;
    uint8_t isGrey;
    uint8_t unused[2];
};

/// Turns what things on a canvas look like into triangles. Lengths are in the space of the thing that is drawn.
class Painter {
public:
    explicit Painter(Atlas& atlas) : _atlas(atlas) {}

    /// `density` is how many pixels a unit has while nothing is scaled: pictures and letters are made in that size, so
    /// that a thing that grows or shrinks for a moment needs no new ones.
    void Begin(std::vector<CanvasVertex>& vertices, float density);
    void SetPlace(const Placement& toScreen, float alpha, const std::optional<Box>& clip);

    void Fill(const Box& area, const Colour& colour);

    struct PictureLook {
        Colour colour;
        bool isMirrored = false;
        bool isGrey = false;
        /// Only this part of it is drawn, as shares of its size. One with borders is drawn whole, never mirrored.
        Box part{{0, 0}, {1, 1}};
    };
    /// Stretches it into the area; one with borders keeps these as they are.
    void Picture(const Sprite& sprite, const Box& area, const PictureLook& look);
    /// The same, then moved, turned and scaled like this, which needs no picture in another size: for what flies about.
    void Picture(const Sprite& sprite, const Box& area, const PictureLook& look, const Placement& where);

    struct TextLook {
        Colour colour;
        Colour outlineColour;
        float outline = 0;
        float drop = 0;
    };
    /// One line, from `pen` on the baseline. Draws letters up to this place in the text.
    void Text(const TextLayout& layout, const TextLayout::Line& line, const glm::vec2& pen, const TextLook& look,
              size_t visible);

private:
    void Quad(const Box& area, const AtlasRegion& region, const Box& part, const glm::vec4& colour, bool isGrey);
    void Sliced(const Sprite& sprite, const AtlasRegion& region, const Box& area, const PictureLook& look,
                const glm::vec4& colour);
    void Letters(const TextLayout& layout, const TextLayout::Line& line, const glm::vec2& pen, const TextLook& look,
                 size_t visible, bool isOutline);

    Atlas& _atlas;
    std::vector<CanvasVertex>* _vertices = nullptr;
    float _density = 1;
    Placement _place;
    float _alpha = 1;
    std::optional<Box> _clip; // on the screen
    bool _isUpright = true;   // neither turned nor scaled: everything lies on whole pixels
};

} // namespace engine
