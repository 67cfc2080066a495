#include "engine/draw/overlay.h"
#include "engine/draw/window.h"
#include "engine/scene/template.h"
#include "engine/world/light.h"
#include "engine/world/material.h"

/// What is laid over the whole picture of the world, and what is cut off it.
namespace engine {
namespace {

constexpr std::string_view fragment = R"(
in vec2 place;
out vec4 pixel;
uniform sampler2D world;
uniform vec4 tint; // and how much it covers
uniform vec3 look; // grey, glow, how dark the corners are
void main() {
    vec3 seen = texture(world, place).rgb;
    seen = mix(seen, vec3(dot(seen, vec3(0.3, 0.59, 0.11))), look.x);
    seen = mix(seen, seen * tint.rgb, tint.a) * (1.0 + look.y);
    vec2 aside = place - 0.5;
    // A little noise, so that the dark corners don't fall off in steps.
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    pixel = vec4(seen * (1.0 - look.z * smoothstep(0.15, 0.75, dot(aside, aside) * 2.0)) + noise / 255.0, 1);
}
)";

/// Beside a camera: what that sees is shown as if seen through a material.
class CameraImageEffect final : public Component {
    std::string EffectMaterial = "plain";

    void List(Fields& f) override { f("EffectMaterial", EffectMaterial); }
    void OnEnable() override {
        _shown = this;
        Window::The().effect = [this](const Texture& world) { Draw(world); };
    }
    void OnDisable() override {
        if (_shown == this) Window::The().effect = nullptr; // another camera may be on already
    }
    void Draw(const Texture& world) const {
        static const Overlay& overlay = *new Overlay("image effect", fragment);
        const Material& material = Material::Get(EffectMaterial);
        const Shader& shader = overlay.Use();
        shader.Set("world", world, 0);
        shader.Set("tint", glm::vec4(material.tint, material.cover));
        shader.Set("look", glm::vec3(material.grey, material.glow, material.corners));
        overlay.Draw();
    }

    static inline CameraImageEffect* _shown = nullptr;
};

/// Four planes: what lies below any of them isn't drawn. Rotations in degrees; unturned, they face upwards.
class SetMaskPlanes final : public Component {
    struct Plane {
        glm::vec3 position{0}, rotation{0};
    };
    Plane planes[4];

    void List(Fields& f) override {
        f("plane1Position", planes[0].position)("plane1Rotation", planes[0].rotation);
        f("plane2Position", planes[1].position)("plane2Rotation", planes[1].rotation);
        f("plane3Position", planes[2].position)("plane3Rotation", planes[2].rotation);
        f("plane4Position", planes[3].position)("plane4Rotation", planes[3].rotation);
    }
    void OnEnable() override {
        for (int i = 0; i < 4; ++i) {
            const glm::vec3 up = glm::quat(glm::radians(planes[i].rotation)) * glm::vec3(0, 1, 0);
            Set(i, glm::vec4(planes[i].position, 0), glm::vec4(up, 0));
        }
    }
    void OnDisable() override {
        for (int i = 0; i < 4; ++i) Set(i, glm::vec4(0), glm::vec4(0));
    }
    static void Set(int i, const glm::vec4& position, const glm::vec4& normal) {
        const std::string plane = "_Plane" + std::to_string(i + 1);
        GlobalValues::The().Set(plane + "Position", position);
        GlobalValues::The().Set(plane + "Normal", normal);
    }
};

const auto cameraImageEffect = ComponentType::Of<CameraImageEffect>("CameraImageEffect");
const auto setMaskPlanes = ComponentType::Of<SetMaskPlanes>("SetMaskPlanes");

} // namespace
} // namespace engine
