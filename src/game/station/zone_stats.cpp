#include "game/station/zone_stats.h"

#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/people/workers/worker.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

// Between two cases, in real seconds
constexpr float RECEPTION_NON_WORKING_TIME = 10;
constexpr float INVESTIGATION_NON_WORKING_TIME = 32;
constexpr float ARREST_NON_WORKING_TIME = 90;
constexpr float INTERROGATORS_NOT_WORKING_TIME = 25;
constexpr float INTERNS_TRIP_TIME = 25; // all that they do is walk

} // namespace

float ZoneGameplayStatsService::CalculateProcessMeanTime(const ZoneQuillanController& zone) const {
    switch (zone.model.department.purpose) {
        case Purpose::Visits:
        case Purpose::Calls:
            return GetDurationByJob(zone, RECEPTION_NON_WORKING_TIME);
        case Purpose::Interrogation:
            return GetDurationByJob(zone, INTERROGATORS_NOT_WORKING_TIME);
        case Purpose::Errands:
            return INTERNS_TRIP_TIME;
        case Purpose::Investigation:
            return GetDurationByCriminalCase(zone, INVESTIGATION_NON_WORKING_TIME);
        case Purpose::Arrest:
            return GetDurationByCriminalCase(zone, ARREST_NON_WORKING_TIME);
        default:
            return 0;
    }
}

/// Of as many places as the staff fills, the first ones first.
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
                                                          float nonWorkingTime) const {
    int types = 0;
    float sum = nonWorkingTime; // once, however many types there are
    for (const CriminalCaseType type : zone.model.criminalCasesTypesProcessed) {
        const CriminalCaseStaticModel* record = _criminalCasesSystem->FindStaticModel(type);
        if (!record) continue;
        sum += record->durationPerLevel * static_cast<float>(record->level);
        ++types;
    }
    return types > 0 ? sum / static_cast<float>(types) : 0;
}

float ZoneGameplayStatsService::CalculateProcessedCasesPerHour(const ZoneQuillanController& zone) const {
    const float meanTime = CalculateProcessMeanTime(zone);
    if (meanTime <= 0) return 0;
    const auto hour = static_cast<float>(_timeService->ConvertUnifiedDurationToRealSeconds(TimeService::UNIFIED_HOUR));
    float cases = 0;
    for (int group = 0; group < zone.workers.WorkerGroupsHired(); ++group)
        if (const WorkerController* first = zone.workers.GetWorkerByIndex(group * zone.workers.GroupSize()))
            cases += hour / (meanTime / first->Speed.WorkSpeedFactor());
    return cases;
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
