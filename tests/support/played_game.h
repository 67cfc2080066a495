#pragma once

#include <stdexcept>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "game/root/game_system.h"
#include "kernel/start/app.h"

namespace game {

/// The whole game, from the moment on when it is played. Its saves outlive it.
class PlayedGame {
public:
    PlayedGame() { WaitUntilPlayed(); }

    /// A service of the game scene.
    template <class T>
    T& Get() const {
        return engine::Scenes::The().Find("Quillan - Game")->Home().Get<T>();
    }
    static void Advance(double seconds, double frame = 0.1) {
        for (double left = seconds; left > 1e-9; left -= frame) engine::FrameLoop::The().Step(std::min(left, frame));
    }
    void WaitUntilPlayed() const {
        for (int i = 0; i < 300; ++i) {
            Advance(0.1);
            if (engine::Scenes::The().IsLoaded("Quillan - Game") && Get<GameSystem>().IsPlaying()) return;
        }
        throw std::runtime_error("the game doesn't start");
    }

private:
    App _app;
};

} // namespace game
