#include "kit/demo/walk_demo.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/input/input.h"
#include "kit/base/colours.h"

namespace game::kit {

using engine::ComponentType;
using glm::vec3;

// WalkTestUnitController

void WalkTestUnitController::Initialize() {
    Host().SetWorldPosition(vec3(0));
    Host().Need<engine::ModelView>().SetMaterial(RandomColour());
    Unit().Initialize();
    Unit().ListenToNavigationEvents(*this);
    GoToRandomPoint();
}

/// Its walk goes, too, so that it doesn't count among those that exist.
void WalkTestUnitController::Dispose() {
    _turn.Kill();
    Unit().StopListeningToNavigationEvents();
    Unit().Walk.reset();
}

void WalkTestUnitController::StopMoving() {
    Unit().SetMoving(false);
    Unit().Walk->ForceStopWalk();
}

void WalkTestUnitController::GoToRandomPoint() {
    StopMoving();
    Unit().SetMoving(true);
    auto& random = engine::Random::The();
    const float x = random.Float(-widthMovement, widthMovement), z = random.Float(-heightMovement, heightMovement);
    Unit().Walk->MoveWithPathfinding(Unit().Position(), {x, 0, z});
}

void WalkTestUnitController::LookAt(const vec3& directionNextPoint) {
    _turn.Kill();
    const vec3 flat(directionNextPoint.x, 0, directionNextPoint.z), ahead = Unit().Position() + flat;
    if (flat == vec3(0) || glm::dot(ahead, ahead) <= 0.1f) return;
    const glm::quat from = Host().WorldRotation(), to = glm::angleAxis(std::atan2(flat.x, flat.z), vec3(0, 1, 0));
    if (!faceSegmentSmoothed) return Host().SetWorldRotation(to);
    const float angle = glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(from, to)), 1.0f)));
    const auto turn = [this, from, to](float share) { Host().SetWorldRotation(glm::slerp(from, to, share)); };
    _turn = engine::Animate(*this, [] { return 0.0f; }, turn, 1.0f, angle / Unit().rotationSpeed);
    _turn.SetEase(engine::Ease::Linear);
}

void WalkTestUnitController::OnNavigationError(const std::string& errorMessage) {
    engine::log::Error("Navigation error -> {}", errorMessage);
    GoToRandomPoint();
}

// WalkDemoController

void WalkDemoController::OnStart() {
    engine::Clock::The().isPlaying = true; // ways go by the time that is played
    constexpr glm::vec2 corner(52);
    engine::Navigation::The().SetGround(*_ground, -corner, corner);
    _pool = engine::MakeOwned<InternalPool<WalkTestUnitController>>(_unitPrefab, *_unitsContainer,
                                                                    static_cast<size_t>(_initialUnits));
}

void WalkDemoController::SpawnCharacter() {
    if (!_walkSystem->CanCreateMoreUnits()) return;
    _unitsInScene.push_back(&_pool->Spawn());
    _unitsInScene.back()->Initialize();
}

void WalkDemoController::DespawnCharacter() {
    if (_unitsInScene.empty()) return;
    WalkTestUnitController* last = _unitsInScene.back();
    last->Dispose();
    _pool->Despawn(*last);
    _unitsInScene.pop_back();
}

void WalkDemoController::OnUpdate() {
    const auto& input = engine::Input::The();
    if (input.WentDown(engine::Key::A))
        SpawnCharacter();
    else if (input.WentDown(engine::Key::D))
        DespawnCharacter();
    _walkSystem->Tick(engine::Clock::The().Delta());
}

const ComponentType* const types[] = {
    &ComponentType::Of<WalkTestUnitController>("WalkTestUnitController"),
    &ComponentType::Of<WalkDemoController>("WalkDemoController"),
};

} // namespace game::kit
