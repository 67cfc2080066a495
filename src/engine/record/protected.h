#pragma once

#include <fmt/format.h>

#include "engine/record/fields.h"

namespace engine {

/// A number, truth value or text that doesn't lie in memory as it is, so that nobody finds it there by searching for
/// what the screen shows. Files hold it as a text, with a point in whatever language.
template <class T>
class Protected {
public:
    Protected(const T& value = {}) : _hidden(Turned(ToText(value))) {}
    operator T() const { return FromText(Turned(_hidden)); }

    static std::string ToText(const T& value) {
        if constexpr (std::is_same_v<T, bool>)
            return value ? "True" : "False";
        else
            return fmt::format("{}", value);
    }
    static T FromText(const std::string& text) {
        T value{};
        if constexpr (std::is_same_v<T, bool>) {
            value = detail::EqualIgnoringCase(text, "true");
            if (!value && !detail::EqualIgnoringCase(text, "false")) detail::Expected("true or false", text);
        } else {
            Codec<T>::Read(text, value);
        }
        return value;
    }

private:
    static std::string Turned(std::string text) {
        for (char& letter : text) letter ^= 0x5a;
        return text;
    }
    std::string _hidden;
};

template <class T>
struct Codec<Protected<T>> {
    static void Read(const Json& from, Protected<T>& value) {
        if (from.IsNull() && !std::is_same_v<T, std::string>) detail::Expected("a value", from);
        std::string text;
        Codec<std::string>::Read(from, text);
        value = Protected<T>::FromText(text);
    }
    static Json Write(const Protected<T>& value, WriteOptions) { return Protected<T>::ToText(value); }
};

} // namespace engine
