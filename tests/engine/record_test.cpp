#include "engine/record/fields.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/record/protected.h"

namespace engine {
namespace {

enum class Colour { Red, DarkBlue };

struct Desk : Record {
    std::string name = "desk";
    int level = 0;
    void List(Fields& f) override { f("name", name, KeepOnNull)("level", level, OmitZero); }
};
struct BigDesk : Desk {
    float width = 0.1f;
    void List(Fields& f) override {
        Desk::List(f);
        f("desk_width", width);
    }
};
const auto bigDesk = RecordType::Of<BigDesk>("BigDesk");

struct Room : Record {
    OrderedMap<std::string, Desk> desks;
    std::vector<int> seats;
    std::vector<int> lamps;
    Observable<int> money;
    std::unique_ptr<Desk> chief;
    Colour colour = Colour::Red;
    std::optional<std::string> sign;
    glm::vec2 size{1, 1};
    int heard = 0;
    void List(Fields& f) override {
        f("desks", desks)("seats", seats)("lamps", lamps, Replace)("money", money)("chief", chief)("colour", colour);
        f("sign", sign)("size", size);
    }
};

struct Ear : Object {
    int heard = 0;
    void Hear(const int& value) { heard = value; }
};

TEST(Fields, FillWhatExistsInPlace) {
    Room room;
    Ear ear;
    room.money.changed.Add(On<&Ear::Hear>(ear));
    room.desks["a"].level = 5;
    room.desks["b"].level = 6;
    room.seats = {1};
    room.lamps = {1};
    ReadText(R"({"unknown": [1], "money": 7, "desks": {"b": {"name": "new"}, "c": {"level": 3}}, "seats": [2, 3],
                 "lamps": [4], "colour": "darkblue", "size": {"x": 3}})",
             room);
    EXPECT_EQ(ear.heard, 7);
    EXPECT_EQ(room.desks.Find("a")->level, 5);
    EXPECT_EQ(room.desks.Find("b")->level, 0) << "a named key gets a new record";
    EXPECT_EQ(room.desks.Find("c")->level, 3);
    EXPECT_EQ(room.seats, (std::vector{1, 2, 3}));
    EXPECT_EQ(room.lamps, std::vector{4});
    EXPECT_EQ(room.colour, Colour::DarkBlue);
    EXPECT_EQ(room.size, glm::vec2(3, 1));
}

TEST(Fields, WriteInOrderWithShortNumbersAndTypeNames) {
    Room room;
    room.chief = std::make_unique<BigDesk>();
    const std::string text = Write(room).Write();
    EXPECT_EQ(text, R"({"desks":{},"seats":[],"lamps":[],"money":0,"chief":{"$type":"BigDesk","name":"desk",)"
                    R"("desk_width":0.1},"colour":0,"sign":null,"size":{"x":1.0,"y":1.0}})");
    Room copy;
    ReadText(text, copy);
    ASSERT_TRUE(dynamic_cast<BigDesk*>(copy.chief.get()));
    EXPECT_EQ(Write(copy).Write(), text);
}

TEST(Fields, RefuseWhatDoesNotFit) {
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        {R"({"desks": {"a": {"level": "x"}}})", "desks.a.level: a whole number expected, not \"x\""},
        {R"({"chief": {"$type": "Window"}})", "chief: there is no type \"Window\""},
        {R"({"desks": {"a": {"$type": "Window"}}})", "desks.a: \"Window\" is not the type that belongs here"},
        {R"({"colour": "green"})", "colour: there is no \"green\""},
        {R"({"seats": [1, null]})", "seats.1: a whole number expected, not null"},
        {"{\n\"seats\": [1,}",
         "line 2: syntax error while parsing value - unexpected '}'; expected '[', '{', or a literal"},
    };
    for (auto& c : cases) {
        Room room;
        try {
            ReadText(c.text, room);
            ADD_FAILURE() << c.text;
        } catch (const JsonError& error) {
            EXPECT_STREQ(error.what(), c.error);
        }
    }
}

TEST(Fields, MergeWhatADocumentSaysOfKnownRecords) {
    struct Rooms {
        OrderedMap<std::string, Room> rooms;
        void List(Fields& f) { f("rooms", rooms, MergeRecords); }
    } all;
    Room& room = all.rooms["a"];
    room.money = 5;
    room.lamps = {1};
    room.sign = "no entry";
    room.desks["a"].level = 3;
    ReadText(R"({"rooms": {"a": {"sign": null, "lamps": [2], "desks": {"b": {}}}, "b": {"money": 1}}})", all);
    ReadText(R"({"rooms": {"a": null, "c": null}})", all);
    EXPECT_EQ(all.rooms.Find("a"), &room) << "others may refer to it";
    EXPECT_EQ(room.money, 0) << "a number can't be null, so one that is left out counts as 0";
    EXPECT_EQ(room.sign, "no entry");
    EXPECT_EQ(room.lamps, std::vector{2});
    EXPECT_EQ(room.desks.Size(), 2u);
    EXPECT_EQ(all.rooms.Find("b")->money, 1);
}

TEST(Fields, CheckWithoutChangingAnything) {
    Room room;
    room.money = 5;
    EXPECT_NO_THROW(Check(Json::Parse(R"({"money": 7, "desks": {"a": {}}})"), room));
    EXPECT_THROW(Check(Json::Parse(R"({"money": 7, "desks": {"a": {"level": "x"}}})"), room), JsonError);
    EXPECT_EQ(room.money, 5);
    EXPECT_TRUE(room.desks.IsEmpty());
}

template <class T>
std::string Text(const T& value) {
    return Write(value).Write();
}
template <class T>
T From(const char* text) {
    T value;
    Codec<T>::Read(Json::Parse(text), value);
    return value;
}

TEST(Fields, DatesAreSecondsAndProtectedValuesTexts) {
    using namespace std::chrono_literals;
    EXPECT_EQ(Text(DateTime(30900ms)), "30");
    EXPECT_EQ(From<DateTime>("0"), DateTime());
    EXPECT_THROW(Text(DateTime(-1s)), JsonError);
    EXPECT_THROW(From<DateTime>("null"), JsonError);
    EXPECT_THROW(From<DateTime>("9223372036854775807"), JsonError);
    EXPECT_THROW(From<DateTime>("-9223372036854775808"), JsonError);

    EXPECT_EQ(Text(Protected(5)), R"("5")");
    EXPECT_EQ(Text(Protected(0.1f)), R"("0.1")");
    EXPECT_EQ(Text(Protected(true)), R"("True")");
    EXPECT_EQ(From<Protected<int>>("5"), 5);
    EXPECT_EQ(From<Protected<float>>(R"("0.5")"), 0.5f);
    EXPECT_EQ(From<Protected<bool>>(R"("false")"), false);
    EXPECT_THROW(From<Protected<int>>("null"), JsonError);
    EXPECT_FALSE(From<std::optional<Protected<int>>>("null"));
}

TEST(Fields, RecordsMayBeMadeByWhoeverHasTheirServices) {
    struct Maker final : JsonCreationConverter<Desk> {
        std::unique_ptr<Desk> Create(const Json::Object&) override { return std::make_unique<BigDesk>(); }
    };
    Room room;
    auto older = std::make_unique<Maker>();
    {
        Maker maker;
        older.reset(); // in whatever order they go
        ReadText(R"({"chief": {"desk_width": 3}})", room);
        EXPECT_EQ(Write(*room.chief).Write(), R"({"name":"desk","desk_width":3.0})");
    }
    room.chief.reset();
    ReadText(R"({"chief": {}})", room);
    EXPECT_FALSE(dynamic_cast<BigDesk*>(room.chief.get()));
}

TEST(Fields, TheLastOfTwoMembersWithOneNameCounts) {
    Desk desk;
    ReadText(R"({"name": "a", "level": 1, "name": "b", "level": 2})", desk);
    EXPECT_EQ(desk.name, "b");
    EXPECT_EQ(desk.level, 2);
}

TEST(Fields, WhatWasWrittenCanBeRead) {
    struct Letter {
        std::string text;
        OrderedMap<Colour, int> colours;
        void List(Fields& f) { f("text", text)("colours", colours); }
    };
    const std::pair<const char*, const char*> texts[] = {
        {"\u00e4 \u20ac \U0001F600", "\u00e4 \u20ac \U0001F600"},
        {"caf\xc3", "caf\uFFFD"},                                     // cut inside a letter
        {"\xe2\x82!", "\uFFFD\uFFFD!"},                               // the same, and it goes on
        {"\xc0\xaf \xed\xa0\x80", "\uFFFD\uFFFD \uFFFD\uFFFD\uFFFD"}, // too long a form, half a pair
    };
    for (const auto& [written, read] : texts) {
        Letter letter{written, {{Colour::DarkBlue, 1}, {static_cast<Colour>(70), 2}, {static_cast<Colour>(-1), 3}}};
        Letter copy;
        ReadText(Write(letter).Write(), copy);
        EXPECT_EQ(copy.text, read);
        EXPECT_EQ(copy.colours.Keys(), letter.colours.Keys());
    }
}

TEST(Json, ErrorsQuoteOnlyTheBeginning) {
    const std::string text = "[\"" + std::string(100'000, 'x');
    try {
        Json::Parse(text);
        ADD_FAILURE();
    } catch (const JsonError& error) {
        EXPECT_LT(std::string(error.what()).size(), 400u);
        EXPECT_LT(std::string(error.In("outer").what()).size(), 400u);
    }
    EXPECT_EQ(Shortened("caf\u00e9", 4), "caf…") << "no letter is cut";
}

TEST(Json, RefusesWhatIsNestedTooDeeply) {
    EXPECT_THROW(Json::Parse(std::string(1000000, '[')), JsonError);
}

TEST(Json, AMemberMayBeCopiedToANewOne) {
    Json save;
    save["score"] = "more letters than a short text holds";
    save["best"] = save["score"];
    EXPECT_EQ(save["best"], save["score"]);
}

TEST(Json, InfinitiesStayReadable) {
    struct Amount {
        double value = INFINITY;
        void List(Fields& f) { f("value", value); }
    } amount, copy;
    const std::string text = Write(amount).Write();
    copy.value = 0;
    ReadText(text, copy);
    EXPECT_EQ(copy.value, INFINITY);
}

TEST(OrderedMap, MayChangeWhileItIsWalked) {
    OrderedMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
    std::string seen;
    for (auto& [key, value] : map) {
        seen += key;
        if (key == "b") {
            map.Remove("a");
            map.Remove("b");
            map.Remove("c");
            map["e"] = 5;
            map["a"] = 6;
        }
    }
    EXPECT_EQ(seen, "abdea");
    EXPECT_EQ(map.Size(), 3u);
}

TEST(OrderedMap, GoesOnInOrderAfterAnAssignment) {
    OrderedMap<std::string, int> map;
    map = OrderedMap<std::string, int>{{"a", 1}, {"b", 2}};
    map["c"] = 3;
    map.Remove("c");
    EXPECT_EQ(map.Keys(), (std::vector<std::string>{"a", "b"}));
}

} // namespace
} // namespace engine
