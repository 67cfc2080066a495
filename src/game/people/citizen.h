#pragma once

#include "game/cases/criminal_case_type.h"
#include "game/people/person.h"

namespace game {

/// Somebody who comes to the station to report a crime, and leaves again.
class CitizenController final : public PeopleQuillanController {
public:
    using PeopleQuillanController::PeopleQuillanController;

    game::CriminalCaseType CriminalCaseType() const { return _criminalCaseType; }
    /// To be set once they stand in the world: their machine reads it there.
    void SetCriminalCaseType(game::CriminalCaseType type);

private:
    game::CriminalCaseType _criminalCaseType = game::CriminalCaseType::Unknown;
};

} // namespace game
