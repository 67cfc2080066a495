#pragma once

#include <stdexcept>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/start/app.h"
#include "framework/ui/menu/ui_system.h"
#include "game/away/welcome_back_menu.h"
#include "game/game_system.h"

namespace game {

/// The whole game, from the moment on when it is played. Its saves outlive it.
class PlayedGame {
public:
    PlayedGame() { WaitUntilPlayed(); }

    /// What answers the needs of the game scene.
    engine::Container& Home() const { return engine::Scenes::The().Find("Quillan - Game")->Home(); }
    template <class T>
    T& Get() const {
        return Home().Get<T>();
    }
    static void Advance(double seconds, double frame = 0.1) {
        for (double left = seconds; left > 1e-9; left -= frame) engine::FrameLoop::The().Step(std::min(left, frame));
    }
    /// Whoever was away for long reads what happened, and goes on.
    void WaitUntilPlayed() const {
        for (int i = 0; i < 300; ++i) {
            Advance(0.1);
            if (!engine::Scenes::The().IsLoaded("Quillan - Game")) continue;
            if (Get<GameSystem>().IsPlaying()) return;
            const WelcomeBackMenu& summary = Get<WelcomeBackMenu>();
            if (summary.IsVisible() && !summary.IsHiding()) Get<UISystem>().HideTopMostMenu();
        }
        throw std::runtime_error("the game doesn't start");
    }

private:
    App _app;
};

} // namespace game
