#include "engine/canvas/colour.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <map>

#include "engine/text/content.h"

namespace engine {
namespace {

std::optional<Colour> ParseHex(std::string_view text) {
    if (!text.starts_with('#')) return std::nullopt;
    const std::string_view digits = text.substr(1);
    const char* end = text.data() + text.size();
    uint32_t value = 0;
    if (digits.size() != 6 && digits.size() != 8) return std::nullopt;
    if (std::from_chars(digits.data(), end, value, 16).ptr != end) return std::nullopt;
    if (digits.size() == 6) value = value << 8 | 0xFF;
    return Colour(glm::vec4(value >> 24, value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF) / 255.0f);
}

std::map<std::string, Colour, std::less<>> ReadNames() {
    std::map<std::string, Colour, std::less<>> names;
    ReadRows("settings/colours.txt", [&names](Line& line) {
        const std::string name(line.Word("a name"));
        const auto colour = ParseHex(line.Word("a colour"));
        if (!colour) line.Fail("a colour is written #RRGGBB");
        line.End();
        if (!names.emplace(name, *colour).second) line.Fail(fmt::format("{} has a line already", name));
    });
    return names;
}

} // namespace

std::optional<Colour> Colour::Parse(std::string_view text) {
    if (text.starts_with('#')) return ParseHex(text);
    static const auto names = ReadNames();
    const auto found = names.find(text);
    return found == names.end() ? std::nullopt : std::optional(found->second);
}

void Codec<Colour>::Read(const Json& from, Colour& colour) {
    const auto* text = from.As<std::string>();
    if (!text) detail::Expected("a colour", from);
    const auto parsed = Colour::Parse(*text);
    if (!parsed) throw JsonError(fmt::format("there is no colour \"{}\"", *text));
    colour = *parsed;
}

Json Codec<Colour>::Write(const Colour& colour, WriteOptions) {
    std::string text = "#";
    for (int i = 0; i < (colour.a < 1 ? 4 : 3); ++i) text += fmt::format("{:02X}", std::lround(colour[i] * 255));
    return text;
}

} // namespace engine
