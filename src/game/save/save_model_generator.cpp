#include "game/save/save_model_generator.h"

#include "engine/inject/installer.h"
#include "framework/server/calls/payments.h"
#include "game/events/rotating_events.h"
#include "game/hud/ui_fx_service.h"
#include "game/save/game_save_model.h"
#include "game/special_workers/special_workers_system.h"

namespace game {

const engine::Installer installer("SaveGameInstaller", [](engine::Container& container) {
    container.Bind<ISaveModelGeneratorService>().To<SaveModelGeneratorService>();
});

GameSaveModel SaveModelGeneratorService::GenerateSaveModel(const GameSaveModel& previousSaveModel) {
    if (_rewardsInTheAir) _rewardsInTheAir->PayPending();
    GameSaveModel model;
    if (ISavedCity* current = _citySystem->CurrentCity()) {
        const ISavedCity* next = _citySystem->CityToLoad();
        model.currentCityLevel = next ? next->Level() : current->Level();
        model.cities.Set(current->Level(), current->Save());
        TakeOverOtherCities(previousSaveModel, model, current->Level());
    }
    model.specialWorkers = previousSaveModel.specialWorkers; // also whom the game data doesn't know any more
    for (const auto& worker : _specialWorkersSystem->SpecialWorkers())
        model.specialWorkers.Set(worker.staticModel.id, {worker.staticModel.id, worker.isUnlocked});
    model.incomeBonusRemainingSeconds = _bonusService->BonusSecondsRemaining();
    model.unpaidGems = _gems ? _gems->Unpaid() : previousSaveModel.unpaidGems;
    if (_payments) model.sentCalls = _payments->Sent();
    model.rotatingEvent = _rotatingEventsService->Save();
    model.otherEvents = previousSaveModel.otherEvents;
    return model;
}

void SaveModelGeneratorService::TakeOverOtherCities(const GameSaveModel& from, GameSaveModel& to,
                                                    int currentLevel) const {
    for (const auto& [level, city] : from.cities) {
        if (!from.GetCitySaveModel(level) || level == currentLevel) continue;
        if (const ISavedCity* live = _citySystem->FindCity(level)) {
            city->isVisited = live->IsVisited();
            city->isUnlocked = live->IsUnlocked();
            city->isCompleted = live->IsCompleted();
        }
        to.cities.Set(level, city);
    }
    for (const ISavedCity* city : _citySystem->AllCities()) {
        if (to.cities.Has(city->Level()) || !city->IsUnlocked() || city->Level() == EVENT_CITY_LEVEL) continue;
        const auto unlocked = std::make_shared<CitySaveModel>();
        unlocked->level = city->Level();
        unlocked->isUnlocked = true;
        to.cities.Set(city->Level(), unlocked);
    }
}

} // namespace game
