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

/// Without the blanks and line breaks around it.
inline std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

/// A letter may have several bytes (UTF-8), of which all but the first begin with the bits 10.
inline bool IsContinuationByte(char byte) {
    return (byte & 0xC0) == 0x80;
}

} // namespace engine
