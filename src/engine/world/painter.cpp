#include "engine/world/painter.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/clock.h"
#include "engine/draw/window.h"
#include "engine/world/palette.h"
#include "engine/world/scenery.h"

namespace engine {

/// A model's mesh, ready to be drawn.
struct ModelOnChip {
    explicit ModelOnChip(const Mesh& mesh) : count(static_cast<GLsizei>(mesh.indices.size())) {
        vertices.Fill(std::span(mesh.vertices));
        layout.Add(0, vertices, 3, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, place));
        layout.Add(1, vertices, 4, GL_BYTE, sizeof(Vertex), offsetof(Vertex, normal), true);
        layout.AddIntegers(2, vertices, 2, GL_UNSIGNED_BYTE, sizeof(Vertex), offsetof(Vertex, colour));
        indices.Fill(std::span(mesh.indices));
        layout.SetIndices(indices);
    }

    Buffer vertices, indices{GL_ELEMENT_ARRAY_BUFFER};
    VertexLayout layout;
    GLsizei count;
};

namespace {

constexpr int rowsAcross = Scenery::rowsAcross;
constexpr int shadowSize = 2048;
constexpr float shadowEdge = 0.022f; // over so much a shadow fades, to both sides
const glm::vec3 toSun = glm::normalize(glm::vec3(0.55f, 1, 0.35f));

constexpr std::string_view placing = R"(
layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal; // and the shade
layout(location = 2) in uvec2 kind;  // colour, part
uniform sampler2D rows;
uniform int first, rowsOfEach;
uniform mat4 toScreen;

vec4 Row(int i) { return texelFetch(rows, ivec2(i % ROWS_ACROSS, i / ROWS_ACROSS), 0); }

vec4 Look(int i) { return Row(first + gl_InstanceID * rowsOfEach + i); }

mat4x3 PartPlace() {
    int row = first + gl_InstanceID * rowsOfEach + 2 + int(kind.y) * 3;
    return transpose(mat3x4(Row(row), Row(row + 1), Row(row + 2)));
}

vec3 InWorld(mat4x3 part) {
    vec3 lengthened = place;
    if (place.x > 0.5) lengthened.x += Look(1).x - 1.0;
    return part * vec4(lengthened, 1);
}
)";

constexpr std::string_view depthVertex = R"(
void main() { gl_Position = toScreen * vec4(InWorld(PartPlace()), 1); }
)";
constexpr std::string_view depthFragment = "void main() {}";

constexpr std::string_view colourVertex = R"(
uniform sampler2D palette;
uniform mat4 toShadow;
uniform vec3 toSun;
uniform float night, lift;
out vec3 world, facing, shadow;
flat out vec4 colour; // linear, and how much it shines by itself

void main() {
    mat4x3 part = PartPlace();
    world = InWorld(part);
    gl_Position = toScreen * vec4(world, 1);
    // Sizes may differ between the axes: normals follow the surface, not the points.
    facing = normal.x * cross(part[1], part[2]) + normal.y * cross(part[2], part[0]) +
             normal.z * cross(part[0], part[1]);
    // The more a face turns away from the sun, the further its own texels reach out of it.
    vec3 up = normalize(facing);
    shadow = (toShadow * vec4(world + up * lift * length(cross(up, toSun)), 1)).xyz;

    vec4 tint = Look(0), look = Look(1);
    vec4 own = texelFetch(palette, ivec2(int(kind.x), 0), 0);
    vec3 seen = own.rgb * normal.w;
    seen = mix(seen, vec3(dot(seen, vec3(0.3, 0.59, 0.11))), look.y);
    seen = mix(seen, tint.rgb, tint.a);
    colour = vec4(pow(seen, vec3(2.2)), max(own.a * night, look.z));
}
)";
constexpr std::string_view colourFragment = R"(
in vec3 world, facing;
in vec3 shadow; // in texels
flat in vec4 colour;
out vec4 pixel;
uniform vec3 toSun, sun, sky, ground;
uniform float night;
uniform sampler2DShadow shadows;
uniform sampler2D lamps;
uniform vec4 lampArea;

float Lit(float x, float y) {
    return textureLod(shadows, vec3(vec2(x, y) / SHADOW_SIZE, shadow.z), 0.0);
}

// Of the sixteen texels around, each counts less the further away it is. The graphics chip mixes four in each reading,
// so all depends on where it reads between them.
float Sunlight() {
    vec2 corner = floor(shadow.xy + 0.5), past = shadow.xy + 0.5 - corner;
    vec2 first = 3.0 - 2.0 * past, last = 1.0 + 2.0 * past;
    vec2 low = corner - 1.5 + (2.0 - past) / first, high = corner + 0.5 + past / last;
    return (first.y * (first.x * Lit(low.x, low.y) + last.x * Lit(high.x, low.y)) +
            last.y * (first.x * Lit(low.x, high.y) + last.x * Lit(high.x, high.y))) / 16.0;
}

#ifdef MASKED
uniform vec4 _Plane1Position, _Plane1Normal, _Plane2Position, _Plane2Normal, _Plane3Position, _Plane3Normal,
    _Plane4Position, _Plane4Normal;
bool IsBelow(vec4 position, vec4 normal) { return dot(world - position.xyz, normal.xyz) < 0.0; }
#endif

void main() {
#ifdef MASKED
    if (IsBelow(_Plane1Position, _Plane1Normal) || IsBelow(_Plane2Position, _Plane2Normal) ||
        IsBelow(_Plane3Position, _Plane3Normal) || IsBelow(_Plane4Position, _Plane4Normal)) discard;
#endif
    vec3 up = normalize(facing);
    float slant = dot(up, toSun);
    float direct = max(0.0, slant) * Sunlight();
    // Upright faces are darker at their feet, which sets things on the ground.
    float feet = up.y > 0.9 ? 1.0 : mix(0.8, 1.0, clamp(world.y * 1.5, 0.0, 1.0));
    vec3 light = mix(ground, sky, up.y * 0.5 + 0.5) * feet + sun * direct;
    if (night > 0.0)
        light += texture(lamps, (world.xz - lampArea.xy) / lampArea.zw).rgb * night * (0.66 + 0.34 * up.y) * 2.4;
    vec3 seen = mix(colour.rgb * light, colour.rgb * 1.25, colour.a);
    pixel = vec4(pow(seen / (1.0 + seen * 0.08), vec3(1.0 / 2.2)), 1);
}
)";

constexpr std::string_view copyFragment = R"(
in vec2 place;
out vec4 pixel;
uniform sampler2D picture;
void main() { pixel = textureLod(picture, place, 0.0); }
)";

std::string Join(std::string_view a, std::string_view b) {
    return std::string(a) + std::string(b);
}

size_t HashOf(const void* data, size_t bytes) {
    return std::hash<std::string_view>()({static_cast<const char*>(data), bytes});
}

} // namespace

WorldPainter& WorldPainter::The() {
    static WorldPainter& painter = *new WorldPainter; // what it holds on the chip goes with the program
    return painter;
}

WorldPainter::WorldPainter() {
    Window::The().drawWorld.Add(On<&WorldPainter::Draw>(*this));
    Window::The().graphicsLost.Add(On<&WorldPainter::SendAnew>(*this));
}

void WorldPainter::SendAnew() {
    _paletteVersion = -1;
    _still.reset();
    for (const auto& batch : Scenery::The().Batches()) batch->onChip.reset();
}

void WorldPainter::Prepare() {
    if (std::exchange(_isPrepared, true)) return;
    const std::string places = fmt::format("#define ROWS_ACROSS {}\n{}", rowsAcross, placing);
    _depths = Shader("depths", Join(places, depthVertex), depthFragment);
    const std::string colours = fmt::format("#define SHADOW_SIZE {}.0\n{}", shadowSize, colourFragment);
    _colours = Shader("colours", Join(places, colourVertex), colours);
    _maskedColours = Shader("masked colours", Join(places, colourVertex), Join("#define MASKED\n", colours));
    _copy.emplace("copy", copyFragment);
    _shadowMap = Texture(Texture::Kind::Depth, glm::ivec2(shadowSize));
    _shadowTarget = Target(_shadowMap);
    _palette = Texture(Texture::Kind::Numbers, {256, 1});
}

void WorldPainter::Draw(const Target& window) {
    Prepare();
    UpdatePalette();
    for (Camera* camera : _cameras) {
        if (camera->pictureSize == glm::ivec2(0)) continue;
        auto& picture = camera->_picture;
        if (!picture || picture->Size() != camera->pictureSize)
            picture = std::make_unique<Target>(camera->pictureSize, 4);
        glClearColor(0, 0, 0, 0);
        DrawCamera(*camera, *picture, Light::At(0.5f));
        picture->Finish();
    }
    const Camera* camera = Camera::Main();
    if (!camera) return;
    if (!StandsStill(*camera, window)) {
        _still.reset();
        DrawView(*camera, window);
        return;
    }
    if (!_still) {
        GLint samples = 0;
        window.Bind();
        glGetIntegerv(GL_SAMPLES, &samples); // the same edges as in the window
        _still = std::make_unique<Target>(window.Size(), samples);
        DrawView(*camera, *_still);
        _still->Finish();
    }
    window.Bind();
    glDisable(GL_DEPTH_TEST);
    _copy->Use().Set("picture", _still->Colour(), 0);
    _copy->Draw();
}

/// Whether the camera sees the very same as in the last frame.
bool WorldPainter::StandsStill(const Camera& camera, const Target& window) {
    size_t look = 0;
    if (!Clock::The().isPlaying) {
        const auto add = [&look]<class T>(const T* data, size_t count) {
            look = look * 31 + HashOf(data, count * sizeof(T));
        };
        Scenery& scenery = Scenery::The();
        scenery.Collect(camera.Planes());
        add(scenery.Rows().data(), scenery.Rows().size());
        for (const auto& batch : scenery.Batches()) {
            if (batch->count == 0) continue;
            add(&batch->model, 1);
            add(&batch->count, 1);
        }
        for (const auto& [name, value] : GlobalValues::The().All()) add(&value, 1);
        const glm::mat4 view = camera.ToScreen();
        const glm::ivec3 rest(window.Size(), Palette::The().Version());
        add(&view, 1);
        add(&rest, 1);
    }
    return std::exchange(_look, look) == look && look != 0;
}

void WorldPainter::DrawView(const Camera& camera, const Target& target) {
    const Light light = Light::At(GlobalValues::The().Get("_CyclePosition").x);
    if (light.lamps > 0) {
        glm::vec2 low(1e9f), high(-1e9f);
        for (const glm::vec3& seen : camera.Corners()) {
            low = glm::min(low, glm::vec2(seen.x, seen.z));
            high = glm::max(high, glm::vec2(seen.x, seen.z));
        }
        _lamps.Draw(low, high);
    }
    const glm::vec3 beyond = glm::vec3(Palette::The()[Palette::The().Find("sky")]) * (1 - 0.65f * light.lamps);
    glClearColor(beyond.r, beyond.g, beyond.b, 1);
    DrawCamera(camera, target, light);
}

void WorldPainter::DrawCamera(const Camera& camera, const Target& target, const Light& light) {
    Scenery::The().Collect(camera.Planes());
    SendRows();
    SortBatches();
    const Shadows shadows = FitShadows(camera);
    glEnable(GL_DEPTH_TEST);

    _shadowTarget.Bind();
    glViewport(0, 0, shadows.size.x, shadows.size.y);
    glClear(GL_DEPTH_BUFFER_BIT);
    _depths.Use();
    _depths.Set("toScreen", shadows.toMap);
    DrawBatches(_depths);

    target.Bind();
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    const bool isMasked = GlobalValues::The().Get("_Plane1Normal") != glm::vec4(0);
    const Shader& colours = isMasked ? _maskedColours : _colours;
    colours.Use();
    // From -1 … 1 to texels and depths, a little nearer to the sun so that nothing shades itself.
    const glm::vec3 half(glm::vec2(shadows.size) * 0.5f, 0.5f);
    const glm::mat4 toTexels = glm::scale(glm::translate(glm::mat4(1), half - glm::vec3(0, 0, shadows.bias)), half);
    colours.Set("toScreen", camera.ToScreen());
    colours.Set("toShadow", toTexels * shadows.toMap);
    colours.Set("lift", shadows.lift);
    colours.Set("toSun", toSun);
    colours.Set("sun", light.sun);
    colours.Set("sky", light.sky);
    colours.Set("ground", light.ground);
    colours.Set("night", light.lamps);
    colours.Set("lampArea", _lamps.Area());
    colours.Set("palette", _palette, 1);
    colours.Set("shadows", _shadowMap, 2);
    colours.Set("lamps", _lamps.Picture(), 3);
    for (const auto& [name, value] : GlobalValues::The().All()) colours.Set(name, value);
    DrawBatches(colours);
}

void WorldPainter::SendRows() {
    const auto& rows = Scenery::The().Rows();
    const int height = static_cast<int>(rows.size()) / rowsAcross;
    _turn = (_turn + 1) % _rows.size();
    Texture& texture = _rows[_turn];
    if (texture.Size().y < height) texture = Texture(Texture::Kind::Numbers, {rowsAcross, height * 2});
    if (height > 0) texture.Update({0, 0}, {rowsAcross, height}, rows.data());
}

/// Small models first, as they stand before the large ones: what is behind them needs no colours any more. Those of
/// one size keep their order, or what two of them have in the same place would flicker.
void WorldPainter::SortBatches() {
    _seen.clear();
    for (const auto& batch : Scenery::The().Batches()) {
        if (batch->count == 0) continue;
        if (!batch->onChip) batch->onChip = std::make_shared<ModelOnChip>(batch->model->Triangles());
        _seen.push_back(batch.get());
    }
    std::ranges::sort(_seen, {}, [](const Batch* batch) { return std::pair(batch->model->Bounds().w, batch->first); });
}

void WorldPainter::DrawBatches(const Shader& shader) {
    shader.Set("rows", _rows[_turn], 0);
    for (const Batch* batch : _seen) {
        shader.Set("first", batch->first);
        shader.Set("rowsOfEach", Scenery::RowsOf(*batch->model));
        batch->onChip->layout.Bind();
        glDrawElementsInstanced(GL_TRIANGLES, batch->onChip->count, GL_UNSIGNED_INT, nullptr, batch->count);
    }
}

void WorldPainter::UpdatePalette() {
    const std::string* city = nullptr;
    for (const auto& batch : Scenery::The().Batches())
        if (!batch->views.empty() && !batch->model->palette.empty()) city = &batch->model->palette;
    static const std::string plain;
    Palette::The().Choose(city ? *city : plain);
    if (std::exchange(_paletteVersion, Palette::The().Version()) == Palette::The().Version()) return;
    _palette.Update({0, 0}, {256, 1}, Palette::The().Colours().data());
}

WorldPainter::Shadows WorldPainter::FitShadows(const Camera& camera) const {
    // Turned like the camera, the sun's map lies close round what it sees.
    const glm::vec3 forward = camera.Forward();
    const glm::mat4 fromSun = glm::lookAt(toSun, glm::vec3(0), glm::vec3(forward.x, 0.001f, forward.z));
    glm::vec3 low(1e9f), high(-1e9f);
    for (const glm::vec3& point : camera.Corners()) {
        const glm::vec3 seen(fromSun * glm::vec4(point, 1));
        low = glm::min(low, seen);
        high = glm::max(high, seen);
    }
    // No finer than soft edges and the picture's own pixels need it. In steps of whole texels, so that shadows stand
    // still while the camera moves.
    const glm::vec2 wanted = glm::vec2(high - low) + 2.0f;
    const glm::vec2 most = glm::clamp(camera.SizeInPixels(), shadowSize * 0.5f, shadowSize * 1.0f);
    const glm::vec2 texel = glm::max(wanted / most, shadowEdge / 2);
    const glm::ivec2 size = glm::min(glm::ceil(wanted / texel), most);
    const glm::vec2 from = glm::floor((glm::vec2(low) - 1.0f) / texel) * texel, to = from + texel * glm::vec2(size);
    constexpr float room = 40; // towards the sun, for what throws shadows from outside
    const glm::mat4 map = glm::ortho(from.x, to.x, from.y, to.y, -high.z - room, -low.z + room);
    const float bias = std::max(0.07f, texel.y * 1.6f); // wide edges reach further up the ground
    return {map * fromSun, size, bias / (high.z - low.z + 2 * room), std::max(texel.x, texel.y) * 2.6f};
}

} // namespace engine
