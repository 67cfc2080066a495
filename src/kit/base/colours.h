#pragma once

#include <fmt/format.h>

#include "engine/base/random.h"
#include "engine/canvas/colour.h"
#include "engine/record/settings.h"

namespace game::kit {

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

    const engine::Colour& GetAssociatedColor(std::string_view key) const {
        for (const Node& node : colors)
            if (node.key == key) return node.color;
        return defaultColor;
    }
};
using IColorLibrary = ColorLibrary;

/// Any colour, as a look for a ModelView.
inline std::string RandomColour() {
    return fmt::format("#{:03X}", engine::Random::The().Int(0, 0x1000));
}

} // namespace game::kit
