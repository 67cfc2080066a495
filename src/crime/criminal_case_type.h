#pragma once

namespace game {

/// What can be done wrong in a city. Saves keep the numbers; game data and machines use the names.
enum class CriminalCaseType {
    Unknown,
    Traffic,
    Theft,
    Forgery,
    Vandalism,
    Drugs,
    Murder,
    Fight,
    Heist,
    Corruption,
    Kidnapping,
    Any,
    Shooting,
    Arms,
};

} // namespace game
