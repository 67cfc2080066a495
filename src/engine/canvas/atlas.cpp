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
constexpr int large = 20'000;                           // pixels: it takes a good part of a millisecond
constexpr int maxAtOnce = 300'000;                      // pixels: up to twenty milliseconds
constexpr int maxAhead = maxAtOnce / 2;                 // of what is hidden, while the game is played
constexpr int high = 256;                               // pixels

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

void Atlas::BeginFrame(int pixels) {
    _left = _whole = pixels;
    ++_frame;
    if (_bytes <= maxBytes) return;
    // What is hidden is made again when it is asked for.
    for (auto* all : {&_letters, &_pictures})
        std::erase_if(*all, [](const auto& known) { return !known.second.isShown; });
    _bytes = 0;
    for (const auto* all : {&_letters, &_pictures})
        for (const auto& [key, made] : *all) _bytes += made.picture.Bytes();
}

const AtlasRegion& Atlas::Letter(const GlyphLook& wanted) {
    GlyphLook look = wanted;
    look.size = std::min(look.size, largestLetter);
    const uint64_t key = look.glyph | uint64_t{look.face} << 16 | Eighths(look.size) << 20 |
                         Eighths(look.outline) << 36 | static_cast<uint64_t>(look.drop) << 48 |
                         static_cast<uint64_t>(look.shift * 4) << 56;
    Made& letter = _letters[key];
    if (!letter.isMade) {
        const GlyphPicture drawn =
            Fonts::The().Draw(look.face, look.glyph, look.size, look.outline, look.drop, look.shift);
        engine::Picture picture(glm::ivec2(drawn.width, drawn.height));
        std::ranges::fill(picture.pixels, 255);
        for (size_t i = 0; i < drawn.coverage.size(); ++i) picture.pixels[i * 4 + 3] = drawn.coverage[i];
        letter.region.offset = {drawn.left, -drawn.top};
        Keep(letter, picture);
    }
    return Show(letter);
}

const AtlasRegion& Atlas::Picture(const Sprite& sprite, glm::ivec2 size) {
    const float scale =
        std::sqrt(std::min(1.0f, maxPixels / (static_cast<float>(size.x) * static_cast<float>(size.y))));
    size = glm::clamp(glm::ivec2(glm::vec2(size) * scale), glm::ivec2(1), glm::ivec2(pageSize - 2));
    const uint64_t key = sprite.Number() | static_cast<uint64_t>(size.x) << 32 | static_cast<uint64_t>(size.y) << 48;
    Made& made = _pictures[key];
    if (!made.isMade)
        if (const auto drawn = Draw(key, sprite, size)) Keep(made, *drawn);
    return Show(made);
}

/// None if there is no more time in this frame.
std::optional<Picture> Atlas::Draw(uint64_t key, const Sprite& sprite, glm::ivec2 size) {
    const int pixels = size.x * size.y;
    try {
        if (pixels > (_isAhead ? maxAhead : maxAtOnce) && sprite.Path().ends_with(".svg"))
            return DrawOn(key, sprite.Path(), size);
        if (pixels > large && !IsInTime(pixels)) return std::nullopt;
        if (pixels <= large) _left -= pixels;
        return sprite.Path().empty() ? Marker(size) : Picture::Read(sprite.Path(), size);
    } catch (const ContentError& error) {
        ReportContent(error);
        return Marker(size);
    }
}

/// Draws some more stripes of a large one. None until the last is there.
std::optional<Picture> Atlas::DrawOn(uint64_t key, const std::string& path, glm::ivec2 size) {
    if (_begun && _begun->key != key) {
        if (_begun->asked + 1 >= _frame) {
            _isLate = true;
            return std::nullopt;
        }
        _begun.reset();
    }
    if (!_begun) {
        _begun = Begun{key, {path, size}, {}, _frame};
        _begun->picture = engine::Picture(_begun->stripes.size);
    }
    _begun->asked = _frame;
    const int width = std::max((_isAhead ? maxAhead : maxAtOnce) / size.y, 1);
    while (IsInTime(width * size.y)) {
        const int from = _begun->stripes.drawn;
        const engine::Picture stripe = _begun->stripes.Draw(width);
        for (int y = 0; y < stripe.size.y; ++y)
            std::copy_n(stripe.At(0, y), stripe.size.x * 4, _begun->picture.At(from, y));
        if (_begun->stripes.drawn == _begun->picture.size.x) return std::exchange(_begun, std::nullopt)->picture;
        if (_isAhead) break;
    }
    _isLate = true;
    return std::nullopt;
}

const AtlasRegion& Atlas::Plain() {
    Made& plain = _pictures[0];
    if (!plain.isMade) {
        engine::Picture white(glm::ivec2(4));
        std::ranges::fill(white.pixels, 255);
        Keep(plain, white);
    }
    return Show(plain);
}

void Atlas::Keep(Made& made, const engine::Picture& picture) {
    made.region.size = picture.size;
    if (!picture.pixels.empty()) made.picture = PackedPicture(picture);
    made.isMade = true;
    ++_made;
    _bytes += made.picture.Bytes();
}

/// Whether so many pixels may still be made in this frame. The first ones always may, however many they are.
bool Atlas::IsInTime(int pixels) {
    if (_left < pixels && _left < _whole) {
        _isLate = true;
        return false;
    }
    _left -= pixels;
    return true;
}

/// Puts it on a page if it lies on none. The region has size 0 while it is being made, or if there is no room.
const AtlasRegion& Atlas::Show(Made& made) {
    const glm::ivec2 size = made.region.size;
    if (made.isShown || _isAhead || size.x == 0 || size.y == 0) return made.region;
    size_t page = 0;
    while (page < _pages.size() && !Fit(_pages[page], size, made.region.at)) ++page;
    if (page == _pages.size()) {
        if (page == maxPages) {
            static const AtlasRegion nothing;
            _isOverfull = true;
            return nothing;
        }
        _pages.emplace_back();
        Fit(_pages.back(), size, made.region.at);
    }
    made.region.page = static_cast<uint8_t>(page);
    made.isShown = true;
    _fresh.push_back({&made.picture, made.region.page, made.region.at});
    return made.region;
}

size_t Atlas::InUse() const {
    return static_cast<size_t>(std::ranges::count_if(_pages, [](const Page& page) { return page.used > 0; }));
}

bool Atlas::MakeRoom(PageSet seen) {
    for (size_t i = 0; i < _pages.size() && IsFull(); ++i) {
        const size_t page = std::exchange(_next, (_next + 1) % _pages.size());
        if (!seen[page]) Forget(page);
    }
    return !IsFull();
}

void Atlas::Forget(size_t page) {
    _pages[page] = {};
    std::erase_if(_fresh, [page](const Fresh& fresh) { return fresh.page == page; });
    for (auto* all : {&_letters, &_pictures})
        for (auto& [key, made] : *all) made.isShown = made.isShown && made.region.page != page;
}

void Atlas::Clear() {
    for (size_t page = 0; page < _pages.size(); ++page) Forget(page);
    _pages.clear();
    _isOverfull = false;
    _next = 0;
}

void Atlas::Settle() {
    if (std::exchange(_isOverfull, false)) log::Error("The interface shows more pictures than there is room for");
    _enough = std::max(enoughPages, InUse() + 1);
}

void Atlas::ForgetAll() {
    Clear();
    _letters.clear();
    _pictures.clear();
    _bytes = 0;
    _begun.reset();
}

/// Finds room on a shelf that is not much too high, else on a new one. Neighbours share the clear line between them.
/// High pictures have pages of their own: they go with their menu, while what is always seen stays on the others.
bool Atlas::Fit(Page& page, glm::ivec2 size, glm::ivec2& at) {
    const glm::ivec2 needed = size + 1;
    if (!page.shelves.empty() && (page.shelves[0].height > high) != (needed.y > high)) return false;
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
