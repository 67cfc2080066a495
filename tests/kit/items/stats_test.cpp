#include "kit/items/stats.h"

#include <gmock/gmock.h>

namespace game::kit {
namespace {

using enum EStatValueType;
using Kind = StatModifier::Kind;
using testing::ElementsAre;

SharedModifier Make(Kind kind, float value, EStatValueType layer = Modified) {
    return std::make_shared<StatModifier>(
        StatModifier{.kind = kind, .type = StatType::MAX_HP, .value = value, .valueType = layer});
}

/// Listens to a number.
struct Diary : engine::Object {
    std::vector<float> heard;
    void Hear(float value) { heard.push_back(value); }
};

TEST(StatTest, IsReckonedInLayers) {
    Stat stat(StatType::MAX_HP, 100);
    Diary diary;
    stat.SubscribeOnValueChange(engine::On<&Diary::Hear>(diary));
    const SharedModifier half = Make(Kind::Percentage, 50);
    stat.AddModifier(Make(Kind::Add, 10, Equipped));
    EXPECT_FLOAT_EQ(stat.GetBaseValue(), 110);
    stat.AddModifier(half);
    stat.AddModifier(Make(Kind::Multiply, 0.1f, Equipped));
    EXPECT_FLOAT_EQ(stat.GetBaseValue(), 120);
    stat.DeleteModifier(half);
    stat.DeleteModifier(half);
    stat.AddModifier(nullptr);
    stat.DeleteModifier(nullptr);
    EXPECT_THAT(diary.heard, ElementsAre(100, 110, 165, 180, 120)); // each once
    stat.DeleteModifier(stat.GetModifiers(Equipped).back());
    EXPECT_FLOAT_EQ(stat.GetBaseValue(), 110);
    stat.ClearModifiers();
    EXPECT_FLOAT_EQ(stat.GetCurrentValue(), 100);
}

TEST(StatTest, TellsDecreases) {
    Stat stat(StatType::HP, 100);
    Diary diary;
    stat.OnValueDecreased(engine::On<&Diary::Hear>(diary));
    for (const float value : {90, 95, 80}) stat.SetValue(Modified, value);
    stat.UnSubscribe(engine::On<&Diary::Hear>(diary));
    stat.SetValue(Modified, 70);
    EXPECT_THAT(diary.heard, ElementsAre(90, 80));
}

TEST(StatModifierTest, IsReadFromTexts) {
    const struct {
        const char* text;
        bool round;
        Kind kind;
        float value;
        EStatValueType layer;
    } cases[] = {
        {"12.5", false, Kind::Add, 12.5f, Equipped},          {"-3", false, Kind::Add, -3, Equipped},
        {"*0.5", false, Kind::Multiply, 0.5f, Equipped},      {"%20", false, Kind::Percentage, 20, Modified},
        {"%20", true, Kind::RoundedPercentage, 20, Modified}, {"%+20", false, Kind::Percentage, 20, Modified},
    };
    for (const auto& [text, round, kind, value, layer] : cases) {
        const SharedModifier read = StatModifier::Parse(text, StatType::HP, false, round);
        EXPECT_EQ(read->kind, kind) << text;
        EXPECT_EQ(read->value, value) << text;
        EXPECT_EQ(read->valueType, layer) << text;
    }
    for (const char* text : {"", "*", "strong", "%inf", "nan", "5 apples"})
        EXPECT_EQ(StatModifier::Parse(text, StatType::HP), StatModifier::NullModifier) << text;
}

TEST(StatModifierTest, TakesBackWhatItHasRounded) {
    Stat stat(StatType::MAX_HP, 33);
    const SharedModifier rounded = StatModifier::Parse("%20", StatType::MAX_HP, false, true);
    rounded->ApplyTo(stat);
    EXPECT_FLOAT_EQ(stat.GetCurrentValue(), 40); // 6.6 are 7
    stat.InternalSetValue(Equipped, 100);
    rounded->UnApplyFrom(stat);
    EXPECT_FLOAT_EQ(stat.GetCurrentValue(), 33);
}

TEST(LinkerTest, GivesAShare) {
    Stat source(StatType::HP, 7), target(StatType::MAX_HP, 100);
    const auto tie = [&](EStatValueType layer) {
        return std::make_shared<RatioBasedLinker>(RatioBasedLinker{source, 0.5f, layer});
    };
    const StatLinker linker = tie(Modified);
    target.AddLinker(linker);
    EXPECT_FLOAT_EQ(target.GetCurrentValue(), 103); // 3.5 are 3
    source.SetValue(Modified, 20);
    target.RemoveLinker(linker); // takes what it would give now
    EXPECT_FLOAT_EQ(target.GetCurrentValue(), 93);

    target.SetValue(Character, 100);
    source.SetValue(Character, 7);
    for (const auto layer : {Equipped, Modified, Modified}) target.AddLinker(tie(layer));
    for (int i = 0; i < 3; ++i) target.SetValue(Character, 100); // nothing adds up
    EXPECT_FLOAT_EQ(target.GetBaseValue(), 103);
    EXPECT_FLOAT_EQ(target.GetCurrentValue(), 109);
    target.ClearLinkers();
    EXPECT_TRUE(target.GetLinkers(Modified).empty());
    target.SetValue(Character, 100);
    EXPECT_FLOAT_EQ(target.GetCurrentValue(), 100);
}

TEST(LockerTest, StopsAtItsBounds) {
    const struct {
        StatLockerDecorator::Bounds bounds;
        float base, now;
        SharedModifier modifier;
        float then;
    } cases[] = {
        {{.isBelowBase = true}, 100, 100, Make(Kind::Add, 30, Equipped), 100},
        {{.isBelowBase = true}, 100, 60, Make(Kind::Add, 30), 90},
        {{.isBelowBase = true}, 100, 60, Make(Kind::Add, 50), 100},
        {{.minValue = 10}, 100, 25, Make(Kind::Add, -20), 10},
        {{.minValue = -5}, 100, 3, Make(Kind::Add, -20), -5},
        {{.minValue = 0, .isBelowBase = true}, 100, 20, Make(Kind::Add, -50), 0},
        {{.minValue = 0, .isBelowBase = true}, 100, 40, Make(Kind::Multiply, -2), 0},
        {{.minValue = 0, .isBelowBase = true}, 100, 100, Make(Kind::Percentage, 50), 150}, // isn't looked at
    };
    for (const auto& [bounds, base, now, modifier, then] : cases) {
        Stat stat(StatType::HP, base);
        StatLockerDecorator locker(stat, bounds);
        const SharedModifier wound = Make(Kind::Add, now - base);
        stat.AddModifier(wound);
        locker.AddModifier(modifier);
        EXPECT_FLOAT_EQ(locker.GetCurrentValue(), then) << modifier->value;
        EXPECT_FLOAT_EQ(locker.GetBaseValue(), base);
        locker.DeleteModifier(modifier);
        EXPECT_FLOAT_EQ(stat.GetCurrentValue(), now) << modifier->value;
    }
}

} // namespace
} // namespace game::kit
