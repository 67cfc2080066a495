#pragma once

#include "game/city/city_events.h"

/// How far the player got. A city's progress grows with its zones, its districts and the special criminals caught
/// there; it gives steps, and the steps of all cities unlock further cities.
namespace game {

class CityController;
class CityProgressCalculatorService;
class CitySystem;
class ProgressService;
class SpecialCriminalSystem;
class ZoneQuillanController;
struct CityStaticModel;
struct ISaveService;

class CityProgressSubController {
public:
    explicit CityProgressSubController(CityController& city) : city(city) {}

    float Progress() const { return _progress; } ///< 0 to 1, as of the last Refresh
    bool IsCompleted() const;
    bool IsUnlocked() const; ///< a visited city is
    bool IsVisited() const;

    int NormalStepsUnlocked() const;
    int MaxNormalSteps() const;
    int NormalStepsRequired() const;  ///< of all cities, to unlock this one
    int SpecialStepsUnlocked() const; ///< 0 until the city is completed
    int MaxSpecialSteps() const;
    int SpecialStepsRequired() const;

    /// Tells the HUD and the city's exterior if it changed.
    void Refresh();
    void Unlock();
    void Visit();
    /// Not the last city that is still open.
    bool CanBeCompleted() const;
    void Complete();

private:
    float Calculate() const;

    CityController& city;
    float _progress = 0;
    engine::Injected<CityEventsListener> _listener;
    engine::Injected<CityProgressCalculatorService> _progressCalculator;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ISaveService> _saveService;
};

/// Measures the city that is played.
class CityProgressCalculatorService final : public engine::Object {
public:
    /// 0 to 1.
    float CalculateCityProgress() const;
    /// How far a department's elements are, 0 to 1.
    float CalculateZoneProgress(const ZoneQuillanController& zone) const;
    /// What part of a step an arrest brings; 0 where there are none.
    float StepsOfArrest() const;
    /// The same of a district's next level.
    float StepsOfDistrictLevel() const;

private:
    float StepsOf(int CityStaticModel::* weight, int64_t parts) const;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
};

/// The steps of all cities.
class ProgressService final : public engine::Object, public CityPart<ProgressService> {
public:
    // As of the last RefreshProgress

    int NormalStepsUnlocked() const { return _normalStepsUnlocked; }
    int MaxNormalSteps() const { return _maxNormalSteps; }
    int SpecialStepsUnlocked() const { return _specialStepsUnlocked; }
    int MaxSpecialSteps() const { return _maxSpecialSteps; }

    void Initialize();
    void OnCityReady(CityController&, const CitySaveModel*) override { RefreshProgress(); }
    /// To be called when something was built, expanded or completed.
    void RefreshProgress();
    int CalculateNormalStepsUnlocked(int cityLevel) const;
    int CalculateSpecialStepsUnlocked(int cityLevel) const;
    bool IsUnlocked(int cityLevel) const;
    /// There are enough steps for it.
    bool CanBeUnlocked(int cityLevel) const;
    /// The first that isn't unlocked yet; null if all are.
    const CityController* NextCity() const;
    /// All that the next city lacks is a badge, and completing a city that is full would bring it.
    bool IsCompletingDue() const;

private:
    int _normalStepsUnlocked = 0, _maxNormalSteps = 0;
    int _specialStepsUnlocked = 0, _maxSpecialSteps = 0;
    engine::Injected<CitySystem> _citySystem;
};

} // namespace game
