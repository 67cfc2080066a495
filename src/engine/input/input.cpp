#include "engine/input/input.h"

#include <SDL.h>

#include <algorithm>
#include <iterator>

#include "engine/draw/window.h"
#include "engine/frame.h"

namespace engine {
namespace {

constexpr std::pair<SDL_Scancode, Key> keys[] = {
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_AC_BACK, Key::Escape},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_A, Key::A},
    {SDL_SCANCODE_D, Key::D},
    {SDL_SCANCODE_L, Key::L},
    {SDL_SCANCODE_P, Key::P},
    {SDL_SCANCODE_1, Key::Digit1},
    {SDL_SCANCODE_2, Key::Digit2},
    {SDL_SCANCODE_F1, Key::F1},
    {SDL_SCANCODE_F2, Key::F2},
    {SDL_SCANCODE_F3, Key::F3},
    {SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_KP_ENTER, Key::Enter},
    {SDL_SCANCODE_SPACE, Key::Enter},
};

/// What they mean to a text field.
constexpr std::pair<SDL_Scancode, const char*> editing[] = {
    {SDL_SCANCODE_BACKSPACE, "\b"},
    {SDL_SCANCODE_RETURN, "\n"},
    {SDL_SCANCODE_KP_ENTER, "\n"},
    {SDL_SCANCODE_ESCAPE, "\n"},
};

/// From a place in the window, which counts from the upper left and not always in pixels.
glm::vec2 ToScreen(float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(Window::The().Handle(), &width, &height);
    const glm::vec2 share(x / static_cast<float>(width), 1 - y / static_cast<float>(height));
    return share * Screen::The().Size();
}

glm::vec2 ToScreen(const SDL_TouchFingerEvent& finger) {
    return glm::vec2(finger.x, 1 - finger.y) * Screen::The().Size();
}

} // namespace

Input& Input::The() {
    static Input input;
    return input;
}

Input::Input() {
    AppEvents::The().paused.Add(On<&Input::Pause>(*this));
}

void Input::Pause(bool paused) {
    if (paused) Add({.kind = InputEvent::Kind::Cancel}); // nobody tells when they are lifted
}

void Input::Add(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    if (event.kind == Kind::Move) {
        for (auto last = _coming.rbegin(); last != _coming.rend() && last->kind == Kind::Move; ++last) {
            if (last->finger != event.finger) continue;
            last->position = event.position;
            return;
        }
    }
    _coming.push_back(event);
}

void Input::Press(Key key) {
    Add({.kind = InputEvent::Kind::KeyDown, .key = key});
    Add({.kind = InputEvent::Kind::KeyUp, .key = key});
}

void Input::Listen() {
    if (!Window::The().IsOpen()) return;
    SDL_Event event;
    while (SDL_PollEvent(&event)) Take(event);
}

void Input::Begin() {
    Listen();
    _events.clear();
    std::swap(_events, _coming);
    _areKeysLetters = _isTyping; // also for what ends the typing
    for (const InputEvent& event : _events) {
        if (event.kind == InputEvent::Kind::KeyDown && std::ranges::count(_held, event.key) == 0)
            _held.push_back(event.key);
        if (event.kind == InputEvent::Kind::KeyUp) std::erase(_held, event.key);
    }
}

bool Input::Has(InputEvent::Kind kind, Key key) const {
    return !_areKeysLetters && std::ranges::any_of(_events, [=](const InputEvent& event) {
        return event.kind == kind && event.key == key;
    });
}

bool Input::IsHeld(Key key) const {
    return !_areKeysLetters && std::ranges::find(_held, key) != _held.end();
}

void Input::SetTyping(bool isTyping) {
    if (std::exchange(_isTyping, isTyping) == isTyping || !Window::The().IsOpen()) return;
    isTyping ? SDL_StartTextInput() : SDL_StopTextInput(); // a phone's keyboard comes and goes
}

void Input::Take(const SDL_Event& event) {
    using Kind = InputEvent::Kind;
    auto& app = AppEvents::The();
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // A touch comes a second time as a click of a mouse that isn't there.
            if (event.button.which == SDL_TOUCH_MOUSEID) break;
            if (event.button.button != SDL_BUTTON_LEFT) {
                if (event.button.button > SDL_BUTTON_RIGHT) break; // at its side
                Add({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::KeyDown : Kind::KeyUp,
                     .key = event.button.button == SDL_BUTTON_RIGHT ? Key::RightButton : Key::MiddleButton});
                break;
            }
            Add({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::Down : Kind::Up,
                 .position = ToScreen(static_cast<float>(event.button.x), static_cast<float>(event.button.y))});
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID) break;
            Add({.position = ToScreen(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y))});
            break;
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            Add({.kind = Kind::Wheel,
                 .position = ToScreen(static_cast<float>(x), static_cast<float>(y)),
                 .wheel = event.wheel.preciseY});
            break;
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            Add({.kind = event.type == SDL_FINGERDOWN ? Kind::Down
                         : event.type == SDL_FINGERUP ? Kind::Up
                                                      : Kind::Move,
                 .position = ToScreen(event.tfinger),
                 .finger = static_cast<int>(event.tfinger.fingerId & 0xFFFF)});
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            for (const auto& [code, key] : keys)
                if (code == event.key.keysym.scancode && !event.key.repeat)
                    Add({.kind = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp, .key = key});
            if (event.type == SDL_KEYDOWN && _isTyping)
                for (const auto& [code, text] : editing)
                    if (code == event.key.keysym.scancode) Add({.kind = Kind::Text, .text = text});
            break;
        case SDL_TEXTINPUT:
            if (_isTyping) Add({.kind = Kind::Text, .text = event.text.text});
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) app.focused.Raise(true);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) app.focused.Raise(false);
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) app.paused.Raise(true);
            if (event.window.event == SDL_WINDOWEVENT_RESTORED) app.paused.Raise(false);
            break;
        case SDL_QUIT:
            app.quitting.Raise();
            break;
        default:
            break;
    }
}

bool FirstFinger::Follow(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    const std::optional<int> before = _number;
    if (event.kind == Kind::Down && !_number) _number = event.finger;
    if (event.kind == Kind::Cancel || (event.kind == Kind::Up && _number == event.finger)) _number.reset();
    if ((event.kind == Kind::Down || event.kind == Kind::Move) && _number == event.finger) _position = event.position;
    return _number != before;
}

Screen& Screen::The() {
    static Screen screen;
    return screen;
}

glm::vec2 Screen::Size() const {
    return Window::The().Size();
}

} // namespace engine
