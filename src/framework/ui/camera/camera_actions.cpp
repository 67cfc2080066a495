#include "engine/machine/call.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/covers/cover_service.h"
#include "framework/ui/world/select_service.h"

/// What machines do with the camera, the cover and the player's fingers.
namespace game {
namespace {

using namespace engine;

Flow<> CenterOnElement(ICameraService& camera, Ref<SceneObject> element, float duration) {
    if (element && !camera.IsBorrowed()) co_await camera.CenterOnPoint(element->WorldPosition(), duration);
}

Flow<> CenterOnPoint(ICameraService& camera, glm::vec3 point, float duration, float zoom, float verticalOffset) {
    return camera.CenterOnPoint(point, zoom, verticalOffset, duration);
}

void LockOnElement(ICameraService& camera, const Ref<SceneObject>& element) {
    if (element) camera.LockOnElement(*element);
}

void ResetZoom(ICameraService& camera, float duration) {
    camera.ZoomTo(0.29f, duration).Detach(); // as far as it was at first
}

void LockInput(ISelectService& selectService) {
    selectService.Lock(ISelectService::nothing);
}

template <auto Change>
void ChangeCover(ICoverService& cover, float duration, Visit visit) {
    (cover.*Change)(duration, [visit] { visit.Finish(); });
}

const ActionType* const types[] = {
    &ActionType::Of<Call<CenterOnElement>>("CenterCameraOnElement"),
    &ActionType::Of<Call<CenterOnPoint>>("CenterCameraOnPoint"),
    &ActionType::Of<Call<&ICameraService::Lock>>("LockCamera"),
    &ActionType::Of<Call<LockOnElement>>("LockCameraOnElement"),
    &ActionType::Of<Call<&ICameraService::Unlock>>("UnlockCameraFromSceneElement"),
    &ActionType::Of<Call<ResetZoom>>("ResetCameraZoom"),
    &ActionType::Of<Call<LockInput>>("LockInput"),
    &ActionType::Of<Call<&ISelectService::Lock>>("LockInputToElement"),
    &ActionType::Of<Call<&ISelectService::Unlock>>("UnlockInput"),
    &ActionType::Of<Call<ChangeCover<&ICoverService::ShowBlackCover>>>("ShowBlackCover"),
    &ActionType::Of<Call<ChangeCover<&ICoverService::HideCover>>>("HideBlackCover"),
};

} // namespace
} // namespace game
