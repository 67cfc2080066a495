#include "engine/draw/window.h"

#include <SDL.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "engine/base/log.h"
#include "engine/frame.h"

namespace engine {
namespace {

bool IsDrawnByProcessor() {
    const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer.starts_with("llvmpipe") || renderer.starts_with("softpipe");
}

/// Whether SDL 2 is but a layer over its successor, as on systems after Debian 13.
bool IsOnSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

void Begin(const Target& target) {
    target.Bind();
    for (const GLenum off : {GL_DEPTH_TEST, GL_BLEND, GL_CULL_FACE, GL_SCISSOR_TEST}) glDisable(off);
}

} // namespace

Window& Window::The() {
    static Window& window = *new Window; // the driver's memory stays reachable until the program has ended
    return window;
}

void Window::SetSize(glm::ivec2 size) {
    _size = size;
    if (_isShown) SDL_SetWindowSize(_window, size.x, size.y);
}

void Window::Open(const std::string& title) {
    if (_context) throw std::logic_error("the window must be opened before anything is drawn");
    Create(true, title);
    FrameLoop::The().Add(Phase::Input, On<&Window::FollowSize>(*this));
    FrameLoop::The().Add(Phase::Draw, On<&Window::DrawFrame>(*this));
}

void Window::SetIcon(const Picture& icon) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(icon.pixels.data()), icon.size.x,
                                                              icon.size.y, 32, icon.size.x * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(_window, surface);
    SDL_FreeSurface(surface);
}

void Window::Create(bool shown, const std::string& title) {
    if (!shown) {
        // Even if SDL_VIDEODRIVER names another driver, which may need a screen.
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // else Ctrl+C would only close the window, which isn't there
    }
    // Else a game that was left open, even minimised, would keep the screen from being locked and the device awake.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw std::runtime_error(std::string("no window can be opened: ") + SDL_GetError());
    // Else it would be played where nobody sees it, and the next start would find it open already.
    if (shown && !SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        throw std::runtime_error("there is no screen to open a window on");
    // Some desktops don't shrink a window that is higher than the screen, and the game's buttons are below the edge. Or
    // they put it in the middle of the whole screen, and its buttons are behind the task bar.
    SDL_Rect free{}, screen{};
    const bool isSeen = shown && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
    const bool isFreeKnown =
        isSeen && SDL_GetDisplayUsableBounds(0, &free) == 0 && SDL_GetDisplayBounds(0, &screen) == 0;
    // A task bar that lies between this screen and another may seem to leave nothing of this one.
    if (free.w < screen.w / 2 || free.h < screen.h / 2) free = screen;
    free.h -= 40;                 // for the window's title
    if (IsOnSdl3()) free.y += 40; // it puts the picture where it is told to put the window
    if (isFreeKnown) _size = glm::min(_size, {free.w, free.h});
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // Where X finds no driver, its library ends the program by itself, in words that don't say so.
    static bool isMaking = false;
    if (shown)
        std::atexit([] {
            if (isMaking) std::fputs("Nothing can be drawn here: there is no driver for OpenGL.\n", stderr);
        });
    isMaking = true;
    // Smooth edges are for chips: where the processor draws, they cost half of its frames. Pictures have their own.
    if (Make(shown, title, 0) && shown && !IsDrawnByProcessor()) {
        // Where pixels are so small that desktops draw all else twice as large, X leaves the window tiny; SDL 3 always.
        if (isFreeKnown && (IsOnSdl3() || SDL_GetCurrentVideoDriver() == std::string_view("x11")))
            _size = _size * std::max(_size.y, std::min(free.w, free.h) * 3 / 4) / _size.y;
        // Mesa's way over Vulkan, which newer versions take for some chips, may crash on smooth edges.
        const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        if (renderer.starts_with("zink") || !Make(shown, title, 4)) Make(shown, title, 0);
    }
    isMaking = false;
    if (!_context) throw std::runtime_error(std::string("nothing can be drawn here: ") + SDL_GetError());
    // Colours are drawn as they are shown. Where a driver gives a window that wants them linear, all would look faded.
    if (epoxy_has_gl_extension("GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
    _isShown = shown;
    if (isFreeKnown) SDL_SetWindowPosition(_window, free.x + (free.w - _size.x) / 2, free.y + (free.h - _size.y) / 2);
    if (shown) {
        SDL_ShowWindow(_window);
        SDL_GL_SetSwapInterval(1);
    }
    log::Info("Drawing with {}", reinterpret_cast<const char*>(glGetString(GL_RENDERER)));
}

/// A window that stays hidden, in place of the last one. Tells whether there is one now.
bool Window::Make(bool shown, const std::string& title, int samples) {
    if (_context) SDL_GL_DeleteContext(_context);
    if (_window) SDL_DestroyWindow(_window);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
    const glm::ivec2 size = shown ? _size : glm::ivec2(16);
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN | (shown ? SDL_WINDOW_RESIZABLE : 0u);
    _window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y, flags);
    _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
    return _context != nullptr;
}

void Window::FollowSize() {
    SDL_GL_GetDrawableSize(_window, &_size.x, &_size.y);
    _size = glm::max(_size, glm::ivec2(1)); // some systems give hidden windows no size
}

void Window::DrawLayers(const Target& target) {
    if (!effect) {
        _world.reset();
        DrawWorld(target);
    } else {
        if (!_world || _world->Size() != _size) _world = std::make_unique<Target>(_size, 4);
        DrawWorld(*_world);
        _world->Finish();
        Begin(target);
        Guarded("drawing", [&] { effect(_world->Colour()); });
    }
    Begin(target);
    Guarded("drawing", [&] { drawInterface.Raise(target); });
}

void Window::DrawWorld(const Target& target) {
    Begin(target);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    Guarded("drawing", [&] { drawWorld.Raise(target); });
}

void Window::DrawFrame() {
    _screen.SetSize(_size);
    DrawLayers(_screen);
    SDL_GL_SwapWindow(_window);
}

Picture Window::Shot() {
    Prepare();
    if (!_shot || _shot->Size() != _size) _shot = std::make_unique<Target>(_size, 4);
    DrawLayers(*_shot);
    return _shot->Read();
}

} // namespace engine

#if __has_feature(address_sanitizer)
/// Leaks of the driver on a busy machine, and of SDL as it looks for a desktop where there is none, fail no test.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:_dri.so\nleak:libgallium\nleak:libEGL_mesa\nleak:libdbus";
}
#endif
