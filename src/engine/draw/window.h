#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/handler.h"
#include "engine/draw/gl.h"

struct SDL_Window;

namespace engine {

/// The game's window. A game without one runs the same; the first picture that somebody asks for makes a hidden one.
///
/// A frame is drawn in layers, from back to front. Each finds its target bound, with depth test, blending, culling and
/// scissors off, and needn't tidy up.
class Window {
public:
    static Window& The();

    /// In pixels, also where there is no window.
    glm::ivec2 Size() const { return _size; }
    void SetSize(glm::ivec2 size);

    /// Opens it on the desktop. From the next frame on everything is shown there.
    void Open(const std::string& title);
    /// What stands for it in the desktop's lists of windows.
    void SetIcon(const Picture& icon);
    bool IsOpen() const { return _isShown; }
    /// For those who read its input; null while there is none.
    SDL_Window* Handle() const { return _window; }

    /// Makes the graphics library usable. Whoever makes textures or shaders calls it first; later calls cost nothing.
    void Prepare() {
        if (!_context) Create(false, "");
    }

    Event<const Target&> drawWorld, drawInterface;
    /// Draws the world's picture in another way before the interface comes over it. None costs nothing.
    std::function<void(const Texture& world)> effect;
    /// What the graphics chip was given may be gone: some drivers keep little of it while the device sleeps.
    Event<> graphicsLost;

    /// The game as it looks now.
    Picture Shot();

private:
    void Create(bool shown, const std::string& title);
    bool Make(bool shown, const std::string& title, int samples);
    void FollowSize();
    void DrawLayers(const Target& target);
    void DrawWorld(const Target& target);
    void DrawFrame();

    glm::ivec2 _size{720, 1280};
    SDL_Window* _window = nullptr;
    void* _context = nullptr;
    bool _isShown = false;
    Target _screen;
    std::unique_ptr<Target> _shot;  // kept: pictures come in series
    std::unique_ptr<Target> _world; // while there is an effect
};

} // namespace engine
