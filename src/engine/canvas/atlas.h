#pragma once

#include <algorithm>
#include <bitset>
#include <glm/vec2.hpp>
#include <limits>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/canvas/sprite.h"
#include "engine/draw/packed_picture.h"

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

/// All pictures and letters of the interface, each in the very size in which it is drawn. They are made when first
/// asked for, which takes long, and kept; what is shown lies on a few large pages, from where it may go and come back
/// in no time.
class Atlas {
public:
    static constexpr int pageSize = 2048;
    static constexpr size_t maxPages = 8, enoughPages = 4;
    static constexpr int maxPixels = 1'000'000;    ///< of a picture; what is seen larger is enlarged
    static constexpr size_t maxBytes = 64'000'000; ///< kept; all menus of a large screen take a third of it

    const AtlasRegion& Letter(const GlyphLook& look);
    /// A sprite in about this many pixels. Large ones take some frames, in which they read as empty.
    const AtlasRegion& Picture(const Sprite& sprite, glm::ivec2 size);
    /// White all over.
    const AtlasRegion& Plain();

    /// What was put on the pages since the last call, each with a clear line around it.
    struct Fresh {
        const PackedPicture* picture;
        uint8_t page;
        glm::ivec2 at;
    };
    std::vector<Fresh> TakeFresh() { return std::exchange(_fresh, {}); }
    /// How many pages the chip should have ready. One of them is empty, since it takes long to make a new one.
    size_t Pages() const { return std::clamp(_enough, _pages.size(), maxPages); }

    /// In this frame about so many pixels of large pictures are made. What is late is missing, and whoever asked for it
    /// asks again in the next frame.
    void BeginFrame(int pixels);
    int Left() const { return _left; }
    bool TakeLate() { return std::exchange(_isLate, false); }
    /// For what is hidden: it is only made, and lies on no page yet.
    void SetAhead(bool isAhead) { _isAhead = isAhead; }
    /// How many letters and pictures have been made until now.
    size_t MadeCount() const { return _made; }

    /// So much lies on the pages that some should go, or something found no room.
    bool IsFull() const { return _isOverfull || InUse() >= _enough; }
    using PageSet = std::bitset<maxPages>;
    /// Frees pages that nobody sees. False if that isn't enough: then it has to be cleared, and all that is seen asked
    /// for anew.
    bool MakeRoom(PageSet seen);
    /// Clears the pages.
    void Clear();
    /// All that is seen now has been asked for: however many pages that takes, they don't count as full.
    void Settle();
    /// Clears the pages and forgets all that was made, as it is asked for in other sizes from now on.
    void ForgetAll();

private:
    struct Shelf {
        int top, height, used;
    };
    struct Page {
        std::vector<Shelf> shelves;
        int used = 0;
    };
    struct Made {
        PackedPicture picture;
        AtlasRegion region;
        bool isMade = false, isShown = false;
    };
    /// A large picture that is being made. Others wait for it, unless nobody asks for it any more.
    struct Begun {
        uint64_t key;
        PictureInStripes stripes;
        engine::Picture picture;
        uint64_t asked; // frame in which it last was
    };
    size_t InUse() const;
    bool IsInTime(int pixels);
    std::optional<engine::Picture> Draw(uint64_t key, const Sprite& sprite, glm::ivec2 size);
    std::optional<engine::Picture> DrawOn(uint64_t key, const std::string& path, glm::ivec2 size);
    void Keep(Made& made, const engine::Picture& picture);
    const AtlasRegion& Show(Made& made);
    void Forget(size_t page);
    static bool Fit(Page& page, glm::ivec2 size, glm::ivec2& at);

    std::unordered_map<uint64_t, Made> _letters, _pictures;
    size_t _made = 0, _bytes = 0;
    std::vector<Page> _pages;
    std::vector<Fresh> _fresh;
    std::optional<Begun> _begun;
    uint64_t _frame = 0;
    size_t _enough = enoughPages;
    size_t _next = 0;                                             // page to be freed
    int _whole = std::numeric_limits<int>::max(), _left = _whole; // pixels that may be made in this frame
    bool _isLate = false, _isAhead = false;
    bool _isOverfull = false; // something found no room
};

} // namespace engine
