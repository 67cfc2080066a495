#pragma once

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

namespace game::kit {

/// What came of an operation.
struct OperationRecord {
    int time = 0;
    bool success = false;
    std::string message; ///< why it was refused
    int errorCode = 0;   ///< one of the buildings' ErrorCodes
};

struct BuildingOperationRecord : OperationRecord {
    std::string buildingDataId;
    std::string buildingTemplateId;
    // What it moved, each resource with its amount: costs and refunds are positive, what is removed negative.
    std::vector<std::string> resources;
    std::vector<int> amounts;
    int xp = 0; ///< for a level reached by FinishBuild, FinishBuildInstantly or BuildInstantly
};

/// The place of a level in a template's table: what lies before the table counts as its first entry, what lies behind
/// it as its last.
template <class T>
int ClampedLevel(const std::vector<T>& table, int level) {
    return std::max(0, std::min(level, static_cast<int>(table.size()) - 1));
}
/// What the table says of that level. An empty one says nothing.
template <class T>
const T& AtLevel(const std::vector<T>& table, int level) {
    static const T nothing{};
    return table.empty() ? nothing : table[static_cast<size_t>(ClampedLevel(table, level))];
}

/// Amounts and times have 32 bits. Results of 64-bit arithmetic are clamped to that.
template <class Number>
int ClampToInt(Number value) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<Number>(value, Limits::min(), Limits::max()));
}

} // namespace game::kit
