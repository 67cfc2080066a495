#pragma once

#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <vector>

#include "engine/draw/gl.h"

namespace engine {

/// Lines in the world, to look at what can't be seen otherwise. The main camera shows each for one frame.
class DebugLines {
public:
    static DebugLines& The();
    void Add(const glm::vec3& from, const glm::vec3& to, const glm::vec4& colour);

private:
    DebugLines();
    void Draw(const Target& window);

    struct End {
        glm::vec3 place;
        glm::vec4 colour;
    };
    std::vector<End> _ends; // two for each line
    uint64_t _frame = 0;    // in which they were added

    bool _isPrepared = false;
    Shader _shader;
    Buffer _buffer;
    VertexLayout _layout;
};

} // namespace engine
