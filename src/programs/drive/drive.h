#pragma once

#include <ctime>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/pointer.h"
#include "engine/text/content.h"
#include "programs/drive/player.h"

namespace game {
class App;
}

/// Plays the real game without a window, on a virtual clock, from a script or standard input: one command a line.
class Drive final : public engine::Object {
public:
    Drive();
    ~Drive() override;

    /// The exit code: 1 as soon as a command fails.
    int Run(std::istream& script, const std::string& name);

private:
    using Line = engine::Line;
    struct Command {
        const char* usage;
        void (Drive::*run)(Line&);
    };
    static const std::vector<Command>& Commands();

    void Do(Line& line);
    void DoAll(const std::string& commands);
    static bool Switch(Line& line);

    // Time

    void Frames(double seconds, double frame = 1.0 / 30);
    void Slow(Line& line);
    void TellIfSlow(std::clock_t begin);
    void Advance(Line& line);
    void Pause(Line&);
    void Resume(Line&);
    void SetPaused(bool paused);
    void Focus(Line& line);
    void Restart(Line&);
    void Quit(Line&);
    void End();

    // The city

    static engine::SceneObject* GameScene();
    static engine::Container& PlayedGame(Line& line);
    void Travel(Line& line);
    void Build(Line& line);
    void Film(Line& line);
    void Own(Line& line);
    void Event(Line& line);
    void Claim(Line& line);

    // Fingers

    static glm::vec2 ToScreen(glm::vec2 place);
    static glm::vec2 Place(Line& line);
    static engine::Pointers::TapPlace FindTapPlace(std::string_view name);
    void Tap(Line& line);
    void TapAt(glm::vec2 position);
    bool TapIfPossible(std::string_view name);
    void Press(glm::vec2 position);
    void Drag(Line& line);
    void Pinch(Line& line);
    void Finger(Line& line);
    void PressKey(Line& line);
    void Type(Line& line);

    // Those who play by themselves

    void Answer(Line& line);
    void Follow(Line& line);
    void Skip(Line& line);
    /// With frames of so many seconds.
    Player::Hands Hands(double frame);
    /// Once the game can be played: whoever comes back may find it starting anew.
    engine::Container& EnterGame(Line& line);
    void Play(Line& line);
    void Weeks(Line& line);
    void Hunt(Line& line);
    void Fumble(Line& line);

    // Looking

    void LookAt(Line& line);
    void Shot(Line& line);
    void Listen(Line& line);
    void State(Line& line);
    void Expect(Line& line);
    void Tree(Line& line);
    void Trace(Line& line);
    void Idle(Line& line);
    void Watch(Line& line);
    void Size(Line& line);
    void Language(Line& line);
    void SetClock(Line& line);
    void Due(Line&);
    void ServerCommand(Line& line);
    void Store(Line& line);
    void Advert(Line& line);

    static constexpr double patience = 60; // seconds, with the game's scenes
    std::string _error;                    // the first one in the log
    std::unique_ptr<game::App> _app;
    double _slow = 0; // milliseconds of a frame that is named; 0: none
    bool _isPaused = false;
    bool _hasQuit = false;
    Player _player;
};
