#include "engine/canvas/rect.h"

#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/layout.h"

namespace engine {
namespace {

const auto rect = ComponentType::Of<Rect>("Rect");

/// Where a tie's anchors are along one axis: near the start, in the middle, near the end, or at both ends.
enum class End { Start, Middle, Far, Both };
struct Ends {
    End across, up;
};
constexpr Ends endsOf[] = {
    {End::Start, End::Far},    {End::Middle, End::Far},    {End::Far, End::Far},    // TopLeft, Top, TopRight
    {End::Start, End::Middle}, {End::Middle, End::Middle}, {End::Far, End::Middle}, // Left, Middle, Right
    {End::Start, End::Start},  {End::Middle, End::Start},  {End::Far, End::Start},  // BottomLeft, Bottom, BottomRight
    {End::Both, End::Far},     {End::Both, End::Start},                             // TopEdge, BottomEdge
    {End::Start, End::Both},   {End::Far, End::Both},                               // LeftEdge, RightEdge
    {End::Both, End::Both},                                                         // All
};

/// One axis of a box: `at` counts inwards from the end, from the middle towards the far end.
void TieAxis(End end, float at, float length, float& anchorMin, float& anchorMax, float& from, float& to) {
    anchorMin = end == End::Far ? 1.0f : end == End::Middle ? 0.5f : 0.0f;
    anchorMax = end == End::Both ? 1.0f : anchorMin;
    from = end == End::Far ? -at - length : end == End::Middle ? at - length / 2 : at;
    to = end == End::Both ? -length : from + length;
}

} // namespace

Box Placement::operator*(const Box& box) const {
    const glm::vec2 middle = *this * box.Middle(), half = box.Size() * 0.5f;
    const glm::vec2 reach = glm::abs(axes[0]) * half.x + glm::abs(axes[1]) * half.y;
    return {middle - reach, middle + reach};
}

Placement Placement::Inverse() const {
    if (!std::isnormal(glm::determinant(axes))) return {glm::mat2(0), glm::vec2(0)}; // scaled to nothing
    const glm::mat2 back = glm::inverse(axes);
    return {back, -(back * origin)};
}

// RectPart

Rect& RectPart::GetRect() const {
    return *Host().GetRect();
}
void RectPart::OnMade() {
    if (!Host().Get<Rect>()) Host().Add<Rect>();
}

// As it is tied

void Rect::SetAnchors(const glm::vec2& min, const glm::vec2& max) {
    if (min == _anchorMin && max == _anchorMax) return;
    _anchorMin = min;
    _anchorMax = max;
    Refit();
}

void Rect::SetPivot(const glm::vec2& pivot) {
    _pivot = _staying = pivot;
    Refit();
}

void Rect::SetPosition(const glm::vec2& position) {
    if (position == _position) return;
    if (_settled && Parent() && !IsLaidOut()) _origin += position - _position;
    _position = position;
    Moved();
}

void Rect::SetSizeDelta(const glm::vec2& size) {
    if (size == _sizeDelta) return;
    _sizeDelta = size;
    Refit();
}

void Rect::SetLeast(const glm::vec2& size) {
    _least = size;
    Refit();
}

void Rect::SetBox(Tie tie, const glm::vec4& box) {
    _tie = tie;
    const Ends ends = endsOf[static_cast<size_t>(tie)];
    glm::vec2 from, to;
    TieAxis(ends.across, box.x, box.z, _anchorMin.x, _anchorMax.x, from.x, to.x);
    // Boxes count downwards from the top and the middle.
    const float start = ends.up == End::Both ? box.w : ends.up == End::Middle ? -box.y : box.y;
    const float length = ends.up == End::Both ? box.y : box.w;
    TieAxis(ends.up, start, length, _anchorMin.y, _anchorMax.y, from.y, to.y);
    _sizeDelta = to - from;
    _position = glm::mix(from, to, _pivot);
    _fits = {ends.across != End::Both && box.z == 0, ends.up != End::Both && box.w == 0};
    _staying = _anchorMin;
    Refit();
}

void Rect::List(Fields& f) {
    std::optional<Tie> tie;
    std::optional<glm::vec4> box;
    f("tie", tie)("pivot", _pivot)("box", box)("least", _least);
    if (tie && !box) throw JsonError("a tie needs a box");
    if (box) SetBox(tie.value_or(_tie), *box);
}

// As it lies

glm::vec2 Rect::Size() const {
    Settle();
    return _size;
}

void Rect::SetSize(int axis, float length) {
    glm::vec2 size = _sizeDelta;
    const Rect* parent = Parent();
    size[axis] = length - (parent ? parent->Size()[axis] * (_anchorMax[axis] - _anchorMin[axis]) : 0);
    if (size == _sizeDelta && !_fits[axis]) return;
    _sizeDelta = size;
    _fits[axis] = false;
    Refit();
}

Box Rect::Area() const {
    const glm::vec2 size = Size();
    return {-_pivot * size, (1.0f - _pivot) * size};
}

Placement Rect::ToParent() const {
    Settle();
    const glm::vec3& scale = Host().Scale();
    const glm::quat& turn = Host().Rotation();
    if (turn.w == 1) return {glm::mat2(scale.x, 0, 0, scale.y), _origin};
    const glm::mat3 axes = glm::mat3_cast(turn);
    return {{glm::vec2(axes[0]) * scale.x, glm::vec2(axes[1]) * scale.y}, _origin};
}

Placement Rect::ToScreen() const {
    if (const Rect* parent = Parent()) return parent->ToScreen() * ToParent();
    const Canvas* canvas = Beside().canvas;
    return canvas ? canvas->ToScreen() * ToParent() : ToParent();
}

std::array<glm::vec2, 4> Rect::Corners() const {
    const Placement place = ToScreen();
    const Box area = Area();
    return {place * area.min, place * glm::vec2(area.min.x, area.max.y), place * area.max,
            place * glm::vec2(area.max.x, area.min.y)};
}

void Rect::SetScreenPosition(const glm::vec2& pixels) {
    const Rect* parent = Parent();
    if (parent) SetPosition(_position + parent->ToScreen().Inverse() * pixels - ToParent().origin);
}

// Among its like

Canvas* Rect::DrawnBy() const {
    for (const Rect* rect = this; rect; rect = rect->Parent())
        if (Canvas* canvas = rect->OwnCanvas()) return canvas;
    return nullptr;
}

namespace {
template <class T>
T* Enabled(const SceneObject& object) {
    T* part = object.Get<T>();
    return part && part->IsEnabled() ? part : nullptr;
}
} // namespace

const Rect::Parts& Rect::Beside() const {
    if (_partsKnown) return _parts;
    const SceneObject& object = Host();
    _parts = {Enabled<Graphic>(object),     Enabled<Layout>(object), Enabled<LayoutElement>(object),
              Enabled<CanvasGroup>(object), Enabled<Mask>(object),   Enabled<Canvas>(object)};
    _partsKnown = true;
    return _parts;
}

Canvas* Rect::OwnCanvas() const {
    Canvas* canvas = Beside().canvas;
    return canvas && canvas->IsApart() ? canvas : nullptr;
}

bool Rect::IsLaidOut() const {
    const Rect* parent = Parent();
    const LayoutElement* element = Beside().element;
    return parent && parent->Beside().layout && IsSwitchedOn() && !(element && element->isFree);
}

void Rect::OnDestroy() {
    Host().SetRect(nullptr);
}

void Rect::OnSwitched() {
    Rect* parent = Parent();
    if (!parent) return;
    if (parent->Beside().layout) parent->Refit();
    parent->Redraw();
}

void Rect::OnFamilyChanged() {
    _partsKnown = false;
    Refit();
    if (Rect* parent = Parent()) parent->Redraw(); // whose canvas may have drawn it until now
}

// Working it out

void Rect::Redraw() {
    _reachKnown = false;
    Moved();
}

void Rect::Moved() {
    for (Rect* rect = this; rect; rect = rect->Parent()) {
        if (rect != this) rect->_reachKnown = false;
        if (!rect->Host().IsActiveSelf()) return; // nobody sees it
        if (Canvas* canvas = rect->OwnCanvas()) {
            canvas->MarkChanged();
            return;
        }
    }
}

void Rect::Refit() {
    Rect* highest = this;
    highest->_wantedWidth = highest->_wantedHeight = -1;
    for (Rect* parent = Parent(); parent && parent->Beside().layout; parent = parent->Parent()) {
        highest = parent;
        highest->_wantedWidth = highest->_wantedHeight = -1;
        if (!parent->FollowsContent(0) && !parent->FollowsContent(1)) break; // it stays as it is, and so do those above
    }
    highest->Unsettle();
    highest->Redraw();
}

void Rect::Unsettle() const {
    _reachKnown = false;
    if (!std::exchange(_settled, false)) return;
    if (Canvas* canvas = OwnCanvas()) canvas->MarkChanged();
    for (const auto& child : Host().Children())
        if (const Rect* below = child->GetRect()) below->Unsettle();
}

void Rect::Settle() const {
    if (_settled) return;
    const Rect* parent = Parent();
    const Parts& parts = Beside();
    if (!parent) {
        _size = parts.canvas && !parts.canvas->IsInWorld() ? parts.canvas->Room() : _sizeDelta;
        _origin = _pivot * _size;
        _settled = true;
        return;
    }
    const glm::vec2 room = parent->Size();
    if (IsLaidOut()) parent->Beside().layout->Arrange();
    if (_settled) return;
    glm::vec2 size = room * (_anchorMax - _anchorMin) + _sizeDelta;
    if (_fits.x) size.x = WantedWidth();
    if (_fits.y) size.y = WantedHeight(size.x);
    const glm::vec2 point = room * (glm::mix(_anchorMin, _anchorMax, _pivot) - parent->_pivot) + _position;
    const glm::vec2 share(_fits.x ? _staying.x : _pivot.x, _fits.y ? _staying.y : _pivot.y);
    Place(point - share * glm::max(size, _least), size);
}

void Rect::Place(const glm::vec2& lowerLeft, const glm::vec2& wanted) const {
    const glm::vec2 size = glm::max(wanted, _least);
    if (_settled && size != _size) Unsettle();
    _size = size;
    _origin = lowerLeft + _pivot * size;
    _settled = true;
}

float Rect::WantedWidth() const {
    if (_wantedWidth >= 0) return _wantedWidth;
    const Parts& parts = Beside();
    if (parts.element && parts.element->PreferredSize().x >= 0) return parts.element->PreferredSize().x;
    if (!FollowsContent(0)) return std::max(_sizeDelta.x, _least.x);
    _wantedWidth = _least.x;
    if (parts.graphic) _wantedWidth = std::max(_wantedWidth, parts.graphic->WantedWidth());
    if (parts.layout) _wantedWidth = std::max(_wantedWidth, parts.layout->WantedWidth());
    return _wantedWidth;
}

float Rect::WantedHeight(float width) const {
    if (_wantedHeight >= 0 && _wantedFor == width) return _wantedHeight;
    const Parts& parts = Beside();
    if (parts.element && parts.element->PreferredSize().y >= 0) return parts.element->PreferredSize().y;
    if (!FollowsContent(1)) return std::max(_sizeDelta.y, _least.y);
    _wantedHeight = _least.y;
    if (parts.graphic) _wantedHeight = std::max(_wantedHeight, parts.graphic->WantedHeight(width));
    if (parts.layout) _wantedHeight = std::max(_wantedHeight, parts.layout->WantedHeight(width));
    _wantedFor = width;
    return _wantedHeight;
}

const Box& Rect::Reach() const {
    if (_reachKnown) return _reach;
    const Parts& parts = Beside();
    _reach = parts.graphic ? parts.graphic->Reach() : Area();
    if (!parts.mask) {
        for (const auto& child : Host().Children()) {
            const Rect* below = child->GetRect();
            if (below && below->IsSwitchedOn() && !child->IsAsleep() && !below->OwnCanvas())
                _reach = _reach.With(below->ToParent() * below->Reach());
        }
    }
    _reachKnown = true;
    return _reach;
}

} // namespace engine
