#pragma once

#include <functional>
#include <string>

/// Large numbers as players read them: in full below 100 million, then as so many of a unit: "1.235" and "B".
namespace game {

/// Each is a thousand times the one before; MILLION is 10^6.
enum class UNIT {
    NONE = -1,
    MILLION,
    BILLION,
    TRILLION,
    QUADRILLION,
    QUINTILLION,
    SEXTILLION,
    SEPTILLION,
    OCTILLION,
    NONILLION,
    DECILLION,
    UNDECILLION,
    DUODECILLION,
    TREDECILLION,
    QUATTORDECILLION,
    QUINDECILLION,
    SEXDECILLION,
    SEPTENDECILLION,
    OCTODECILLION,
    NOVEMDECILLION,
    VIGINTILLION,
    UNVIGINTILLION,
    DUOVIGINTILLION,
    TRESVIGINTILLION,
    QUATTUORVIGINTILLION,
    QUINQUAVIGINTILLION,
    SESVIGINTILLION,
    SEPTEMVIGINTILLION,
    OCTOVIGINTILLION,
    NOVEMVIGINTILLION,
    TRIGINTILLION,
    UNTRIGINTILLION,
    DUOTRIGINTILLION,
    TRESTRIGINTILLION,
    QUATTUORTRIGINTILLION,
    QUINQUATRIGINTILLION,
    SESTRIGINTILLION,
    SEPTENTRIGINTILLION,
    OCTOTRIGINTILLION,
    NOVENTRIGINTILLION,
    A_LOT, ///< more than anybody counts; its text takes the place of the number
    MAX_UNIT
};

/// Scales a value to its unit and lets `write` turn both into text.
std::string ProcessUnit(double value, const std::function<std::string(double scaled, UNIT unit)>& write);

struct AmountText {
    std::string number;
    std::string unit;
};

/// "B"; an empty text for NONE, as from GetUnitLongName.
std::string GetUnitShortName(UNIT unit);
/// "billion", in the form that goes with this value. Chinese, Japanese and Korean amounts are written in units of their
/// own instead.
std::string GetUnitLongName(double unitValue, UNIT unit);

// How many decimals             below 100   in a unit
AmountText ToShortUnit(double value);                ///<  2           3
AmountText ToShortNoDecimalsInUnit(double value);    ///<  2           0
AmountText ToShortNoDecimalsUnit(double value);      ///<  0           0
AmountText ToShortNeverDecimalsInUnit(double value); ///<  0           0    money
AmountText ToLongUnit(double value);                 ///<  2           3
AmountText ToLongNoDecimalsUnit(double value);       ///<  0           0
AmountText ToPerSecondUnit(double value);            ///<  2           3
AmountText ToNoDecimalsPerMinuteUnit(double value);  ///<  0           0
/// Without any unit, though the number is scaled.
std::string ToNoDecimalsNoUnit(double value);
/// Number and unit in one.
std::string ToShortUnitWithUnits(double value);

/// For whoever changes any of these: writes 60 ever larger amounts in some of these ways to the log.
void TestUnits();

// In a format such as "N0"; int and float in the game's language, double in the device's.
std::string ToDotSeparated(int value, std::string_view format);
std::string ToDotSeparated(float value, std::string_view format);
std::string ToDotSeparated(double value, std::string_view format);
/// With blanks between thousands and a point, in any language.
std::string ToSpaceSeparated(double value, std::string_view format);

} // namespace game
