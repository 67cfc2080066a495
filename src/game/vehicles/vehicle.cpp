#include "game/vehicles/vehicle.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/record/enum_names.h"
#include "framework/ui/camera/camera_service.h"
#include "game/city/city_system.h"
#include "game/people/people_view.h"
#include "game/people/person.h"
#include "game/squads/people_group.h"
#include "game/station/zone_kinds.h"
#include "game/vehicles/vehicles_system.h"

namespace game {
namespace {

constexpr float behindPlace = 2.5f; // units that it drives past its place, to reverse
constexpr float timeToPark = 2;     // seconds, without a squad
constexpr float toStop = 6;         // units that a car needs to stop before a crossing
constexpr float queued = 4;         // units from car to car where they wait to come onto a road
constexpr float taken = 6;          // units: a place is taken while another vehicle is nearer than that
constexpr float hidden = 3;         // units beyond the view, so that no bonnet looks in
constexpr int choices = 5;          // roads that a passing car tries, to take the one with most room
constexpr int patience = 100;       // tries at most, in case nothing is out of sight, or everything

void Append(std::vector<glm::vec3>& path, const std::vector<glm::vec3>& more) {
    path.insert(path.end(), more.begin(), more.end());
}

/// The way without its first part, of that length.
void Shorten(std::vector<glm::vec3>& path, float length) {
    while (path.size() > 2 && glm::distance(path[0], path[1]) <= length) {
        length -= glm::distance(path[0], path[1]);
        path.erase(path.begin());
    }
    path[0] = glm::mix(path[0], path[1], std::min(length / glm::distance(path[0], path[1]), 0.9f));
}

float LengthOf(const std::vector<glm::vec3>& path) {
    float length = 0;
    for (size_t i = 1; i < path.size(); ++i) length += glm::distance(path[i - 1], path[i]);
    return length;
}

} // namespace

// Where it goes

VehicleNavigationSubController::VehicleNavigationSubController(VehicleController& vehicle)
    : Object(vehicle), vehicle(vehicle) {}

void VehicleNavigationSubController::DriveToExitMap(Listener listener) {
    const ZoneParkingController* parking = vehicle.Parking();
    const CityController* city = _citySystem->CurrentCity();
    if (!vehicle.View() || !parking || !city) return;
    const RoadView out = parking->SelectRoadToExit(vehicle.type);
    const glm::vec3 place = vehicle.View()->Position();
    std::vector<glm::vec3> path{place};
    Append(path, out.CalculatePath(out.FindClosestNode(place), out.EndNodeIndex()));
    const RoadView& exit = city->View()->ExitRoad();
    Append(path, exit.CalculatePath(exit.StartNodeIndex(), exit.EndNodeIndex()));
    EndUnseen(path);
    Begin(Trip::Leaving, path, std::move(listener));
}

void VehicleNavigationSubController::DriveToParking(Listener listener) {
    if (!listener) listener = [] {};
    if (_trip == Trip::Leaving) // first out of sight
        return ListenToArrival([this, listener = std::move(listener)] { DriveToParking(listener); });
    if (_trip == Trip::Returning) return ListenToArrival(std::move(listener));
    if (_trip != Trip::Away) return listener();
    const ZoneParkingController* parking = vehicle.Parking();
    const CityController* city = _citySystem->CurrentCity();
    if (!vehicle.View() || !parking || !city) return;
    const RoadView& enter = city->View()->EnterRoad();
    std::vector<glm::vec3> path = enter.CalculatePath(enter.StartNodeIndex(), enter.EndNodeIndex());
    const RoadView in = parking->SelectParkingToEnter(vehicle.type);
    Append(path, in.CalculatePath(in.StartNodeIndex(), in.FindClosestNode(vehicle.ParkingSlot()->view->Position())));
    path.push_back(path.back() + glm::normalize(path.back() - path[path.size() - 2]) * behindPlace);
    if (vehicle.View()->movementType == VehicleMovementType::Roads) {
        BeginUnseen(path);
        JoinRoad(path);
    }
    vehicle.View()->Show();
    Begin(Trip::Returning, path, std::move(listener));
}

/// The curve leads through the road before its place.
void VehicleNavigationSubController::ParkInSlot(float seconds, Listener listener) {
    if (!listener) listener = [] {};
    if (_trip == Trip::Parking) return ListenToArrival(std::move(listener));
    if (_trip == Trip::Parked) return listener();
    if (_trip != Trip::Back)
        return DriveToParking([this, seconds, listener = std::move(listener)] { ParkInSlot(seconds, listener); });
    const ZoneParkingController* parking = vehicle.Parking();
    if (!vehicle.View() || !parking) return;
    const glm::vec3 from = vehicle.View()->Position(), to = vehicle.ParkingSlot()->view->Position();
    const RoadView in = parking->SelectParkingToEnter(vehicle.type);
    const glm::vec3 corner = in.GetPosition(in.FindClosestNode(to));
    constexpr int steps = 12;
    constexpr float straight = 0.9f; // units at the end, or it would stand askew
    const glm::vec3 bend = to + (corner - to) * (straight / std::max(glm::distance(corner, to), straight));
    std::vector<glm::vec3> path;
    for (int step = 0; step <= steps; ++step) {
        const float t = static_cast<float>(step) / steps;
        path.push_back(glm::mix(glm::mix(from, corner, t), glm::mix(corner, bend, t), t));
    }
    path.push_back(to);
    vehicle.View()->movementSpeed = LengthOf(path) / seconds;
    vehicle.View()->isReversing = true;
    Begin(Trip::Parking, path, std::move(listener));
}

void VehicleNavigationSubController::DriveRandomDecoRoad(bool isUnderWay) {
    if (!vehicle.View()) return;
    if (vehicle.View()->Walk.IsWalking()) { // whoever can be seen drives on
        const glm::vec3 place = vehicle.View()->Position();
        const glm::vec3 ahead = vehicle.View()->Rotation() * glm::vec3(0, 0, hidden);
        if (_camera->CanShow(place + ahead) || _camera->CanShow(place - ahead)) return;
    }
    std::vector<glm::vec3> path = ChooseDecoRoad(isUnderWay);
    if (path.empty() && isUnderWay) path = ChooseDecoRoad(false); // the streets are full
    if (path.empty()) return vehicle.View()->Hide();
    JoinRoad(path);
    vehicle.View()->Show(); // there may have been no road for it before
    MoveThrough(path);
}

/// Among a few, the road with most room for each vehicle; empty if none. Out of sight it may wait behind others.
std::vector<glm::vec3> VehicleNavigationSubController::ChooseDecoRoad(bool isUnderWay) const {
    const CityController* city = _citySystem->CurrentCity();
    std::vector<glm::vec3> path;
    if (!city || city->View()->DecorationRoads().empty()) return path;
    float most = -1;
    for (int i = 0; i < choices || (path.empty() && i < patience); ++i) {
        const RoadView& road = *engine::Random::The().Any(city->View()->DecorationRoads());
        std::vector<glm::vec3> way = road.CalculatePath(road.StartNodeIndex(), road.EndNodeIndex());
        if (!BeginUnseen(way)) continue;
        EndUnseen(way);
        if (isUnderWay) Shorten(way, engine::Random::The().Float(0, LengthOf(way)));
        const bool hasToWait = IsTaken(way.front());
        const float room = LengthOf(way) / (1 + TrafficOn(way)) * (hasToWait ? 0.5f : 1.0f);
        if (room <= most || (isUnderWay && hasToWait)) continue;
        most = room;
        path = std::move(way);
    }
    return path;
}

/// Lets the way begin just out of sight, on it or before it. False if all of it is out of sight.
bool VehicleNavigationSubController::BeginUnseen(std::vector<glm::vec3>& path) const {
    for (; !_camera->CanShow(path.front()); Shorten(path, 1))
        if (LengthOf(path) < 2) return false;
    const glm::vec3 back = glm::normalize(path[0] - path[1]);
    for (int i = 0; i < patience && _camera->CanShow(path.front()); ++i) path.front() += back;
    path.front() += back * hidden;
    return true;
}

void VehicleNavigationSubController::EndUnseen(std::vector<glm::vec3>& path) const {
    std::ranges::reverse(path);
    BeginUnseen(path);
    std::ranges::reverse(path);
}

/// Behind those who haven't left its beginning yet.
void VehicleNavigationSubController::JoinRoad(std::vector<glm::vec3>& path) {
    const glm::vec3 ahead = glm::normalize(path[1] - path[0]);
    while (IsTaken(path.front())) path.front() -= ahead * queued;
    Teleport(path.front(), glm::angleAxis(std::atan2(ahead.x, ahead.z), glm::vec3(0, 1, 0)));
}

float VehicleNavigationSubController::TrafficOn(std::span<const glm::vec3> way) const {
    constexpr float lane = 0.8f;                   // units from its middle to the next one
    constexpr float standing = 0.3f, queueing = 5; // units a second, and how much anybody slower counts
    float count = 0;
    for (const auto& [id, other] : _vehiclesSystem->All()) {
        if (other.get() == &vehicle || !other->View()) continue;
        const glm::vec3 place = other->View()->Position();
        for (size_t i = 1; i < way.size(); ++i) {
            const glm::vec3 leg = way[i] - way[i - 1];
            const float share = std::clamp(glm::dot(place - way[i - 1], leg) / glm::dot(leg, leg), 0.0f, 1.0f);
            if (glm::distance(place, way[i - 1] + leg * share) > lane) continue;
            count += glm::length(other->View()->Body().Velocity()) < standing ? queueing : 1;
            break;
        }
    }
    return count;
}

bool VehicleNavigationSubController::IsTaken(const glm::vec3& place) const {
    return _crossroads->IsOn(place, toStop) || _vehiclesSystem->DistanceToNearest(place, vehicle) < taken;
}

void VehicleNavigationSubController::Begin(Trip trip, std::span<const glm::vec3> path, Listener listener) {
    _trip = trip;
    if (vehicle.View()->movementType == VehicleMovementType::Roads) return MoveThrough(path, std::move(listener));
    _listener = std::move(listener);
    vehicle.SendEvent("NAVIGATION_STARTED");
}

void VehicleNavigationSubController::MoveThrough(std::span<const glm::vec3> path, Listener listener) {
    if (!vehicle.View()) return;
    _listener = std::move(listener);
    vehicle.View()->SetMoving(true);
    vehicle.SendEvent("NAVIGATION_STARTED");
    vehicle.View()->Walk.MoveWithPath(path);
}

void VehicleNavigationSubController::Teleport(const glm::vec3& worldPoint, const glm::quat& rotation) {
    Stop();
    if (vehicle.View()) vehicle.View()->Place(worldPoint, rotation);
}

void VehicleNavigationSubController::Stop() {
    if (!vehicle.View()) return;
    vehicle.View()->Walk.ForceStopWalk();
    vehicle.View()->isReversing = false;
    vehicle.View()->SetMoving(false);
}

void VehicleNavigationSubController::OnNavigationCompleted() {
    if (!vehicle.View()) return;
    Stop();
    const bool drives = vehicle.View()->movementType == VehicleMovementType::Roads;
    switch (_trip) {
        case Trip::Leaving:
            _trip = Trip::Away;
            vehicle.View()->Hide();
            break;
        case Trip::Returning:
            _trip = drives ? Trip::Back : Trip::Parked;
            break;
        case Trip::Parking:
            _trip = Trip::Parked;
            break;
        default:
            break;
    }
    vehicle.SendEvent("NAVIGATION_COMPLETED");
    if (const Listener listener = std::exchange(_listener, nullptr)) listener();
}

/// It can't drive, but nobody shall wait for it.
void VehicleNavigationSubController::OnNavigationError(const std::string& errorMessage) {
    engine::log::Error("Vehicle {} can't drive: {}", vehicle.id, errorMessage);
    OnNavigationCompleted();
}

// The vehicle

VehicleView* VehicleController::SpawnInWorld() {
    if (_view) return View();
    _view = _viewsPool->Spawn(type);
    if (!_view) {
        engine::log::Error("Unable to spawn view for vehicle {}", engine::EnumName(type));
        return nullptr;
    }
    _view->Initialize(fmt::format("{} {}", engine::EnumName(type), id));
    _view->Walk.listener = Navigation;
    engine::Machine& machine = _view->Fsm();
    machine.Set("VehicleId", id);
    machine.Set<std::any>("Animator", engine::Ref<engine::SceneObject>(_view->Host()));
    machine.Enable();
    return View();
}

void VehicleController::DespawnFromWorld() {
    if (!_view) return;
    Navigation.Stop();
    _view->Walk.listener = nullptr;
    _viewsPool->Despawn(*_view);
    _view = nullptr;
}

void VehicleController::SendEvent(std::string_view eventName) const {
    if (_view) _view->Fsm().SendEvent(eventName);
}

void VehicleController::ChangeSpeed(float speedMultiplier) {
    const PeopleQuillanController* leader = _group ? _group->Leader() : nullptr;
    const float speed = leader && leader->View() ? leader->View()->movementSpeed : 1;
    if (_view) _view->movementSpeed = speed * speedMultiplier;
}

void VehicleController::Dispose() {
    DespawnFromWorld();
    FreeParkingSlot();
    _group = nullptr;
}

// Its place

ZoneParkingController* VehicleController::Parking() const {
    const auto* zone = _parkingSlot ? dynamic_cast<ZoneParkingSlotController*>(&_parkingSlot->ownerZone) : nullptr;
    return zone && _parkingSlot->view ? zone->Parking() : nullptr;
}

void VehicleController::AssignParkingSlot(SlotController& slot) {
    FreeParkingSlot();
    _parkingSlot = slot;
    slot.Associate(id);
}

void VehicleController::FreeParkingSlot() {
    if (_parkingSlot) _parkingSlot->Free();
    _parkingSlot = nullptr;
}

// Its squad

int VehicleController::GroupId() const {
    return _group ? _group->id : 0;
}

void VehicleController::Free() {
    _group = nullptr;
    if (!IsFree()) Navigation.ParkInSlot(timeToPark, [this] { TurnOffEngine(); });
}

} // namespace game
