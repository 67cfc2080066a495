#include "game/save/city_records.h"

namespace game {

using engine::OmitZero;

const engine::RecordType types[] = {
    engine::RecordType::Of<ZoneCellSaveModel>("ZoneCellSaveModel"),
    engine::RecordType::Of<ZoneInterrogationSaveModel>("ZoneInterrogationSaveModel"),
};

void MoneySaveModel::List(engine::Fields& f) {
    f("currentMoney", currentMoney)("moneyGeneratedAllTime", moneyGeneratedAllTime);
    f("moneySpentAllTime", moneySpentAllTime)("balance", balance);
}

void StatisticsSaveModel::List(engine::Fields& f) {
    f("intValues", intValues)("doubleValues", doubleValues)("floatValues", floatValues);
}

void CityDistrictSaveModel::List(engine::Fields& f) {
    f("id", id)("level", level);
}

void SpecialCriminalSaveModel::List(engine::Fields& f) {
    f("id", id)("staticModelId", staticModelId)("isRevealed", isRevealed)("isArrested", isArrested);
    f("isDetected", isDetected)("questsClaimed", questsClaimed);
}

void CriminalCaseSaveModel::List(engine::Fields& f) {
    f("type", type)("processedLevelsByZones", processedLevelsByZones);
}

void CriminalSaveModel::List(engine::Fields& f) {
    f("staticModelId", staticModelId)("criminalCase", criminalCase)("sentenceRemainingTime", sentenceRemainingTime);
}

void BuildJobSaveModel::List(engine::Fields& f) {
    f("duration", duration)("timeElapsed", timeElapsed)("speedLevel", speedLevel);
}

void ZoneSaveModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("level", level)("buildJob", buildJob, OmitZero);
}

void ZoneQuillanSaveModel::List(engine::Fields& f) {
    ZoneSaveModel::List(f);
    f("hiredWorkersCount", hiredWorkersCount, OmitZero)("criminalCases", criminalCases, OmitZero);
}

void ZoneCellSaveModel::List(engine::Fields& f) {
    ZoneQuillanSaveModel::List(f);
    f("criminals", criminals);
}

void ZoneInterrogationSaveModel::List(engine::Fields& f) {
    ZoneQuillanSaveModel::List(f);
    f("hasConfession", hasConfession)("crime", crime, OmitZero)("generatedMoney", generatedMoney);
}

void CitySaveModel::List(engine::Fields& f) {
    f("level", level)("timeLastPlay", timeLastPlay)("money", money)("progress", progress, OmitZero);
    f("isCompleted", isCompleted)("isVisited", isVisited)("isUnlocked", isUnlocked)("zones", zones)("quests", quests);
    f("cityDistricts", cityDistricts)("specialCriminals", specialCriminals)("statistics", statistics);
    f("criminalCasesUnlocked", criminalCasesUnlocked);
}

} // namespace game
