#include "game/station/department_type.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/text/content.h"

namespace game {

const std::vector<DepartmentType>& DepartmentType::All() {
    static const std::vector<DepartmentType> types = [] {
        std::vector<DepartmentType> read;
        engine::ReadRows("settings/departments.txt", [&read](engine::Line& line) {
            DepartmentType type{.name = std::string(line.Word("a type")), .purpose = line.Value<Purpose>("a purpose")};
            if (type.purpose == Purpose::Arrest) {
                type.vehicles.clear();
                do type.vehicles.push_back(line.Value<VehicleType>("a vehicle"));
                while (!line.AtEnd());
            }
            line.End();
            if (std::ranges::find(read, type.name, &DepartmentType::name) != read.end())
                line.Fail(fmt::format("{} has a line already", type.name));
            read.push_back(std::move(type));
        });
        return read;
    }();
    return types;
}

const DepartmentType& DepartmentType::Of(std::string_view name) {
    static const DepartmentType none;
    const auto found = std::ranges::find(All(), name, &DepartmentType::name);
    return found == All().end() ? none : *found;
}

} // namespace game
