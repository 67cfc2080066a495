#include "kit/base/scene_helpers.h"

#include "engine/base/clock.h"
#include "engine/draw/window.h"

namespace game::kit {

const engine::ComponentType* const types[] = {
    &engine::ComponentType::Of<SnapshotCamera>("SnapshotCamera"),
    &engine::ComponentType::Of<RotateTargetByTouch>("RotateTargetByTouch"),
};

void SnapshotCamera::OnAwake() {
    _camera = Host().Get<engine::Camera>();
    const glm::vec2 screen = engine::Window::The().Size();
    _camera->pictureSize = glm::roundEven(screen / static_cast<float>(resolutionDownsampling));
    _camera->SetEnabled(false);
}

void SnapshotCamera::TakeSnapshot() {
    _camera->SetEnabled(true);
    _elapsedTime = 0;
    _isOpen = true;
}

void SnapshotCamera::OnUpdate() {
    if (!_isOpen) return;
    if (_elapsedTime >= exposureTime) {
        _camera->SetEnabled(false);
        _isOpen = false;
    } else {
        _elapsedTime += engine::Clock::The().Delta();
    }
}

void RotateTargetByTouch::OnDrag(engine::Pointer& pointer) {
    // The side that faces the player follows the finger.
    const glm::quat turn = glm::angleAxis(glm::radians(pointer.delta.x), glm::vec3(0, 1, 0));
    target->SetRotation(target->Rotation() * turn);
}

} // namespace game::kit
