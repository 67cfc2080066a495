#include "game/cases/citizen_reports.h"

#include "engine/base/random.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

bool Calls(const CityDistrictModel& district, int now) {
    const auto interval = TimeService::CalculateInterval(district.GetCallsPerDay());
    return district.IsUnlocked() && !district.criminalCaseTypes.empty() && interval &&
           TimeService::CalculateDuration(district.LastCallGameTime, now) >= *interval;
}

} // namespace

void CitizenReportsService::Tick(float) {
    std::erase_if(reportsInScene, [](const auto& report) { return report->IsProcessed; });
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return;
    for (const auto& district : city->districts.Districts()) {
        if (!Calls(district->model, _timeService->GameTime())) continue;
        const auto isAvailable = [](const auto& desk) { return desk.IsBuilt() && desk.IsAvailable(); };
        auto* desk = _zonesSystem->FindFirst<ZoneCitizenReportsDeskController>(isAvailable);
        if (!desk) return; // they go on trying
        Create(*district, *desk);
    }
}

void CitizenReportsService::Create(CityDistrictController& district, ZoneCitizenReportsDeskController& desk) {
    const CriminalCaseType type = *engine::Random::The().Any(district.model.criminalCaseTypes);
    desk.AssociateCitizenReport(*reportsInScene.emplace_back(engine::MakeOwned<CitizenReport>(type)));
    district.model.LastCallGameTime = _timeService->GameTime();
}

} // namespace game
