#pragma once

#include <glm/vec2.hpp>
#include <unordered_map>
#include <vector>

#include "engine/canvas/sprite.h"

namespace engine {

/// Where a picture lies on the pages, and where its upper left pixel goes when it is drawn.
struct AtlasRegion {
    uint8_t page = 0;
    glm::ivec2 at{0}, size{0};
    glm::ivec2 offset{0}; ///< of a glyph: from the pen, downwards
};

/// A glyph as it is drawn somewhere, in pixels.
struct GlyphLook {
    uint16_t face = 0, glyph = 0;
    float size = 0;
    float outline = 0; ///< thicker on each side
    int drop = 0;
    float shift = 0; ///< right of a pixel's edge, 0 to 1
};

/// All pictures and letters that the interface shows, packed on a few large pages, each in the very size in which it is
/// drawn. They are made when first asked for.
class Atlas {
public:
    static constexpr int pageSize = 2048;
    static constexpr int mostPages = 8;

    const AtlasRegion& Letter(const GlyphLook& look);
    /// A sprite in about this many pixels.
    const AtlasRegion& Picture(const Sprite& sprite, glm::ivec2 size);
    /// White all over.
    const AtlasRegion& Plain();

    /// What was put on the pages since the last call: pixels with their opacity multiplied in, and a clear line around
    /// them.
    struct Fresh {
        uint8_t page;
        glm::ivec2 at, size;
        std::vector<uint8_t> pixels;
    };
    std::vector<Fresh> TakeFresh() { return std::exchange(_fresh, {}); }
    size_t Pages() const { return _pages.size(); }

    /// It holds so much that it should begin anew. All that was asked for must then be asked for again.
    bool IsFull() const { return _pages.size() > _enough || _isOverfull; }
    /// For what may be needed later.
    bool HasRoom() const { return _pages.size() < mostPages / 2; }
    /// How many letters and pictures it holds.
    size_t Made() const { return _letters.size() + _pictures.size(); }
    void Clear();
    /// All that is seen now has been asked for: if that alone fills it, it stays so.
    void Settle();

private:
    struct Shelf {
        int top, height, used;
    };
    struct Page {
        std::vector<Shelf> shelves;
        int used = 0;
    };
    AtlasRegion Put(glm::ivec2 size, const std::vector<uint8_t>& pixels);
    static bool Fit(Page& page, glm::ivec2 size, glm::ivec2& at);

    std::unordered_map<uint64_t, AtlasRegion> _letters, _pictures;
    std::vector<Page> _pages;
    std::vector<Fresh> _fresh;
    size_t _enough = mostPages / 2;
    bool _isOverfull = false; // something found no room
};

} // namespace engine
