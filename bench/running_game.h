#pragma once

#include <fmt/format.h>
#include <unistd.h>

#include <cstdio>

#include "../tests/support/played_game.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "game/city/city_system.h"
#include "game/lessons/tutorial_progress.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"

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

/// All is built but the last levels, and everybody is there.
inline void FillStation(const game::PlayedGame& played) {
    const auto any = [](const auto&) { return true; };
    for (game::ZoneQuillanController* zone : played.Get<game::ZonesSystem>().FindAll(any))
        while (zone->model.level < std::max(1, zone->MaxLevel() - 1)) zone->build.LevelUpInstantly();
    for (game::ZoneQuillanController* zone : played.Get<game::ZonesSystem>().FindAll(any))
        while (zone->workers.CanHireWorkers()) zone->workers.HireWorkers();
    for (const auto& district : played.Get<game::CitySystem>().CurrentCity()->districts.Districts())
        while (!district->model.IsAtMaxLevel()) district->LevelUp();
    game::PlayedGame::Advance(600);
}

/// Such a folder with a saved game in which the station is full and everybody who is wanted is known.
class FullSaves : LearnedSaves {
public:
    FullSaves() {
        const game::PlayedGame played;
        FillStation(played);
        for (game::SpecialCriminalController* criminal : played.Get<game::SpecialCriminalSystem>().All()) {
            criminal->Detect();
            criminal->Reveal();
        }
        engine::AppEvents::The().focused.Raise(false); // saves it
        game::PlayedGame::Advance(1);
    }
};

/// One frame. A game that stands still has nothing to be timed, so that ends the bench.
inline void PlayFrame(double seconds = 1.0 / 60) {
    const double before = engine::Clock::The().Played();
    engine::FrameLoop::The().Step(seconds);
    if (engine::Clock::The().Played() > before) return;
    std::fputs("the game stands still\n", stderr);
    std::_Exit(1);
}
