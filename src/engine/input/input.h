#pragma once

#include <glm/vec2.hpp>
#include <optional>
#include <string>
#include <vector>

union SDL_Event;

/// Points on the screen are in pixels from the lower left corner of what the game draws on; y goes up.
namespace engine {

/// The keys that the game listens to, and the mouse's other buttons, which count as such.
enum class Key {
    None,
    Escape,
    LeftShift,
    A,
    D,
    L,
    P,
    Digit1,
    Digit2,
    F1,
    F2,
    F3,
    Up,
    Down,
    Left,
    Right,
    Enter,
    RightButton,
    MiddleButton
};

/// One thing that the player did with a finger, the mouse or a key.
struct InputEvent {
    enum class Kind {
        Down,
        Move,
        Up,
        Cancel, ///< all fingers are up, and what they had begun doesn't count
        Wheel,
        KeyDown,
        KeyUp,
        Text, ///< letters typed into a text field; \b takes one back, \n ends it
    };
    static constexpr int mouse = -1;

    Kind kind = Kind::Move;
    glm::vec2 position{0};
    int finger = mouse; ///< fingers have numbers from 0 on
    float wheel = 0;    ///< notches, away from the player
    Key key = Key::None;
    std::string text;
};

/// What the player did since the last frame, in its order. Tests and scripts add events of their own, which go the same
/// way as the system's.
class Input {
public:
    static Input& The();

    /// For the next frame. Of moves that follow each other only the last one counts.
    void Add(const InputEvent& event);
    void Press(Key key);

    /// This frame's.
    const std::vector<InputEvent>& Events() const { return _events; }
    bool WentDown(Key key) const { return Has(InputEvent::Kind::KeyDown, key); }
    bool WentUp(Key key) const { return Has(InputEvent::Kind::KeyUp, key); }
    bool IsHeld(Key key) const;
    /// Somebody types: their keys are letters and nothing else.
    void SetTyping(bool isTyping);

    /// Takes what came from the window and from Add. The frame loop calls it.
    void Begin();
    /// For use during a pause, whose end it tells at once. What the player does meanwhile waits for the next frame.
    void Listen();

private:
    Input();
    void Pause(bool paused);
    void Take(const SDL_Event& event);
    bool Has(InputEvent::Kind kind, Key key) const;

    std::vector<InputEvent> _coming, _events;
    std::vector<Key> _held;
    bool _isTyping = false;
    bool _areKeysLetters = false; // in this frame
};

/// The finger that touches the screen first, or the mouse, until it is lifted. Others don't count meanwhile.
class FirstFinger {
public:
    /// Wants to hear of every event. Tells whether it went down or up.
    bool Follow(const InputEvent& event);
    bool IsDown() const { return _number.has_value(); }
    glm::vec2 Position() const { return _position; } ///< as last seen

private:
    std::optional<int> _number;
    glm::vec2 _position{0};
};

/// The screen as the player sees it.
class Screen {
public:
    static Screen& The();

    glm::vec2 Size() const;
    /// What no notch and no rounded corner covers.
    glm::vec2 SafeSize() const { return Size() - glm::vec2(0, _topInset); }
    void SetTopInset(float pixels) { _topInset = pixels; }
    /// How far a finger may slip before its touch counts as a movement.
    float DragThreshold() const { return Size().x / 72; }

private:
    float _topInset = 0;
};

} // namespace engine
