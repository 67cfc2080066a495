#pragma once

#include "engine/inject/container.h"

namespace game {

class CitySystem;
class CriminalCasesSystem;
class ZoneQuillanController;
struct CriminalCaseStaticModel;
struct ICardsSystem;
struct ITimeService;

/// How much a department gets done. What its staff does between two cases, walking above all, counts as the same time
/// for everybody.
class ZoneGameplayStatsService final : public engine::Object {
public:
    /// Real seconds for a case, by somebody who works that fast; 0 where none is dealt with.
    float CalculateProcessMeanTime(const ZoneQuillanController& zone, float speed) const;
    /// In a game hour, by all who work there, as long as there is enough to do.
    float CalculateProcessedCasesPerHour(const ZoneQuillanController& zone) const;
    /// What an absence counts in place of that. It is rough: what absences pay is balanced for these very numbers.
    float CalculateCasesPerHourAway(const ZoneQuillanController& zone) const;
    /// Who comes from outside, visitors or callers, in a game hour; 0 where the station's own staff brings the files.
    float CalculateArrivalsPerHour(const ZoneQuillanController& zone) const;

private:
    float CalculateMeanTimeAway(const ZoneQuillanController& zone) const;
    template <class MeanTime>
    float CalculateCasesPerHour(const ZoneQuillanController& zone, MeanTime&& meanTime) const;
    static float GetDurationByJob(const ZoneQuillanController& zone, float nonWorkingTime);
    /// The mean of all crimes that it deals with. `once` is added to their sum, not to each.
    float GetDurationByCriminalCase(const ZoneQuillanController& zone,
                                    float (*durationOf)(const CriminalCaseStaticModel&), float once) const;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<ICardsSystem> _cardsSystem;
};

} // namespace game
