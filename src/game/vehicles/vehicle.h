#pragma once

#include <functional>

#include "game/squads/people_group.h"
#include "game/vehicles/vehicle_view.h"

namespace game {

class CitySystem;
struct ICameraService;
class SlotController;
class VehicleController;
class VehiclesSystem;
class ZoneParkingController;

/// Where a vehicle goes. Its machine hears NAVIGATION_STARTED and at the end NAVIGATION_COMPLETED, and then whoever has
/// sent it is told; nobody if it is sent elsewhere meanwhile. All of it does nothing while it isn't in the world.
/// Without a place in the parking it can't leave the city, and nobody is told.
class VehicleNavigationSubController final : public engine::Object, public INavigationEventsListener {
public:
    using Listener = std::function<void()>;
    /// How far it is on a trip for a squad. Whoever asks for a later part of it gets what comes before, too.
    enum class Trip { Parked, Leaving, Away, Returning, Back, Parking };

    explicit VehicleNavigationSubController(VehicleController& vehicle);

    /// From its place out of the city, where nobody sees it. What flies or swims needs StartEngine first.
    void DriveToExitMap(Listener listener);
    /// From where the road comes into the city to a little behind its place. What flies or swims is parked then.
    void DriveToParking(Listener listener);
    /// Backwards round the corner into its place, in so many seconds.
    void ParkInSlot(float seconds, Listener listener);

    /// One of the roads of those who only pass, from its beginning or from anywhere on it.
    void DriveRandomDecoRoad(bool isUnderWay);
    /// The path begins at its first point, wherever the vehicle is, so it needs two. During a trip, the vehicle
    /// counts as arrived at the end of this path.
    void MoveThrough(std::span<const glm::vec3> path, Listener listener = {});
    /// Like Stop, it breaks off a trip: no squad gets the vehicle until it has made another and is parked again.
    void Teleport(const glm::vec3& worldPoint, const glm::quat& rotation);
    void Stop();

    Trip CurrentTrip() const { return _trip; }
    /// Also called by the machine of a vehicle that doesn't drive along points.
    void OnNavigationCompleted() override;

private:
    void OnNavigationError(const std::string& errorMessage) override;
    /// Instead of whoever waits for it by now.
    void ListenToArrival(Listener listener) { _listener = std::move(listener); }
    std::vector<glm::vec3> ChooseDecoRoad(bool isUnderWay) const;
    bool BeginUnseen(std::vector<glm::vec3>& path) const;
    void EndUnseen(std::vector<glm::vec3>& path) const;
    void JoinRoad(std::vector<glm::vec3>& path);
    float TrafficOn(std::span<const glm::vec3> way) const;
    bool IsTaken(const glm::vec3& place) const;
    void Begin(Trip trip, std::span<const glm::vec3> path, Listener listener);

    VehicleController& vehicle;
    Trip _trip = Trip::Parked;
    Listener _listener;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<Crossroads> _crossroads;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
    engine::Injected<ICameraService> _camera;
};

/// A car, van, helicopter or boat of the station, for one squad at a time; or one of those that only pass. What it
/// shows is told by its machine. VehiclesSystem owns it.
class VehicleController final : public engine::Object {
public:
    VehicleController(int id, VehicleType type) : id(id), type(type) {}

    const int id; ///< from 0 on, in this run of the game only
    const VehicleType type;
    VehicleNavigationSubController Navigation{*this};

    /// Null while it isn't in the world.
    VehicleView* View() const { return _view.Get(); }
    /// Its machine begins. Null, with an error in the log, if there is none for its type.
    VehicleView* SpawnInWorld();
    void DespawnFromWorld();
    /// To its machine; nothing happens without one.
    void SendEvent(std::string_view eventName) const;

    void StartEngine() { SendEvent("ENGINE_STARTED"); }
    void TurnOffEngine() { SendEvent("ENGINE_TURNED_OFF"); }
    /// For its next way: so many times as fast as its squad's leader walks. Without a squad, units a second.
    void ChangeSpeed(float speedMultiplier);

    // Its place in the station's parking

    /// Null if it has none.
    SlotController* ParkingSlot() const { return _parkingSlot.Get(); }
    /// Null if it has no place, or nobody can see that.
    ZoneParkingController* Parking() const;
    /// Whoever asks for it has seen that it is free.
    void AssignParkingSlot(SlotController& slot);
    void FreeParkingSlot();

    // Its squad

    /// Null if there is none.
    PeopleGroupController* Group() const { return _group.Get(); }
    int GroupId() const; ///< 0: none
    /// No squad has it, and it stands in its place, if it has one.
    bool IsFree() const { return !_group && Navigation.CurrentTrip() == VehicleNavigationSubController::Trip::Parked; }
    void Assign(PeopleGroupController& group) { _group = group; }
    /// It drives home by itself, if it isn't there.
    void Free();

    /// Everything it holds is free again. VehiclesSystem::Remove calls it.
    void Dispose();

private:
    engine::Ref<VehicleView> _view;
    engine::Ref<SlotController> _parkingSlot;
    engine::Ref<PeopleGroupController> _group;
    engine::Injected<VehicleViewsPool> _viewsPool;
};

} // namespace game
