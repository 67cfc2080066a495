#include "framework/text/amounts.h"

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"

namespace game {
namespace {

using engine::Number;
using engine::NumberCulture;

constexpr std::string_view sheet = "COMMON";

constexpr const char* shortNames[] = {
    "M",  "B",  "T",  "q",  "Q",  "s",  "S",  "o",  "N",  "d",  "U",  "D",   "Td", "qd",
    "Qd", "sd", "Sd", "Od", "Nd", "V",  "Uv", "Dv", "Tv", "qv", "Qv", "sv",  "Sv", "Ov",
    "Nv", "Tg", "Ut", "Dt", "Tt", "qt", "Qt", "st", "St", "Ot", "Nt", "[X]",
};

enum class Naming { None, Short, Long };

struct Style {
    bool hasDecimalsBelow100;
    const char* formatInUnit;
    Naming naming;
    const char* suffix = "";
};

/// Scales an amount of our units to those that go by ten thousands, and returns the unit's name. Texts have it in the
/// name of a unit of ours: a billion is "十億", ten 億. So its 十 goes into the number: 350 billion are 3,500 億.
std::string ToTenThousands(double& scaled, UNIT unit) {
    int exponent = 6 + 3 * static_cast<int>(unit);
    for (; exponent % 4 != 0; --exponent) scaled *= 10;
    for (; scaled >= 9999.9999999; exponent += 4) scaled /= 1e4;
    const int named = (exponent + 2) / 3 * 3; // the exponent of our unit whose name has it
    const std::string name = GetUnitLongName(scaled, static_cast<UNIT>((named - 6) / 3));
    constexpr size_t signSize = 3; // bytes
    return named == exponent ? name : name.substr(signSize);
}

AmountText WriteAmount(double value, const Style& style) {
    AmountText text;
    text.number = ProcessUnit(value, [&](double scaled, UNIT unit) {
        if (unit == UNIT::NONE) {
            text.unit = style.suffix;
            const char* format = style.hasDecimalsBelow100 && value < 100 ? "N2" : "N0";
            return Number(value).Write(format, NumberCulture::Device());
        }
        if (style.naming == Naming::Short) text.unit = GetUnitShortName(unit) + style.suffix;
        if (style.naming == Naming::Long)
            text.unit = engine::Localization::The().Current().countsByMyriads ? ToTenThousands(scaled, unit)
                                                                              : GetUnitLongName(scaled, unit);
        return Number(static_cast<float>(scaled)).Write(style.formatInUnit);
    });
    return text;
}

} // namespace

std::string ProcessUnit(double value, const std::function<std::string(double scaled, UNIT unit)>& write) {
    if (!(value >= 1e8)) return write(value, UNIT::NONE);
    double scaled = value / 1e6;
    auto unit = static_cast<int>(UNIT::MILLION);
    for (; scaled >= 999.99999999 && unit < static_cast<int>(UNIT::A_LOT); ++unit) scaled /= 1000;
    if (unit == static_cast<int>(UNIT::A_LOT)) return engine::Text("CM_A_LOT", sheet);
    return write(scaled, static_cast<UNIT>(unit));
}

std::string GetUnitShortName(UNIT unit) {
    return unit == UNIT::NONE ? "" : shortNames[static_cast<size_t>(unit)];
}

std::string GetUnitLongName(double unitValue, UNIT unit) {
    if (unit == UNIT::NONE) return "";
    return engine::Text("CM_" + std::string(engine::EnumName(unit)) + (unitValue == 1 ? "" : "S"), sheet);
}

AmountText ToShortUnit(double value) {
    return WriteAmount(value, {true, "N3", Naming::Short});
}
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

void TestUnits() {
    double value = 1.21;
    for (int i = 0; i < 60; ++i, value = value * 10 + 0.011) {
        const auto write = [](const AmountText& text) { return text.number + text.unit; };
        engine::log::Error("unitValue: {}, short: {}, nodecimals: {}, perSec: {}, long: {}, noDecimalsNoUnit: {}",
                           value, write(ToShortUnit(value)), write(ToShortNoDecimalsUnit(value)),
                           write(ToPerSecondUnit(value)), write(ToLongUnit(value)), ToNoDecimalsNoUnit(value));
    }
}

std::string ToDotSeparated(int value, std::string_view format) {
    return Number(value).Write(format);
}
std::string ToDotSeparated(float value, std::string_view format) {
    return Number(value).Write(format);
}
std::string ToDotSeparated(double value, std::string_view format) {
    return Number(value).Write(format, NumberCulture::Device());
}
std::string ToSpaceSeparated(double value, std::string_view format) {
    return Number(value).Write(format, {" ", "."});
}

} // namespace game
