#pragma once

#include "engine/flow/flow.h"
#include "engine/record/settings.h"
#include "framework/ui/camera/bounded_camera.h"

namespace game {

/// From where the camera looks at something.
struct ZoneZoomPoint {
    glm::vec3 position{0};
    float zoom = 0.5f; ///< 0 the nearest, 1 the farthest
};

/// The world camera of the game.
struct ICameraService {
    virtual ~ICameraService() = default;
    virtual engine::Camera& Camera() const = 0;
    virtual void Initialize() = 0;
    virtual void Dispose() = 0;
    /// Every frame, also while the game is paused.
    virtual void Tick(float deltaTime) = 0;
    /// Nothing is shown beyond these two, from now on.
    virtual void SetLimits(engine::SceneObject& lowerLimit, engine::SceneObject& upperLimit) = 0;

    /// Brings a point to the middle of the view. It ends with the move.
    virtual engine::Flow<bool> CenterOnPoint(glm::vec3 point, float duration) = 0;
    /// Zooms, too: 0 is the nearest, 1 the farthest. The offset lifts the point above the middle, by shares of half the
    /// view.
    virtual engine::Flow<> CenterOnPoint(glm::vec3 position, float zoomFactor, float verticalOffset,
                                         float duration) = 0;
    virtual void CenterOn(const ZoneZoomPoint& zoomPoint, float duration, float verticalOffset) = 0;
    virtual engine::Flow<> ZoomTo(float zoomFactor, float duration) = 0;
    virtual float ZoomFactor() const = 0;

    /// Swipes no longer move it.
    virtual void Lock() = 0;
    /// The same, and it follows something, for as long as that is there.
    virtual void LockOnElement(engine::SceneObject& element) = 0;
    virtual void Unlock() = 0;
    /// A menu shows something with it. Until it gives the camera back, neither swipes nor what is followed move it.
    virtual void Borrow() = 0;
    virtual void GiveBack() = 0;
    virtual bool IsBorrowed() const = 0;

    virtual glm::vec3 ViewportToWorldPoint(const glm::vec2& viewportPoint) const = 0;
    /// Whether the player can get that place on the ground into view.
    virtual bool CanShow(const glm::vec3& ground) const = 0;
};

class CameraService final : public engine::Object, public ICameraService {
public:
    struct Settings : engine::Settings<Settings> {
        /// How much a point's height lifts it above the middle of the view.
        float heightOffset = 0.25f;
        void List(engine::Fields& f) { f("heightOffset", heightOffset); }
    };

    engine::Camera& Camera() const override { return _worldCamera->CurrentCamera(); }
    void Initialize() override { _worldCamera->Initialize(); }
    void Dispose() override;
    void Tick(float deltaTime) override;
    void SetLimits(engine::SceneObject& lowerLimit, engine::SceneObject& upperLimit) override;

    engine::Flow<bool> CenterOnPoint(glm::vec3 point, float duration) override;
    engine::Flow<> CenterOnPoint(glm::vec3 position, float zoomFactor, float verticalOffset, float duration) override;
    void CenterOn(const ZoneZoomPoint& zoomPoint, float duration, float verticalOffset) override;
    engine::Flow<> ZoomTo(float zoomFactor, float duration) override;
    float ZoomFactor() const override;

    void Lock() override { _worldCamera->UnsubscribeToEvents(); }
    void LockOnElement(engine::SceneObject& element) override;
    void Unlock() override;
    void Borrow() override;
    void GiveBack() override;
    bool IsBorrowed() const override { return _isBorrowed; }
    const engine::Ref<engine::SceneObject>& ElementLockedOn() const { return _elementLockedOn; }

    glm::vec3 ViewportToWorldPoint(const glm::vec2& viewportPoint) const override;
    bool CanShow(const glm::vec3& ground) const override { return _worldCamera->CanShow(ground); }

private:
    glm::vec3 CalculatePositionToFocusOnPoint(const glm::vec3& position, float zoomFactor, float verticalOffset) const;
    void FocusOnWorldPointSmooth(const glm::vec3& target, float deltaTime);

    engine::Injected<CameraBounds3d> _worldCamera;
    engine::MaybeInjected<CameraBounds3dZoom> _worldCameraZoom;
    engine::Injected<Settings> _settings;
    engine::Tween _zoom;
    engine::Ref<engine::SceneObject> _elementLockedOn;
    bool _isFollowing = false, _isBorrowed = false;
    glm::vec3 _smoothDampVelocity{0};
};

} // namespace game
