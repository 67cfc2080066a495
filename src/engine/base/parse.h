#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

/// The number that a text says; nothing if it says anything else, or more.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    T value{};
    const char* end = text.data() + text.size();
    const auto [read, error] = std::from_chars(text.data(), end, value);
    return error == std::errc() && read == end ? std::optional(value) : std::nullopt;
}

} // namespace engine
