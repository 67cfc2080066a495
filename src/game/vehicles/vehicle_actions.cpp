#include "engine/machine/call.h"
#include "game/vehicles/vehicles_system.h"

/// What machines do with vehicles. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using Navigation = VehicleNavigationSubController;

bool MovesBy(const VehicleController& vehicle, VehicleMovementType type) {
    return vehicle.View() && vehicle.View()->movementType == type;
}

void ParkInSlot(VehicleController& vehicle, float seconds, engine::Visit visit) {
    vehicle.Navigation.ParkInSlot(seconds, [visit] { visit.Finish(); });
}

void RandomizeVisuals(const VehicleController& vehicle) {
    if (vehicle.View()) vehicle.View()->ShowRandomVisual();
}

constexpr auto navigation = &VehicleController::Navigation;
const ActionType* const actions[] = {
    &ActionType::Of<Call<&VehicleController::StartEngine>>("VehicleStartEngine"),
    &ActionType::Of<Call<&VehicleController::TurnOffEngine>>("VehicleTurnOffEngine"),
    &ActionType::Of<Call<&VehicleController::ChangeSpeed>>("VehicleChangeSpeed"),
    &ActionType::Of<Call<MovesBy>>("VehicleCheckMovementType"),
    &ActionType::Of<Call<navigation, &Navigation::DriveToParking>>("VehicleDriveToParking"),
    &ActionType::Of<Call<navigation, &Navigation::DriveToExitMap>>("VehicleDriveToExitMap"),
    &ActionType::Of<Call<navigation, &Navigation::DriveRandomDecoRoad>>("VehicleNavigateRandomDecoRoad"),
    &ActionType::Of<Call<navigation, &Navigation::OnNavigationCompleted>>("VehicleCompleteNavigation"),
    &ActionType::Of<Call<ParkInSlot>>("VehicleParkInSlot"),
    &ActionType::Of<Call<RandomizeVisuals>>("VehicleRandomizeVisuals"),
};

} // namespace
} // namespace game
