#include "engine/canvas/atlas.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

#include "engine/base/log.h"
#include "engine/canvas/fonts.h"
#include "engine/draw/picture.h"
#include "engine/text/content.h"

namespace engine {
namespace {

constexpr float largestLetter = Atlas::pageSize / 2.0f; // so that each finds room on a page

uint64_t Eighths(float pixels) {
    return static_cast<uint64_t>(std::lround(pixels * 8));
}

/// What is shown for a picture that doesn't exist: nobody overlooks it.
Picture Marker(glm::ivec2 size) {
    Picture marker(size);
    for (int y = 0; y < size.y; ++y) {
        for (int x = 0; x < size.x; ++x) {
            const bool dark = (x / 8 + y / 8) % 2 == 0;
            uint8_t* pixel = marker.At(x, y);
            pixel[0] = pixel[2] = dark ? 30 : 255;
            pixel[1] = dark ? 30 : 0;
            pixel[3] = 255;
        }
    }
    return marker;
}

} // namespace

const AtlasRegion& Atlas::Letter(const GlyphLook& wanted) {
    GlyphLook look = wanted;
    look.size = std::min(look.size, largestLetter);
    const uint64_t key = look.glyph | uint64_t{look.face} << 16 | Eighths(look.size) << 20 |
                         Eighths(look.outline) << 36 | static_cast<uint64_t>(look.drop) << 48 |
                         static_cast<uint64_t>(look.shift * 4) << 56;
    const auto known = _letters.find(key);
    if (known != _letters.end()) return known->second;

    const GlyphPicture drawn = Fonts::The().Draw(look.face, look.glyph, look.size, look.outline, look.drop, look.shift);
    std::vector<uint8_t> pixels(drawn.coverage.size() * 4);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = drawn.coverage[i / 4];
    AtlasRegion region = Put({drawn.width, drawn.height}, pixels);
    region.offset = {drawn.left, -drawn.top};
    return _letters[key] = region;
}

const AtlasRegion& Atlas::Picture(const Sprite& sprite, glm::ivec2 size) {
    size = glm::clamp(size, glm::ivec2(1), glm::ivec2(pageSize - 2));
    const uint64_t key = sprite.Number() | static_cast<uint64_t>(size.x) << 32 | static_cast<uint64_t>(size.y) << 48;
    const auto known = _pictures.find(key);
    if (known != _pictures.end()) return known->second;

    engine::Picture picture;
    try {
        picture = sprite.Path().empty() ? Marker(size) : Picture::Read(sprite.Path(), size);
    } catch (const ContentError& error) {
        ReportContent(error);
        picture = Marker(size);
    }
    for (size_t i = 0; i < picture.pixels.size(); i += 4)
        for (size_t j = i; j < i + 3; ++j)
            picture.pixels[j] = static_cast<uint8_t>((picture.pixels[j] * picture.pixels[i + 3] + 127) / 255);
    return _pictures[key] = Put(picture.size, picture.pixels);
}

const AtlasRegion& Atlas::Plain() {
    const auto known = _pictures.find(0);
    if (known != _pictures.end()) return known->second;
    return _pictures[0] = Put({4, 4}, std::vector<uint8_t>(64, 255));
}

void Atlas::Clear() {
    _letters.clear();
    _pictures.clear();
    _pages.clear();
    _fresh.clear();
}

void Atlas::Settle() {
    if (std::exchange(_isOverfull, false)) log::Error("The interface shows more pictures than there is room for");
    _enough = std::max<size_t>(mostPages / 2, _pages.size() + 1);
}

AtlasRegion Atlas::Put(glm::ivec2 size, const std::vector<uint8_t>& pixels) {
    AtlasRegion region{.size = size};
    if (size.x == 0 || size.y == 0) return region;
    size_t page = 0;
    while (page < _pages.size() && !Fit(_pages[page], size, region.at)) ++page;
    if (page == _pages.size()) {
        if (page == mostPages) {
            _isOverfull = true;
            return {};
        }
        _pages.emplace_back();
        Fit(_pages.back(), size, region.at);
    }
    region.page = static_cast<uint8_t>(page);
    const glm::ivec2 whole = size + 2;
    Fresh& fresh = _fresh.emplace_back(Fresh{region.page, region.at - 1, whole, {}});
    fresh.pixels.resize(static_cast<size_t>(whole.x) * whole.y * 4);
    for (int y = 0; y < size.y; ++y)
        std::copy_n(&pixels[static_cast<size_t>(y) * size.x * 4], size.x * 4,
                    &fresh.pixels[(static_cast<size_t>(y + 1) * whole.x + 1) * 4]);
    return region;
}

/// Finds room on a shelf that is not much too high, else on a new one. Neighbours share the clear line between them.
bool Atlas::Fit(Page& page, glm::ivec2 size, glm::ivec2& at) {
    const glm::ivec2 needed = size + 1;
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
        if (shelf.height < needed.y || shelf.height > needed.y * 5 / 4 + 4 || shelf.used + needed.x > pageSize)
            continue;
        if (!best || shelf.height < best->height) best = &shelf;
    }
    if (!best) {
        if (page.used + 1 + needed.y > pageSize) return false;
        best = &page.shelves.emplace_back(Shelf{page.used + 1, needed.y, 1});
        page.used += needed.y;
    }
    at = {best->used, best->top};
    best->used += needed.x;
    return true;
}

} // namespace engine
