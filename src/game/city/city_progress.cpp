#include "game/city/city_progress.h"

#include <algorithm>
#include <ranges>

#include "game/city/city_events.h"
#include "game/city/city_system.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/station/zone_controller.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

/// How much of the whole is there, 0 to 1.
float Share(int64_t part, int64_t whole) {
    return whole <= 0 ? 0 : std::clamp(static_cast<float>(part) / static_cast<float>(whole), 0.0f, 1.0f);
}

/// How far zones are on the way to their highest levels.
template <class Zones>
float ShareOfLevels(const Zones& zones) {
    int64_t levels = 0, maxLevels = 0;
    for (const ZoneQuillanController* zone : zones) {
        levels += zone->model.level;
        maxLevels += zone->MaxLevel();
    }
    return Share(levels, maxLevels);
}

} // namespace

// A city

bool CityProgressSubController::IsCompleted() const {
    return city.model.isCompleted;
}
bool CityProgressSubController::IsUnlocked() const {
    return city.model.isUnlocked || IsVisited();
}
bool CityProgressSubController::IsVisited() const {
    return city.model.isVisited;
}

int CityProgressSubController::NormalStepsUnlocked() const {
    return static_cast<int>(_progress * static_cast<float>(MaxNormalSteps()));
}
int CityProgressSubController::MaxNormalSteps() const {
    return city.model.staticModel.normalStepsProvides;
}
int CityProgressSubController::NormalStepsRequired() const {
    return city.model.staticModel.normalStepsRequired;
}
int CityProgressSubController::SpecialStepsUnlocked() const {
    return IsCompleted() ? static_cast<int>(_progress * static_cast<float>(MaxSpecialSteps())) : 0;
}
int CityProgressSubController::MaxSpecialSteps() const {
    return city.model.staticModel.specialStepsProvides;
}
int CityProgressSubController::SpecialStepsRequired() const {
    return city.model.staticModel.specialStepsRequired;
}

void CityProgressSubController::Refresh() {
    const float progress = Calculate();
    if (std::exchange(_progress, progress) != progress) _listener->OnCityProgressChanged(city);
}

float CityProgressSubController::Calculate() const {
    if (city.scene.IsLoaded()) return _progressCalculator->CalculateCityProgress();
    const CitySaveModel* saved = _saveService->SaveModel().GetCitySaveModel(city.model.level);
    return saved ? std::clamp(saved->progress, 0.0f, 1.0f) : 0;
}

void CityProgressSubController::Unlock() {
    city.model.isUnlocked = true;
}
void CityProgressSubController::Visit() {
    Unlock();
    city.model.isVisited = true;
}

bool CityProgressSubController::CanBeCompleted() const {
    const auto isOpen = [](const auto& other) { return !other->IsEventCity() && !other->IsCompleted(); };
    return !city.IsEventCity() && std::ranges::count_if(_citySystem->Cities(), isOpen) >= 2 &&
           NormalStepsUnlocked() == MaxNormalSteps();
}

void CityProgressSubController::Complete() {
    city.model.isCompleted = true;
    _progressService->RefreshProgress();
}

// The city that is played

float CityProgressCalculatorService::CalculateCityProgress() const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return 0;
    int64_t districtLevels = 0, maxDistrictLevels = 0;
    for (const auto& district : city->districts.Districts()) {
        districtLevels += district->model.level;
        maxDistrictLevels += district->model.MaxLevel();
    }
    const auto criminals = _specialCriminalSystem->All();
    const auto arrested = std::ranges::count_if(criminals, &SpecialCriminalController::IsArrested);
    const CityStaticModel& record = city->model.staticModel;
    if (record.AllWeights() <= 0) return 0;
    const float progress =
        ShareOfLevels(city->zones.Zones()) * static_cast<float>(record.zonesWeight) +
        Share(arrested, static_cast<int64_t>(criminals.size())) * static_cast<float>(record.criminalsWeight) +
        Share(districtLevels, maxDistrictLevels) * static_cast<float>(record.districtsWeight);
    return std::clamp(progress / static_cast<float>(record.AllWeights()), 0.0f, 1.0f);
}

float CityProgressCalculatorService::CalculateZoneProgress(const ZoneQuillanController& zone) const {
    return ShareOfLevels(zone.hierarchy.Children());
}

float CityProgressCalculatorService::StepsOfArrest() const {
    return StepsOf(&CityStaticModel::criminalsWeight, std::ssize(_specialCriminalSystem->All()));
}

float CityProgressCalculatorService::StepsOfDistrictLevel() const {
    int64_t levels = 0;
    if (const CityController* city = _citySystem->CurrentCity())
        for (const auto& district : city->districts.Districts()) levels += district->model.MaxLevel();
    return StepsOf(&CityStaticModel::districtsWeight, levels);
}

/// One of so many equal parts of what that weight stands for.
float CityProgressCalculatorService::StepsOf(int CityStaticModel::* weight, int64_t parts) const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city || parts == 0 || city->model.staticModel.AllWeights() <= 0) return 0;
    const CityStaticModel& record = city->model.staticModel;
    return static_cast<float>(int64_t{record.normalStepsProvides} * record.*weight) /
           static_cast<float>(record.AllWeights() * parts);
}

// All cities

void ProgressService::Initialize() {
    _normalStepsUnlocked = _maxNormalSteps = _specialStepsUnlocked = _maxSpecialSteps = 0;
}

void ProgressService::RefreshProgress() {
    Initialize();
    for (const auto& city : _citySystem->Cities()) {
        CityProgressSubController& progress = city->progress;
        progress.Refresh();
        _normalStepsUnlocked += progress.NormalStepsUnlocked();
        _maxNormalSteps += progress.MaxNormalSteps();
        _specialStepsUnlocked += progress.SpecialStepsUnlocked();
        _maxSpecialSteps += progress.MaxSpecialSteps();
    }
}

int ProgressService::CalculateNormalStepsUnlocked(int cityLevel) const {
    CityController* city = _citySystem->FindCity(cityLevel);
    if (!city) return 0;
    city->progress.Refresh();
    return city->progress.NormalStepsUnlocked();
}

int ProgressService::CalculateSpecialStepsUnlocked(int cityLevel) const {
    CityController* city = _citySystem->FindCity(cityLevel);
    if (!city) return 0;
    city->progress.Refresh();
    return city->progress.SpecialStepsUnlocked();
}

bool ProgressService::IsUnlocked(int cityLevel) const {
    const CityController* city = _citySystem->FindCity(cityLevel);
    return city && city->IsUnlocked();
}

bool ProgressService::CanBeUnlocked(int cityLevel) const {
    const CityController* city = _citySystem->FindCity(cityLevel);
    return city && _normalStepsUnlocked >= city->progress.NormalStepsRequired() &&
           _specialStepsUnlocked >= city->progress.SpecialStepsRequired();
}

const CityController* ProgressService::NextCity() const {
    const auto isNext = [](const auto& city) { return !city->IsEventCity() && !city->IsUnlocked(); };
    const auto next = std::ranges::find_if(_citySystem->Cities(), isNext);
    return next == _citySystem->Cities().end() ? nullptr : next->get();
}

bool ProgressService::IsCompletingDue() const {
    const CityController* next = NextCity();
    const auto isFull = [](const auto& city) {
        return !city->IsEventCity() && !city->IsCompleted() && city->progress.CanBeCompleted();
    };
    return next && _normalStepsUnlocked >= next->progress.NormalStepsRequired() &&
           _specialStepsUnlocked < next->progress.SpecialStepsRequired() &&
           std::ranges::any_of(_citySystem->Cities(), isFull);
}

} // namespace game
