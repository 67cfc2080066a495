#pragma once

#include <fmt/ranges.h>

#include <string>
#include <string_view>
#include <vector>

#include "engine/record/enum_names.h"

namespace game {

/// "ZoneBuiltEvent" and "Zone Built Event" become "Zone_Built_Event", as analytics events are named.
std::string ToDashSeparated(std::string_view text);

std::string ToUpper(std::string_view text);
/// Only A to Z, as in ids.
std::string ToLower(std::string_view text);

/// The value whose name is the text, or the text in capitals, or in small letters.
template <class T>
T ToEnum(std::string_view strEnumValue, T defaultValue = T()) {
    for (const std::string& name : {std::string(strEnumValue), ToUpper(strEnumValue), ToLower(strEnumValue)})
        if (const auto value = engine::EnumValue<T>(name); value && engine::EnumName(*value) == name) return *value;
    return defaultValue;
}

template <class T>
std::vector<T> ToEnum(const std::vector<std::string>& source) {
    std::vector<T> values;
    for (const std::string& name : source) values.push_back(ToEnum<T>(name));
    return values;
}

/// "092b-004c-8969" for "index092b004c8969": what players read out of their id at the server.
std::string ToReadableId(std::string_view idUser);

// With a point, whatever the language. A text that is no number throws an engine::JsonError.
std::vector<int> ToIntegersArray(const std::vector<std::string>& source);
std::vector<float> ToFloatArray(const std::vector<std::string>& source);

/// "a/b/c"
template <class Items>
std::string ToReadableString(const Items& items, std::string_view separator) {
    return fmt::format("{}", fmt::join(items, separator));
}

/// "ID", the time, and a number drawn by chance.
std::string GenerateNewId();

} // namespace game
