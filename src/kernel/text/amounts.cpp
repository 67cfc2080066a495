/*
 * Writes large amounts as a number and a unit, ready to be shown. The public functions differ
 * mainly in the Style that they pass to WriteAmount, which writes amounts below 100 million in
 * full and scales larger ones by thousands until a unit fits. Names of units come from a table or
 * from the localized texts.
 */
#include "kernel/text/amounts.h"

#include "engine/record/enum_names.h"
#include "engine/text/localization.h"

namespace game {
namespace {

using engine::Number;
using engine::NumberCulture;

constexpr std::string_view sheet = "COMMON";

// Indexed by the value of UNIT, so the order has to follow that enum.
constexpr const char* shortNames[] = {
    "M",  "B",  "T",  "q",  "Q",  "s",  "S",  "o",  "N",  "d",  "U",  "D",   "Td", "qd",
    "Qd", "sd", "Sd", "Od", "Nd", "V",  "Uv", "Dv", "Tv", "qv", "Qv", "sv",  "Sv", "Ov",
    "Nv", "Tg", "Ut", "Dt", "Tt", "qt", "Qt", "st", "St", "Ot", "Nt", "[X]",
};

enum class Naming { None, Short, Long };

struct Style {
    // Affects amounts written in full only; formatInUnit rules once a unit is used.
    bool hasDecimalsBelow100;
    const char* formatInUnit;
    Naming naming;
    const char* suffix = "";
};

AmountText WriteAmount(double value, const Style& style) {
    // Negated rather than written as a smaller-than test, so that NaN takes this branch too and
    // doesn't reach the scaling. Negative amounts also end here.
    if (!(value >= 1e8)) {
        const char* format = style.hasDecimalsBelow100 && value < 100 ? "N2" : "N0";
        return {Number(value).Write(format, NumberCulture::Device()), style.suffix};
    }
    double scaled = value / 1e6;
    auto unit = static_cast<int>(UNIT::MILLION);
    // The limit lies a hair below 1000, so that a quotient that rounding left just short still
    // moves up. For example, 2.5e9 starts as 2500 millions, is divided once and becomes 2.5 of the
    // next unit. The check against A_LOT also ends the loop for infinity.
    for (; scaled >= 999.99999999 && unit < static_cast<int>(UNIT::A_LOT); ++unit) scaled /= 1000;
    // Past the last unit a localized text stands in for the number, and the suffix is dropped.
    if (unit == static_cast<int>(UNIT::A_LOT)) return {engine::Text("CM_A_LOT", sheet), ""};

    const auto named = static_cast<UNIT>(unit);
    std::string name = style.naming == Naming::Short  ? GetUnitShortName(named)
                       : style.naming == Naming::Long ? GetUnitLongName(scaled, named)
                                                      : "";
    return {Number(static_cast<float>(scaled)).Write(style.formatInUnit), name + style.suffix};
}

} // namespace

std::string GetUnitShortName(UNIT unit) {
    return shortNames[static_cast<size_t>(unit)];
}

std::string GetUnitLongName(double unitValue, UNIT unit) {
    // The key is singular for exactly 1 only: 1 million asks for CM_MILLION, 2.5 million for
    // CM_MILLIONS.
    return engine::Text("CM_" + std::string(engine::EnumName(unit)) + (unitValue == 1 ? "" : "S"), sheet);
}

AmountText ToShortUnit(double value) {
    return WriteAmount(value, {true, "N3", Naming::Short});
}
// Amounts below 100 keep two decimals here; ToShortNoDecimalsUnit drops those as well.
AmountText ToShortNoDecimalsInUnit(double value) {
    return WriteAmount(value, {true, "N0", Naming::Short});
}
AmountText ToShortNoDecimalsUnit(double value) {
    return WriteAmount(value, {false, "N0", Naming::Short});
}
AmountText ToShortNeverDecimalsInUnit(double value) {
    return ToShortNoDecimalsUnit(value);
}
AmountText ToLongUnit(double value) {
    return WriteAmount(value, {true, "N3", Naming::Long});
}
AmountText ToLongNoDecimalsUnit(double value) {
    return WriteAmount(value, {false, "N0", Naming::Long});
}
AmountText ToPerSecondUnit(double value) {
    return WriteAmount(value, {true, "N3", Naming::Short, "/sec"});
}
AmountText ToNoDecimalsPerMinuteUnit(double value) {
    return WriteAmount(value, {false, "N0", Naming::Short, "/min"});
}
std::string ToNoDecimalsNoUnit(double value) {
    return WriteAmount(value, {false, "N0", Naming::None}).number;
}
std::string ToShortUnitWithUnits(double value) {
    const AmountText text = ToShortUnit(value);
    return text.number + text.unit;
}

std::string ToDotSeparated(int value, std::string_view format) {
    return Number(value).Write(format);
}
std::string ToDotSeparated(float value, std::string_view format) {
    return Number(value).Write(format);
}
// Unlike the int and float overloads, passes the device's culture.
std::string ToDotSeparated(double value, std::string_view format) {
    return Number(value).Write(format, NumberCulture::Device());
}
std::string ToSpaceSeparated(double value, std::string_view format) {
    return Number(value).Write(format, {" ", "."});
}

} // namespace game
