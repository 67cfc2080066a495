#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/record/fields.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/content.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "kit/check.h"
#include "support/folder.h"

/// Nobody who plays the game reads the kit's data: here one hears of a mistake in them.
namespace game::kit {
namespace {

using engine::Json;

Json Document(const std::string& path) {
    return Json::Parse(engine::ReadDataFile(path).value_or(""));
}

/// All that the document says must be found in what was written from it.
void ExpectKept(const Json& document, const Json* written, const std::string& where) {
    ASSERT_TRUE(written) << where << " isn't known";
    if (const auto* members = document.As<Json::Object>()) {
        for (const auto& [name, value] : *members) ExpectKept(value, written->Find(name), where + "." + name);
    } else if (document.IsNumber() && written->IsNumber()) {
        EXPECT_FLOAT_EQ(std::stof(document.Write()), std::stof(written->Write())) << where;
    } else if (const auto* items = document.As<Json::Array>()) {
        const auto* others = written->As<Json::Array>();
        ASSERT_TRUE(others && others->size() == items->size()) << where;
        for (size_t i = 0; i < items->size(); ++i) ExpectKept((*items)[i], &(*others)[i], where);
    } else {
        EXPECT_EQ(document, *written) << where;
    }
}

TEST(KitDataTest, TheRecordsReadAllTables) {
    Json::Object tables;
    for (const std::string& path : engine::DataFiles("kit/tables", ".json"))
        tables.emplace_back(std::filesystem::path(path).stem().string(), Document(path));
    EXPECT_GT(tables.size(), 10);
    const Json document(std::move(tables));
    GameStaticModel data;
    engine::Read(document, data);
    const Json written = engine::Write(data);
    ExpectKept(document, &written, "tables");
}

TEST(KitDataTest, TheRecordsReadWhatTheServerKnows) {
    const Json document = Document("kit/server/player.json");
    GameDynamicModel data;
    engine::Read(document, data);
    Json written = engine::Write(data);
    written["main_player"] = engine::Write(*data.GetMainCharacter()); // written as one of the characters
    ExpectKept(document, &written, "player");
}

TEST(KitDataTest, NamesThatStandForNothingAreFound) {
    const TestData folder;
    const auto write = [](const char* file, std::string_view text) {
        engine::WriteFile(engine::DataFolder() / "kit" / file, text);
    };
    write("references.txt", R"(
        tables/chests gacha table server/lotteries/gachas
        tables/quests/goals:CHECK_ITEM_QUANTITY parameter table game/items
        server/lotteries/gachas prizes.category table server/lotteries/categories
        server/lotteries/prizes:ITEMS json table game/items)");
    write("tables/items.json", R"({"TEA": {"id": "TEA"}})");
    write("tables/chests.json", R"({"TIN": {"id": "TIN", "gacha": "TIN"}, "BOX": {"id": "BOX", "gacha": "BOX"}})");
    write("tables/quests.json",
          R"({"Q": {"id": "Q", "goal_check": ["CHECK_ITEM_QUANTITY"], "goal_parameter": ["TOE"]}})");
    write("server/lotteries.json", R"({"categories": {"A": [{"type": "ITEMS", "json": "%TEA,TAE"}]},
                                       "gachas": {"TIN": [{"prizes": [{"category": "A"}, {"category": "B"}]}]}})");
    write("server/user.json", "{");
    write("bundles/pie/templates/Pie.txt", "object Pie\n    Image sprite nowhere\n");
    CheckKit();
    EXPECT_EQ(engine::ReportedContentErrors(), 6)
        << "no lottery BOX, no item TOE or TAE, no prizes B, no JSON, no picture";
}

TEST(KitDataTest, ItsTemplatesAreThere) {
    engine::Container nothing;
    engine::SceneObject& scene = engine::Scenes::The().Make("kit", nothing);
    for (const std::string& path : engine::DataFiles("templates/kit", ".txt"))
        engine::Create("kit/" + std::filesystem::path(path).stem().string(), scene);
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    engine::Scenes::The().Clear();
}

} // namespace
} // namespace game::kit
