#include "game/city/city_controller.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "engine/scene/scenes.h"
#include "game/away/away_service.h"
#include "game/city/city_events.h"
#include "game/clock/time_scheduled.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/quests/quests.h"
#include "game/quests/statistics.h"
#include "game/save/city_records.h"
#include "game/station/zone_controller.h"
#include "game/wanted/special_criminals.h"

namespace game {

namespace log = engine::log;

// The scene

CitySceneSubController::CitySceneSubController(CityController& city) : Object(city), city(city) {}

engine::Flow<bool> CitySceneSubController::Load() {
    if (_isLoaded) co_return true;
    auto& scenes = engine::Scenes::The();
    const std::string& name = city.model.staticModel.sceneName;
    scenes.Unload(name); // whatever a start that was broken off has left
    const auto loading = scenes.LoadAsync(name, engine::Scenes::Mode::Add, *_container);
    co_await engine::Until([loading] { return loading->isDone; });

    engine::SceneObject* root = loading->scene ? loading->scene->FindByTag("CityView") : nullptr;
    auto* view = root ? root->Get<CityView>() : nullptr;
    if (!root) log::Error("No object in scene with tab CityView. City load operation will fail.");
    if (root && !view) log::Error("City scene {} has no object with a CityView component. City load has failed.", name);
    if (!view) {
        scenes.Unload(name);
        co_return false;
    }
    _isLoaded = true;
    try {
        city.BindView(*view);
        _listener->OnCitySceneLoaded(city);
    } catch (...) {
        Unload(); // half a city would stand in the next one
        throw;
    }
    city.progress.Visit();
    co_return true;
}

void CitySceneSubController::Unload() {
    if (!std::exchange(_isLoaded, false)) return;
    engine::Guarded("leaving the city", [this] { _listener->OnCityReadyToUnload(city); });
    city.UnbindView();
    engine::Scenes::The().Unload(city.model.staticModel.sceneName);
}

// The record

void CityPersistentDataSubController::Load(const CitySaveModel& saveModel) {
    city.model.isCompleted = saveModel.isCompleted;
    city.model.isVisited = saveModel.isVisited;
    city.model.isUnlocked = saveModel.isUnlocked;
    city.model.criminalCasesUnlocked = saveModel.criminalCasesUnlocked;
    const int64_t now = _timeService->RealTime(); // the clock may have been set back
    for (auto& [crime, since] : city.model.criminalCasesUnlocked) since = std::min(since, now);
}

void CityPersistentDataSubController::Enter(const CitySaveModel& saveModel) {
    questSaveData = saveModel.quests;
    _statisticsSystem->Load(saveModel.statistics);
}

std::shared_ptr<CitySaveModel> CityPersistentDataSubController::Save() const {
    _questSystem->Save(); // they have a place of their own
    auto saved = std::make_shared<CitySaveModel>();
    saved->level = city.model.level;
    saved->timeLastPlay = _timeService->RealTime() - _awayService->SecondsOwed();
    saved->money = _moneyService->Save();
    saved->progress = city.progress.Progress();
    saved->isCompleted = city.model.isCompleted;
    saved->isVisited = city.model.isVisited;
    saved->isUnlocked = city.model.isUnlocked;
    saved->zones = city.zones.Save();
    saved->quests = questSaveData;
    saved->cityDistricts = city.districts.Save();
    saved->specialCriminals = _specialCriminalSystem->Save();
    saved->statistics = _statisticsSystem->Save();
    saved->criminalCasesUnlocked = city.model.criminalCasesUnlocked;
    return saved;
}

// The money

double CityMoneySubController::CalculateInitialMoney() const {
    return city.model.staticModel.initialMoney;
}

double CityMoneySubController::CalculateBaseIncome() const {
    return city.model.staticModel.moneyPerHour * double{_moneyMultiplierService->Multiplier()};
}

// The city

void CityController::BindView(CityView& view) {
    _view = view;
    view.Initialize();
    for (TimeScheduled* element : view.TimeScheduledElements()) _timeService->Register(*element);
}

void CityController::UnbindView() {
    for (TimeScheduled* element : _view->TimeScheduledElements()) _timeService->Unregister(*element);
    _view = nullptr;
}

void CityController::PrepareNewCity() {
    zones.CreateZones();
    districts.CreateDistricts();
    if (model.level != 1) zones.HireInitialWorkers();
    _listener->OnCityReady(*this, nullptr);
}

void CityController::PrepareOldCity(const CitySaveModel& saveModel) {
    persistendData.Enter(saveModel); // first: a zone may be finished while it is loaded, and that is counted
    zones.CreateZones();
    zones.LoadPersistentData(saveModel.zones);
    districts.CreateDistricts();
    districts.LoadPersistentData(saveModel.cityDistricts);
    _listener->OnCityReady(*this, &saveModel);
}

void CityController::Tick(float deltaTime) {
    zones.Tick(deltaTime);
    people.Tick(deltaTime);
    citizensAutoSpawn.Tick();
}

void CityController::UnlockDistrictCriminalCaseTypes(const CityDistrictController& district) {
    for (const CriminalCaseType type : district.model.criminalCaseTypes) {
        const std::string crime(engine::EnumName(type));
        if (!model.criminalCasesUnlocked.Has(crime)) model.criminalCasesUnlocked.Set(crime, _timeService->RealTime());
    }
}

} // namespace game
