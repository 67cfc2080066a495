#include "engine/world/palette.h"

#include <fmt/format.h>

#include "engine/canvas/colour.h"
#include "engine/text/content.h"

namespace engine {

Palette& Palette::The() {
    static Palette palette;
    return palette;
}

void Palette::Choose(const std::string& name) {
    if (name == _chosen) return;
    _chosen = name;
    Reload();
}

uint8_t Palette::Find(std::string_view name) const {
    const auto found = _numbers.find(name);
    return found == _numbers.end() ? missing : found->second;
}

std::vector<uint8_t> Palette::FindAll(std::string_view prefix) const {
    std::vector<uint8_t> found;
    for (const auto& [name, number] : _numbers)
        if (name.starts_with(prefix)) found.push_back(number);
    return found;
}

void Palette::Reload() {
    _colours[missing] = {1, 0, 1, 1};
    Read("models/palette.txt", false);
    if (!_chosen.empty()) Read("models/palette_" + _chosen + ".txt", true);
    ++_version;
}

void Palette::Read(const std::string& path, bool isCity) {
    ReadRows(path, [this, isCity](Line& line) {
        const std::string name(line.Word("a name"));
        const auto colour = Colour::Parse(line.Word("a colour"));
        if (!colour) line.Fail("a colour is written #RRGGBB");
        const float glow = line.Take("glow") ? line.Number("glow") : 0;
        line.End();
        if (isCity && !_numbers.contains(name)) line.Fail(fmt::format("palette.txt has no {}", name));
        if (_numbers.size() + 2 > _colours.size()) line.Fail("there are too many colours");
        const uint8_t number = _numbers.try_emplace(name, _numbers.size() + 1).first->second;
        _colours[number] = colour->WithAlpha(glow);
    });
}

} // namespace engine
