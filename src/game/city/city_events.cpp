#include "game/city/city_events.h"

#include <fmt/format.h>

#include "game/city/city_controller.h"
#include "game/hud/quillan_main_menu.h"
#include "game/money/money_balance.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/goals.h"
#include "game/quests/quests.h"
#include "game/quests/statistics.h"
#include "game/special_workers/special_workers_system.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_controller.h"
#include "game/streets/decoration.h"
#include "game/vehicles/vehicles_system.h"
#include "game/wanted/special_criminals.h"

namespace game {

void CityEventsListener::OnCitySceneLoaded(CityController& city) {
    cameraService->SetLimits(city.View()->CameraLowerLimit(), city.View()->CameraUpperLimit());
    cameraService->CenterOn(city.View()->ZoomPoint(), 0.5f, 0.45f);
}

void CityEventsListener::OnNewCityPrepared(CityController& city) {
    statisticsSystem->Clear();
    moneyService->Initialize();
    moneyService->AddMoney(city.money.CalculateInitialMoney(), "INITIAL");
    goalSystem->Reach(fmt::format("CITY_{}_UNLOCKED", city.model.level));
    CountLevels(city);
    Show(city, {});
}

/// With what it begins.
void CityEventsListener::CountLevels(const CityController& city) {
    for (const ZoneQuillanController* zone : city.zones.Zones())
        if (zone->IsBuilt()) statisticsService->OnZoneLevelUp(*zone);
    for (const auto& district : city.districts.Districts())
        if (district->model.IsUnlocked()) statisticsService->OnCityDistrictLevelUp(*district);
}

void CityEventsListener::OnOldCityPrepared(CityController& city, const CitySaveModel& saveModel) {
    moneyService->Initialize();
    moneyService->Load(saveModel.money);
    city.zones.SpawnHiredWorkers();
    city.zones.SpawnCriminals();
    Show(city, saveModel.specialCriminals);
}

void CityEventsListener::Show(CityController& city, const std::vector<SpecialCriminalSaveModel>& specialCriminals) {
    questSystem->Initialize();
    specialCriminalSystem->Initialize(city.Level(), specialCriminals);
    specialWorkersSystem->Refresh();
    energyService->RefreshData();
    techService->RefreshData();
    moneyBalanceService->CalculateMoneyBalance();
    progressService->RefreshProgress();
    city.View()->RefreshExterior(city.progress.Progress()); // also if it is what it was
    city.View()->OpenGround();
    decorationService->AddDecoration(city);
    vehiclesSystem->CreateVehicles();
    city.citizensAutoSpawn.IsSpawnEnabled = true;
    if (!mainMenu) return;
    mainMenu->SetCityProgressData(city.progress.MaxNormalSteps());
    mainMenu->ShowCityProgress(city.progress.Progress(), false);
    mainMenu->RefreshCriminalsButton();
    mainMenu->RefreshMultiplierWidgets();
    mainMenu->RefreshPendingConfessionWidget();
    mainMenu->RefreshProgressWidget();
}

void CityEventsListener::OnCityProgressChanged(CityController& city) {
    if (!city.View()) return;
    city.View()->RefreshExterior(city.progress.Progress());
    if (mainMenu) mainMenu->ShowCityProgress(city.progress.Progress(), true);
}

void CityEventsListener::OnCityReadyToUnload(CityController& city) {
    city.citizensAutoSpawn.IsSpawnEnabled = false;
    decorationService->RemovePedestrians();
    peopleGroupsSystem->Dispose(); // nobody goes on with a squad that loses its people and its car
    city.people.Dispose();
    specialCriminalSystem->Dispose();
    questSystem->Dispose();
    vehiclesSystem->DestroyVehicles();
    specialWorkersSystem->LeaveCity();
    city.zones.DestroyZones();
    city.districts.DestroyDistricts();
    moneyService->Dispose();
    statisticsSystem->Clear();
}

} // namespace game
