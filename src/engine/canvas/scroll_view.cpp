#include "engine/canvas/scroll_view.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/frame.h"

namespace engine {
namespace {

const auto scrollView = ComponentType::Of<ScrollView>("ScrollView");

constexpr float glide = 0.135f; // of its speed that is left after a second
constexpr float stretch = 0.3f; // past an end, in shares of the window
constexpr float catching = 20;  // how fast it takes over the finger's speed
constexpr float spring = 12;    // shares of the way back a second
constexpr float unitsPerNotch = 90;

} // namespace

glm::vec2 ScrollView::Range() const {
    if (!content) return glm::vec2(0);
    const glm::vec2 more = glm::max(content->Size() - GetRect().Size(), glm::vec2(0));
    return {horizontal ? more.x : 0, vertical ? more.y : 0};
}

void ScrollView::SetNormalizedPosition(float position) {
    const int axis = vertical ? 1 : 0;
    glm::vec2 offset = _offset;
    offset[axis] = (1 - position) * Range()[axis];
    SetOffset(offset);
}

void ScrollView::SetOffset(const glm::vec2& offset) {
    StopMoving();
    Move(offset);
}

void ScrollView::StopMoving() {
    _speed = glm::vec2(0);
    _way.Kill();
}

glm::vec2 ScrollView::WayTo(const Rect& element) const {
    glm::vec2 middle = element.Area().Middle();
    for (const Rect* at = &element; at && at != &GetRect(); at = at->Parent()) middle = at->ToParent() * middle;
    const glm::vec2 way = middle - GetRect().Area().Middle();
    return {way.x, -way.y};
}

void ScrollView::Reveal(const Rect& element) {
    const glm::vec2 way = WayTo(element), room = glm::max((GetRect().Size() - element.Size()) / 2.0f, glm::vec2(0));
    SetOffset(glm::clamp(_offset + way - glm::clamp(way, -room, room), glm::vec2(0), Range()));
}

void ScrollView::Center(const Rect& element, float seconds) {
    const glm::vec2 offset = glm::clamp(_offset + WayTo(element), glm::vec2(0), Range());
    if (seconds <= 0) return SetOffset(offset);
    StopMoving();
    _way = Animate(*this, &ScrollView::Offset, &ScrollView::Move, offset, seconds).SetEase(Ease::OutBack);
}

void ScrollView::Move(glm::vec2 offset) {
    if (offset == _offset || !content) return;
    _offset = offset;
    if (!_rest) _rest = content->Position(); // also of a list that was never seen: menus are made ahead
    content->SetPosition(*_rest + glm::vec2(-offset.x, offset.y));
    WakeWhatIsSeen();
}

void ScrollView::OnEnable() {
    FrameLoop::The().Add(Phase::FrameEnd, On<&ScrollView::FollowContent>(*this)); // before anybody sees it
    WakeWhatIsSeen();
}

void ScrollView::OnUpdate() {
    Glide();
    WakeWhatIsSeen(); // rows may have come, gone or changed their size
}

/// Keeps the view within content that has become shorter, but as far past its end as a finger has pulled it.
void ScrollView::FollowContent() {
    const glm::vec2 range = Range(), pulled = glm::max(_offset - std::exchange(_range, range), glm::vec2(0));
    const glm::vec2 offset = glm::min(_offset, range + pulled);
    _seen += offset - _offset;
    Move(offset);
}

void ScrollView::WakeWhatIsSeen() const {
    if (!content) return;
    constexpr float ahead = 200; // further than a finger gets in a frame
    Placement place = content->ToParent();
    for (const Rect* above = content->Parent(); above && above != &GetRect(); above = above->Parent())
        place = above->ToParent() * place;
    const Box seen = place.Inverse() * GetRect().Area().Grown(ahead);
    const auto& rows = content->Host().Children();
    for (size_t i = 0; i < rows.size(); ++i) // one that wakes may add and remove others
        if (const Rect* rect = rows[i]->GetRect()) rows[i]->SetAsleep(!seen.Meets(rect->ToParent() * rect->Area()));
}

void ScrollView::Glide() {
    const float seconds = Clock::The().Delta();
    const glm::vec2 way = _offset - std::exchange(_seen, _offset);
    if (_isDragged) {
        if (seconds > 0) _speed = glm::mix(_speed, way / seconds, 1 - std::exp(-catching * seconds));
        return;
    }
    const glm::vec2 inside = glm::clamp(_offset, glm::vec2(0), Range());
    if (_speed == glm::vec2(0) && inside == _offset) return;
    glm::vec2 next = _offset + _speed * seconds;
    _speed *= std::pow(glide, seconds);
    if (inside != _offset) {
        _speed = glm::vec2(0);
        next = glm::mix(_offset, inside, 1 - std::exp(-spring * seconds));
        if (glm::distance(next, inside) < 0.5f) next = inside;
    }
    if (glm::length(_speed) < 5) _speed = glm::vec2(0);
    Move(next);
}

void ScrollView::OnDisable() {
    FrameLoop::The().Remove(Phase::FrameEnd, On<&ScrollView::FollowContent>(*this));
    _isDragged = false;
    StopMoving();
}

void ScrollView::OnDrag(Pointer& pointer) {
    if (!_isDragged) return;
    glm::vec2 way = GetRect().ToScreen().Inverse().axes * pointer.delta;
    way = {horizontal ? -way.x : 0, vertical ? way.y : 0};
    const glm::vec2 range = Range(), most = GetRect().Size() * stretch;
    for (int axis = 0; axis < 2; ++axis) {
        const float beyond = way[axis] < 0 ? -_offset[axis] : _offset[axis] - range[axis];
        if (beyond > 0) way[axis] *= std::max(0.0f, 1 - beyond / most[axis]);
    }
    Move(_offset + way);
}

void ScrollView::OnScroll(Pointer& pointer) {
    const glm::vec2 way = (vertical ? glm::vec2(0, -1) : glm::vec2(-1, 0)) * pointer.wheel * unitsPerNotch;
    SetOffset(glm::clamp(_offset + way, glm::vec2(0), Range()));
}

} // namespace engine
