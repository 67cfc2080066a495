#include "engine/world/lamp_map.h"

#include "engine/world/palette.h"
#include "engine/world/scenery.h"

namespace engine {
namespace {

constexpr int pixelsAcross = 512;

constexpr std::string_view poolVertex = R"(
layout(location = 0) in vec2 middle;
layout(location = 1) in vec4 sides;
layout(location = 2) in vec4 light;
uniform vec4 area;
out vec2 away;
flat out vec2 reach;
flat out vec4 colour;

void main() {
    reach = max(vec2(length(sides.xy), length(sides.zw)), 0.001); // things may grow from nothing
    away = (vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0) * (reach + 0.15);
    vec2 place = middle + sides.xy * (away.x / reach.x) + sides.zw * (away.y / reach.y);
    gl_Position = vec4((place - area.xy) / area.zw * 2.0 - 1.0, 0, 1);
    colour = light;
}
)";

// The light of a room ends a little outside its walls.
constexpr std::string_view poolFragment = R"(
in vec2 away;
flat in vec2 reach;
flat in vec4 colour;
out vec4 pixel;

void main() {
    vec2 share = away / reach, inside = reach - abs(away);
    float left = max(0.0, 1.0 - dot(share, share));
    float nearMiddle = max(0.0, 1.0 - dot(away, away) / dot(reach, reach));
    float room = smoothstep(-0.15, 0.35, min(inside.x, inside.y)) * (0.72 + 0.28 * nearMiddle);
    pixel = vec4(colour.rgb * mix(left * left, room, colour.a) * 0.5, 1); // leaves room where lamps meet
}
)";

} // namespace

LampMap::Pool::Pool(const Model::Lamp& lamp, const glm::mat4& place) {
    const auto onGround = [](const glm::vec4& vector) { return glm::vec2(vector.x, vector.z); };
    middle = onGround(place * glm::vec4(lamp.middle, 1));
    along = onGround(place[0]) * (lamp.size.x / 2);
    across = onGround(place[2]) * (lamp.size.y / 2);
    colour = glm::vec4(glm::pow(glm::vec3(Palette::The()[lamp.colour]), glm::vec3(2.2f)), lamp.fills);
}

void LampMap::Prepare() {
    if (_target.Size().x > 0) return;
    _target = Target(glm::ivec2(pixelsAcross));
    _shader = Shader("lamps", poolVertex, poolFragment);
    _buffer.Stream(std::span<const Pool>());
    _layout.Add(0, _buffer, 2, GL_FLOAT, sizeof(Pool), offsetof(Pool, middle), false, true);
    _layout.Add(1, _buffer, 4, GL_FLOAT, sizeof(Pool), offsetof(Pool, along), false, true);
    _layout.Add(2, _buffer, 4, GL_FLOAT, sizeof(Pool), offsetof(Pool, colour), false, true);
}

void LampMap::Draw(const glm::vec2& low, const glm::vec2& high) {
    Prepare();
    // In steps of whole pixels, so that the light stands still while the camera moves.
    const glm::vec2 size = glm::ceil(high - low) + 1.0f, pixel = size / static_cast<float>(pixelsAcross);
    _area = {glm::floor(low / pixel) * pixel, size};
    _pools.clear();
    for (const auto& batch : Scenery::The().Batches())
        for (const Model::Lamp& lamp : batch->model->lamps)
            for (const ModelView* view : batch->views) _pools.emplace_back(lamp, view->Host().World());
    _buffer.Stream(std::span<const Pool>(_pools));

    _target.Bind();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    _shader.Use();
    _shader.Set("area", _area);
    _layout.Bind();
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(_pools.size()));
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
}

} // namespace engine
