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
constexpr int mostAtOnce = 300'000;                     // pixels: up to twenty milliseconds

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

void MultiplyOpacityIn(Picture& picture) {
    for (size_t i = 0; i < picture.pixels.size(); i += 4)
        for (size_t j = i; j < i + 3; ++j)
            picture.pixels[j] = static_cast<uint8_t>((picture.pixels[j] * picture.pixels[i + 3] + 127) / 255);
}

} // namespace

const AtlasRegion& Atlas::Letter(const GlyphLook& wanted) {
    GlyphLook look = wanted;
    look.size = std::min(look.size, largestLetter);
    const uint64_t key = look.glyph | uint64_t{look.face} << 16 | Eighths(look.size) << 20 |
                         Eighths(look.outline) << 36 | static_cast<uint64_t>(look.drop) << 48 |
                         static_cast<uint64_t>(look.shift * 4) << 56;
    const auto known = _letters.find(key);
    if (known != _letters.end() && !HasToMove(known->second)) return known->second;

    const GlyphPicture drawn = Fonts::The().Draw(look.face, look.glyph, look.size, look.outline, look.drop, look.shift);
    std::vector<uint8_t> pixels(drawn.coverage.size() * 4);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = drawn.coverage[i / 4];
    AtlasRegion region = Put({drawn.width, drawn.height}, pixels);
    region.offset = {drawn.left, -drawn.top};
    return _letters[key] = region;
}

const AtlasRegion& Atlas::Picture(const Sprite& sprite, glm::ivec2 size) {
    const float scale =
        std::sqrt(std::min(1.0f, mostPixels / (static_cast<float>(size.x) * static_cast<float>(size.y))));
    size = glm::clamp(glm::ivec2(glm::vec2(size) * scale), glm::ivec2(1), glm::ivec2(pageSize - 2));
    const uint64_t key = sprite.Number() | static_cast<uint64_t>(size.x) << 32 | static_cast<uint64_t>(size.y) << 48;
    const auto known = _pictures.find(key);
    const bool isKnown = known != _pictures.end();
    if (isKnown && !IsMoving(known->second)) return known->second;
    static const AtlasRegion nothing;
    const AtlasRegion& meanwhile = isKnown ? known->second : nothing;

    const int pixels = size.x * size.y;
    engine::Picture picture;
    try {
        if (pixels > mostAtOnce && sprite.Path().ends_with(".svg")) {
            const auto region = DrawOn(key, sprite.Path(), size);
            return region ? _pictures[key] = *region : meanwhile;
        }
        if (!IsInTime(pixels) && (isKnown || pixels > large)) return meanwhile;
        picture = sprite.Path().empty() ? Marker(size) : Picture::Read(sprite.Path(), size);
    } catch (const ContentError& error) {
        ReportContent(error);
        picture = Marker(size);
    }
    MultiplyOpacityIn(picture);
    return _pictures[key] = Put(picture.size, picture.pixels);
}

/// Where the picture lies, once its last stripe is there.
std::optional<AtlasRegion> Atlas::DrawOn(uint64_t key, const std::string& path, glm::ivec2 size) {
    if (_begun && _begun->key != key) {
        if (IsDrawing()) {
            _isLate = true;
            return std::nullopt;
        }
        _begun.reset();
    }
    if (_begun) _begun->asked = _frame;
    const int width = std::max(mostAtOnce / size.y, 1);
    while (IsInTime(width * size.y)) {
        if (!_begun) {
            PictureInStripes stripes(path, size);
            const AtlasRegion region = Reserve(stripes.size);
            if (region.size.x == 0) return region;
            _begun = Begun{key, std::move(stripes), region, _frame};
        }
        const int from = _begun->stripes.drawn;
        engine::Picture stripe = _begun->stripes.Draw(width);
        MultiplyOpacityIn(stripe);
        Fill(_begun->region, from, stripe.size, stripe.pixels);
        if (_begun->stripes.drawn == _begun->region.size.x) return std::exchange(_begun, std::nullopt)->region;
    }
    return std::nullopt;
}

const AtlasRegion& Atlas::Plain() {
    const auto known = _pictures.find(0);
    if (known != _pictures.end() && !HasToMove(known->second)) return known->second;
    return _pictures[0] = Put({4, 4}, std::vector<uint8_t>(64, 255));
}

void Atlas::Clear() {
    _letters.clear();
    _pictures.clear();
    _pages.clear();
    _fresh.clear();
    _begun.reset();
    _freed.reset();
    _next = _inVain = 0;
}

size_t Atlas::InUse() const {
    return static_cast<size_t>(std::ranges::count_if(_pages, [](const Page& page) { return page.used > 0; }));
}

bool Atlas::HasRoom() const {
    const auto isHalfEmpty = [](const Page& page) { return page.used > 0 && page.used < pageSize / 2; };
    return InUse() < enoughPages || (InUse() == enoughPages && std::ranges::any_of(_pages, isHalfEmpty));
}

/// Whether so much may still be made in this frame; something large may be in any case, but by itself.
bool Atlas::IsInTime(int pixels) {
    if (_left < pixels && _left < _whole) {
        _isLate = true;
        return false;
    }
    _left -= pixels;
    return true;
}

bool Atlas::HasToMove(const AtlasRegion& region) {
    return IsMoving(region) && IsInTime(region.size.x * region.size.y);
}

Atlas::PageSet Atlas::MakeRoom(PageSet seen) {
    if (IsDrawing()) seen.set(_begun->region.page); // it soon will be
    if (_freed && !seen[*_freed]) Forget(*std::exchange(_freed, std::nullopt));
    if (!IsFull()) _inVain = 0;
    for (size_t i = 0; i < _pages.size() && IsFull() && !_freed; ++i) {
        const size_t page = std::exchange(_next, (_next + 1) % _pages.size());
        if (!seen[page]) Forget(page);
    }
    if (IsFull() && !_freed) {
        if (_inVain++ < _pages.size())
            _freed = std::exchange(_next, (_next + 1) % _pages.size());
        else
            _enough = InUse(); // all of it is seen
    }
    return _freed ? PageSet(1 << *_freed) : PageSet();
}

void Atlas::Forget(size_t page) {
    _pages[page] = {};
    if (_begun && _begun->region.page == page) _begun.reset();
    const auto isThere = [page](const auto& known) { return known.second.page == page; };
    std::erase_if(_letters, isThere);
    std::erase_if(_pictures, isThere);
}

void Atlas::Settle() {
    if (std::exchange(_isOverfull, false)) log::Error("The interface shows more pictures than there is room for");
    _enough = std::max<size_t>(enoughPages, InUse() + 1);
}

/// Of size 0 if there is no room at all.
AtlasRegion Atlas::Reserve(glm::ivec2 size) {
    AtlasRegion region{.size = size};
    if (size.x == 0 || size.y == 0) return region;
    size_t page = 0;
    while (page < _pages.size() && (page == _freed || !Fit(_pages[page], size, region.at))) ++page;
    if (page == _pages.size()) {
        if (page == mostPages) {
            _isOverfull = true;
            return {};
        }
        _pages.emplace_back();
        Fit(_pages.back(), size, region.at);
    }
    region.page = static_cast<uint8_t>(page);
    return region;
}

AtlasRegion Atlas::Put(glm::ivec2 size, const std::vector<uint8_t>& pixels) {
    const AtlasRegion region = Reserve(size);
    if (region.size.x > 0 && region.size.y > 0) Fill(region, 0, size, pixels);
    return region;
}

/// A stripe of it, from there on, with its part of the clear line around the whole.
void Atlas::Fill(const AtlasRegion& region, int from, glm::ivec2 size, const std::vector<uint8_t>& pixels) {
    const int left = from == 0 ? 1 : 0, right = from + size.x == region.size.x ? 1 : 0;
    const glm::ivec2 whole = size + glm::ivec2(left + right, 2);
    Fresh& fresh = _fresh.emplace_back(Fresh{region.page, region.at + glm::ivec2(from - left, -1), whole, {}});
    fresh.pixels.resize(static_cast<size_t>(whole.x) * whole.y * 4);
    for (int y = 0; y < size.y; ++y)
        std::copy_n(&pixels[static_cast<size_t>(y) * size.x * 4], size.x * 4,
                    &fresh.pixels[(static_cast<size_t>(y + 1) * whole.x + left) * 4]);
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
