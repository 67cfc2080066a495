#include "engine/application.h"

#include <SDL.h>

#include "engine/base/log.h"
#include "engine/draw/window.h"

namespace engine::application {

std::string_view Version() {
    return CHIEF_VERSION;
}

void OpenAddress(const std::string& url) {
    log::Info("Opening {}", url);
    if (Window::The().IsOpen() && SDL_OpenURL(url.c_str()) != 0) log::Warning("{}: {}", url, SDL_GetError());
}

void CopyText(const std::string& text) {
    log::Info("On the clipboard: {}", text);
    if (Window::The().IsOpen() && SDL_SetClipboardText(text.c_str()) != 0) log::Warning("{}", SDL_GetError());
}

} // namespace engine::application
