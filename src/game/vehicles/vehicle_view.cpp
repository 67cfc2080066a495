#include "game/vehicles/vehicle_view.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "game/clock/time_scheduled.h"
#include "game/people/people_looks.h"

namespace game {

constexpr float axle = 0.8f;        // units from the middle
constexpr float fastestTurn = 3.5f; // radians a second

const auto vehicleView = engine::ComponentType::Of<VehicleView>("VehicleView");
const auto vehicleViewsPool = engine::ComponentType::Of<VehicleViewsPool>("VehicleViewsPool");

VehicleView::VehicleView() : Walk(*this, *this, UnitWalkController::Corners::Round) {}

void VehicleView::OnAwake() {
    _fsm = &Host().Need<engine::Machine>();
    _animator = &Host().Need<engine::Animator>();
    _look = &Host().Need<engine::ModelView>();
    _body = &Host().Need<engine::Collider>();
    _driving = &Host().Add<Driving>();
    _headlights = Host().Find("Headlights", engine::Include::Inactive);
    _fsm->Disable();
}

void VehicleView::Initialize(const std::string& name) {
    Host().SetName(name);
    _fsm->ResetVariables();
    _animator->Rebind();
    isReversing = false;
    SetMoving(false);
    ShowRandomVisual();
    Show();
}

void VehicleView::ShowRandomVisual() {
    _look->Show(_visualSettings->SelectRandomPrefab(engine::EnumName(type)));
    TimeScheduled::RegisterAll(*_look, *_timeService);
}

void VehicleView::SetVisible(bool isVisible) {
    _look->SetEnabled(isVisible);
    _body->SetEnabled(isVisible);
    _animator->SetEnabled(isVisible); // nor heard
    _headlights->SetActive(isVisible && _isMoving);
}

void VehicleView::Place(const glm::vec3& position, const glm::quat& rotation) {
    Host().SetPosition(position);
    Host().SetRotation(rotation);
}

void VehicleView::SetMoving(bool isMoving) {
    _isMoving = isMoving;
    _driving->isOnDuty = type != VehicleType::DecoCar;
    _driving->Begin(isMoving && type == VehicleType::DecoCar ? movementSpeed : 0); // cars that pass come at full speed
    _body->isSolid = isMoving; // nobody waits for one that is parked
    TurnWheels(0);
    _headlights->SetActive(isMoving && movementType == VehicleMovementType::Roads);
}

void VehicleView::TurnWheels(float speed) {
    if (std::abs(speed - _shownSpeed) < 0.3f && (speed > 0) == (_shownSpeed > 0)) return;
    _animator->SetBool("isMoving", speed > 0);
    _animator->SetFloat("walk_speed", isReversing ? -speed : speed);
    _shownSpeed = speed;
}

void VehicleView::OnWalk(float deltaTime) {
    _driving->Drive(Walk);
    TurnWheels(_driving->Speed());
    const glm::vec3 nose = Walk.PointAhead(axle), tail = Walk.PointAhead(-axle), way = Walk.PointAhead(0);
    const glm::vec3 ahead = nose - tail, inwards = (nose + tail) * 0.5f - way; // in a bend both axles are on the way
    const float along = glm::dot(inwards, ahead) / std::max(glm::dot(ahead, ahead), 1e-6f);
    const glm::vec3 wanted = isReversing ? -ahead : ahead, facing = Rotation() * glm::vec3(0, 0, 1);
    const float left = std::atan2(glm::dot(glm::cross(facing, wanted), glm::vec3(0, 1, 0)), glm::dot(facing, wanted));
    const float most = fastestTurn * deltaTime; // a new way may begin in another direction
    Place(way + inwards - ahead * along,
          glm::angleAxis(std::clamp(left, -most, most), glm::vec3(0, 1, 0)) * Rotation());
}

// All of them

VehicleView* VehicleViewsPool::Spawn(VehicleType type) {
    const auto setup = std::ranges::find(poolsSetup, type, &VehicleSetup::type);
    if (setup == poolsSetup.end()) {
        engine::log::Error("No setup provided for pool of vehicle type {}", engine::EnumName(type));
        return nullptr;
    }
    if (!_views) _views = engine::MakeOwned<InternalPool<VehicleView>>(prefab, Host(), 0);
    VehicleView& view = _views->Spawn();
    view.type = type;
    view.movementType = setup->movementType;
    view.Body().size = setup->size;
    view.Body().middle = {0, setup->size.y / 2, 0};
    if (view.Fsm().File() != setup->machine) view.Fsm().SetFile(setup->machine);
    return &view;
}

void VehicleViewsPool::Despawn(VehicleView& view) {
    view.Fsm().Disable();
    _views->Despawn(view);
}

} // namespace game
