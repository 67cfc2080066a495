#pragma once

#include <vector>

#include "game/cases/criminal_case_type.h"

namespace game {

class CityController;
class PeopleSystem;
class ZoneCellController;
struct PeopleQuillanStaticModel;
struct SimulationResult;

/// A city's cells during an absence: each prisoner is a line in a list, as a long absence has too many of them to
/// create a person for each. Special criminals stay people.
class AwayCells {
public:
    /// The prisoners leave the world.
    AwayCells(CityController& city, PeopleSystem& people);
    /// Those who are left are people again.
    void Dispose();

    /// To be called when something was built.
    void RefreshCapacity();
    /// What they earn in a game hour, before it is multiplied.
    double MoneyPerHour() const;

    /// A game hour passes.
    void Serve(SimulationResult& result);
    /// Whoever finds no cell gets away.
    void Capture(int count, SimulationResult& result);

private:
    struct Cell {
        ZoneCellController* zone;
        int room;
    };
    struct Crime {
        CriminalCaseType type;
        const PeopleQuillanStaticModel* criminal;
    };
    struct Prisoner {
        size_t cell;
        Crime crime;
        int timeLeft; ///< on the game clock, hour × 100 + minute
    };

    CityController& _city;
    std::vector<Cell> _cells;
    std::vector<Prisoner> _prisoners; // in the order in which they came
    std::vector<Crime> _crimes;       // one for each district that has it, so common ones are drawn more often
};

} // namespace game
