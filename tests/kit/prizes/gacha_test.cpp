#include "kit/prizes/gacha.h"

#include <gmock/gmock.h>

#include <map>
#include <set>

#include "engine/record/fields.h"

namespace game::kit {
namespace {

using engine::Json;
using testing::ElementsAre;

/// A lottery "L" with these chests, and some categories.
GachaController Lottery(const std::string& chests) {
    GachaController lottery;
    lottery.SetDefinition(
        R"({"categories":{"NONE":[],"ONE":[{"type":"T","json":"a"}],"PICK":[{"type":"T","json":"%x,y,z"}],
        "MANY":[{"type":"T","json":"a"},{"type":"T","json":"b"},{"type":"T","json":"c"},{"type":"U","json":"a"}]},
        "gachas":{"EMPTY":[],"L":[)" +
        chests + "]}}");
    return lottery;
}

/// One chest with these lines.
GachaController Chest(const std::string& lines, const std::string& forced = R"("force_total":0)") {
    return Lottery(R"({"id":"C","weight":1,)" + forced + R"(,"prizes":[)" + lines + "]}");
}

std::vector<int> Values(GachaController lottery) {
    std::vector<PrizeResult> prizes;
    engine::Codec<decltype(prizes)>::Read(Json::Parse(lottery.Launch("L").value()), prizes);
    std::vector<int> values;
    for (const PrizeResult& prize : prizes) values.push_back(prize.value);
    return values;
}

TEST(GachaTest, DrawsChestsByTheirWeight) {
    const auto lottery = Lottery(R"({"id":"A","weight":1},{"id":"B","weight":0},{"id":"C","weight":3})");
    std::map<std::string, int> drawn;
    for (int i = 0; i < 4000; ++i) ++drawn[lottery.GetRandomChest("L")->id];
    EXPECT_NEAR(drawn["A"], 1000, 150);
    EXPECT_EQ(drawn["B"], 0);
    EXPECT_NEAR(drawn["C"], 3000, 150);
}

TEST(GachaTest, TellsWhatItDrewAndUsesItUp) {
    auto lottery = Chest(R"({"category":"ONE","qty":2,"force_qty":"4","hightlight":true})");
    const std::string prize = R"({"min":4,"max":4,"json":"a","highlight":true,"value":4,"type":"T"})";
    EXPECT_EQ(lottery.Launch("L"), "[" + prize + "," + prize + "]");
    EXPECT_EQ(lottery.Launch("L"), "[]");
}

TEST(GachaTest, DrawsAsOftenAndAsMuchAsALineSays) {
    std::map<std::string, int> choices;
    int halves = 0;
    std::set<int> values;
    for (int i = 0; i < 1000; ++i) {
        halves +=
            static_cast<int>(Values(Chest(R"({"category":"MANY","qty":1,"force_qty":"1","probability":0.5})")).size());
        values.merge([] {
            const auto drawn = Values(Chest(R"({"category":"MANY","qty":3,"force_qty":"2-5"})"));
            EXPECT_EQ(drawn.size(), 3);
            return std::set(drawn.begin(), drawn.end());
        }());
        const Json prizes = Json::Parse(*Chest(R"({"category":"PICK","qty":1,"force_qty":"1"})").Launch("L"));
        ++choices[*prizes.As<Json::Array>()->front().Find("json")->As<std::string>()];
    }
    EXPECT_NEAR(halves, 500, 80);
    EXPECT_THAT(values, ElementsAre(2, 3, 4, 5));
    for (const char* choice : {"x", "y", "z"}) EXPECT_NEAR(choices[choice], 333, 80);
    EXPECT_THAT(Values(Chest(R"({"category":"MANY","qty":2,"force_qty":"5-2","probability":null})")),
                ElementsAre(5, 5));
}

TEST(GachaTest, MakesPrizesAddUpToTheTotal) {
    // Draws 3, then 4.
    struct Planned : PrizeChest {
        int GetFinalQuantity() const override { return std::exchange(next, 4); }
        mutable int next = 3;
    };
    const struct {
        const char* total;
        std::vector<int> values;
    } cases[] = {{"10", {5, 5}}, {"4", {3, 1}}, {"9", {4, 5}}, {"7", {3, 4}}, {"30", {5, 5}}, {"1", {1, 1}}};
    for (const auto& [total, values] : cases) {
        auto lottery = Chest("", std::string(R"("force_total_columns":[null,7,1],"force_total":)") + total);
        const auto line = std::make_shared<Planned>();
        line->category = "MANY";
        line->qty = 2;
        line->force_qty = "1-5";
        lottery.gachas["L"].front()->prizes = {line};
        EXPECT_EQ(Values(lottery), values) << total;
    }
    // What came again isn't forced.
    const std::string line = R"({"category":"ONE","qty":3,"force_qty":"4-9"})";
    EXPECT_EQ(Values(Chest(line, R"("force_total":30,"force_total_columns":[1])")).front(), 9);
    const auto values = Values(Chest(line, R"("force_total":1,"force_total_columns":[1])"));
    EXPECT_EQ(values.size(), 3);
    EXPECT_EQ(values.front(), 4);
}

TEST(GachaTest, PassesOverWhatCantBeDrawn) {
    EXPECT_EQ(Lottery("").Launch("L"), std::nullopt);
    EXPECT_EQ(Lottery("").Launch("EMPTY"), std::nullopt);
    EXPECT_EQ(Lottery("").Launch("UNKNOWN"), std::nullopt);
    EXPECT_EQ(Lottery(R"({"id":"A","weight":0})").Launch("L"), std::nullopt);
    auto lottery = Chest(R"({"category":"NONE","qty":1,"force_qty":"1"},{"category":"UNKNOWN","qty":1},
                            {"category":"ONE","qty":1,"force_qty":"1"})");
    EXPECT_EQ(Values(lottery).size(), 1);
    lottery = Chest(R"({"category":"ONE","qty":1,"force_qty":"1"})");
    lottery.RemoveJsonFromCategoriesPrizes("a");
    EXPECT_EQ(lottery.Launch("L"), "[]");
    EXPECT_EQ(lottery.categories["MANY"]->prizes.size(), 2);
    EXPECT_THROW(lottery.SetDefinition(R"({"gachas":{}})"), engine::JsonError);
}

} // namespace
} // namespace game::kit
