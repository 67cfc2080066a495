#include "engine/canvas/layout.h"

#include <cmath>
#include <limits>

#include "engine/canvas/graphic.h"

namespace engine {
namespace {

const auto layout = ComponentType::Of<Layout>("Layout");
const auto element = ComponentType::Of<LayoutElement>("LayoutElement");

float GrowthOf(const Rect& rect) {
    return rect.Beside().element ? rect.Beside().element->grow : 0;
}

} // namespace

glm::vec2 ShareBefore(Tie align) {
    const int place = std::min(static_cast<int>(align), static_cast<int>(Tie::BottomRight));
    return glm::vec2(place % 3, place / 3) * 0.5f;
}

void Layout::List(Fields& f) {
    f("kind", kind)("gap", gap)("padding", padding)("align", align)("cell", cell)("spreads", spreads);
}

void Layout::Measure(float width) const {
    _cells.clear();
    _rows.clear();
    for (const auto& object : Host().Children()) {
        const Rect* child = object->GetRect();
        if (!child || !child->IsLaidOut()) continue;
        const bool spread = spreads && kind == Kind::Column && std::isfinite(width);
        const float wanted = cell.x > 0 ? cell.x : spread ? width : std::min(child->WantedWidth(), width);
        const bool isFull = !_rows.empty() && _rows.back().size.x + gap.x + wanted > width + 0.01f;
        if (_rows.empty() || kind == Kind::Column || (kind == Kind::Grid && isFull))
            _rows.push_back({0, {-gap.x, 0}, 0});
        Row& row = _rows.back();
        row.size.x += gap.x + wanted;
        row.grows += GrowthOf(*child);
        _cells.push_back({child, {wanted, 0}});
        row.end = _cells.size();
    }
    size_t first = 0;
    for (Row& row : _rows) {
        if (kind != Kind::Column && std::isfinite(width)) Share(row, first, width);
        for (; first < row.end; ++first) {
            Cell& next = _cells[first];
            next.size.y = cell.y > 0 ? cell.y : next.rect->WantedHeight(next.size.x);
            row.size.y = std::max(row.size.y, next.size.y);
        }
    }
}

void Layout::Share(Row& row, size_t first, float width) const {
    const float left = width - row.size.x;
    if (left > 0 ? row.grows == 0 : left > -0.01f) return;
    float texts = 0;
    for (size_t i = first; i < row.end; ++i)
        if (_cells[i].rect->Beside().graphic && _cells[i].rect->Beside().graphic->CanShrink())
            texts += _cells[i].size.x;
    for (size_t i = first; i < row.end; ++i) {
        const Graphic* graphic = _cells[i].rect->Beside().graphic;
        float& own = _cells[i].size.x;
        if (left > 0)
            own += left * GrowthOf(*_cells[i].rect) / row.grows;
        else if (graphic && graphic->CanShrink())
            own = std::max(0.0f, own + left * own / texts);
    }
    if (left > 0 || texts > 0) row.size.x = width;
}

void Layout::Arrange() const {
    const Rect& rect = GetRect();
    const glm::vec2 size = rect.Size(), room = size - glm::vec2(padding.x + padding.z, padding.y + padding.w);
    Measure(room.x);
    glm::vec2 left(0, room.y + gap.y);
    float grows = 0;
    for (const Row& row : _rows) {
        left.y -= row.size.y + gap.y;
        grows += row.grows;
    }
    const bool fills = kind == Kind::Row && spreads; // the one row is as high as there is room
    const glm::vec2 before = ShareBefore(align);
    float top = size.y - padding.y;
    if (!fills && (grows == 0 || kind != Kind::Column)) top -= before.y * left.y;
    size_t first = 0;
    for (Row& row : _rows) {
        if (fills) row.size.y = room.y;
        if (kind == Kind::Column && left.y > 0 && grows > 0) row.size.y += left.y * row.grows / grows;
        float x = padding.x + before.x * (room.x - row.size.x);
        for (; first < row.end; ++first) {
            const Cell& next = _cells[first];
            const bool isHigh = fills || (kind == Kind::Column && row.grows > 0);
            const float height = isHigh ? row.size.y : next.size.y;
            const float y = top - before.y * (row.size.y - height) - height;
            next.rect->Place(glm::vec2(x, y) - rect.Pivot() * size, {next.size.x, height});
            x += next.size.x + gap.x;
        }
        top -= row.size.y + gap.y;
    }
}

float Layout::WantedWidth() const {
    Measure(std::numeric_limits<float>::infinity());
    float widest = 0;
    for (const Row& row : _rows) widest = std::max(widest, row.size.x);
    return widest + padding.x + padding.z;
}

float Layout::WantedHeight(float width) const {
    Measure(width - padding.x - padding.z);
    float height = _rows.empty() ? 0 : -gap.y;
    for (const Row& row : _rows) height += row.size.y + gap.y;
    return height + padding.y + padding.w;
}

void LayoutElement::SetPreferredSize(const glm::vec2& size) {
    if (size == _size) return;
    _size = size;
    GetRect().Refit();
}

} // namespace engine
