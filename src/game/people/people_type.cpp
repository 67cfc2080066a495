#include "game/people/people_type.h"

#include "engine/base/log.h"
#include "engine/record/enum_names.h"

namespace game {

PeopleType ToPeopleType(std::string_view text) {
    const auto type = engine::EnumValue<PeopleType>(text);
    if (type && engine::EnumName(*type) == text) return *type;
    engine::log::Error("Unable to parse {} to people type.", text);
    return PeopleType::Unknown;
}

PeopleKind KindOf(PeopleType type) {
    switch (type) {
        case PeopleType::Unknown:
            return PeopleKind::None;
        case PeopleType::Citizen:
        case PeopleType::DecoCitizen:
            return PeopleKind::Citizen;
        case PeopleType::Receptionist:
        case PeopleType::Detective:
        case PeopleType::Intern:
        case PeopleType::Quillan:
        case PeopleType::ArmedQuillan:
        case PeopleType::LabScientific:
        case PeopleType::Archivist:
        case PeopleType::SuperDetective:
        case PeopleType::BallisticScientific:
        case PeopleType::TacticsQuillan:
        case PeopleType::Criminalist:
        case PeopleType::Interrogator:
        case PeopleType::Teleoperator:
            return PeopleKind::Worker;
        case PeopleType::Offline:
        case PeopleType::Money:
        case PeopleType::NoAds:
        case PeopleType::CardInvestigator:
        case PeopleType::CardArrest:
        case PeopleType::EventInvestigator01:
        case PeopleType::EventIntern01:
        case PeopleType::EventJailer01:
        case PeopleType::EventInterrogator01:
            return PeopleKind::SpecialWorker;
        case PeopleType::SpecialCriminal:
            return PeopleKind::SpecialCriminal;
        case PeopleType::EventBoss:
        case PeopleType::EventMinion:
            return PeopleKind::EventSpecialCriminal;
        default:
            return PeopleKind::Criminal;
    }
}

} // namespace game
