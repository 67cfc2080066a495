#include "engine/world/debug_lines.h"

#include "engine/base/clock.h"
#include "engine/draw/window.h"
#include "engine/world/painter.h"

namespace engine {
namespace {

constexpr std::string_view vertex = R"(
layout(location = 0) in vec3 place;
layout(location = 1) in vec4 colour;
uniform mat4 toScreen;
out vec4 seen;
void main() {
    gl_Position = toScreen * vec4(place, 1);
    seen = colour;
}
)";
constexpr std::string_view fragment = R"(
in vec4 seen;
out vec4 pixel;
void main() { pixel = seen; }
)";

} // namespace

DebugLines& DebugLines::The() {
    static DebugLines& lines = *new DebugLines; // what it holds on the chip goes with the program
    return lines;
}

DebugLines::DebugLines() {
    WorldPainter::The(); // has to draw before this
    Window::The().drawWorld.Add(On<&DebugLines::Draw>(*this));
}

void DebugLines::Add(const glm::vec3& from, const glm::vec3& to, const glm::vec4& colour) {
    if (std::exchange(_frame, Clock::The().Frame()) != Clock::The().Frame()) _ends.clear();
    _ends.push_back({from, colour});
    _ends.push_back({to, colour});
}

void DebugLines::Draw(const Target& window) {
    if (_frame != Clock::The().Frame()) _ends.clear(); // or a clock that is reset would show them again
    const Camera* camera = Camera::Main();
    if (!camera || _ends.empty()) return;
    _buffer.Stream(std::span<const End>(_ends));
    if (!std::exchange(_isPrepared, true)) {
        _shader = Shader("lines", vertex, fragment);
        _layout.Add(0, _buffer, 3, GL_FLOAT, sizeof(End), offsetof(End, place));
        _layout.Add(1, _buffer, 4, GL_FLOAT, sizeof(End), offsetof(End, colour));
    }
    window.Bind();
    glEnable(GL_DEPTH_TEST);
    _shader.Use();
    _shader.Set("toScreen", camera->ToScreen());
    _layout.Bind();
    glDrawArrays(GL_LINES, 0, static_cast<GLsizei>(_ends.size()));
}

} // namespace engine
