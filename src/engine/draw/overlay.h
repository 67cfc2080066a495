#pragma once

#include "engine/draw/gl.h"

namespace engine {

/// Fills all of the target with what its fragment program says. That one gets the `place`, 0 to 1 from the lower left.
class Overlay {
public:
    Overlay(std::string name, std::string_view fragment) : _shader(std::move(name), vertex, fragment) {}

    /// To set its uniforms. Right before Draw, which draws with the shader that was used last.
    const Shader& Use() const {
        _shader.Use();
        return _shader;
    }
    void Draw() const {
        _nothing.Bind();
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }

private:
    static constexpr std::string_view vertex = R"(
out vec2 place;
void main() {
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(place * 2.0 - 1.0, 0, 1);
}
)";

    Shader _shader;
    VertexLayout _nothing;
};

} // namespace engine
