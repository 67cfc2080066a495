#pragma once

#include <array>
#include <glm/common.hpp>
#include <glm/mat2x2.hpp>
#include <glm/vec2.hpp>

#include "engine/scene/scene_object.h"

namespace engine {

class Canvas;
class CanvasGroup;
class Graphic;
class Layout;
class LayoutElement;
class Mask;

/// An upright rectangle; y goes up.
struct Box {
    glm::vec2 min{0}, max{0};

    glm::vec2 Size() const { return max - min; }
    glm::vec2 Middle() const { return (min + max) * 0.5f; }
    bool Has(const glm::vec2& point) const {
        return glm::all(glm::lessThanEqual(min, point)) && glm::all(glm::lessThan(point, max));
    }
    bool Meets(const Box& other) const {
        return glm::all(glm::lessThan(min, other.max)) && glm::all(glm::lessThan(other.min, max));
    }
    Box With(const Box& other) const { return {glm::min(min, other.min), glm::max(max, other.max)}; }
    Box Within(const Box& other) const { return {glm::max(min, other.min), glm::min(max, other.max)}; }
    Box Grown(float by) const { return {min - by, max + by}; }
    bool operator==(const Box&) const = default;
};

/// Turns, scales and moves points of the plane.
struct Placement {
    glm::mat2 axes{1};
    glm::vec2 origin{0};

    glm::vec2 operator*(const glm::vec2& point) const { return axes * point + origin; }
    Placement operator*(const Placement& inner) const { return {axes * inner.axes, *this * inner.origin}; }
    /// The upright box around a turned one.
    Box operator*(const Box& box) const;
    Placement Inverse() const;
    bool operator==(const Placement&) const = default;
};

/// What stands beside a rectangle and is found by it.
class RectPart : public Component {
public:
    /// Its rectangle. OnMade adds one if there is none, so don't ask earlier.
    Rect& GetRect() const;
    void OnMade() override;
};

/// Where a thing hangs in its parent: at a corner, at the middle of a side, or stretched between two sides or all.
enum class Tie {
    TopLeft,
    Top,
    TopRight,
    Left,
    Middle,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    TopEdge, ///< as wide as the parent
    BottomEdge,
    LeftEdge, ///< as high as the parent
    RightEdge,
    All,
};

/// The place of a flat thing: a rectangle tied to its parent's. Turning and scaling are the object's own (`turn 0 0 45
/// size 2`) and happen about the pivot. Everything that is asked for is worked out when it is asked for.
///
/// In files, `box` is the place as one reads it off a drawing: x y width height, counted inwards from where it is tied;
/// from the middle to the right and down. Along a side to which it is stretched, the two numbers are the distances to
/// both ends. A width or height of 0 is what the content wants.
///
///     Rect box 16 16 392 72                   # 16 from the left, 16 from the top
///     Rect tie BottomRight box 12 16 128 124  # 12 from the right, 16 from the bottom
///     Rect tie TopEdge box 16 0 16 88         # 88 high, 16 free at both sides
///     Rect                                    # all of the parent
///
/// `least` is a size that it never gets below.
class Rect final : public Component {
public:
    // As it is tied

    const glm::vec2& AnchorMin() const { return _anchorMin; }
    const glm::vec2& AnchorMax() const { return _anchorMax; }
    /// Shares of the parent's size, from its lower left.
    void SetAnchors(const glm::vec2& min, const glm::vec2& max);
    const glm::vec2& Pivot() const { return _pivot; }
    void SetPivot(const glm::vec2& pivot);
    /// Of the pivot, seen from where it is tied.
    const glm::vec2& Position() const { return _position; }
    void SetPosition(const glm::vec2& position);
    /// How much larger it is than the part of the parent that its anchors span.
    glm::vec2 SizeDelta() const { return Parent() ? _sizeDelta : Size(); }
    void SetSizeDelta(const glm::vec2& size);
    void SetBox(Tie tie, const glm::vec4& box);
    /// It never gets smaller than this.
    void SetLeast(const glm::vec2& size);

    // As it lies

    glm::vec2 Size() const;
    /// Makes it this long along an axis (0: width), whatever its anchors.
    void SetSize(int axis, float length);
    /// In its own space, whose origin is the pivot.
    Box Area() const;
    /// From its own space to its parent's, and to pixels on the screen.
    Placement ToParent() const;
    Placement ToScreen() const;
    /// Its corners on the screen: lower left, upper left, upper right, lower right.
    std::array<glm::vec2, 4> Corners() const;
    /// Where its pivot is on the screen.
    glm::vec2 ScreenPosition() const { return ToScreen().origin; }
    void SetScreenPosition(const glm::vec2& pixels);

    // Among its like

    Rect* Parent() const { return Host().Parent() ? Host().Parent()->GetRect() : nullptr; }
    /// The canvas that draws it.
    Canvas* DrawnBy() const;

    // For those who draw and lay out

    /// The components beside it that are switched on.
    struct Parts {
        Graphic* graphic = nullptr;
        Layout* layout = nullptr;
        LayoutElement* element = nullptr;
        CanvasGroup* group = nullptr;
        Mask* mask = nullptr;
        Canvas* canvas = nullptr;
    };
    const Parts& Beside() const;
    /// The canvas beside it, unless that is drawn as a part of the one around it.
    Canvas* OwnCanvas() const;
    /// One of them, or a child, came, went or was switched.
    void OnFamilyChanged();
    /// Its object was switched on or off.
    void OnSwitched();
    /// Layouts count it, whether or not its parents are active.
    bool IsSwitchedOn() const { return IsEnabled() && Host().IsActiveSelf(); }
    /// Its parent's layout gives it its place.
    bool IsLaidOut() const;
    /// It looks different.
    void Redraw();
    /// Its content, or what that wants, has changed.
    void Refit();
    /// What it would like to be, by itself or for its content.
    float WantedWidth() const;
    float WantedHeight(float width) const;
    /// Puts it somewhere in its parent's space. Layouts do.
    void Place(const glm::vec2& lowerLeft, const glm::vec2& size) const;
    /// Everything that it and what is drawn with it covers, in its own space.
    const Box& Reach() const;

    void List(Fields& f) override;
    void OnDestroy() override;

private:
    friend class SceneObject;
    /// Its object was turned or scaled.
    void OnTurned() { Moved(); }
    /// Its object has another parent.
    void OnAdopted() { Unsettle(); }

    void Settle() const;
    void Unsettle() const;
    void Moved();
    /// What it wants along this axis is what its content wants, also where it is stretched and doesn't get that.
    bool FollowsContent(int axis) const { return _fits[axis] || _anchorMin[axis] != _anchorMax[axis]; }

    Tie _tie = Tie::TopLeft; // of the next box
    glm::vec2 _anchorMin{0}, _anchorMax{1}, _pivot{0.5f}, _position{0}, _sizeDelta{0};
    glm::bvec2 _fits{false};  // along this axis it is as long as its content wants
    glm::vec2 _staying{0.5f}; // the share of it that stays in place while it grows with its content
    glm::vec2 _least{0};

    // Worked out on demand. While it isn't settled, nothing below it is.
    mutable bool _settled = false, _partsKnown = false, _reachKnown = false;
    mutable float _wantedWidth = -1, _wantedHeight = -1, _wantedFor = -1; // -1: not known
    mutable glm::vec2 _size{0}, _origin{0};
    mutable Parts _parts;
    mutable Box _reach;
};

} // namespace engine
