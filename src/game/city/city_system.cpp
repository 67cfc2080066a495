#include "game/city/city_system.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "game/city/city_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/station/jobs/world_fx.h"
#include "game/station/zone_controller.h"

namespace game {

namespace log = engine::log;

const engine::Installer installer("CityModuleInstaller", [](engine::Container& container) {
    container.Bind<CitySystem, ISavedCities>().To<CitySystem>();
    container.Bind<CityStaticModelsService>().To<CityStaticModelsService>();
    container.Bind<CityEventsListener>().To<CityEventsListener>();
    container.Bind<CityProgressCalculatorService>().To<CityProgressCalculatorService>();
    container.Bind<ProgressService, CityPart<ProgressService>>().To<ProgressService>();
    container.Bind<WorldFxService>().From(&engine::InScene<WorldFxService>);
});

// The records

std::string CityStaticModelsService::GenerateStaticModelId(int cityLevel) {
    return fmt::format("CITY_{:02}", cityLevel);
}

std::vector<int> CityStaticModelsService::CityLevels() const {
    constexpr std::string_view prefix = "CITY_";
    std::vector<int> levels;
    for (const auto& [id, record] : _gameStaticModel->cityLevels) {
        const std::string_view found = std::string_view(id).substr(std::min(id.find(prefix), id.size()));
        int level = -1;
        if (!found.empty()) std::from_chars(found.data() + prefix.size(), found.data() + found.size(), level);
        if (level >= 0)
            levels.push_back(level);
        else
            log::Error("City with incorrect ID format {}", id);
    }
    return levels;
}

const CityStaticModel* CityStaticModelsService::FindCityStaticModel(int cityLevel) const {
    const std::string id = GenerateStaticModelId(cityLevel);
    const CityStaticModel* record = _gameStaticModel->cityLevels.Find(id);
    if (!record) log::Error("Unable to find CityLevelStaticModel with id {} in static data.", id);
    return record;
}

// The cities

void CitySystem::OnMade() {
    auto& reports = engine::Reports::The();
    reports.Add("city", engine::On<&CitySystem::ReportCity>(*this));
    reports.Add("zones", engine::On<&CitySystem::ReportZones>(*this));
    reports.Add("workers", engine::On<&CitySystem::ReportWorkers>(*this));
    reports.Add("districts", engine::On<&CitySystem::ReportDistricts>(*this));
}

CityController* CitySystem::FindCity(int cityLevel) const {
    const auto found = std::ranges::find(cities, cityLevel, [](const auto& city) { return city->model.level; });
    return found == cities.end() ? nullptr : found->get();
}

std::vector<ISavedCity*> CitySystem::AllCities() const {
    std::vector<ISavedCity*> all;
    for (const auto& city : cities) all.push_back(city.get());
    return all;
}

bool CitySystem::IsLeftForGood(const CityController& city) const {
    const bool isHome = IsInEventCity() && PreviousCityLevel() == city.Level();
    const bool isLeft = _currentCity != &city && !isHome;
    return city.IsCompleted() || (isLeft && city.progress.CanBeCompleted());
}

void CitySystem::SetCityToLoad(int cityLevel) {
    if (CityController* city = FindCity(cityLevel))
        _cityToLoad = city;
    else
        log::Error("No city level {} found.", cityLevel);
}

void CitySystem::Initialize() {
    for (const int level : _cityStaticModelsService->CityLevels()) {
        if (FindCity(level)) continue;
        const CityStaticModel* record = _cityStaticModelsService->FindCityStaticModel(level);
        if (!record) continue;
        if (record->AllWeights() <= 0)
            log::Error("{} can make no progress: its weights add up to nothing.", record->id);
        cities.push_back(_container->Make<CityController>(level, *record));
        if (const auto* saved = _saveService->SaveModel().cities.Find(level); saved && *saved)
            cities.back()->persistendData.Load(**saved);
    }
}

void CitySystem::Dispose() {
    engine::StopAllOf(*this); // also a city that is on its way in
    Leave();
}

void CitySystem::Leave() {
    CityController* left = std::exchange(_currentCity, nullptr);
    if (!left) return;
    _previousCityLevel = left->model.level;
    left->scene.Unload();
}

void CitySystem::Tick(float deltaTime) {
    if (_currentCity) _currentCity->Tick(deltaTime);
}

engine::Flow<CityController*> CitySystem::GoToCity(int cityLevel) {
    CityController* city = FindCity(cityLevel);
    if (!city) {
        log::Error("No city controller for city {}. Ignoring GoToCity command.", cityLevel);
        co_return nullptr;
    }
    Leave();
    if (!_previousCityLevel) _previousCityLevel = _saveService->SaveModel().LastPlayedCity(cityLevel);
    if (!co_await city->scene.Load()) co_return nullptr;
    _currentCity = city;
    if (const CitySaveModel* saved = _saveService->SaveModel().GetCitySaveModel(cityLevel))
        city->PrepareOldCity(*saved);
    else
        city->PrepareNewCity();
    co_return city;
}

// What is told of them

void CitySystem::ReportCity(engine::Json& report) {
    if (!_currentCity) return;
    const CityProgressSubController& progress = _currentCity->progress;
    report["level"] = _currentCity->model.level;
    report["progress"] = double{progress.Progress()};
    report["steps"] = progress.NormalStepsUnlocked();
    report["maxSteps"] = progress.MaxNormalSteps();
}

void CitySystem::ReportZones(engine::Json& report) {
    if (!_currentCity) return;
    for (const ZoneQuillanController* zone : _currentCity->zones.Zones()) report[zone->model.id] = zone->model.level;
}

void CitySystem::ReportWorkers(engine::Json& report) {
    if (!_currentCity) return;
    for (const ZoneQuillanController* zone : _currentCity->zones.Zones())
        if (zone->HasWorkerType()) report[zone->model.id] = zone->workers.WorkersHired();
}

void CitySystem::ReportDistricts(engine::Json& report) {
    if (!_currentCity) return;
    for (const auto& district : _currentCity->districts.Districts()) report[district->model.id] = district->model.level;
}

} // namespace game
