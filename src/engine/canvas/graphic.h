#pragma once

#include <utility>

#include "engine/canvas/colour.h"
#include "engine/canvas/rect.h"

namespace engine {

class Painter;

/// Whatever can be seen on a canvas.
class Graphic : public RectPart {
public:
    /// Multiplied with what is drawn.
    const engine::Colour& Colour() const { return _colour; }
    void SetColour(const engine::Colour& colour) { Change(_colour, colour); }
    /// It stops fingers, so that neither what lies behind it nor the world gets their touch.
    bool isHit = true;

    /// Draws itself into its rectangle.
    virtual void Draw(Painter& painter) const = 0;
    virtual float WantedWidth() const { return 0; }
    virtual float WantedHeight(float) const { return 0; }
    /// Whether it can do with less than it wants.
    virtual bool CanShrink() const { return false; }
    /// All that it covers, in its rectangle's space.
    virtual Box Reach() const { return GetRect().Area(); }

protected:
    /// Gives a member another value and shows it.
    template <class T>
    void Change(T& member, const T& value) {
        if (std::exchange(member, value) != value && IsActive()) GetRect().Redraw();
    }

    engine::Colour _colour;
};

} // namespace engine
