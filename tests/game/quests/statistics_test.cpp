#include "game/quests/statistics.h"

#include "framework/server/connected.h"
#include "game/lessons/tutorial.h"
#include "game/quests/gameplay_events.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/goals.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

TEST(StatisticsTest, WhatWasSavedStaysAsItWasWhileTheGameCountsOn) {
    StatisticsSystem statistics;
    statistics.AddInt("X", 2);
    statistics.AddInt("X", 2);
    EXPECT_EQ(statistics.GetDouble("X"), 0) << "each kind of number has names of its own";
    const StatisticsSaveModel saved = statistics.Save();
    statistics.SetInt("X", 9);
    statistics.Clear();
    EXPECT_EQ(statistics.GetInt("X"), 0);
    statistics.Load(saved);
    EXPECT_EQ(statistics.GetInt("X"), 4);
}

struct Lesson final : engine::Object, ITutorialService {
    bool IsAnyTutorialRunning() const override { return true; }
    void OnGameplayEventOccurred(std::string_view event) override { heard.emplace_back(event); }
    EQuillanTutorial FindTutorialToStart() override { return EQuillanTutorial::Unknown; }
    bool TryStartAnyTutorial() override { return false; }
    bool TryStartMoneyRelatedTutorial() override { return false; }
    bool TryStartSpecialCriminalRelatedTutorial() override { return false; }
    std::vector<std::string> heard;
};

/// Two departments of the same type, with desks.
class StationStatisticsTest : public Connected {
protected:
    StationStatisticsTest() {
        for (const char* name : {"ZonesGameInstaller", "StatisticsGameInstaller", "CityModuleInstaller",
                                 "MoneyModuleInstaller", "ResourcesModuleInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<ITutorialService>().To(lesson);
        for (const auto& [type, maxLevel] : {std::pair{"Detectives", 1}, {"Desk", 3}}) {
            ZoneQuillanStaticModel zone;
            zone.zoneType = type;
            zone.maxLevel = maxLevel;
            data.zones.Set(type, zone);
        }
    }
    ZoneQuillanController& Add(const char* id, const char* type, int level, ZoneQuillanController* parent = nullptr) {
        ZoneQuillanController& zone = *container->Get<ZonesSystem>().Create(id, type);
        zone.model.level = level;
        if (parent) parent->hierarchy.Add(zone);
        return zone;
    }

    Lesson lesson;
    int Count(const char* id) { return container->Get<StatisticsSystem>().GetInt(id); }

    QuillanGameStaticModel& data = container->Get<QuillanGameStaticModel>();
};

TEST_F(StationStatisticsTest, FurnitureIsCountedInItsDepartmentAndComparedWithAllOfThatType) {
    auto& statistics = container->Get<GameplayStatisticsService>();
    auto &first = Add("FIRST", "Detectives", 1), &second = Add("SECOND", "Detectives", 1);
    auto& closed = Add("CLOSED", "Detectives", 0);
    Add("DESK_1", "Desk", 1, &first);
    const auto& desk = Add("DESK_2", "Desk", 2, &first);
    Add("DESK_3", "Desk", 3, &second);
    Add("DESK_4", "Desk", 3, &closed);
    Add("DESK_5", "Desk", 0, &first);
    statistics.OnZoneLevelUp(desk);
    statistics.OnZoneLevelUp(first);
    for (const auto& [id, expected] : {std::pair{"ZONE_LEVEL_DETECTIVES_DESK", 3},
                                       {"ZONE_QUANTITY_DETECTIVES_DESK", 2},
                                       {"ZONE_QUANTITY_LVL_1_DETECTIVES_DESK", 2},
                                       {"ZONE_QUANTITY_LVL_2_DETECTIVES_DESK", 1},
                                       {"ZONE_LEVEL_DETECTIVES", 1}})
        EXPECT_EQ(Count(id), expected) << id;
}

TEST_F(StationStatisticsTest, TheServerHearsOnceOfADepartmentAndOfItsCompletion) {
    auto& events = container->Get<GameplayEventsListener>();
    auto& goals = container->Get<GoalSystem>();
    auto& department = Add("ROOM", "Detectives", 1);
    const auto& desk = Add("ROOM_DESK_1", "Desk", 3, &department);
    auto& other = Add("ROOM_DESK_2", "Desk", 2, &department);
    events.OnZoneBuilt(department);
    events.OnZoneBuilt(desk);
    EXPECT_TRUE(goals.HasReached("ROOM_BUILT"));
    EXPECT_FALSE(goals.HasReached("ROOM_MAX_PROGRESS"));
    other.model.level = 3;
    events.OnZoneBuilt(other);
    EXPECT_TRUE(goals.HasReached("ROOM_MAX_PROGRESS"));
    EXPECT_FALSE(goals.Reach("ROOM_BUILT"));
    EXPECT_EQ(lesson.heard,
              (std::vector<std::string>{"ZONE_BUILT/ROOM", "ZONE_BUILT/ROOM_DESK_1", "ZONE_BUILT/ROOM_DESK_2"}));
}

TEST_F(StationStatisticsTest, GoalsAreDescribedByWhatTheyCount) {
    const auto& statistics = container->Get<GameplayStatisticsService>();
    for (const auto& [id, expected] :
         {std::pair{"ZONE_QUANTITY_LVL_3_RECEPTION_SEAT", "Raise 4 × Waiting seats to level\u00a03 (Reception)"},
          {"ZONE_QUANTITY_RECEPTION_SEAT", "Have 4 × Waiting seats (Reception)"},
          {"ZONE_LEVEL_RECEPTION_SEAT", "Raise Waiting seats to level\u00a04 (Reception)"},
          {"CRIMINAL_CASES_FINISHED_THEFT", "Lock up 4 culprits (Theft)"},
          {"CRIMINAL_CASES_FINISHED_ANY", "Lock up 4 culprits (any crime)"},
          {"INTERROGATIONS_ANY", "Interrogations to hold: 4"},
          {"CONFESSIONS_THEFT", "Confessions in Interrogation: 4 (Theft)"}})
        EXPECT_EQ(statistics.GenerateStatisticRelatedGoalDescription(id, 4), expected) << id;
}

} // namespace
} // namespace game
