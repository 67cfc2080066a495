#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace game {

/// What can be done wrong in a city. Saved games, game data and machines use the names.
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

/// By its name in any letter case. Others are Unknown, with a line in the log.
CriminalCaseType ToCriminalCaseType(std::string_view text);
std::vector<CriminalCaseType> ToCriminalCaseTypes(const std::vector<std::string>& texts);

} // namespace game
