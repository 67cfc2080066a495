#pragma once

#include <fmt/format.h>

#include "game/events/rotating_events.h"
#include "game/save/game_save_model.h"
#include "game/save/save_model_generator.h"

/// A made-up game after weeks of play, for whoever measures or breaks saving.
namespace game {

inline std::unique_ptr<ZoneQuillanSaveModel> LateZone(int number) {
    std::unique_ptr<ZoneQuillanSaveModel> zone;
    if (number % 10 == 0) {
        auto cell = std::make_unique<ZoneCellSaveModel>();
        for (int i = 0; i < 6; ++i)
            cell->criminals.push_back({"C01_CRIMINAL_THEFT", CriminalCaseSaveModel{"Theft", {{1, "Zone_12"}}}, 130});
        zone = std::move(cell);
    } else if (number % 25 == 1) {
        auto room = std::make_unique<ZoneInterrogationSaveModel>();
        room->generatedMoney = 1234.5;
        zone = std::move(room);
    } else {
        zone = std::make_unique<ZoneQuillanSaveModel>();
        if (number % 4 == 0)
            for (int i = 0; i < 5; ++i) zone->criminalCases.push_back({"Forgery", {{1, "Zone_3"}, {2, "Zone_17"}}});
    }
    zone->id = fmt::format("Zone_{}", number);
    zone->templateId = fmt::format("C01_FILE_CABINET_{:02}", number % 40);
    zone->level = number % 11;
    zone->hiredWorkersCount = number % 3;
    if (number % 30 == 2) zone->buildJob = BuildJobSaveModel{40, 12.5f, 0};
    return zone;
}

inline std::shared_ptr<CitySaveModel> LateCity(int level, int zones) {
    auto city = std::make_shared<CitySaveModel>();
    city->level = level;
    city->timeLastPlay = 1767225600 + level;
    city->money = {.currentMoney = 1e6 + 0.25, .moneyGeneratedAllTime = 1e9, .moneySpentAllTime = -1e8, .balance = 42};
    city->progress = 0.1f;
    city->isVisited = city->isUnlocked = true;
    for (int i = 0; i < zones; ++i) city->zones.push_back(LateZone(i));
    city->quests.emplace();
    for (int i = 1; i <= 10; ++i) {
        city->cityDistricts.push_back({fmt::format("C{:02}_DISTRICT_{:02}", level, i), i});
        city->specialCriminals.push_back({.id = fmt::format("C{:02}_CRIMINAL_{}", level, i), .isRevealed = true});
    }
    for (int i = 0; i < 60; ++i) city->statistics.intValues[fmt::format("CASES_FINISHED_{}", i)] = i;
    city->criminalCasesUnlocked["THEFT"] = 1767225000;
    return city;
}

struct LivingCity : ISavedCity {
    LivingCity(int level, int zones) : level(level), zones(zones) {}
    int Level() const override { return level; }
    bool IsVisited() const override { return true; }
    bool IsUnlocked() const override { return true; }
    bool IsCompleted() const override { return isCompleted; }
    std::shared_ptr<CitySaveModel> Save() override { return LateCity(level, zones); }

    int level, zones;
    bool isCompleted = false;
};

/// The features of a running game, as far as saving asks. The first city is played.
struct LateGame : engine::Object, ISavedCities, ISavedIncomeBonus {
    ISavedCity* CurrentCity() const override { return current; }
    ISavedCity* CityToLoad() const override { return target; }
    ISavedCity* FindCity(int level) const override { return second.level == level ? &second : nullptr; }
    std::vector<ISavedCity*> AllCities() const override { return {&second}; }
    float BonusSecondsRemaining() const override { return 12.5f; }

    LivingCity first{1, 200};
    mutable LivingCity second{2, 200};
    ISavedCity* current = &first;
    ISavedCity* target = nullptr;
};

/// Notes what it hears; a loaded game by its time.
struct SaveListener : engine::Object, ISaveEventsListener {
    void OnSaveDataLoadFinished(const GameSaveModel& model) override { heard.push_back(std::to_string(model.time)); }
    void OnSaveDataLoadFailed() override { heard.push_back("new game"); }
    void OnSaveDataOutOfReach() override { heard.push_back("out of reach"); }
    void OnSaveDataSaveFinished() override { heard.push_back("saved"); }
    void OnSaveDataSaveFailed() override { heard.push_back("not saved"); }
    std::vector<std::string> heard;
};

struct LateEvent : engine::Object, IRotatingEventsService {
    const RotatingEventController* CurrentEvent() const override { return nullptr; }
    bool HasEvent() const override { return true; }
    bool IsEventActive() const override { return true; }
    bool IsTooLateHere() const override { return false; }
    bool HasEventMasterKey() const override { return false; }
    void Load(ISaveService&) override {}
    RotatingEventSaveModel Save() const override { return {"HARBOUR-12", {"event_pack"}, nullptr}; }
    void OnBroughtHome() override {}
};

} // namespace game
