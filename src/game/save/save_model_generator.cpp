#include "game/save/save_model_generator.h"

#include "engine/inject/installer.h"
#include "game/hud/ui_fx_service.h"

namespace game {

const engine::Installer installer("SaveGameInstaller", [](engine::Container& container) {
    container.Bind<ISaveModelGeneratorService>().To<SaveModelGeneratorService>();
});

GameSaveModel SaveModelGeneratorService::GenerateSaveModel(const GameSaveModel& previousSaveModel) {
    if (rewardsInTheAir) rewardsInTheAir->PayPending();
    GameSaveModel model;
    if (ISavedCity* current = citySystem->CurrentCity()) {
        const ISavedCity* next = citySystem->CityToLoad();
        model.currentCityLevel = next ? next->Level() : current->Level();
        model.cities.Set(current->Level(), current->Save());
        TakeOverOtherCities(previousSaveModel, model, current->Level());
    }
    if (specialWorkersSystem)
        for (const SpecialWorkerSaveModel& worker : specialWorkersSystem->Save())
            model.specialWorkers.Set(worker.staticModelId, worker);
    else
        model.specialWorkers = previousSaveModel.specialWorkers;
    model.incomeBonusRemainingSeconds = bonusService->BonusSecondsRemaining();
    model.rotatingEvent = rotatingEventsService ? rotatingEventsService->Save() : previousSaveModel.rotatingEvent;
    return model;
}

void SaveModelGeneratorService::TakeOverOtherCities(const GameSaveModel& from, GameSaveModel& to,
                                                    int currentLevel) const {
    for (const auto& [level, city] : from.cities) {
        const bool isOver =
            level == EVENT_CITY_LEVEL && rotatingEventsService && !rotatingEventsService->ShouldKeepPersistentData();
        if (!from.GetCitySaveModel(level) || level == currentLevel || isOver) continue;
        if (const ISavedCity* live = citySystem->FindCity(level)) {
            city->isVisited = live->IsVisited();
            city->isUnlocked = live->IsUnlocked();
            city->isCompleted = live->IsCompleted();
        }
        to.cities.Set(level, city);
    }
    for (const ISavedCity* city : citySystem->AllCities()) {
        if (to.cities.Has(city->Level()) || !city->IsUnlocked() || city->Level() == EVENT_CITY_LEVEL) continue;
        const auto unlocked = std::make_shared<CitySaveModel>();
        unlocked->level = city->Level();
        unlocked->isUnlocked = true;
        to.cities.Set(city->Level(), unlocked);
    }
}

} // namespace game
