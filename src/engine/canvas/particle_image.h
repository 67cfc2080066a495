#pragma once

#include <deque>

#include "engine/canvas/graphic.h"

namespace engine {

/// Shows the sprites of the effect that is played on its object, in units of the canvas. They stay behind when it
/// moves.
class ParticleImage final : public Graphic {
public:
    ParticleImage() { isHit = false; }
    void Draw(Painter& painter) const override;
    Box Reach() const override { return GetRect().Area().Grown(1000); }
    void OnUpdate() override;

private:
    /// How far its object has moved since then, in its own space.
    glm::vec2 WaySince(double then) const;

    struct Place {
        double time;
        glm::vec2 onScreen;
    };
    std::deque<Place> _way; // while something flies, the latest last
};

} // namespace engine
