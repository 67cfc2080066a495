#include "engine/text/numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/parse.h"

namespace engine {
namespace {

constexpr int allDecimals = 40;

/// As few digits as it takes to read the same value back.
template <class T>
std::string Scientific(T value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::scientific).ptr};
}

} // namespace

/// Where digits go.
struct Number::Layout {
    std::string_view before, after;
    int minIntegerDigits = 1;
    int minDecimals = 0;
    int maxDecimals = 0;
    bool isGrouped = false;

    /// "#,##0.00" with whatever is written around it. None if it holds no digits.
    static std::optional<Layout> FromPattern(std::string_view pattern);
};

Number::Number(int64_t value) {
    TakeDigits(std::to_string(value));
}

Number::Number(float value) {
    if (std::isfinite(value))
        TakeDigits(Scientific(value));
    else
        *this = Number(double{value});
}

Number::Number(double value) {
    if (std::isfinite(value))
        TakeDigits(Scientific(value));
    else
        _special = std::isnan(value) ? "NaN" : value > 0 ? "∞" : "-∞";
}

/// "-1234" or "-1.234e+03".
void Number::TakeDigits(std::string_view text) {
    _isNegative = text.starts_with('-');
    if (_isNegative) text.remove_prefix(1);
    const size_t exponent = text.find('e');
    const std::string_view mantissa = text.substr(0, exponent);
    _point = static_cast<int>(std::min(mantissa.find('.'), mantissa.size()));
    for (char c : mantissa)
        if (c != '.') _digits += c;
    if (exponent != std::string_view::npos) {
        text.remove_prefix(exponent + 1);
        if (text.starts_with('+')) text.remove_prefix(1);
        _point += *ParseNumber<int>(text);
    }
    Trim();
}

void Number::Round(int decimals) {
    const int kept = _point + decimals;
    if (kept < 0) {
        _digits.clear();
    } else if (kept < static_cast<int>(_digits.size())) {
        const bool up = _digits[static_cast<size_t>(kept)] >= '5';
        _digits.resize(static_cast<size_t>(kept));
        if (up) {
            size_t at = _digits.size();
            while (at > 0 && _digits[at - 1] == '9') _digits[--at] = '0';
            if (at > 0) {
                ++_digits[at - 1];
            } else {
                _digits.insert(0, 1, '1');
                ++_point;
            }
        }
    }
    Trim();
}

void Number::Trim() {
    const size_t first = std::min(_digits.find_first_not_of('0'), _digits.size());
    _digits.erase(0, first);
    _point -= static_cast<int>(first);
    _digits.erase(_digits.find_last_not_of('0') + 1);
    if (_digits.empty()) {
        _point = 0;
        _isNegative = false;
    }
}

std::string Number::Format(const Layout& layout, const NumberCulture& culture) const {
    const auto digit = [this](int place) { // 0 is the first decimal, -1 the ones
        const int at = place + _point;
        return at >= 0 && at < static_cast<int>(_digits.size()) ? _digits[static_cast<size_t>(at)] : '0';
    };
    std::string text(_isNegative ? "-" : "");
    text += layout.before;
    for (int place = std::max(_point, layout.minIntegerDigits); place > 0; --place) {
        text += digit(-place);
        if (layout.isGrouped && place > 1 && place % 3 == 1) text += culture.group;
    }
    const int decimals = std::max(layout.minDecimals, static_cast<int>(_digits.size()) - _point);
    if (decimals > 0) text += culture.decimal;
    for (int place = 0; place < decimals; ++place) text += digit(place);
    text += layout.after;
    return text;
}

std::optional<Number::Layout> Number::Layout::FromPattern(std::string_view pattern) {
    const size_t first = pattern.find_first_of("#0");
    if (first == std::string_view::npos) return std::nullopt;
    const size_t start = first > 0 && pattern[first - 1] == '.' ? first - 1 : first;
    const size_t end = std::min(pattern.find_first_not_of("#0,.", start), pattern.size());
    Layout layout{pattern.substr(0, start), pattern.substr(end)};
    const std::string_view digits = pattern.substr(start, end - start);
    const std::string_view integer = digits.substr(0, digits.find('.'));
    const std::string_view decimals = digits.substr(std::min(integer.size() + 1, digits.size()));
    layout.minIntegerDigits = static_cast<int>(std::count(integer.begin(), integer.end(), '0'));
    layout.isGrouped = integer.find(',') != std::string_view::npos;
    layout.minDecimals = static_cast<int>(std::count(decimals.begin(), decimals.end(), '0'));
    layout.maxDecimals = static_cast<int>(decimals.size());
    return layout;
}

std::string Number::Write(std::string_view format, const NumberCulture& culture) const {
    if (!_special.empty()) return std::string(_special);
    Number number = *this;
    Layout layout{.maxDecimals = allDecimals};
    if (!format.empty()) {
        const char kind = format[0];
        const std::optional<int> decimals = ParseNumber<int>(format.substr(1));
        if ((kind == 'N' || kind == 'F' || kind == 'P') && decimals && *decimals >= 0 && *decimals <= allDecimals) {
            layout.minDecimals = layout.maxDecimals = *decimals;
            layout.isGrouped = kind != 'F';
            if (kind == 'P') {
                if (!number._digits.empty()) number._point += 2;
                layout.after = "%";
            }
        } else if (const auto pattern = Layout::FromPattern(format)) {
            layout = *pattern;
        }
    }
    number.Round(layout.maxDecimals);
    return number.Format(layout, culture);
}

void TextArgument::AppendTo(std::string& text, std::string_view format) const {
    if (_isNumber)
        text += _number.Write(format);
    else
        text += _text;
}

std::string FillText(std::string_view pattern, std::initializer_list<TextArgument> arguments) {
    std::string text;
    text.reserve(pattern.size() + 16);
    while (!pattern.empty()) {
        const size_t open = std::min(pattern.find_first_of("{}"), pattern.size());
        text += pattern.substr(0, open);
        pattern.remove_prefix(open);
        if (pattern.empty()) break;
        if (pattern.size() > 1 && pattern[1] == pattern[0]) { // {{ and }} stand for one
            text += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        const size_t close = pattern[0] == '{' ? pattern.find('}') : std::string_view::npos;
        if (close == std::string_view::npos) {
            text += pattern[0];
            pattern.remove_prefix(1);
            continue;
        }
        const std::string_view inside = pattern.substr(1, close - 1);
        const size_t colon = std::min(inside.find(':'), inside.size());
        const std::optional<size_t> index = ParseNumber<size_t>(inside.substr(0, colon));
        if (index && *index < arguments.size())
            arguments.begin()[*index].AppendTo(text, inside.substr(std::min(colon + 1, inside.size())));
        else
            text += pattern.substr(0, close + 1);
        pattern.remove_prefix(close + 1);
    }
    return text;
}

} // namespace engine
