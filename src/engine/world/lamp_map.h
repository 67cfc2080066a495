#pragma once

#include "engine/draw/gl.h"
#include "engine/world/model.h"

namespace engine {

/// The light of all lamps, drawn from above into a small picture. Whatever is drawn reads it at its own place, so a
/// lamp costs nothing by itself, and people are lit as they pass.
class LampMap {
public:
    /// Draws it anew if a lamp came, went or moved, or the colours changed.
    void Update();
    const Texture& Picture() const { return _picture; }
    /// What it covers of the ground: a corner, then the size along x and z.
    const glm::vec4& Area() const { return _area; }

private:
    struct Source {
        const Model* model;
        glm::mat4 place;
        friend bool operator==(const Source&, const Source&) = default;
    };
    /// A lamp as it lies on the ground.
    struct Pool {
        Pool(const Model::Lamp& lamp, const glm::mat4& place);
        float StrengthAt(const glm::vec2& point) const;

        glm::vec2 middle, size;
        glm::vec3 colour;
        bool fills;
    };

    void Draw(const std::vector<Pool>& pools);

    std::vector<Source> _sources, _before;
    int _paletteVersion = -1;
    Texture _picture;
    glm::vec4 _area{0, 0, 1, 1};
};

} // namespace engine
