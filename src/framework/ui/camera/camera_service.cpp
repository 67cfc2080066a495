#include "framework/ui/camera/camera_service.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"

namespace game {
namespace {

const engine::Installer cameraInstaller("CameraGameInstaller", [](engine::Container& container) {
    container.Bind<CameraBounds3d>().From(&engine::InScene<CameraBounds3d>);
    container.Bind<CameraBounds3dZoom>().From(&engine::InScene<CameraBounds3dZoom>);
    container.Bind<CameraService::Settings>().To<CameraService::Settings>();
    container.Bind<ICameraService>().To<CameraService>();
});

/// One step of a glide that takes about `time` seconds, without a jerk when the target moves.
glm::vec3 SmoothDamp(const glm::vec3& from, const glm::vec3& to, glm::vec3& velocity, float time, float deltaTime) {
    const float spring = 2 / time;
    const float x = spring * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x); // close to e^-x
    const glm::vec3 change = from - to;
    const glm::vec3 push = (velocity + spring * change) * deltaTime;
    velocity = (velocity - spring * push) * decay;
    return to + (change + push) * decay;
}

} // namespace

void CameraService::Dispose() {
    _zoom.Kill();
    _elementLockedOn = nullptr;
    _isFollowing = _isBorrowed = false;
    _worldCamera->Dispose();
}

void CameraService::Tick(float deltaTime) {
    if (_isFollowing && !_elementLockedOn) Unlock();
    if (_elementLockedOn) {
        FocusOnWorldPointSmooth(_elementLockedOn->WorldPosition(), deltaTime);
        _worldCamera->RepositionCamera();
    } else {
        _worldCamera->Tick(deltaTime);
    }
}

void CameraService::SetLimits(engine::SceneObject& lowerLimit, engine::SceneObject& upperLimit) {
    _worldCamera->lowerBound = lowerLimit;
    _worldCamera->upperBound = upperLimit;
    _worldCamera->RepositionCamera();
}

engine::Flow<bool> CameraService::CenterOnPoint(glm::vec3 point, float duration) {
    const auto isOver = std::make_shared<bool>(false);
    _worldCamera->MoveCamera(point, duration, [isOver] { *isOver = true; });
    while (!*isOver) co_await engine::EndOfFrame();
    co_return true;
}

engine::Flow<> CameraService::CenterOnPoint(glm::vec3 position, float zoomFactor, float verticalOffset,
                                            float duration) {
    auto move = CenterOnPoint(CalculatePositionToFocusOnPoint(position, zoomFactor, verticalOffset), duration);
    auto zoom = ZoomTo(zoomFactor, duration);
    co_await move;
    co_await zoom;
}

void CameraService::CenterOn(const ZoneZoomPoint& zoomPoint, float duration, float verticalOffset) {
    CenterOnPoint(zoomPoint.position, zoomPoint.zoom, verticalOffset, duration).Detach();
}

engine::Flow<> CameraService::ZoomTo(float zoomFactor, float duration) {
    if (!_worldCameraZoom) engine::log::Error("WorldCameraZoom is null.");
    _zoom.Kill(); // two at once would pull the camera to and fro
    const auto zoom = [this, last = ZoomFactor()](float factor) mutable {
        if (!_worldCameraZoom || ZoomFactor() != last) return _zoom.Kill(); // the player zooms, and knows better
        _worldCameraZoom->ApplyZoom(factor);
        last = ZoomFactor();
    };
    engine::Tween own = _zoom =
        engine::Animate(*this, [this] { return ZoomFactor(); }, zoom, std::clamp(zoomFactor, 0.0f, 1.0f), duration);
    own.SetEase(engine::Ease::OutBack);
    while (own.IsActive()) co_await engine::EndOfFrame();
}

float CameraService::ZoomFactor() const {
    return _worldCameraZoom ? _worldCameraZoom->ZoomFactor() : 1;
}

void CameraService::LockOnElement(engine::SceneObject& element) {
    if (_isBorrowed) return;
    Lock();
    _worldCamera->EndMove();
    _worldCamera->StopInertia();
    _elementLockedOn = element;
    _isFollowing = true;
    _smoothDampVelocity = {};
}

void CameraService::Unlock() {
    if (!_isBorrowed) _worldCamera->SubscribeToEvents();
    _elementLockedOn = nullptr;
    _isFollowing = false;
}

void CameraService::Borrow() {
    Unlock();
    Lock();
    _isBorrowed = true;
}

void CameraService::GiveBack() {
    _isBorrowed = false;
    Unlock();
}

glm::vec3 CameraService::ViewportToWorldPoint(const glm::vec2& viewportPoint) const {
    return _worldCamera->GetProjectedViewportPoint(viewportPoint);
}

/// The ground that has to be in the middle of the view for a point to be where it is wanted.
glm::vec3 CameraService::CalculatePositionToFocusOnPoint(const glm::vec3& position, float zoomFactor,
                                                         float verticalOffset) const {
    // What is seen grows with the zoom, so the camera needn't go there to find out.
    const float growth = _worldCameraZoom ? _worldCameraZoom->ZoomAt(zoomFactor) / _worldCameraZoom->CurrentZoom() : 1;
    const glm::vec3 halfView = ViewportToWorldPoint({0.5f, 0.5f}) - ViewportToWorldPoint({0.5f, 1});
    const float lift = position.y * _settings->heightOffset + verticalOffset;
    return glm::vec3(position.x, 0, position.z) + halfView * growth * lift;
}

void CameraService::FocusOnWorldPointSmooth(const glm::vec3& target, float deltaTime) {
    const glm::vec3 ground = CalculatePositionToFocusOnPoint(target, ZoomFactor(), 0);
    const glm::vec3 goal = _worldCamera->GetCorrectedCameraPosition(ground);
    _worldCamera->SetCameraPosition(
        SmoothDamp(Camera().Host().WorldPosition(), goal, _smoothDampVelocity, 0.3f, deltaTime));
}

} // namespace game
