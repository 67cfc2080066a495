#pragma once

#include <array>
#include <glm/vec4.hpp>
#include <map>
#include <string>
#include <vector>

namespace engine {

/// The colours of the world, by name. Models keep a colour's number: another palette repaints them all at no cost.
///
/// data/models/palette.txt names every colour, `glow` says how much it shines by itself at night. A city's own palette,
/// palette_NAME.txt, names only what it changes.
class Palette {
public:
    static Palette& The();

    /// A colour that everybody sees and nobody would choose: what is missing or broken has it.
    static constexpr uint8_t missing = 0;

    /// Shows this city's colours; the plain ones for an empty name.
    void Choose(const std::string& name);
    /// The number of a colour, or `missing` if there is none of this name.
    uint8_t Find(std::string_view name) const;
    /// The numbers of all colours whose names begin like this.
    std::vector<uint8_t> FindAll(std::string_view prefix) const;
    /// As it looks in the sun, 0 to 1; the last number is the glow.
    const glm::vec4& operator[](uint8_t colour) const { return _colours[colour]; }
    const std::array<glm::vec4, 256>& Colours() const { return _colours; }
    /// Grows with every change.
    int Version() const { return _version; }

private:
    Palette() { Reload(); }
    void Reload();
    void Read(const std::string& path, bool isCity);

    std::map<std::string, uint8_t, std::less<>> _numbers;
    std::array<glm::vec4, 256> _colours{};
    std::string _chosen;
    int _version = 0;
};

} // namespace engine
