#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <utility>
#include <vector>

namespace engine {

/// The ground in squares, so that what is near a place is found without a look at everything. It is filled anew when
/// things have moved. What lies beyond its edge belongs to the outermost squares: found as well, but not as fast.
class Grid {
public:
    /// A rectangle of the ground: x and z.
    struct Area {
        glm::vec2 low, high;
        bool Touches(const Area& other) const { // without branches, as the processor couldn't predict them
            return ((low.x <= other.high.x) & (low.y <= other.high.y) & (high.x >= other.low.x) &
                    (high.y >= other.low.y)) != 0;
        }
    };

    /// Finds these from now on, and nothing else. Costs what they cost, however large the ground is.
    void Fill(const std::vector<Area>& areas) {
        for (const size_t square : _used) _squares[square] = {};
        _used.clear();
        for (const Area& area : areas)
            EachSquare(area, [this](int x, int y) {
                if (_squares[Number(x, y)].end++ == 0) _used.push_back(Number(x, y));
            });
        uint32_t count = 0;
        for (const size_t square : _used) {
            const uint32_t first = std::exchange(count, count + _squares[square].end);
            _squares[square] = {first, first};
        }
        _entries.resize(count);
        for (uint32_t i = 0; i < areas.size(); ++i) {
            const Entry entry{areas[i], i, Line(areas[i].low.x), Line(areas[i].low.y)};
            EachSquare(areas[i], [&](int x, int y) { _entries[_squares[Number(x, y)].end++] = entry; });
        }
    }

    /// Calls the visitor for each area given to Fill that touches this one, with its index there.
    template <class Visitor>
    void Find(const Area& area, Visitor&& visit) const {
        const int left = Line(area.low.x), top = Line(area.low.y);
        EachSquare(area, [&](int x, int y) {
            const Square& square = _squares[Number(x, y)];
            for (uint32_t i = square.first; i < square.end; ++i) {
                const Entry& other = _entries[i];
                // What touches several of the squares is told of in the first one.
                const bool isFirst = std::max(other.x, left) == x && std::max(other.y, top) == y;
                if (other.area.Touches(area) && isFirst) visit(other.place);
            }
        });
    }

private:
    static constexpr int side = 128;  // squares
    static constexpr float width = 2; // units, of each

    struct Entry {
        Area area;
        uint32_t place;
        int x, y; // its first square
    };

    static int Line(float place) {
        const float line = place / width + side / 2;
        return line > 0 ? static_cast<int>(glm::min(line, side - 1.0f)) : 0; // also for what is no number
    }
    static size_t Number(int x, int y) { return static_cast<size_t>(y * side + x); }
    template <class Visitor>
    static void EachSquare(const Area& area, Visitor&& visit) {
        const int left = Line(area.low.x), right = Line(area.high.x), last = Line(area.high.y);
        for (int y = Line(area.low.y); y <= last; ++y)
            for (int x = left; x <= right; ++x) visit(x, y);
    }

    struct Square {
        uint32_t first = 0, end = 0; // of its entries
    };
    std::array<Square, side * side> _squares{};
    std::vector<size_t> _used; // squares with entries
    std::vector<Entry> _entries;
};

} // namespace engine
