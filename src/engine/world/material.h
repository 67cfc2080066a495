#pragma once

#include <glm/vec3.hpp>
#include <string>

namespace engine {

/// Another look for a whole model, or for all that a camera sees, from data/models/materials.txt. `plain` changes
/// nothing.
struct Material {
    std::string name;
    glm::vec3 tint{1}; ///< a colour laid over the model's own
    float cover = 0;   ///< how much of them it covers
    float grey = 0;    ///< how much they lose their colour
    float glow = 0;    ///< how much the model shines by itself
    float corners = 0; ///< how much darker the corners are, of a whole picture

    /// Colours are looks, too: "#F80". The plain one, with a content error, if there is none of this name.
    static const Material& Get(std::string_view name);
};

} // namespace engine
