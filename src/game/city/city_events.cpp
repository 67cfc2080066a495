#include "game/city/city_events.h"

#include "game/city/city_controller.h"
#include "game/game_system.h"

namespace game {

class DecorationService;
class EnergyService;
class GameplayStatisticsService;
class MoneyBalanceCalculatorService;
class OffersSystem;
class PeopleGroupsSystem;
class ProgressService;
class SpecialWorkersSystem;
class TechService;
class VehiclesSystem;

void CityEventsListener::OnCitySceneLoaded(CityController& city) {
    _cameraService->SetLimits(city.View()->CameraLowerLimit(), city.View()->CameraUpperLimit());
    _cameraService->CenterOn(city.View()->ZoomPoint(), 0.5f, 0.45f);
}

void CityEventsListener::OnCityReady(CityController& city, const CitySaveModel* saved) {
    const auto begin = [&](auto& part) { part.OnCityReady(city, saved); };
    ForParts<CityPart, StatisticsSystem, MoneyService, GameplayStatisticsService>(*_container, begin);
    if (saved) {
        city.zones.SpawnHiredWorkers();
        city.zones.SpawnCriminals();
    }
    ForParts<CityPart, QuestSystem, SpecialCriminalSystem, SpecialWorkersSystem>(*_container, begin);
    ForParts<CityPart, EnergyService, TechService, MoneyBalanceCalculatorService, ProgressService>(*_container, begin);
    city.View()->RefreshExterior(city.progress.Progress()); // also if it hasn't changed
    city.View()->OpenGround();
    ForParts<CityPart, DecorationService, VehiclesSystem, OffersSystem>(*_container, begin);
    city.citizensAutoSpawn.IsSpawnEnabled = true;
    _messageBus->Notify(CityShownEvent{.city = &city});
}

void CityEventsListener::OnCityProgressChanged(CityController& city) {
    if (!city.View()) return;
    city.View()->RefreshExterior(city.progress.Progress());
    _messageBus->Notify(CityProgressEvent{.progress = city.progress.Progress()});
}

/// Squads first, so that none goes on while it loses its people and its car.
void CityEventsListener::OnCityReadyToUnload(CityController& city) {
    const auto end = [](auto& part) { part.OnCityLeft(); };
    city.citizensAutoSpawn.IsSpawnEnabled = false;
    ForParts<CityPart, DecorationService, PeopleGroupsSystem>(*_container, end);
    city.people.Dispose();
    ForParts<CityPart, SpecialCriminalSystem, QuestSystem, VehiclesSystem, SpecialWorkersSystem>(*_container, end);
    city.zones.DestroyZones();
    city.districts.DestroyDistricts();
    ForParts<CityPart, MoneyService, StatisticsSystem>(*_container, end);
}

} // namespace game
