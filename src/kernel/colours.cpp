/*
 * Looks up named colours, turns colours into hex digits and back, and measures how far two colours
 * are apart. Distance adds up plain channel steps, while ColorDistance first takes both colours
 * through ToLab, where equal steps look more alike.
 */
#include "kernel/colours.h"

#include <fmt/format.h>

#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace game {
namespace {

/// Lightness, and how red and how yellow.
glm::vec3 ToLab(const engine::Colour& color) {
    glm::vec3 linear;
    // Undoes the sRGB curve, since the matrix below needs linear light.
    for (int i = 0; i < 3; ++i)
        linear[i] = color[i] > 0.04045f ? std::pow((color[i] + 0.055f) / 1.055f, 2.4f) : color[i] / 12.92f;
    // glm fills a matrix by columns, so each three numbers are what one channel adds to x, y and
    // z.
    const glm::mat3 toXyz(0.4124f, 0.2126f, 0.0193f, 0.3576f, 0.7152f, 0.1192f, 0.1805f, 0.0722f, 0.9505f);
    glm::vec3 xyz = toXyz * linear / glm::vec3(0.95047f, 1, 1.08883f); // seen in daylight
    for (int i = 0; i < 3; ++i) xyz[i] = xyz[i] > 0.008856f ? std::cbrt(xyz[i]) : 7.787f * xyz[i] + 16.f / 116;
    return {116 * xyz.y - 16, 500 * (xyz.x - xyz.y), 200 * (xyz.y - xyz.z)};
}

} // namespace

// The first of equal keys wins. The reference points into the library, so changing the list can
// leave it dangling.
const engine::Colour& ColorLibrary::GetAssociatedColor(std::string_view key) const {
    for (const Node& node : colors)
        if (node.key == key) return node.color;
    return defaultColor;
}

engine::Colour HexToRGB(std::string_view hex) {
    const auto color = engine::Colour::Parse(fmt::format("#{}", hex.substr(0, 6)));
    if (!color) throw std::invalid_argument(fmt::format("\"{}\" is no colour", hex));
    return *color;
}

std::string ColorToHex(const engine::Colour& color) {
    // Clamping comes first, so that a channel outside 0 to 1 still gives two digits: 1.2 becomes
    // FF.
    const glm::ivec3 bytes = glm::round(glm::clamp(glm::vec3(color), 0.f, 1.f) * 255.f);
    return fmt::format("{:02X}{:02X}{:02X}", bytes.r, bytes.g, bytes.b);
}

int Distance(const engine::Colour& a, const engine::Colour& b) {
    const glm::ivec3 steps = glm::abs(glm::vec3(a - b)) * 255.f;
    return steps.r + steps.g + steps.b;
}

float ColorDistance(const engine::Colour& a, const engine::Colour& b) {
    const glm::vec3 from = ToLab(a), to = ToLab(b);
    const float chroma = glm::length(glm::vec2(from.y, from.z));
    const float chromaStep = chroma - glm::length(glm::vec2(to.y, to.z));
    const glm::vec3 step = from - to;
    // Rounding can push the difference slightly below zero, which would spoil the root.
    const float hueStepSquared = std::max(0.f, step.y * step.y + step.z * step.z - chromaStep * chromaStep);
    // Both weights use the chroma of the first colour alone, so swapping the arguments can change
    // the result.
    const float weighted = chromaStep / (1 + 0.045f * chroma);
    const float hueWeight = 1 + 0.015f * chroma;
    return std::sqrt(step.x * step.x + weighted * weighted + hueStepSquared / (hueWeight * hueWeight));
}

} // namespace game
