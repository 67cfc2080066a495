#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/record/fields.h"
#include "framework/gamedata/dynamic_records.h"

/// What is kept of a city. Members are named as in the saved document. A member that an older document lacks keeps the
/// value that it has here. Times are seconds since 1970; durations of the game clock are hour × 100 + minute.
///
/// Headers of features only declare these records, so that a new member compiles few files.
namespace game {

struct MoneySaveModel {
    double currentMoney = 0;
    double moneyGeneratedAllTime = 0;
    double moneySpentAllTime = 0; ///< never above 0
    double balance = 0;           ///< of a game hour
    void List(engine::Fields& f);
};

struct StatisticsSaveModel {
    engine::OrderedMap<std::string, int> intValues;
    engine::OrderedMap<std::string, double> doubleValues;
    engine::OrderedMap<std::string, float> floatValues;
    void List(engine::Fields& f);
};

struct CityDistrictSaveModel {
    std::string id;
    int level = 0;
    void List(engine::Fields& f);
};

struct SpecialCriminalSaveModel {
    std::string id;
    std::string staticModelId; ///< the same
    bool isRevealed = false;
    bool isArrested = false;
    bool isDetected = false;
    engine::OrderedMap<std::string, bool> questsClaimed; ///< by quest
    void List(engine::Fields& f);
};

struct CriminalCaseSaveModel {
    std::string type;                                            ///< a CriminalCaseType's name
    engine::OrderedMap<int, std::string> processedLevelsByZones; ///< from 1 on; the zone that did each
    void List(engine::Fields& f);
};

struct CriminalSaveModel {
    std::string staticModelId;
    std::optional<CriminalCaseSaveModel> criminalCase;
    int sentenceRemainingTime = 0; ///< of the game clock
    void List(engine::Fields& f);
};

/// A level that is being built. Seconds at the lowest speed.
struct BuildJobSaveModel {
    float duration = 0;
    float timeElapsed = 0;
    int speedLevel = 0;
    void List(engine::Fields& f);
    bool operator==(const BuildJobSaveModel&) const = default;
};

struct ZoneSaveModel : engine::Record {
    std::string id;
    std::string templateId;
    int level = 0; ///< without the one that is being built
    std::optional<BuildJobSaveModel> buildJob;
    void List(engine::Fields& f) override;
};

struct ZoneQuillanSaveModel : ZoneSaveModel {
    int hiredWorkersCount = 0;
    std::vector<CriminalCaseSaveModel> criminalCases; ///< in the order in which they were stored
    void List(engine::Fields& f) override;
    virtual std::unique_ptr<ZoneQuillanSaveModel> Copy() const { return std::make_unique<ZoneQuillanSaveModel>(*this); }
};

struct ZoneCellSaveModel final : ZoneQuillanSaveModel {
    std::vector<CriminalSaveModel> criminals;
    void List(engine::Fields& f) override;
    std::unique_ptr<ZoneQuillanSaveModel> Copy() const override { return std::make_unique<ZoneCellSaveModel>(*this); }
};

struct ZoneInterrogationSaveModel final : ZoneQuillanSaveModel {
    bool hasConfession = false; ///< always false; `crime` tells
    std::string crime;          ///< of whoever waits there to be heard, a CriminalCaseType's name
    double generatedMoney = 0;  ///< not collected yet
    void List(engine::Fields& f) override;
    std::unique_ptr<ZoneQuillanSaveModel> Copy() const override {
        return std::make_unique<ZoneInterrogationSaveModel>(*this);
    }
};

struct CitySaveModel final : engine::Record {
    int level = 0;
    int64_t timeLastPlay = 0;
    MoneySaveModel money;
    float progress = 0; ///< 0 to 1
    bool isCompleted = false;
    bool isVisited = false;
    bool isUnlocked = false;
    std::vector<std::unique_ptr<ZoneQuillanSaveModel>> zones;
    std::optional<QuestSaveModels> quests; ///< always none: GameSaveModel has them
    std::vector<CityDistrictSaveModel> cityDistricts;
    std::vector<SpecialCriminalSaveModel> specialCriminals;
    StatisticsSaveModel statistics;
    engine::OrderedMap<std::string, int64_t> criminalCasesUnlocked; ///< since when, by crime
    void List(engine::Fields& f) override;
};

} // namespace game
