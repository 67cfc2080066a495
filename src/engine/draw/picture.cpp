#include "engine/draw/picture.h"

#include <SDL_image.h>

#include <cstring>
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

} // namespace

Picture Picture::Read(const std::string& path, glm::ivec2 size) {
    const auto file = ReadDataFile(path);
    if (!file || file->empty()) throw ContentError(path, 0, "can't be read");
    SDL_RWops* bytes = SDL_RWFromConstMem(file->data(), static_cast<int>(file->size()));
    const bool sized = size != glm::ivec2(0) && path.ends_with(".svg");
    Surface loaded(sized ? IMG_LoadSizedSVG_RW(bytes, size.x, size.y) : IMG_Load_RW(bytes, 0));
    SDL_RWclose(bytes);
    if (loaded) loaded.reset(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!loaded) throw ContentError(path, 0, SDL_GetError());

    Picture picture(glm::ivec2(loaded->w, loaded->h));
    for (int y = 0; y < loaded->h; ++y)
        std::memcpy(picture.At(0, y), static_cast<const uint8_t*>(loaded->pixels) + y * loaded->pitch,
                    static_cast<size_t>(loaded->w) * 4);
    return picture;
}

bool Picture::WritePng(const std::filesystem::path& path) const {
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(pixels.data()), size.x, size.y, 32,
                                                             size.x * 4, SDL_PIXELFORMAT_RGBA32));
    if (surface && IMG_SavePNG(surface.get(), path.c_str()) == 0) return true;
    log::Error("{} can't be written: {}", path.string(), SDL_GetError());
    return false;
}

} // namespace engine
