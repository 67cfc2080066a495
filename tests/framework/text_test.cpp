#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "framework/text/words.h"
#include "standin/native_alert.h"

namespace game {
namespace {

struct ReadableText : testing::Test {
    ~ReadableText() override { engine::Localization::The().SwitchLanguage("EN"); }
    static std::string Join(const AmountText& text) { return text.number + "|" + text.unit; }
};

TEST_F(ReadableText, AmountsAreFullOrInUnits) {
    struct Case {
        double value;
        const char *brief, *money, *spoken;
    };
    const Case cases[] = {
        {0, "0.00|", "0|", "0.00|"},
        {99.5, "99.50|", "100|", "99.50|"},
        {150.5, "151|", "151|", "151|"},
        {-123456789, "-123,456,789.00|", "-123,456,789|", "-123,456,789.00|"},
        {99999999, "99,999,999|", "99,999,999|", "99,999,999|"},
        {1e8, "100.000|M", "100|M", "100.000|million"},
        {1e9, "1.000|B", "1|B", "1.000|billion"},
        {1.23456789e9, "1.235|B", "1|B", "1.235|billion"},
        {1.5e9, "1.500|B", "2|B", "1.500|billion"},
        {999.6e9, "999.600|B", "1,000|B", "999.600|billion"},
        {999.999999999e9, "1.000|T", "1|T", "1.000|trillion"},
        {1e120, "1.000|Nt", "1|Nt", "1.000|novemtrigintillion"},
        {1e124, "A whole lot|", "A whole lot|", "A whole lot|"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(Join(ToShortUnit(c.value)), c.brief);
        EXPECT_EQ(Join(ToShortNeverDecimalsInUnit(c.value)), c.money);
        EXPECT_EQ(Join(ToLongUnit(c.value)), c.spoken);
    }
    EXPECT_EQ(Join(ToPerSecondUnit(5)), "5.00|/sec");
    EXPECT_EQ(Join(ToNoDecimalsPerMinuteUnit(2e9)), "2|B/min");
    EXPECT_EQ(ToNoDecimalsNoUnit(2e9), "2");
    EXPECT_EQ(ToShortUnitWithUnits(2e9), "2.000B");
    EXPECT_EQ(ToSpaceSeparated(1234567.5, "N2"), "1 234 567.50");
}

TEST_F(ReadableText, EveryLanguageHasItsOwnSignsAndWords) {
    struct Case {
        const char* language;
        const char *full, *one, *many, *duration;
    };
    const Case cases[] = {
        {"EN", "1,234,567.50", "1.000 billion", "12.500 billion", "1 day 2 hours 1 second"},
        {"ES", "1.234.567,50", "1,000 mil millones", "12,500 mil millones", "1 día 2 horas 1 segundo"},
        {"DE", "1.234.567,50", "1,000 Milliarde", "12,500 Milliarden", "1 Tag 2 Stunden 1 Sekunde"},
        {"FR", "1\u00a0234\u00a0567,50", "1,000 milliard", "12,500 milliards", "1 jour 2 heures 1 seconde"},
        {"RU", "1\u00a0234\u00a0567,50", "1,000 млрд", "12,500 млрд", "1 день 2 ч 1 сек"},
        {"ZH", "1,234,567.50", "10.000 亿", "125.000 亿", "1天2小时1秒"},
        {"ZH_TW", "1,234,567.50", "10.000 億", "125.000 億", "1天2小時1秒"},
        {"JA", "1,234,567.50", "10.000 億", "125.000 億", "1日2時間1秒"},
        {"KO", "1,234,567.50", "10.000 억", "125.000 억", "1일 2시간 1초"},
    };
    for (const Case& c : cases) {
        ASSERT_TRUE(engine::Localization::The().SwitchLanguage(c.language));
        EXPECT_EQ(ToDotSeparated(1234567.5f, "N2"), c.full);
        const AmountText one = ToLongUnit(1e9);
        const AmountText many = ToLongUnit(12.5e9);
        EXPECT_EQ(one.number + " " + one.unit, c.one);
        EXPECT_EQ(many.number + " " + many.unit, c.many);
        EXPECT_EQ(ToLongReadableTime(86400 + 7200 + 1), c.duration);
        EXPECT_EQ(ToShortReadableTime(86400 + 7200 + 1), "1d 2h 1s");
        EXPECT_EQ(ToShortUnit(1234567).number, "1,234,567") << "in the device's language";
    }
}

TEST_F(ReadableText, DurationsSkipWhatIsZero) {
    using enum TIME_UNIT;
    EXPECT_EQ(ToShortReadableTime(3725), "1h 2m 5s");
    EXPECT_EQ(ToShortReadableTime(3725.9f, 2), "1h 2m");
    EXPECT_EQ(ToShortReadableTime(std::chrono::hours(24)), "1d");
    EXPECT_EQ(ToShortReadableTime(86400 + 3600 + 1, 2), "1d 1h");
    EXPECT_EQ(ToShortReadableTime(59, -1, MINUTE), "0m");
    EXPECT_EQ(ToShortReadableTime(0), "0s");
    EXPECT_EQ(ToShortReadableTime(1e30, 1), "24855d");
    EXPECT_EQ(ToCronometer(3725), "1:02:05");
    EXPECT_EQ(ToCronometer(-1), "0:00:00");
    EXPECT_EQ(ToCronometer(3725, SECOND, DAY), "0:01:02:05");
    EXPECT_EQ(GetTotalTimeLapsed(std::chrono::minutes(90), HOUR), 1.5);
    EXPECT_EQ(GetTimeLapsed(std::chrono::minutes(90), MINUTE), 30);
}

TEST_F(ReadableText, EverybodyGetsALanguageOfTheGame) {
    const std::pair<const char*, const char*> cases[] = {
        {"eu", "ES"}, {"zh_CN", "ZH"}, {"zh_TW", "ZH_TW"}, {"ru_RU", "RU"}, {"th", "EN"},
    };
    for (const auto& [locale, code] : cases) EXPECT_EQ(engine::SystemLanguage::Of(locale).code, code) << locale;
}

TEST_F(ReadableText, DatesAndWords) {
    using namespace std::chrono;
    const engine::DateTime sunday = sys_days(2026y / January / 4) + hours(15);
    EXPECT_EQ(StartOfWeek(sunday, Monday), sys_days(2025y / December / 29));
    EXPECT_EQ(StartOfWeek(sunday, Sunday), sys_days(2026y / January / 4));
    EXPECT_EQ(ToDateTime(ToTimestamp(sunday)), sunday);

    EXPECT_EQ(ToDashSeparated("ZoneBuiltEvent"), "Zone_Built_Event");
    EXPECT_EQ(ToDashSeparated("Zone built"), "Zone_built");
    EXPECT_EQ(ToDashSeparated("aB"), "aB") << "the last letter stays as it is";
    EXPECT_EQ(ToDashSeparated(""), "");
    EXPECT_EQ(ToUpper("Gewöhnlich ÷ común, Обычная, ёж, 稀有"), "GEWÖHNLICH ÷ COMÚN, ОБЫЧНАЯ, ЁЖ, 稀有");
    enum class Crime { NONE, THEFT, arson };
    EXPECT_EQ(ToEnum<Crime>("Theft"), Crime::THEFT);
    EXPECT_EQ(ToEnum<Crime>("ARSON"), Crime::arson);
    EXPECT_EQ(ToEnum<Crime>("x", Crime::THEFT), Crime::THEFT);
    EXPECT_EQ(ToReadableString(std::vector{1, 2, 3}, "/"), "1/2/3");
    EXPECT_EQ(ToFloatArray({"0.5"}), std::vector{0.5f});
    EXPECT_ANY_THROW(ToIntegersArray({"x"}));
    EXPECT_TRUE(GenerateNewId().starts_with("ID1767225600-"));
}

TEST_F(ReadableText, IdsCanBeReadOut) {
    for (const auto& [id, readable] : {std::pair("index092b004c8969", "092b-004c-8969"), {"a1b2c", "a1b2-c"}, {"", ""}})
        EXPECT_EQ(ToReadableId(id), readable);
}

/// What a developer or the device would see stands in the log.
TEST_F(ReadableText, SomeOfItIsOnlyForTheLog) {
    const struct {
        void (*write)();
        size_t lines;
        const char* last;
    } cases[] = {
        {TestUnits, 60, "unitValue: "},
        {NativeAlert::ShowDisconnectionAlert, 1, "ShowAlert No connection: "},
        {NativeAlert::ShowQuitAlert, 1, "[Leave] [Stay]"},
    };
    for (const auto& [write, lines, last] : cases) {
        std::vector<std::string> heard;
        const auto before =
            engine::log::Listen([&](engine::LogLevel, std::string_view line) { heard.emplace_back(line); });
        write();
        engine::log::Listen(before);
        ASSERT_EQ(heard.size(), lines) << last;
        EXPECT_NE(heard.back().find(last), std::string::npos) << heard.back();
    }
}

} // namespace
} // namespace game
