#pragma once

#include "engine/draw/gl.h"
#include "engine/world/model.h"

namespace engine {

/// The light of all lamps, drawn from above into a small picture. Whatever is drawn then reads it at its own place, so
/// a lamp costs next to nothing, may move, and lights people as they pass.
class LampMap {
public:
    /// Draws those between two corners of the ground.
    void Draw(const glm::vec2& low, const glm::vec2& high);
    const Texture& Picture() const { return _target.Colour(); }
    /// What it covers of the ground: a corner, then the size along x and z.
    const glm::vec4& Area() const { return _area; }

private:
    /// A lamp as it lies on the ground.
    struct Pool {
        Pool(const Model::Lamp& lamp, const glm::mat4& place);

        glm::vec2 middle, along, across; ///< from the middle to two of its sides
        glm::vec4 colour;                ///< alpha: it fills all up to the sides, as between walls
    };

    void Prepare();

    std::vector<Pool> _pools;
    Shader _shader;
    Buffer _buffer;
    VertexLayout _layout;
    Target _target;
    glm::vec4 _area{0, 0, 1, 1};
};

} // namespace engine
