#include "engine/world/material.h"

#include <fmt/format.h>

#include <charconv>
#include <map>
#include <optional>

#include "engine/text/content.h"
#include "engine/world/palette.h"

namespace engine {
namespace {

constexpr auto path = "models/materials.txt";

std::map<std::string, Material, std::less<>> ReadAll() {
    std::map<std::string, Material, std::less<>> all{{"plain", {"plain"}}};
    ReadRows(path, [&all](Line& line) {
        Material material{std::string(line.Word("a name"))};
        while (!line.AtEnd()) {
            if (line.Take("tint")) {
                const uint8_t colour = Palette::The().Find(line.Word("a colour"));
                if (colour == Palette::missing) line.Fail("there is no such colour");
                material.tint = glm::vec3(Palette::The()[colour]);
                material.cover = line.Number("a share");
            } else if (line.Take("grey")) {
                material.grey = line.Number("a share");
            } else if (line.Take("glow")) {
                material.glow = line.Number("a share");
            } else if (line.Take("corners")) {
                material.corners = line.Number("a share");
            } else {
                line.End();
            }
        }
        all.insert_or_assign(material.name, material);
    });
    return all;
}

/// "#F80": red, green and blue, a digit each.
std::optional<Material> OfColour(std::string_view name) {
    constexpr float cover = 0.8f;
    unsigned digits = 0;
    const char* end = name.data() + name.size();
    if (name.size() != 4 || name[0] != '#' || std::from_chars(name.data() + 1, end, digits, 16).ptr != end) return {};
    const glm::vec3 colour(digits >> 8, (digits >> 4) & 15, digits & 15);
    return Material{std::string(name), colour / 15.0f, cover};
}

} // namespace

const Material& Material::Get(std::string_view name) {
    static auto all = ReadAll();
    const auto found = all.find(name);
    if (found != all.end()) return found->second;
    if (auto colour = OfColour(name)) return all.emplace(name, std::move(*colour)).first->second;
    ReportContent(ContentError(path, 0, fmt::format("there is no material {}", name)));
    return all.find("plain")->second;
}

} // namespace engine
