#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "engine/record/fields.h"
#include "framework/analytics.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/gamedata/json_system.h"

namespace game {
namespace {

struct Analytics final : engine::Object, IAnalyticsProvider {
    std::vector<std::string> messages;
    bool SendEvent(const IEvent& event) override {
        const auto& error = dynamic_cast<const ErrorEvent&>(event);
        messages.push_back(error.Name + ": " + error.Message);
        return true;
    }
};

/// What a login fills from the document.
struct Login final : engine::Record {
    Login(GameStaticModel& made, GameDynamicModel& known) : gameData(made), dynamicData(known) {}
    GameStaticModel& gameData;
    GameDynamicModel& dynamicData;
    void List(engine::Fields& f) override { f("gameData", gameData)("dynamicData", dynamicData); }
};

class GameDataTest : public testing::Test {
protected:
    GameStaticModel& Made() {
        container.Bind<IAnalyticsProvider>().To(analytics);
        container.Bind<GameStaticModel>().To<GameStaticModel>();
        return container.Get<GameStaticModel>();
    }
    Analytics analytics;
    engine::Container container;
    GameStaticModel& data = Made();
    GameDynamicModel dynamic;
    Login login{data, dynamic};
};

TEST_F(GameDataTest, DocumentsAddAndReplaceRecords) {
    EXPECT_TRUE(data.SetAndSave(login, "1", R"({"gameData": {
        "resources": {"gold": {"id": "gold"}, "gems": {"id": "gems", "premium": true}, "pearls": {"premium": true}},
        "quests": {"a": {"id": "a", "xp": 5, "goal_value": [1, 2]}}, "config": {"config": {"max_daily_video_ads": 3}}}})"));
    EXPECT_TRUE(data.SetAndSave(login, "2", R"({"gameData": {"quests": {"b": {"xp": 1}, "a": {"goal_value": [3]}}}})"));
    EXPECT_EQ(data.GetPremiumResourceId(), "gems") << "the first in the document's order";
    EXPECT_EQ(data.GetQuest("a")->goal_value, std::vector{3});
    EXPECT_EQ(data.GetQuest("a")->xp, 0);
    EXPECT_EQ(data.quests.begin()->first, "a") << "a replaced record keeps its place";
    EXPECT_EQ(data.GetConfiguration()->max_daily_video_ads, 3);

    data.Clear();
    EXPECT_TRUE(data.resources.IsEmpty());
    EXPECT_EQ(data.GetConfiguration(), nullptr);
    EXPECT_EQ(data.GetCrc("x"), "");
    EXPECT_EQ(analytics.messages,
              (std::vector<std::string>{"MISSING_STATIC: Missing static of type Configuration with id config",
                                        "MISSING_STATIC: Missing static of type Crc with id x"}));
}

TEST(GameStaticModel, AMissingRecordIsNullAlsoWithoutAnalytics) {
    engine::Container container;
    container.Bind<GameStaticModel>().To<GameStaticModel>();
    EXPECT_EQ(container.Get<GameStaticModel>().GetQuest("x"), nullptr);
}

TEST_F(GameDataTest, TheDeviceKeepsTheLastDocument) {
    const std::string document = R"({"gameData": {"quests": {"a": {}}}})";
    const std::string crc = engine::Md5(document);
    EXPECT_EQ(data.LocalUserId(), "");
    EXPECT_FALSE(data.UseBundleInCache(login, "1", crc));
    EXPECT_TRUE(data.SetAndSave(login, "1", document));
    data.Clear();
    EXPECT_FALSE(data.UseBundleInCache(login, "2", crc)) << "another file";
    EXPECT_FALSE(data.UseBundleInCache(login, "1", "0")) << "another content";
    EXPECT_TRUE(data.quests.IsEmpty());
    EXPECT_TRUE(data.UseBundleInCache(login, "1", crc));
    EXPECT_TRUE(data.quests.Has("a"));
    engine::ProtectedPreferences::The().Set("gdf", document + " ");
    EXPECT_FALSE(data.UseBundleInCache(login, "1", crc)) << "altered";
}

TEST_F(GameDataTest, ABadDocumentChangesNothing) {
    const std::string good =
        R"({"gameData": {"quests": {"a": {"xp": 5}}}, "dynamicData": {"quests": {"q": {"id": "q"}}}})";
    ASSERT_TRUE(data.SetAndSave(login, "1", good));
    const std::string bad[] = {
        good.substr(0, good.size() / 2),
        "<html>502 Bad Gateway</html>",
        "",
        "[]",
        std::string(100000, '['),
        R"({"gameData": {"quests": {"a": {"xp": 6}, "b": {"xp": "six"}}}})",
        R"({"gameData": {"quests": {"a": {"xp": 6}}, "spins": 7}})",
        R"({"gameData": {"quests": {"a": {"xp": 6}}}, "dynamicData": {"quests": {"q": {"id": "r"}}, "sales": {"s": 1}}})",
    };
    for (const std::string& document : bad) {
        std::vector<std::string> errors;
        const auto before = engine::log::Listen([&](engine::LogLevel level, std::string_view line) {
            if (level == engine::LogLevel::Error) errors.emplace_back(line);
        });
        EXPECT_FALSE(data.SetAndSave(login, "2", document)) << document.substr(0, 200);
        engine::log::Listen(before);
        EXPECT_EQ(errors.size(), 1u);
        EXPECT_EQ(data.GetQuest("a")->xp, 5);
        EXPECT_EQ(data.quests.Size(), 1u);
        EXPECT_EQ(dynamic.quests.Find("q")->id, "q");
        EXPECT_TRUE(data.UseBundleInCache(login, "1", engine::Md5(good)));
    }
}

TEST_F(GameDataTest, PlayerDataIsUpdatedInPlace) {
    EXPECT_TRUE(dynamic.Characters().empty());
    CharacterDynamicModel* main = dynamic.GetMainCharacter();
    ASSERT_TRUE(main);
    engine::ReadText(R"({"characters": {"MAIN_PLAYER": {"level": 3, "inventories": ["bag"]}, "other": {}},
                         "quests": {"q": {"template_id": "t", "progress": [0.5], "is_completed": true}},
                         "sales": {"a": {}}, "inbox": {"message_count": 2, "messages": {"m": {}}},
                         "inventories": {"i": {"templateId": "bag", "slots": [{"position": 4, "itemId": "x"}]}},
                         "progress": {"p": {"currentLevel": 2}}, "statistics": {"s": {"int_value": 42, "string_value": ""}}})",
                     dynamic);
    EXPECT_EQ(main->level, 3);
    EXPECT_EQ(dynamic.Characters(), std::vector<std::string>{"other"});
    const QuestDynamicModel* quest = dynamic.quests.Find("q");
    const InventoryDynamicModel* inventory = dynamic.GetInventoryByTemplateId("bag");
    EXPECT_EQ(inventory->slots.Find(4)->itemId, "x");

    engine::ReadText(R"({"main_player": {"xp": 9}, "quests": {"q": {"progress": [0.7], "template_id": null}, "r": {}},
                         "sales": {"b": {}}, "inbox": {"messages": {}}, "inventories": {"i": {"slots": []}}, "items": null})",
                     dynamic);
    engine::ReadText(R"({"main_player": null})", dynamic);
    EXPECT_EQ(dynamic.GetMainCharacter(), main);
    EXPECT_EQ(main->xp, 9);
    EXPECT_EQ(main->level, 3);
    EXPECT_EQ(main->inventories.size(), 1u);
    EXPECT_EQ(dynamic.quests.Find("q"), quest);
    EXPECT_EQ(quest->template_id, "t");
    EXPECT_EQ(quest->progress, std::vector{0.7f});
    EXPECT_FALSE(quest->is_completed) << "a flag can't be null";
    EXPECT_TRUE(dynamic.quests.Has("r"));
    EXPECT_FALSE(dynamic.sales.Has("a")) << "sales are replaced";
    EXPECT_EQ(dynamic.inbox->message_count, 0);
    EXPECT_TRUE(inventory->slots.IsEmpty());
    EXPECT_EQ(dynamic.GetProgressLevel("p"), 2);
    EXPECT_EQ(dynamic.GetProgressLevel("x"), -1);
    EXPECT_EQ(dynamic.statistics.Find("s")->GetStringValue(), "42");
    EXPECT_EQ(StatisticsDynamicModel().GetStringValue(), std::nullopt);
    EXPECT_EQ(dynamic.GetSerializedProgressData(), R"({"p":{"id":"","currentLevel":2}})");
}

TEST_F(GameDataTest, WhatIsSaidLastOfTheMainCharacterCounts) {
    const CharacterDynamicModel* main = dynamic.GetMainCharacter();
    engine::ReadText(R"({"characters": {"MAIN_PLAYER": {"level": 3}}, "main_player": {"xp": 9}})", dynamic);
    EXPECT_EQ(main->xp, 9);
    EXPECT_EQ(main->level, 3);
    engine::ReadText(R"({"main_player": {"xp": 10}, "characters": {"MAIN_PLAYER": {"level": 4, "xp": 11}}})", dynamic);
    EXPECT_EQ(main->xp, 11);
    EXPECT_EQ(main->level, 4);
}

TEST(JsonSystem, MergesRecordsExceptWhatTheyLack) {
    engine::OrderedMap<std::string, ItemDynamicModel> items, news;
    items["a"] = {.id = "a", .level = 3, .stats_modified = {"HP"}};
    news["a"] = {.quantity = 2};
    news["b"] = {.id = "b"};
    JsonSystem::PopulateDictionary(items, news);
    EXPECT_EQ(JsonSystem::SerializeObject(*items.Find("a")),
              R"({"id":"a","templateId":"","level":0,"quantity":2,"stats_modified":["HP"],"stats_modified_values":[],)"
              R"("inventory":""})");
    EXPECT_EQ(items.Find("b")->id, "b");
    EXPECT_EQ(JsonSystem::DeserializeObject<std::vector<int>>("[1, 2]"), (std::vector{1, 2}));
}

} // namespace
} // namespace game
