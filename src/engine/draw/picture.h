#pragma once

#include <cstdint>
#include <filesystem>
#include <glm/vec2.hpp>
#include <string>
#include <vector>

namespace engine {

/// Pixels in memory from the upper left, four bytes each: red, green, blue, alpha (not multiplied in).
struct Picture {
    Picture() = default;
    explicit Picture(glm::ivec2 size) : size(size), pixels(static_cast<size_t>(size.x) * size.y * 4) {}

    /// Reads a picture file below the data folder; throws a ContentError if it can't. A size other than 0 is for SVG,
    /// which is drawn to fit into it; without one it has the size that the file names.
    static Picture Read(const std::string& path, glm::ivec2 size = {0, 0});
    /// False, with a line in the log, if it can't be written.
    bool WritePng(const std::filesystem::path& path) const;

    uint8_t* At(int x, int y) { return &pixels[(static_cast<size_t>(y) * size.x + x) * 4]; }
    const uint8_t* At(int x, int y) const { return const_cast<Picture*>(this)->At(x, y); }

    glm::ivec2 size{0};
    std::vector<uint8_t> pixels;
};

/// An SVG that is drawn stripe by stripe, as a large one takes longer than a frame has. Each has the full height:
/// the library works out a slanted line from row to row, and would begin that anew in a stripe further down.
class PictureInStripes {
public:
    /// Throws a ContentError if it can't be read.
    PictureInStripes(const std::string& path, glm::ivec2 room);
    /// The next one, from left to right.
    Picture Draw(int width);

    glm::ivec2 size; ///< of the whole: the same as read at once
    int drawn = 0;   ///< pixels across

private:
    std::string _path, _shapes;
    glm::vec2 _units{0}; // the size of the whole, in the units of its shapes
    float _scale;        // pixels in such a unit
};

} // namespace engine
