#pragma once

#include <map>
#include <string>

#include "engine/inject/container.h"

namespace game {

/// The whole game but its window. Making it loads the objects that outlive all scenes (scenes/Project.txt) into the
/// project-wide container, then the start scene, and lets the kernel boot; FrameLoop::Step does the rest. Its end ends
/// everything, so there is one at a time.
class App {
public:
    /// The files of what outlives all scenes. A program may add some before it makes the game.
    static inline std::vector<std::string> persistentScenes = {"Project"};
    /// What more a program can do than play, by the option that it is started with. Called before the game is made.
    static inline std::map<std::string, void (*)()> options;

    App();
    ~App();
    App(const App&) = delete;

    /// Answers whoever no scene's container answers.
    engine::Container& Project() { return *_project; }

private:
    engine::Owned<engine::Container> _project;
};

/// Reports what is wrong with the scenes: files and references, needs that nothing answers, sets of tasks that can't
/// get ready, scenes that the kernel knows but can't enter. Starts nothing. `others` can check more of the game's scene
/// while it stands.
void CheckScenes(void (*others)(engine::Container& game) = nullptr);

} // namespace game
