#include "engine/machine/action.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/covers/cover_service.h"
#include "framework/ui/world/select_service.h"

/// What machines do with the camera, the cover and the player's fingers.
namespace game {
namespace {

using namespace engine;

struct CameraAction : Action {
    Injected<ICameraService> _cameraService;
};

struct CenterCameraOnElement final : CameraAction {
    In<Ref<SceneObject>> element;
    In<float> Duration;

    void List(Parameters& p) override { p("SceneObject", element)("Duration", Duration); }
    void OnEnter() override { Move(ThisVisit()).Detach(); }
    Flow<> Move(Visit visit) {
        if (const Ref<SceneObject> object = element)
            co_await _cameraService->CenterOnPoint(object->WorldPosition(), Duration);
        visit.Finish();
    }
};

struct CenterCameraOnPoint final : CameraAction {
    In<glm::vec3> FocusPoint;
    In<float> Duration, Zoom, VerticalOffset;

    void List(Parameters& p) override {
        p("FocusPoint", FocusPoint)("Duration", Duration)("Zoom", Zoom)("VerticalOffset", VerticalOffset);
    }
    void OnEnter() override { Move(ThisVisit()).Detach(); }
    Flow<> Move(Visit visit) {
        co_await _cameraService->CenterOnPoint(FocusPoint, Zoom, VerticalOffset, Duration);
        visit.Finish();
    }
};

struct LockCamera final : CameraAction {
    void OnEnter() override { _cameraService->Lock(); }
};

struct LockCameraOnElement final : CameraAction {
    In<Ref<SceneObject>> element;
    void List(Parameters& p) override { p("SceneObject", element); }
    void OnEnter() override {
        if (const Ref<SceneObject> object = element) _cameraService->LockOnElement(*object);
    }
};

struct UnlockCameraFromSceneElement final : CameraAction {
    void OnEnter() override { _cameraService->Unlock(); }
};

struct ResetCameraZoom final : CameraAction {
    In<float> duration;
    void List(Parameters& p) override { p("duration", duration); }
    void OnEnter() override { _cameraService->ZoomTo(0.5f, duration).Detach(); }
};

struct InputAction : Action {
    Injected<ISelectService> _selectService;
};

struct LockInput final : InputAction {
    void OnEnter() override { _selectService->Lock(ISelectService::nothing); }
};

struct LockInputToElement final : InputAction {
    In<std::string> ElementName;
    void List(Parameters& p) override { p("ElementName", ElementName); }
    void OnEnter() override { _selectService->Lock(ElementName.Get()); }
};

struct UnlockInput final : InputAction {
    void OnEnter() override { _selectService->Unlock(); }
};

struct CoverAction : Action {
    Injected<ICoverService> _coverService;
    In<float> Duration;
    void List(Parameters& p) override { p("Duration", Duration); }
};

struct ShowBlackCover final : CoverAction {
    void OnEnter() override {
        _coverService->ShowBlackCover(Duration, [visit = ThisVisit()] { visit.Finish(); });
    }
};

struct HideBlackCover final : CoverAction {
    void OnEnter() override {
        _coverService->HideCover(Duration, [visit = ThisVisit()] { visit.Finish(); });
    }
};

const ActionType* const types[] = {
    &ActionType::Of<CenterCameraOnElement>("CenterCameraOnElement"),
    &ActionType::Of<CenterCameraOnPoint>("CenterCameraOnPoint"),
    &ActionType::Of<LockCamera>("LockCamera"),
    &ActionType::Of<LockCameraOnElement>("LockCameraOnElement"),
    &ActionType::Of<UnlockCameraFromSceneElement>("UnlockCameraFromSceneElement"),
    &ActionType::Of<ResetCameraZoom>("ResetCameraZoom"),
    &ActionType::Of<LockInput>("LockInput"),
    &ActionType::Of<LockInputToElement>("LockInputToElement"),
    &ActionType::Of<UnlockInput>("UnlockInput"),
    &ActionType::Of<ShowBlackCover>("ShowBlackCover"),
    &ActionType::Of<HideBlackCover>("HideBlackCover"),
};

} // namespace
} // namespace game
