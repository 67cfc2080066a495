#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string_view>
#include <utility>

namespace engine {

namespace detail {

/// Names are looked for below this value.
inline constexpr size_t enumLimit = 64;

template <auto Value>
constexpr std::string_view ValueName() {
    std::string_view text = __PRETTY_FUNCTION__; // "… [Value = game::Colour::Red]", or "(game::Colour)7" for no value
    text = text.substr(text.find("Value = ") + 8);
    text.remove_suffix(1);
    if (text.starts_with('(')) return {};
    return text.substr(text.rfind(':') + 1);
}

template <class E>
inline constexpr auto enumNames = []<size_t... I>(std::index_sequence<I...>) {
    return std::array{ValueName<static_cast<E>(I)>()...};
}(std::make_index_sequence<enumLimit>());

bool EqualIgnoringCase(std::string_view a, std::string_view b);

} // namespace detail

/// The name of an enumeration's value as the code spells it; empty if it has none. Only values from 0 to 63 have names:
/// files give others as numbers.
template <class E>
constexpr std::string_view EnumName(E value) {
    const auto index = static_cast<size_t>(value);
    return index < detail::enumLimit ? detail::enumNames<E>[index] : std::string_view();
}

/// The value of that name: spelt exactly, else in any letter case.
template <class E>
std::optional<E> EnumValue(std::string_view name) {
    const auto& names = detail::enumNames<E>;
    if (name.empty()) return std::nullopt;
    for (size_t i = 0; i < names.size(); ++i)
        if (names[i] == name) return static_cast<E>(i);
    for (size_t i = 0; i < names.size(); ++i)
        if (detail::EqualIgnoringCase(names[i], name)) return static_cast<E>(i);
    return std::nullopt;
}

} // namespace engine
