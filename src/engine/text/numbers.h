#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

/// Numbers as players read them. The C locale is never asked: it belongs to the whole process and would leak into
/// files.
namespace engine {

/// How a language writes numbers.
struct NumberCulture {
    std::string_view group;   ///< stands between thousands
    std::string_view decimal; ///< stands before the decimals

    /// The culture of the device's language, settled at first use.
    static const NumberCulture& Device();
    /// The culture of the language that the game speaks now.
    static const NumberCulture& Current();
};

/// A number in decimal digits: as many as it takes to read the same value back.
class Number {
public:
    template <std::integral T>
    Number(T value) : Number(static_cast<int64_t>(value)) {}
    Number(int64_t value);
    Number(float value);
    Number(double value);

    /// | format | |
    /// |---|---|
    /// | "N0" "N2" | grouped, so many decimals |
    /// | "F0" "F2" | the same without groups |
    /// | "P0" | as a percentage: 0.25 is "25%" |
    /// | "00" "#0" "0.#" "#,##0.00" | 0: a digit in any case, #: a digit if there is one |
    /// | "" | as it is: 3 is "3", 0.5 is "0.5" |
    ///
    /// Halves are rounded away from zero. A format that is none of these gives the number as it is.
    std::string Write(std::string_view format, const NumberCulture& culture = NumberCulture::Current()) const;

private:
    struct Layout;
    void TakeDigits(std::string_view scientific);
    void Round(int decimals);
    void Trim();
    std::string Format(const Layout& layout, const NumberCulture& culture) const;

    std::string _digits; // without zeros at either end; the value is 0.DIGITS × 10^_point
    int _point = 0;
    bool _isNegative = false;
    std::string_view _special; // for what has no digits: infinity
};

/// What a text pattern can be filled with.
class TextArgument {
public:
    TextArgument(std::string_view text) : _text(text) {}
    TextArgument(const std::string& text) : _text(text) {}
    TextArgument(const char* text) : _text(text) {}
    template <class T>
        requires std::is_arithmetic_v<T>
    TextArgument(T value) : _number(value), _isNumber(true) {}

    void AppendTo(std::string& text, std::string_view format) const;

private:
    std::string_view _text;
    Number _number = 0;
    bool _isNumber = false;
};

/// Fills "{0}", "{1:00}", "{0:P0}" … with the arguments, numbers in the current culture. Patterns come from translators
/// and game data: what can't be filled stands in the result as it was written.
std::string FillText(std::string_view pattern, std::initializer_list<TextArgument> arguments);

template <class... Args>
std::string FillText(std::string_view pattern, const Args&... arguments) {
    return FillText(pattern, std::initializer_list<TextArgument>{TextArgument(arguments)...});
}

} // namespace engine
