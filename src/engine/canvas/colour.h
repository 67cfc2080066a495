#pragma once

#include <glm/vec4.hpp>
#include <string_view>

#include "engine/record/fields.h"

namespace engine {

/// Red, green, blue and opacity, each from 0 to 1. Files write #RRGGBB, #RRGGBBAA, or a name from
/// data/settings/colours.txt.
struct Colour : glm::vec4 {
    Colour() : glm::vec4(1) {}
    Colour(const glm::vec4& values) : glm::vec4(values) {}
    Colour(float red, float green, float blue, float alpha = 1) : glm::vec4(red, green, blue, alpha) {}

    /// Nothing if the text is no colour.
    static std::optional<Colour> Parse(std::string_view text);
    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

template <>
struct Codec<Colour> {
    static void Read(const Json& from, Colour& colour);
    static Json Write(const Colour& colour, WriteOptions);
};

} // namespace engine
