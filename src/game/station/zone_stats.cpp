#include "game/station/zone_stats.h"

#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/people/workers/worker.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

// Between two cases, in real seconds: as long as busy stations take for it, on average over all cities
constexpr float RECEPTION_NON_WORKING_TIME = 12;
constexpr float CALLS_NON_WORKING_TIME = 5;
constexpr float INVESTIGATION_NON_WORKING_TIME = 15;
constexpr float ARREST_NON_WORKING_TIME = 50;
constexpr float INTERROGATORS_NOT_WORKING_TIME = 25;
constexpr float INTERNS_NON_WORKING_TIME = 2;
constexpr float INTERNS_TRIP_TIME = 4; // with one of their two files; walking is their work

} // namespace

float ZoneGameplayStatsService::CalculateProcessMeanTime(const ZoneQuillanController& zone, float speed) const {
    const auto time = [speed](float work, float nonWorkingTime) {
        return work > 0 ? work / speed + nonWorkingTime : 0;
    };
    const auto study = [](const CriminalCaseStaticModel& record) { return record.durationPerLevel; };
    const auto arrest = [](const CriminalCaseStaticModel& record) {
        return record.arrestDuration * static_cast<float>(record.level);
    };
    switch (zone.model.department.purpose) {
        case Purpose::Visits:
            return time(GetDurationByJob(zone, 0), RECEPTION_NON_WORKING_TIME);
        case Purpose::Calls:
            return time(GetDurationByJob(zone, 0), CALLS_NON_WORKING_TIME);
        case Purpose::Interrogation:
            return time(GetDurationByJob(zone, 0), INTERROGATORS_NOT_WORKING_TIME);
        case Purpose::Errands:
            return time(INTERNS_TRIP_TIME, INTERNS_NON_WORKING_TIME);
        case Purpose::Investigation: // the next level is studied elsewhere
            return time(GetDurationByCriminalCase(zone, study, 0), INVESTIGATION_NON_WORKING_TIME);
        case Purpose::Arrest:
            return time(GetDurationByCriminalCase(zone, arrest, 0), ARREST_NON_WORKING_TIME);
        default:
            return 0;
    }
}

float ZoneGameplayStatsService::CalculateMeanTimeAway(const ZoneQuillanController& zone) const {
    const auto study = [](const CriminalCaseStaticModel& record) {
        return record.durationPerLevel * static_cast<float>(record.level);
    };
    switch (zone.model.department.purpose) {
        case Purpose::Visits:
        case Purpose::Calls:
            return GetDurationByJob(zone, 10);
        case Purpose::Interrogation:
            return GetDurationByJob(zone, 25);
        case Purpose::Investigation:
            return GetDurationByCriminalCase(zone, study, 32);
        case Purpose::Arrest:
            return GetDurationByCriminalCase(zone, study, 90);
        default:
            return 0;
    }
}

/// The mean of about as many places as the staff fills, beginning with the first.
float ZoneGameplayStatsService::GetDurationByJob(const ZoneQuillanController& zone, float nonWorkingTime) {
    int groupsLeft = zone.workers.WorkerGroupsHired(), places = 0;
    float sum = 0;
    for (const ZoneQuillanController* place : zone.hierarchy.Children()) {
        if (groupsLeft == 0 || !place->IsBuilt()) continue;
        const int taken = place->model.GetWorkersCapacity(place->model.level);
        if (groupsLeft >= taken) groupsLeft -= taken;
        sum += place->model.GetJobDuration(place->model.level) + nonWorkingTime;
        ++places;
    }
    return places > 0 ? sum / static_cast<float>(places) : 0;
}

float ZoneGameplayStatsService::GetDurationByCriminalCase(const ZoneQuillanController& zone,
                                                          float (*durationOf)(const CriminalCaseStaticModel&),
                                                          float once) const {
    int types = 0;
    float sum = once;
    for (const CriminalCaseType type : zone.model.criminalCasesTypesProcessed) {
        const CriminalCaseStaticModel* record = _criminalCasesSystem->FindStaticModel(type);
        if (!record) continue;
        sum += durationOf(*record);
        ++types;
    }
    return types > 0 ? sum / static_cast<float>(types) : 0;
}

template <class MeanTime>
float ZoneGameplayStatsService::CalculateCasesPerHour(const ZoneQuillanController& zone, MeanTime&& meanTime) const {
    const auto hour = static_cast<float>(_timeService->ConvertUnifiedDurationToRealSeconds(TimeService::UNIFIED_HOUR));
    float cases = 0;
    for (int group = 0; group < zone.workers.WorkerGroupsHired(); ++group) {
        const WorkerController* first = zone.workers.GetWorkerByIndex(group * zone.workers.GroupSize());
        const float time = first ? meanTime(first->Speed.WorkSpeedFactor()) : 0;
        if (time > 0) cases += hour / time;
    }
    return cases;
}

float ZoneGameplayStatsService::CalculateProcessedCasesPerHour(const ZoneQuillanController& zone) const {
    const float fromCards = zone.IsFor(Purpose::Visits) ? _cardsSystem->SumBonuses("RECEPTION_SPEED") / 100 : 0;
    return CalculateCasesPerHour(zone, [&](float speed) { return CalculateProcessMeanTime(zone, speed + fromCards); });
}

float ZoneGameplayStatsService::CalculateCasesPerHourAway(const ZoneQuillanController& zone) const {
    return CalculateCasesPerHour(zone, [time = CalculateMeanTimeAway(zone)](float speed) { return time / speed; });
}

float ZoneGameplayStatsService::CalculateArrivalsPerHour(const ZoneQuillanController& zone) const {
    constexpr float hoursInDay = 24;
    const bool areCalls = zone.IsFor(Purpose::Calls);
    float perDay = 0;
    if (!areCalls && !zone.IsFor(Purpose::Visits)) return perDay;
    for (const auto& district : _citySystem->CurrentCity()->districts.Districts()) {
        const CityDistrictModel& model = district->model;
        if (model.IsUnlocked()) perDay += areCalls ? model.GetCallsPerDay() : model.GetCitizensPerDay(model.level);
    }
    return perDay / hoursInDay;
}

} // namespace game
