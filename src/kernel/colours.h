#pragma once

#include "engine/canvas/colour.h"
#include "engine/record/settings.h"

namespace game {

/// Colours by name.
struct ColorLibrary : engine::Settings<ColorLibrary> {
    struct Node {
        std::string key;
        engine::Colour color;
        void List(engine::Fields& f) { f("key", key)("color", color); }
    };
    std::vector<Node> colors;
    engine::Colour defaultColor; ///< of a name that isn't listed
    void List(engine::Fields& f) { f("colors", colors)("defaultColor", defaultColor); }

    const engine::Colour& GetAssociatedColor(std::string_view key) const;
};

/// The first six digits, red, green and blue; opaque.
engine::Colour HexToRGB(std::string_view hex);
/// Six digits in capitals.
std::string ColorToHex(const engine::Colour& color);
/// How far red, green and blue are apart, in steps of 1/255.
int Distance(const engine::Colour& a, const engine::Colour& b);
/// How different two colours look (CIE94); 1 is just to be seen.
float ColorDistance(const engine::Colour& a, const engine::Colour& b);

} // namespace game
