#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/people/verbs/simple_actions.h"
#include "game/vehicles/vehicles_system.h"

/// What machines do with vehicles. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::MachineEvent;
using engine::Parameters;

/// Nothing happens if the vehicle is gone, and the action finishes.
struct VehicleAction : engine::Action {
    using Subject = VehicleController;

    void List(Parameters& p) override { p("vehicleId", vehicleId); }
    void OnEnter() final {
        if (VehicleController* vehicle = vehicleSystem->Find(vehicleId)) return OnEnterInternal(*vehicle);
        engine::log::Error("Unable to find vehicle with id {}", vehicleId.Get());
        Finish();
    }
    virtual void OnEnterInternal(VehicleController& vehicle) = 0;

    In<int> vehicleId;
    engine::Injected<VehiclesSystem> vehicleSystem;
};

struct VehicleNavigateRandomDecoRoad final : VehicleAction {
    In<bool> isUnderWay;
    void List(Parameters& p) override {
        VehicleAction::List(p);
        p("isUnderWay", isUnderWay);
    }
    void OnEnterInternal(VehicleController& vehicle) override { vehicle.Navigation.DriveRandomDecoRoad(isUnderWay); }
};

struct VehicleChangeSpeed final : VehicleAction {
    In<float> speed; // times that of its squad's leader
    void List(Parameters& p) override {
        VehicleAction::List(p);
        p("speed", speed);
    }
    void OnEnterInternal(VehicleController& vehicle) override { vehicle.ChangeSpeed(speed); }
};

struct VehicleCheckMovementType final : VehicleAction {
    In<VehicleMovementType> movementType;
    MachineEvent equalEvent, notEqualEvent;
    void List(Parameters& p) override {
        VehicleAction::List(p);
        p("movementType", movementType)("equalEvent", equalEvent)("notEqualEvent", notEqualEvent);
    }
    void OnEnterInternal(VehicleController& vehicle) override {
        const bool isEqual = vehicle.View() && vehicle.View()->movementType == movementType;
        Send(isEqual ? equalEvent : notEqualEvent);
    }
};

/// A drive whose end is told by an event.
template <auto Drive>
struct VehicleDrive final : VehicleAction {
    MachineEvent onTargetPointReachedEvent;
    void List(Parameters& p) override {
        VehicleAction::List(p);
        p("onTargetPointReachedEvent", onTargetPointReachedEvent);
    }
    void OnEnterInternal(VehicleController& vehicle) override {
        (vehicle.Navigation.*Drive)([visit = ThisVisit(), event = onTargetPointReachedEvent] { visit.Send(event); });
    }
};

struct VehicleParkInSlot final : VehicleAction {
    In<float> duration;
    void List(Parameters& p) override {
        VehicleAction::List(p);
        p("duration", duration);
    }
    void OnEnterInternal(VehicleController& vehicle) override {
        vehicle.Navigation.ParkInSlot(duration, [visit = ThisVisit()] { visit.Finish(); });
    }
};

void CompleteNavigation(VehicleController& vehicle) {
    vehicle.Navigation.OnNavigationCompleted();
}
void RandomizeVisuals(VehicleController& vehicle) {
    if (vehicle.View()) vehicle.View()->ShowRandomVisual();
}

const ActionType* const actions[] = {
    &ActionType::Of<Simple<VehicleAction, &VehicleController::StartEngine>>("VehicleStartEngine"),
    &ActionType::Of<Simple<VehicleAction, &VehicleController::TurnOffEngine>>("VehicleTurnOffEngine"),
    &ActionType::Of<Simple<VehicleAction, CompleteNavigation>>("VehicleCompleteNavigation"),
    &ActionType::Of<Simple<VehicleAction, RandomizeVisuals>>("VehicleRandomizeVisuals"),
    &ActionType::Of<VehicleNavigateRandomDecoRoad>("VehicleNavigateRandomDecoRoad"),
    &ActionType::Of<VehicleChangeSpeed>("VehicleChangeSpeed"),
    &ActionType::Of<VehicleCheckMovementType>("VehicleCheckMovementType"),
    &ActionType::Of<VehicleDrive<&VehicleNavigationSubController::DriveToParking>>("VehicleDriveToParking"),
    &ActionType::Of<VehicleDrive<&VehicleNavigationSubController::DriveToExitMap>>("VehicleDriveToExitMap"),
    &ActionType::Of<VehicleParkInSlot>("VehicleParkInSlot"),
};

} // namespace
} // namespace game
