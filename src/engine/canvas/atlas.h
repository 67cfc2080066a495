#pragma once

#include <bitset>
#include <glm/vec2.hpp>
#include <limits>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/canvas/sprite.h"
#include "engine/draw/picture.h"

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
    static constexpr int mostPages = 8, enoughPages = 6;
    static constexpr int mostPixels = 1'000'000; ///< of a picture; what is seen larger is enlarged

    const AtlasRegion& Letter(const GlyphLook& look);
    /// A sprite in about this many pixels. Large ones take some frames, in which they read as empty.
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

    /// In this frame pictures and letters with about so many pixels are made. What is late is missing or stays where it
    /// was, and whoever asked for it asks again in the next frame.
    void BeginFrame(int pixels) {
        _left = _whole = pixels;
        ++_frame;
    }
    int Left() const { return _left; }
    bool TakeLate() { return std::exchange(_isLate, false); }

    /// It holds so much that it should forget some.
    bool IsFull() const { return InUse() > _enough || _isOverfull; }
    using PageSet = std::bitset<mostPages>;
    /// Frees a page, over some frames if it is among the seen ones: tells which these should ask for anew, so that all
    /// on it moves elsewhere. None if nothing has to move.
    PageSet MakeRoom(PageSet seen);
    /// Something found no room at all: then it begins anew, and all that is seen must be asked for again.
    bool IsOverfull() const { return _isOverfull; }
    void Clear();
    /// All that is seen now has been asked for: if that alone fills it, it stays so.
    void Settle();
    /// For what may be needed later.
    bool HasRoom() const;
    /// How many letters and pictures it holds.
    size_t Made() const { return _letters.size() + _pictures.size(); }

private:
    struct Shelf {
        int top, height, used;
    };
    struct Page {
        std::vector<Shelf> shelves;
        int used = 0;
    };
    /// A large picture that is being made. Others wait for it, unless nobody asks for it any more.
    struct Begun {
        uint64_t key;
        PictureInStripes stripes;
        AtlasRegion region;
        uint64_t asked; // frame in which it last was
    };
    bool IsDrawing() const { return _begun && _begun->asked + 1 >= _frame; }
    size_t InUse() const;
    bool IsInTime(int pixels);
    bool IsMoving(const AtlasRegion& region) const { return region.page == _freed && region.size.x > 0; }
    bool HasToMove(const AtlasRegion& region);
    std::optional<AtlasRegion> DrawOn(uint64_t key, const std::string& path, glm::ivec2 size);
    void Forget(size_t page);
    AtlasRegion Reserve(glm::ivec2 size);
    AtlasRegion Put(glm::ivec2 size, const std::vector<uint8_t>& pixels);
    void Fill(const AtlasRegion& region, int from, glm::ivec2 size, const std::vector<uint8_t>& pixels);
    static bool Fit(Page& page, glm::ivec2 size, glm::ivec2& at);

    std::unordered_map<uint64_t, AtlasRegion> _letters, _pictures;
    std::vector<Page> _pages;
    std::vector<Fresh> _fresh;
    std::optional<Begun> _begun;
    uint64_t _frame = 0;
    size_t _enough = enoughPages;
    size_t _next = 0;                                             // page to be freed
    std::optional<size_t> _freed;                                 // from which all is moving
    size_t _inVain = 0;                                           // pages that were freed, and it is still full
    int _whole = std::numeric_limits<int>::max(), _left = _whole; // pixels that may be made in this frame
    bool _isLate = false;
    bool _isOverfull = false; // something found no room
};

} // namespace engine
