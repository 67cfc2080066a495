#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "engine/base/clock.h"
#include "game/cases/criminal_cases_system.h"
#include "game/station/zones_system.h"
#include "support/played_game.h"

namespace game {

inline constexpr auto anybody = [](const auto&) { return true; };

/// A new game with the first station, which the player may leave and come back to.
struct Station : testing::Test {
    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();

    /// As the game data names it in the first city, without "C01_".
    ZoneQuillanController& Zone(const std::string& id) const { return *game->Get<ZonesSystem>().Find("C01_" + id); }
    std::vector<CriminalCaseController*> Cases() const { return game->Get<CriminalCasesSystem>().FindAll(); }
    /// A new case, which lies in that cabinet.
    CriminalCaseController& File(CriminalCaseType type, ZoneQuillanController& cabinet) const {
        CriminalCaseController& file = *game->Get<CriminalCasesSystem>().Create(type);
        cabinet.criminalCases.StoreCriminalCase(file, cabinet.criminalCases.FindSlotIndexToStoreCriminalCase());
        return file;
    }
    CriminalCaseController& File(CriminalCaseType type, const std::string& cabinet) const {
        return File(type, Zone(cabinet));
    }

    /// The player leaves the game, and is back after so many seconds.
    void Restart(int secondsAway = 0) {
        engine::AppEvents::The().quitting.Raise();
        game.reset();
        engine::Clock::The().Pass(secondsAway);
        game = std::make_unique<PlayedGame>();
    }
    /// Plays until it is so, but no longer than that. Tells whether it is.
    template <class Condition>
    bool Within(double seconds, Condition&& isSo) const {
        for (; seconds > 0 && !isSo(); seconds -= 0.1) game->Advance(0.1);
        return isSo();
    }
};

} // namespace game
