#pragma once

#include "engine/inject/container.h"

namespace game {

class CitySystem;
class CriminalCasesSystem;
class ZoneQuillanController;
struct ITimeService;

/// How much a department gets done. What its staff does between two cases, walking above all, is reckoned with the same
/// time for everybody.
class ZoneGameplayStatsService final : public engine::Object {
public:
    /// Real seconds for a case; 0 if nobody has a place there.
    float CalculateProcessMeanTime(const ZoneQuillanController& zone) const;
    /// A game hour, by all who work there.
    float CalculateProcessedCasesPerHour(const ZoneQuillanController& zone) const;
    /// Who comes from outside, visitors or callers, in a game hour; 0 where the station's own staff brings the files.
    float CalculateArrivalsPerHour(const ZoneQuillanController& zone) const;

private:
    static float GetDurationByJob(const ZoneQuillanController& zone, float nonWorkingTime);
    float GetDurationByCriminalCase(const ZoneQuillanController& zone, float nonWorkingTime) const;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<ITimeService> _timeService;
};

} // namespace game
