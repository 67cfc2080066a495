#pragma once

#include <string>
#include <vector>

#include "game/vehicles/vehicle_type.h"

namespace game {

/// What happens in a department; data/settings/departments.txt explains it.
enum class Purpose { None, Visits, Calls, Errands, Investigation, Arrest, Interrogation, Cells, Parking, Energy, Tech };

/// What departments of one type are for: a row of data/settings/departments.txt. Nobody else tells types apart.
struct DepartmentType {
    std::string name;
    Purpose purpose = Purpose::None;
    std::vector<VehicleType> vehicles{VehicleType::Car}; ///< of its squads, the best ones first

    /// By the name that the game data uses. Whatever has no row, such as furniture, is for nothing.
    static const DepartmentType& Of(std::string_view name);
    static const std::vector<DepartmentType>& All();
};

} // namespace game
