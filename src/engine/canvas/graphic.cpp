#include "engine/canvas/graphic.h"

namespace engine {

void Graphic::SetColour(const engine::Colour& colour) {
    if (colour == _colour) return;
    _colour = colour;
    if (IsActive()) GetRect().Redraw();
}

} // namespace engine
