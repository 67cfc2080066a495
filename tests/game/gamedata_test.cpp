#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "engine/record/fields.h"
#include "engine/text/content.h"
#include "framework/gamedata/authored.h"
#include "game/gamedata/check.h"
#include "game/gamedata/quillan_game_models.h"
#include "support/folder.h"

namespace game {
namespace {

TEST(GameData, IsInOrder) {
    QuillanGameStaticModel data;
    EXPECT_TRUE(CheckGameData(data));
    CheckRecords(data);
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

/// The first who comes from there brings it.
TEST(GameData, WhatIsNewInADistrictStandsFirstThere) {
    QuillanGameStaticModel data;
    CheckGameData(data);
    std::set<std::pair<int, std::string>> known; // by city
    for (const auto& [id, district] : data.districts) {
        const auto isNew = [&](const std::string& crime) { return !known.contains({district.city, crime}); };
        EXPECT_EQ(isNew(district.crimeTypes.at(0)), std::ranges::any_of(district.crimeTypes, isNew)) << id;
        for (const std::string& crime : district.crimeTypes) known.emplace(district.city, crime);
    }
}

TEST(GameData, EachLevelOfAPieceOfFurnitureBringsSomething) {
    QuillanGameStaticModel data;
    CheckGameData(data);
    for (const auto& [id, zone] : data.zones) {
        if (zone.zoneType == "FileCabinet") continue; // room for files
        for (size_t level = 1; level < zone.moneyCost.size(); ++level) {
            const auto rises = [level](const auto& byLevel) {
                return level < byLevel.size() && byLevel[level] > byLevel[level - 1];
            };
            EXPECT_TRUE(rises(zone.moneyGenerated) || rises(zone.workerSpeedBonus) || rises(zone.maxWorkers) ||
                        rises(zone.energyGenerated) || rises(zone.techGenerated))
                << id << " " << level + 1;
        }
    }
}

TEST(GameData, ListsThatDontFitTogetherAreNamed) {
    QuillanGameStaticModel data;
    engine::ReadText(R"({"premiumResearches": {"BELL": {"max_level": 1, "bonus": [5], "fragmentsToLevelUp": [1],
                                                        "format": "+{0}%"}},
                         "spins": {"BOX": {"amount_by_rarity": [4]}},
                         "criminalCases": {"C9999_THEFT": {"type": "Theft"}, "C9999_FIGHT": {"type": "Fight"}},
                         "specialCriminals": {"PAM": {"type": "EventBoss", "subtype": "king", "criminal_type": "Theft",
                                                      "min_speed": 1, "max_speed": 2, "city_level": 9999},
                                              "IAN": {"type": "EventBoss", "subtype": "copyist",
                                                      "min_speed": 1, "max_speed": 2}},
                         "rotatingEvents": {"FAIR": {"boss": "PAM", "criminal_goals_count": [3], "rewards": ["", "", ""],
                                                     "goal_types": ["CONFESSIONS_THEFT", "CONFESSIONS_FIGHT", "ARREST"],
                                                     "goal_amounts": [1, 1, 3]}}})",
                     data);
    CheckRecords(data);
    EXPECT_EQ(engine::ReportedContentErrors(), 4)
        << "no bonus for level 1, no boss who looks like that, nobody there who fights, an arrest after two goals";
}

TEST(GameData, WhatNobodyCouldPlayWithIsNamed) {
    const std::pair<const char*, const char*> faults[] = {
        {"a card that is in no pack", R"({"premiumResearches": {"BELL": {"tier": 1, "bonus": [0]}}})"},
        {"a format for a second number", R"({"premiumResearches": {"BELL": {"format": "+{1}%", "bonus": [5]}}})"},
        {"a format without the number", R"({"premiumResearches": {"BELL": {"format": "faster", "bonus": [5]}}})"},
        {"an intern who stands still", R"({"people": {"C01_INTERN": {"type": "Intern", "max_speed": 2}}})"},
        {"a group of nobody", R"({"zones": {"C01_INTERNS": {"worker_type": "Intern"}}})"},
        {"a level without a price", R"({"zones": {"C01_INTERNS": {"max_level": 3, "money_cost": [5, 6]}}})"},
        {"a city from which nobody comes", R"({"cityLevels": {"CITY_01": {}}})"},
        {"a city that opens together with the first",
         R"({"cityLevels": {"CITY_01": {}, "CITY_02": {}},
             "districts": {"C01_DISTRICT_01": {"id": "C01_DISTRICT_01", "city": 1},
                           "C02_DISTRICT_01": {"id": "C02_DISTRICT_01", "city": 2}}})"},
        {"a boss who is never where the event is",
         R"({"specialCriminals": {"PAM": {"type": "EventBoss", "subtype": "king", "min_speed": 1, "max_speed": 2,
                                          "city_level": 4}},
             "rotatingEvents": {"FAIR": {"boss": "PAM", "criminal_goals_count": [0]}}})"},
    };
    for (const auto& [fault, records] : faults) {
        QuillanGameStaticModel data;
        data.spins.Set("BOX", {.amount_by_rarity = {4, 0}});
        engine::ReadText(records, data);
        CheckRecords(data);
        EXPECT_EQ(engine::ReportedContentErrors(), 1) << fault;
        engine::ForgetContentErrors();
    }
}

TEST(GameData, TheCheckFindsWhatIsWrong) {
    QuillanGameStaticModel data;
    const TestData folder;
    const auto write = [](const char* file, std::string_view text) {
        engine::WriteFile(engine::DataFolder() / file, text);
    };
    write("texts/EN/ZONES.json", R"({"DESK_NAME": "Desk"})");
    write("gamedata/references.txt",
          "zones type texts ZONES {A}_NAME\nzones worker_type table people {C}_{A}\n"
          "zones icon file icons/{}.svg\nzones:Desk crimes table people.type\nzones category one_of Work Rest\n");
    write("icons/b.svg", "");
    write("gamedata/people.json", R"({"C01_CLERK": {"id": "C01_CLERK", "type": "Clerk"}})");
    write("gamedata/zones.json",
          R"({"C01_A": {"id": "C01_A", "type": "Desk", "icon": "b", "worker_type": "Clerk", "crimes": ["Clerk"]},
                                     "C02_A": {"type": "Lamp", "icon": "b", "crimes": ["Theft"], "money_cost": null}})");
    CheckGameData(data);
    EXPECT_EQ(engine::ReportedContentErrors(), 1) << "no text for the lamp";

    engine::ForgetContentErrors();
    write("gamedata/zones.json", R"({"C02_A": {"type": "Desk", "icon": "b", "worker_type": "Clerk", "colour": 1},
                                     "C02_B": {"type": "Desk", "icon": "a", "crimes": ["Theft"], "category": "Wrok"},
                                     "C02_C": {"type": "Desk", "order": 1.5, "category": "Rest"}})");
    write("gamedata/tables.json", "{}");
    write("gamedata/vip.json", R"({"A": {"id": "B"}})");
    write("gamedata/people.json", R"({"C01_CLERK": {"type": "Clerk"}, "C01_CLERK": {"type": "Clerk"}})");
    CheckGameData(data);
    EXPECT_EQ(engine::ReportedContentErrors(), 10) << "no clerk in city 2, colour, no picture, no such crime, no such "
                                                      "category, half an order, no icon, no table of tables, another "
                                                      "id, a clerk twice";
}

TEST(GameData, OneModelAnswersUnderAllItsNames) {
    engine::Container container;
    engine::Installer::Run("GameDataInstaller", container);
    EXPECT_EQ(&container.Get<IGameStaticModel>(), &container.Get<QuillanGameStaticModel>());
    EXPECT_EQ(&container.Get<IGameDynamicModel>(), &container.Get<QuillanGameDynamicModel>());
}

TEST(GameData, RefusesNumbersThatItCouldNotAddUp) {
    for (const char* table : {R"("cityLevels": {"a": {"normal_steps_provides": 2147483647}})",
                              R"("cityLevels": {"a": {"special_steps_provides": -2147483648}})",
                              R"("zones": {"a": {"energy_generated": [1, 2147483647]}})",
                              R"("premiumResearches": {"a": {"fragmentsToLevelUp": [1, 2147483647]}})",
                              R"("rotatingEvents": {"a": {"criminal_goals_count": [1, 2147483647]}})",
                              R"("rotatingEventsRewards": {"a": {"type": "Gems", "amount": 2147483647}})"}) {
        QuillanGameStaticModel data;
        EXPECT_THROW(engine::ReadText(fmt::format("{{{}}}", table), data), engine::JsonError) << table;
    }
}

TEST(GameData, KnowsOlderWaysToSayThings) {
    QuillanGameStaticModel data;
    engine::ReadText(R"({"premiumResearches": {"a": {"prices": [[10.5, 11.5, 20.2]]}}, "cards": {"b": {}},
                         "zones": {"z": {"order": null, "money_consumed": null}}, "specialCriminals": {"c": {}}})",
                     data);
    ASSERT_EQ(data.cards.Size(), 1u);
    EXPECT_EQ(data.cards.Find("a")->fragmentsToLevelUp, (std::vector{10, 12, 20}));
    EXPECT_TRUE(data.zones.Find("z")->moneyConsumed.empty());
    EXPECT_EQ(data.specialCriminals.Find("c")->minProgressToDetect, 0.1f);
    EXPECT_EQ(data.specialCriminals.Find("c")->minTimeToDetect, 10);

    QuillanGameDynamicModel dynamic;
    engine::ReadText(R"({"rotatingEvent": {"id": "a", "finishTimestamp": 5000000000}})", dynamic);
    engine::ReadText(R"({"rotatingEvent": null})", dynamic);
    EXPECT_EQ(dynamic.rotatingEvent->finishTimestamp, 5000000000);
    engine::ReadText(R"({"rotatingEvent": {"id": "b"}})", dynamic);
    EXPECT_EQ(dynamic.rotatingEvent->finishTimestamp, 0) << "a new record";
}

} // namespace
} // namespace game
