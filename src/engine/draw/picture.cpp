#include "engine/draw/picture.h"

#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <glm/common.hpp>
#include <memory>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/text/content.h"

namespace engine {
namespace {

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

std::string ReadFile(const std::string& path) {
    auto file = ReadDataFile(path);
    if (!file || file->empty()) throw ContentError(path, 0, "can't be read");
    return std::move(*file);
}

/// A size other than 0 is for SVG.
Picture Decode(const std::string& path, const std::string& file, glm::ivec2 size) {
    SDL_RWops* bytes = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    Surface loaded(size == glm::ivec2(0) ? IMG_Load_RW(bytes, 0) : IMG_LoadSizedSVG_RW(bytes, size.x, size.y));
    SDL_RWclose(bytes);
    if (loaded) loaded.reset(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!loaded) throw ContentError(path, 0, SDL_GetError());

    Picture picture(glm::ivec2(loaded->w, loaded->h));
    for (int y = 0; y < loaded->h; ++y)
        std::memcpy(picture.At(0, y), static_cast<const uint8_t*>(loaded->pixels) + y * loaded->pitch,
                    static_cast<size_t>(loaded->w) * 4);
    return picture;
}

} // namespace

Picture Picture::Read(const std::string& path, glm::ivec2 size) {
    return Decode(path, ReadFile(path), path.ends_with(".svg") ? size : glm::ivec2(0));
}

PictureInStripes::PictureInStripes(const std::string& path, glm::ivec2 room) : _path(path), _shapes(ReadFile(path)) {
    const size_t box = _shapes.find("viewBox=\""), end = _shapes.find('>', box);
    if (end == std::string::npos || std::sscanf(&_shapes[box], "viewBox=\"0 0 %f %f", &_units.x, &_units.y) != 2 ||
        _units.x <= 0 || _units.y <= 0)
        throw ContentError(path, 0, "has no viewBox that begins at 0 0");
    _shapes.erase(0, end + 1);
    _scale = std::min(static_cast<float>(room.x) / _units.x, static_cast<float>(room.y) / _units.y);
    size = glm::ceil(_units * _scale);
}

Picture PictureInStripes::Draw(int width) {
    width = std::min(width, size.x - drawn);
    const std::string root =
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{}" height="{}" viewBox="{} 0 {} {}")", width,
                    size.y, static_cast<float>(drawn) / _scale, static_cast<float>(width) / _scale, _units.y);
    drawn += width;
    return Decode(_path, root + " preserveAspectRatio=\"xMinYMin\">" + _shapes, {width, size.y});
}

bool Picture::WritePng(const std::filesystem::path& path) const {
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(pixels.data()), size.x, size.y, 32,
                                                             size.x * 4, SDL_PIXELFORMAT_RGBA32));
    if (surface && IMG_SavePNG(surface.get(), path.c_str()) == 0) return true;
    log::Error("{} can't be written: {}", path.string(), SDL_GetError());
    return false;
}

} // namespace engine
