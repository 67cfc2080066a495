#include "game/people/citizen.h"

#include "engine/record/enum_names.h"
#include "game/people/people_system.h"

namespace game {

const auto citizen = PeopleClass::Of<CitizenController>(PeopleKind::Citizen);

void CitizenController::SetCriminalCaseType(game::CriminalCaseType type) {
    _criminalCaseType = type;
    SetVariable("CriminalCaseType", std::string(engine::EnumName(type)));
}

} // namespace game
