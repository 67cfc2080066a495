#include <glm/gtc/quaternion.hpp>

#include "engine/machine/call.h"
#include "game/cases/criminal_case.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicles_system.h"

/// Which vehicle a squad takes, and how it gets in and out.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using Group = PeopleGroupController;
using Navigation = PeopleGroupNavigationSubController;

/// By the level that the worker's case has reached.
const VehicleController* FindFreeVehicle(const WorkerController& worker, const VehiclesSystem& vehicles,
                                         bool isRandom) {
    constexpr VehicleType byLevel[] = {VehicleType::Unknown, VehicleType::Car, VehicleType::Van,
                                       VehicleType::Helicopter};
    const CriminalCaseController* criminalCase = worker.CriminalCase.CriminalCase();
    const auto level = static_cast<size_t>(criminalCase ? criminalCase->model.CurrentLevel() : 0);
    return vehicles.FindFree(level < std::size(byLevel) ? byLevel[level] : VehicleType::Unknown, isRandom);
}

const VehicleController* FindVehicle(Group& group, bool /*isRandom: always is*/, const VehiclesSystem& vehicles,
                                     const ZonesSystem& zones) {
    const WorkerController* leader = group.LeadingWorker();
    const ZoneQuillanController* department = leader ? leader->Department(zones) : nullptr;
    const DepartmentType& type = department ? department->model.department : DepartmentType::Of("");
    const VehicleController* vehicle = nullptr;
    for (const VehicleType wanted : type.vehicles)
        if (!vehicle) vehicle = vehicles.FindFree(wanted, true);
    group.lacksVehicle = !vehicle;
    return vehicle;
}

void AssignVehicle(Group& group, VehicleController& vehicle) {
    vehicle.Assign(group);
}
void FreeVehicle(const Group&, VehicleController& vehicle) {
    vehicle.Free();
}
bool IsOnVehicle(const Group& group, const VehicleController* vehicle) {
    return vehicle && vehicle->GroupId() == group.id;
}

/// Empty if nobody can see it.
std::vector<Navigation::Place> SeatsOf(const VehicleController& vehicle) {
    std::vector<Navigation::Place> seats;
    if (!vehicle.View()) return seats;
    const engine::ModelView& look = vehicle.View()->Look();
    for (const auto& point : look.Shape().points) {
        if (point.name != "Use") continue;
        const glm::mat4 place = look.PointWorld(point);
        seats.push_back({glm::vec3(place[3]), glm::quat_cast(glm::mat3(place))});
    }
    return seats;
}

/// Their speed is the leader's.
void MoveToVehicle(Group& group, const VehicleController& vehicle, bool hasToChangeSpeed, float /*speed*/) {
    if (hasToChangeSpeed) group.Navigation.KeepPace();
    if (const auto seats = SeatsOf(vehicle); !seats.empty()) group.Navigation.MoveTo(seats);
}

/// They aren't seen any more, also if the vehicle is gone or out of sight.
void EnterVehicle(const Group& group, const VehicleController* vehicle) {
    const bool isSeen = vehicle && vehicle->View() && vehicle->View()->Look().IsEnabled();
    for (const PeopleQuillanController* person : group.People()) {
        if (!person->View()) continue;
        if (isSeen)
            person->View()->GetInto(vehicle->View()->Position());
        else
            person->View()->Hide();
    }
}

/// They are seen again, also if the vehicle is gone.
void ExitVehicle(Group& group, const VehicleController* vehicle) {
    const auto seats = vehicle ? SeatsOf(*vehicle) : std::vector<Navigation::Place>();
    if (!seats.empty()) group.Navigation.TeleportTo(seats);
    for (const PeopleQuillanController* person : group.People()) {
        if (!person->View()) continue;
        if (seats.empty())
            person->View()->Show();
        else
            person->View()->GetOutOf(vehicle->View()->Position());
    }
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<FindFreeVehicle>>("WorkerFindFreeVehicle"),
    &ActionType::Of<Call<FindVehicle>>("PeopleGroupFindVehicleAvailable"),
    &ActionType::Of<Call<AssignVehicle>>("PeopleGroupAssignVehicle"),
    &ActionType::Of<Call<MoveToVehicle>>("PeopleGroupMoveToVehicle"),
    &ActionType::Of<Call<EnterVehicle>>("PeopleGroupEnterVehicle"),
    &ActionType::Of<Call<ExitVehicle>>("PeopleGroupExitVehicle"),
    &ActionType::Of<Call<IsOnVehicle>>("PeopleGroupIsOnVehicle"),
    &ActionType::Of<Call<FreeVehicle>>("PeopleGroupFreeVehicle"),
};

} // namespace
} // namespace game
