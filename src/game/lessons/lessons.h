#pragma once

#include "engine/machine/machine.h"
#include "game/lessons/tutorial.h"

namespace game {

class CityDistrictController;
class CitySystem;
class CriminalCasesSystem;
class MoneyService;
class ProgressService;
class QuillanUISystem;
class SpecialCriminalMenu;
class SpecialCriminalSystem;
class StatisticsSystem;
class VehiclesSystem;
class ZonesSystem;

/// When each lesson is due, when nobody needs it any more, and what its machine has to know. All but the last two are
/// for the first city.
class Lessons final : public engine::Object {
public:
    bool ShouldStart(EQuillanTutorial id) const;
    /// Its goal is met, or the player is beyond the city that it is for.
    bool ShouldBeCompleted(EQuillanTutorial id) const;
    void SetVariables(EQuillanTutorial id, engine::Machine& machine) const;

private:
    struct Lesson;
    static const Lesson& Find(EQuillanTutorial id);

    bool HasStaff(std::string_view zoneId) const;
    bool HasClerkOrFile() const;
    bool HasDetective() const { return HasStaff("C01_DETECTIVES"); }
    bool HasIntern() const { return HasStaff("C01_INTERNS"); }
    bool HasOfficer() const { return HasStaff("C01_URBAN_SECURITY"); }
    bool HasFinishedCase() const;
    /// The first one that is bought; null if there is none.
    const CityDistrictController* FindDistrict() const;
    bool CanBuyDistrict() const;
    bool HasDistrict() const;
    bool CanReveal() const;
    bool HasRevealed() const;
    bool CanUnlockCity() const;
    bool HasVisitedCity() const;

    void ShowReception(engine::Machine& machine) const;
    void ShowDetectives(engine::Machine& machine) const;
    void ShowInterns(engine::Machine& machine) const;
    void ShowStudy(engine::Machine& machine) const;
    void ShowOfficers(engine::Machine& machine) const;
    void ShowArrest(engine::Machine& machine) const;
    void ShowPrice(engine::Machine& machine) const;
    void ShowCity(engine::Machine& machine) const;

    void SetZone(engine::Machine& machine, const std::string& zoneId) const;
    void SetFirstWorker(engine::Machine& machine, std::string_view name, std::string_view zoneId) const;
    /// Whether such an element stands in the department already.
    void SetBuilt(engine::Machine& machine, std::string_view name, std::string_view zoneId,
                  std::string_view templateId) const;
    /// So that there is something to see.
    void EnsureCriminalCaseExistsInZone(std::string_view zoneId) const;

    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<StatisticsSystem> _statisticsSystem;
    engine::Injected<SpecialCriminalSystem> _specialCriminals;
    engine::Injected<SpecialCriminalMenu> _specialCriminalMenu;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
    engine::Injected<QuillanUISystem> _uiSystem;
};

} // namespace game
