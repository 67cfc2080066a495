#pragma once

#include <fmt/format.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "../tests/support/played_game.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "game/lessons/tutorial_progress.h"

/// A folder for saves that goes with the bench. Its lessons are learned: their questions stop the game.
class LearnedSaves {
public:
    LearnedSaves() {
        engine::SetSaveFolder(_folder);
        game::TutorialProgressService::CompleteAll();
    }
    ~LearnedSaves() { std::filesystem::remove_all(_folder); }

private:
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / fmt::format("chief_bench_{}", getpid());
};

/// A new game in which people and cars are on their way.
class RunningGame : LearnedSaves, public game::PlayedGame {
public:
    RunningGame() { Advance(60); }
};

/// One frame. A game that stands still has nothing to be timed, so that ends the bench.
inline void PlayFrame(double seconds = 1.0 / 60) {
    const double before = engine::Clock::The().Played();
    engine::FrameLoop::The().Step(seconds);
    if (engine::Clock::The().Played() > before) return;
    std::fputs("the game stands still\n", stderr);
    std::_Exit(1);
}
