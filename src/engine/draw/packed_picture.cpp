#include "engine/draw/packed_picture.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

uint32_t WithOpacityIn(uint32_t pixel) {
    uint8_t bytes[4];
    std::memcpy(bytes, &pixel, sizeof pixel);
    for (int i = 0; i < 3; ++i) bytes[i] = static_cast<uint8_t>((bytes[i] * bytes[3] + 127) / 255);
    std::memcpy(&pixel, bytes, sizeof pixel);
    return pixel;
}

} // namespace

PackedPicture::PackedPicture(const Picture& picture) : _size(picture.size) {
    std::vector<uint32_t> row(static_cast<size_t>(_size.x));
    for (int y = 0; y < _size.y; ++y) {
        std::memcpy(row.data(), picture.At(0, y), row.size() * sizeof row[0]);
        for (auto from = row.begin(); from != row.end();) {
            const auto end = std::find_if(from, row.end(), [from](uint32_t pixel) { return pixel != *from; });
            _runs.push_back({WithOpacityIn(*from), static_cast<int>(end - from)});
            from = end;
        }
    }
    _runs.shrink_to_fit();
}

void PackedPicture::Unpack(std::vector<uint32_t>& pixels) const {
    const glm::ivec2 whole = _size + 2;
    pixels.resize(static_cast<size_t>(whole.x) * static_cast<size_t>(whole.y));
    auto to = std::fill_n(pixels.begin(), whole.x, 0);
    const Run* run = _runs.data();
    for (int y = 0; y < _size.y; ++y) {
        *to++ = 0;
        for (int left = _size.x; left > 0; left -= run++->length) to = std::fill_n(to, run->length, run->pixel);
        *to++ = 0;
    }
    std::fill_n(to, whole.x, 0);
}

} // namespace engine
