#include "engine/canvas/painter.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <utility>

namespace engine {
namespace {

glm::vec4 Multiplied(const glm::vec4& colour, float alpha) {
    const float opacity = colour.a * alpha;
    return {glm::vec3(colour) * opacity, opacity};
}

struct Corner {
    glm::vec2 place, at; // on the screen and on the page
};

/// What is left of a quad when its sides are cut off: each cut adds a corner at most.
struct Shape {
    Corner corners[8];
    int count = 0;

    void Add(const Corner& corner) { corners[count++] = corner; }
    void CutTo(const Box& box) {
        const auto isInside = [&box](const Corner& corner) { return box.Has(corner.place); };
        if (std::all_of(corners, corners + count, isInside)) return;
        for (int axis = 0; axis < 2; ++axis) *this = Beyond(axis, box.min[axis], 1).Beyond(axis, box.max[axis], -1);
    }

private:
    /// The part on that side of a line across an axis.
    Shape Beyond(int axis, float line, float side) const {
        Shape cut;
        for (int i = 0; i < count; ++i) {
            const Corner &one = corners[i], &next = corners[(i + 1) % count];
            const float from = (one.place[axis] - line) * side, to = (next.place[axis] - line) * side;
            if (from >= 0) cut.Add(one);
            if (from * to >= 0) continue;
            const float share = from / (from - to);
            cut.Add({glm::mix(one.place, next.place, share), glm::mix(one.at, next.at, share)});
            cut.corners[cut.count - 1].place[axis] = line;
        }
        return cut;
    }
};

} // namespace

void Painter::Begin(std::vector<CanvasVertex>& vertices, float density) {
    vertices.clear();
    _vertices = &vertices;
    _density = density;
}

void Painter::SetPlace(const Placement& toScreen, float alpha, const std::optional<Box>& clip) {
    _place = toScreen;
    _alpha = alpha;
    _clip = clip;
    const glm::mat2& axes = toScreen.axes;
    _isUpright = axes[0].y == 0 && axes[1].x == 0 && std::abs(axes[0].x - _density) < 1e-3f * _density &&
                 std::abs(axes[1].y - _density) < 1e-3f * _density;
}

/// `part` is the part of the region that is shown, as shares from its lower left.
void Painter::Quad(const Box& area, const AtlasRegion& region, const Box& part, const glm::vec4& colour, bool isGrey) {
    const glm::vec2 lower = glm::vec2(region.at) + glm::vec2(0, region.size.y), size(region.size.x, -region.size.y);
    const Box at{lower + part.min * size, lower + part.max * size};
    Shape shape;
    shape.Add({_place * area.min, at.min});
    shape.Add({_place * glm::vec2(area.max.x, area.min.y), {at.max.x, at.min.y}});
    shape.Add({_place * area.max, at.max});
    shape.Add({_place * glm::vec2(area.min.x, area.max.y), {at.min.x, at.max.y}});
    if (_isUpright)
        for (int i = 0; i < shape.count; ++i) shape.corners[i].place = glm::round(shape.corners[i].place);
    if (_clip) shape.CutTo(*_clip);

    const glm::vec4 bytes = glm::round(glm::clamp(colour, 0.0f, 1.0f) * 255.0f);
    const auto add = [&](const Corner& corner) {
        CanvasVertex& vertex = _vertices->emplace_back();
        vertex = {corner.place, corner.at, {}, region.page, isGrey, {}};
        for (int i = 0; i < 4; ++i) vertex.colour[i] = static_cast<uint8_t>(bytes[i]);
    };
    for (int i = 1; i + 1 < shape.count; i += 2) // as quads from its first corner, the last one perhaps a triangle
        for (const int corner : {0, i, i + 1, std::min(i + 2, shape.count - 1)}) add(shape.corners[corner]);
}

void Painter::Fill(const Box& area, const Colour& colour) {
    // From the middle of the white patch, so that no edge of it shows.
    Quad(area, _atlas.Plain(), {{0.5f, 0.5f}, {0.5f, 0.5f}}, Multiplied(colour, _alpha), false);
}

void Painter::Picture(const Sprite& sprite, const Box& area, const PictureLook& look) {
    const glm::vec4 colour = Multiplied(look.colour, _alpha);
    if (colour.a <= 0 || area.min.x >= area.max.x || area.min.y >= area.max.y) return;
    const glm::vec2 size = sprite.IsSliced() ? sprite.Size() : area.Size();
    const AtlasRegion& region = _atlas.Picture(sprite, glm::ivec2(glm::round(size * _density)));
    if (sprite.IsSliced()) {
        Sliced(sprite, region, area, look, colour);
        return;
    }
    Box part = look.part;
    const Box shown{area.min + part.min * area.Size(), area.min + part.max * area.Size()};
    if (look.isMirrored) {
        part.min.x = 1 - part.min.x;
        part.max.x = 1 - part.max.x;
    }
    Quad(shown, region, part, colour, look.isGrey);
}

void Painter::Picture(const Sprite& sprite, const Box& area, const PictureLook& look, const Placement& where) {
    const Placement before = std::exchange(_place, _place * where);
    const bool wasUpright = std::exchange(_isUpright, false);
    Picture(sprite, area, look);
    _place = before;
    _isUpright = wasUpright;
}

void Painter::Sliced(const Sprite& sprite, const AtlasRegion& region, const Box& area, const PictureLook& look,
                     const glm::vec4& colour) {
    const Sprite::Slices& borders = sprite.Borders();
    const glm::vec2 size = area.Size(), whole = sprite.Size();
    // A piece that is smaller than its borders has them squeezed.
    const glm::vec2 squeeze =
        glm::min(glm::vec2(1),
                 size / glm::max(glm::vec2(1), glm::vec2(borders.left + borders.right, borders.top + borders.bottom)));
    const float x[4] = {0, borders.left * squeeze.x, size.x - borders.right * squeeze.x, size.x};
    const float y[4] = {0, borders.bottom * squeeze.y, size.y - borders.top * squeeze.y, size.y};
    const float u[4] = {0, borders.left / whole.x, 1 - borders.right / whole.x, 1};
    const float v[4] = {0, borders.bottom / whole.y, 1 - borders.top / whole.y, 1};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Box cell{area.min + glm::vec2(x[column], y[row]), area.min + glm::vec2(x[column + 1], y[row + 1])};
            if (cell.min.x >= cell.max.x || cell.min.y >= cell.max.y) continue;
            Quad(cell, region, {{u[column], v[row]}, {u[column + 1], v[row + 1]}}, colour, look.isGrey);
        }
    }
}

void Painter::Text(const TextLayout& layout, const TextLayout::Line& line, const glm::vec2& pen, const TextLook& look,
                   size_t visible) {
    if (look.outline > 0 || look.drop > 0) Letters(layout, line, pen, look, visible, true);
    Letters(layout, line, pen, look, visible, false);
}

void Painter::Letters(const TextLayout& layout, const TextLayout::Line& line, const glm::vec2& pen,
                      const TextLook& look, size_t visible, bool isOutline) {
    const float size = layout.Size();
    const glm::vec4 plain = Multiplied(isOutline ? look.outlineColour : look.colour, _alpha);
    const auto draw = [&](const TextLayout::Item& item, float x) {
        if (item.sprite) {
            const float height = size * TextLayout::pictureHeight * item.scale;
            const glm::vec2 corner = pen + glm::vec2(x, TextLayout::baseline * size * item.scale - height * 0.5f);
            const glm::vec2 extent(height * item.sprite.Size().x / item.sprite.Size().y, height);
            if (!isOutline) Picture(item.sprite, {corner, corner + extent}, {});
            return;
        }
        const float pixels = size * item.scale * _density;
        const glm::vec2 start = pen + glm::vec2(x, 0) + item.glyph.offset * size * item.scale;
        // Letters are placed to a quarter of a pixel across, and on a whole row. Their line begins on a whole pixel, so
        // it shows the same pictures of them wherever it moves.
        float shift = 0;
        glm::vec2 corner = start;
        if (_isUpright) {
            const glm::vec2 exact = _place * start, origin = _place * pen;
            const float quarters = std::floor((std::round(origin.x) + exact.x - origin.x) * 4 + 0.5f) / 4;
            shift = quarters - std::floor(quarters);
            corner = _place.Inverse() * glm::vec2(std::floor(quarters), std::round(exact.y));
        }
        GlyphLook glyph{item.glyph.face, item.glyph.id, pixels, 0, 0, shift};
        if (isOutline) {
            glyph.outline = std::round(look.outline * _density);
            glyph.drop = static_cast<int>(std::lround(look.drop * _density));
        }
        const AtlasRegion& region = _atlas.Letter(glyph);
        if (region.size.x == 0) return;
        const glm::vec2 from = corner + glm::vec2(region.offset.x, -region.offset.y - region.size.y) / _density;
        const Box area{from, from + glm::vec2(region.size) / _density};
        const bool isOwn = !isOutline && item.colour;
        Quad(area, region, {{0, 0}, {1, 1}}, isOwn ? Multiplied(*item.colour, _alpha) : plain, false);
    };
    float end = 0;
    for (size_t i = line.first; i < line.end; ++i) {
        const TextLayout::Item& item = layout.Items()[i];
        if (item.glyph.letter >= visible) return;
        const float x = (item.x - layout.Items()[line.first].x) * size;
        draw(item, x);
        end = x + item.glyph.advance * size;
    }
    if (!line.isCut) return;
    for (const TextLayout::Item& item : layout.Ellipsis()) draw(item, end + item.x * size);
}

} // namespace engine
