#pragma once

#include <glm/vec4.hpp>
#include <vector>

#include "engine/canvas/rect.h"

namespace engine {

/// The share of the free room that lies left of and above what stands there.
glm::vec2 ShareBefore(Tie align);

/// Puts the children of its object in a row, a column, or as many to a row as there is room for. Each gets the size
/// that its element asks for, else its own, else what its content wants. If a row lacks room, its texts get less.
/// After changing its public members, or those of a LayoutElement, call GetRect().Refit().
class Layout final : public RectPart {
public:
    enum class Kind { Row, Column, Grid };
    Kind kind = Kind::Row;
    glm::vec2 gap{0};        ///< between children, between rows
    glm::vec4 padding{0};    ///< left, top, right, bottom
    Tie align = Tie::Middle; ///< where they stand if there is more room than they need
    glm::vec2 cell{0};       ///< the size of all of them; 0: their own
    bool spreads = false;    ///< they are as wide as the column, or as high as the row

    void List(Fields& f) override;

    // For rectangles

    void Arrange() const;
    float WantedWidth() const;
    float WantedHeight(float width) const;

private:
    struct Cell {
        const Rect* rect;
        glm::vec2 size;
    };
    struct Row {
        size_t end; // of its cells
        glm::vec2 size;
        float grows;
    };
    void Measure(float width) const;
    void Share(Row& row, size_t first, float width) const;

    mutable std::vector<Cell> _cells;
    mutable std::vector<Row> _rows;
};

/// What a thing asks of the layout that it stands in.
class LayoutElement final : public RectPart {
public:
    /// -1: no wish.
    const glm::vec2& PreferredSize() const { return _size; }
    void SetPreferredSize(const glm::vec2& size);
    /// Its part of the room that is left over.
    float grow = 0;
    /// The layout leaves it where its rectangle is tied.
    bool isFree = false;

    void List(Fields& f) override { f("size", _size)("grow", grow)("free", isFree); }

private:
    glm::vec2 _size{-1};
};

} // namespace engine
