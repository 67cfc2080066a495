#pragma once

#include "engine/canvas/graphic.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "engine/tween/tween.h"

namespace engine {

/// A window on something larger that a finger moves: it glides on when let go, and springs back at its ends. Its object
/// has a Mask; the content is below it, tied to its upper or left edge. What stands in the content sleeps while it is
/// out of sight: call SetAsleep(false) on what you move elsewhere.
///
/// Where one view lies in another, only the inner one hears the finger, even if it can't move that way.
class ScrollView final : public Graphic, public DragListener {
public:
    Ref<Rect> content;
    bool horizontal = false, vertical = true;

    /// 1: at the top; 0: at the bottom.
    void SetNormalizedPosition(float position);
    /// How far the content can be moved, and has been, from its upper left.
    glm::vec2 Range() const;
    const glm::vec2& Offset() const { return _offset; }
    void SetOffset(const glm::vec2& offset);
    /// Brings something in it to its middle, as far as the content goes; at once, or gliding there.
    void Center(const Rect& element, float seconds = 0);
    /// Moves no further than it takes to see all of something in it.
    void Reveal(const Rect& element);
    void StopMoving();

    void List(Fields& f) override { f("content", content)("horizontal", horizontal)("vertical", vertical); }
    void Draw(Painter&) const override {}
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

    void OnTouch(Pointer&) override { StopMoving(); }
    void OnBeginDrag(Pointer&) override { _isDragged = true; }
    void OnDrag(Pointer& pointer) override;
    void OnEndDrag(Pointer&) override { _isDragged = false; }
    void OnScroll(Pointer& pointer) override;

private:
    /// From the middle of the window to that of something in it, to the right and down.
    glm::vec2 WayTo(const Rect& element) const;
    void Move(glm::vec2 offset);
    void FollowContent();
    void Glide();
    void WakeWhatIsSeen() const;

    std::optional<glm::vec2> _rest; // the content's place before it first moved
    glm::vec2 _offset{0};           // to the right and down
    glm::vec2 _speed{0};
    Tween _way;          // to what is centred
    glm::vec2 _seen{0};  // its offset in the last frame
    glm::vec2 _range{0}; // in the last frame
    bool _isDragged = false;
};

} // namespace engine
