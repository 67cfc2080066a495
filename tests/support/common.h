#pragma once

/// What most tests include, compiled once.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/common.h"

// What a failed test shows of them; else it would be their bytes.

namespace engine {
inline void PrintTo(const Json& json, std::ostream* out) {
    *out << json.Write();
}
} // namespace engine

namespace glm {
template <length_t L, class T, qualifier Q>
void PrintTo(const vec<L, T, Q>& numbers, std::ostream* out) {
    for (length_t i = 0; i < L; ++i) *out << (i > 0 ? " " : "") << numbers[i];
}
} // namespace glm

namespace game {
template <class E>
    requires std::is_enum_v<E>
void PrintTo(const E& value, std::ostream* out) {
    const std::string_view name = engine::EnumName(value);
    name.empty() ? *out << static_cast<int64_t>(value) : *out << name;
}
} // namespace game
