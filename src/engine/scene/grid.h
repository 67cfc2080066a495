#pragma once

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
        bool Touches(const Area& other) const { // one question for the processor, as nobody could guess four answers
            return ((low.x <= other.high.x) & (low.y <= other.high.y) & (high.x >= other.low.x) &
                    (high.y >= other.low.y)) != 0;
        }
    };

    /// Finds these from now on, and nothing else. Costs what they cost, however large the ground is.
    void Fill(const std::vector<Area>& areas) {
        for (const size_t square : _used) _squares[square] = {};
        _used.clear();
        for (const Area& area : areas)
            EachSquare(area, [this](size_t square) {
                if (_squares[square].end++ == 0) _used.push_back(square);
            });
        uint32_t count = 0;
        for (const size_t square : _used) {
            const uint32_t first = std::exchange(count, count + _squares[square].end);
            _squares[square] = {first, first};
        }
        _entries.resize(count);
        for (uint32_t i = 0; i < areas.size(); ++i)
            EachSquare(areas[i], [&](size_t square) { _entries[_squares[square].end++] = {areas[i], i}; });
    }

    /// Tells the visitor the places in that list of all that touch an area.
    template <class Visitor>
    void Find(const Area& area, Visitor&& visit) const {
        EachSquare(area, [&](size_t square) {
            for (uint32_t i = _squares[square].first; i < _squares[square].end; ++i) {
                const auto& [other, place] = _entries[i];
                // What touches several of the squares is told of in the first one.
                if (other.Touches(area) && SquareOf(glm::max(other.low, area.low)) == square) visit(place);
            }
        });
    }

private:
    static constexpr int side = 128;  // squares
    static constexpr float width = 2; // units, of each

    struct Entry {
        Area area;
        uint32_t place;
    };

    static int Line(float place) {
        const float line = place / width + side / 2;
        return line > 0 ? static_cast<int>(glm::min(line, side - 1.0f)) : 0; // also for what is no number
    }
    static size_t SquareOf(const glm::vec2& place) { return static_cast<size_t>(Line(place.y) * side + Line(place.x)); }
    template <class Visitor>
    static void EachSquare(const Area& area, Visitor&& visit) {
        const int left = Line(area.low.x), right = Line(area.high.x), last = Line(area.high.y);
        for (int y = Line(area.low.y); y <= last; ++y)
            for (int x = left; x <= right; ++x) visit(static_cast<size_t>(y * side + x));
    }

    struct Square {
        uint32_t first = 0, end = 0; // of its entries
    };
    std::array<Square, side * side> _squares{};
    std::vector<size_t> _used; // squares with entries
    std::vector<Entry> _entries;
};

} // namespace engine
