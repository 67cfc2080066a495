#pragma once

#include <string_view>

namespace game {

/// What somebody is. Game data and models/types.txt use the names, machines the numbers.
enum class PeopleType {
    Unknown,
    Citizen,
    Criminal,
    Receptionist,
    Detective,
    Intern,
    Quillan,
    Criminal_Traffic,
    Criminal_Forgery,
    Criminal_Theft,
    Criminal_Vandalism,
    Criminal_Drugs,
    Offline,
    Money,
    NoAds,
    SpecialCriminal,
    ArmedQuillan,
    LabScientific,
    Archivist,
    DecoCitizen,
    SuperDetective,
    BallisticScientific,
    TacticsQuillan,
    Criminal_Fight,
    Criminal_Corruption,
    Criminal_Heist,
    Criminalist,
    Interrogator,
    CardInvestigator,
    CardArrest,
    Criminal_Kidnapping,
    Criminal_Murder,
    EventBoss,
    EventMinion,
    EventInvestigator01,
    EventIntern01,
    EventJailer01,
    EventInterrogator01,
    Criminal_Shooting,
    Criminal_Arms,
    Teleoperator,
};

/// By its name, spelt exactly. Others are Unknown, with a line in the log.
PeopleType ToPeopleType(std::string_view text);

/// Which class somebody belongs to.
enum class PeopleKind { None, Citizen, Criminal, Worker, SpecialWorker, SpecialCriminal, EventSpecialCriminal };
PeopleKind KindOf(PeopleType type);

} // namespace game
