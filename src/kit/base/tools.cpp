#include "kit/base/tools.h"

#include <fmt/format.h>

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/scene/scenes.h"

namespace game::kit::Tools {

engine::SceneObject& Instantiate(const engine::TemplateName& prefab, engine::SceneObject& parent,
                                 const glm::vec3& position, const glm::quat& rotation, bool worldPositionStays) {
    engine::SceneObject& made = prefab.Create(parent);
    const glm::mat4 place = glm::scale(glm::translate(glm::mat4(1), position) * glm::mat4_cast(rotation), made.Scale());
    made.SetLocal(worldPositionStays ? glm::inverse(parent.World()) * place : place);
    return made;
}

engine::SceneObject& Instantiate(const engine::TemplateName& prefab) {
    engine::Scenes& scenes = engine::Scenes::The();
    return Instantiate(prefab, scenes.Active() ? *scenes.Active() : scenes.Persistent(), {0, 0, 0}, {1, 0, 0, 0});
}

engine::Colour HexToRGB(std::string_view hex) {
    const auto color = engine::Colour::Parse(fmt::format("#{}", hex.substr(0, 6)));
    if (!color) throw std::invalid_argument(fmt::format("\"{}\" is no colour", hex));
    return *color;
}

std::string ColorToHex(const engine::Colour& color) {
    const glm::ivec3 bytes = glm::round(glm::clamp(glm::vec3(color), 0.f, 1.f) * 255.f);
    return fmt::format("{:02X}{:02X}{:02X}", bytes.r, bytes.g, bytes.b);
}

int Distance(const engine::Colour& a, const engine::Colour& b) {
    constexpr float inexact = 0.001f; // what a float may lack of a whole step
    const glm::ivec3 steps = glm::abs(glm::vec3(a - b)) * 255.f + inexact;
    return steps.r + steps.g + steps.b;
}

glm::vec3 RGBToXYZ(const engine::Colour& color) {
    glm::vec3 linear;
    for (int i = 0; i < 3; ++i)
        linear[i] = color[i] > 0.04045f ? std::pow((color[i] + 0.055f) / 1.055f, 2.4f) : color[i] / 12.92f;
    const glm::mat3 toXyz(0.4124f, 0.2126f, 0.0193f, 0.3576f, 0.7152f, 0.1192f, 0.1805f, 0.0722f, 0.9505f);
    return toXyz * linear * 100.f;
}

glm::vec3 XYZToCIE_LAB(const glm::vec3& xyz) {
    glm::vec3 part = xyz / glm::vec3(95.047f, 100, 108.883f); // of white in daylight
    for (int i = 0; i < 3; ++i) part[i] = part[i] > 0.008856f ? std::cbrt(part[i]) : 7.787f * part[i] + 16.f / 116;
    return {116 * part.y - 16, 500 * (part.x - part.y), 200 * (part.y - part.z)};
}

float ColorDistance(const engine::Colour& a, const engine::Colour& b) {
    const glm::vec3 from = XYZToCIE_LAB(RGBToXYZ(a)), to = XYZToCIE_LAB(RGBToXYZ(b));
    const float chroma = glm::length(glm::vec2(from.y, from.z));
    const float chromaStep = chroma - glm::length(glm::vec2(to.y, to.z));
    const glm::vec3 step = from - to;
    const float hueStepSquared = std::max(0.f, step.y * step.y + step.z * step.z - chromaStep * chromaStep);
    const float weighted = chromaStep / (1 + 0.045f * chroma);
    const float hueWeight = 1 + 0.015f * chroma;
    return std::sqrt(step.x * step.x + weighted * weighted + hueStepSquared / (hueWeight * hueWeight));
}

} // namespace game::kit::Tools
