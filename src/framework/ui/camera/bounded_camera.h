#pragma once

#include <functional>

#include "engine/input/gestures.h"
#include "engine/scene/template.h"
#include "engine/tween/tween.h"
#include "engine/world/camera.h"
#include "framework/math_extra.h"

/// The world camera of a city looks down on flat ground. One finger pans it, two fingers zoom it, and it never shows
/// what lies beyond the city's two limits.
namespace game {

/// The sides of the view that reach past their limit.
enum eSide : unsigned { None = 0, Left = 1, Right = 2, Up = 4, Down = 8 };

enum class enumStatus { NONE, SWIPE, INTERTIA, AUTOMOVE };

/// The ways in which the camera may pan. With HORIZONTAL, a finger still pans both ways; with
/// VERTICAL, only along the world's z.
enum class enumAxis { BOTH, HORIZONTAL, VERTICAL };

/// Pans the camera on its object: the ground follows the finger, and glides on when it is let go.
class CameraBounds3d : public engine::Component {
public:
    enumAxis Axis = enumAxis::BOTH;
    /// How fast a glide ends.
    float InertiaReductionForce = 2.5f;
    /// From the camera to the ground in the middle of the view.
    float Distance = 7;

    void List(engine::Fields& f) override;

    void Initialize();
    void Dispose();
    void Tick(float deltaTime);

    engine::Camera& CurrentCamera() const { return *_currentCamera; }
    /// After the camera was turned: which ways on the ground are right and forward.
    void RefreshCameraAxis();

    // Swipes

    /// Lets swipes move the camera whenever nothing suspends them.
    void SubscribeToEvents();
    /// They don't any more, until they are subscribed to again.
    void UnsubscribeToEvents();
    /// While something else moves the camera. Each Suspend needs its Resume.
    void Suspend();
    void Resume();
    bool ListeningEvents() const { return _listening; }
    /// Whether the camera stands over a city, and the gesture isn't one on the interface.
    bool IsForCamera(const engine::Gesture& gesture) const {
        return _isInitialized && !(_checkTarvoUIItself && gesture.beganOnInterface);
    }

    // Moving

    /// Brings a point to the middle of the view. Swipes are ignored meanwhile. It takes the place of a move that is
    /// still under way, which reports its end.
    void MoveCamera(const glm::vec3& target, float timeTransition, std::function<void()> onFinishMovement = {});
    /// The same with swipes. With the limitation it keeps to the ways that `Axis` allows.
    void MoveTween(const glm::vec3& target, float timeTransition, bool applyAxisLimitation,
                   std::function<void()> onFinishMovement = {});
    /// Pushes the ground by this much to the right and forward.
    void ApplyMovement(const glm::vec3& delta);
    /// It neither glides nor follows a finger any more.
    void StopInertia();
    /// A move that is under way ends where it is, and reports so.
    void EndMove();
    void SetNewDistance(float distance);
    /// Brings a point of the ground under a place on the screen, where swipes could do so as well.
    void BringUnder(const glm::vec2& screenPoint, const glm::vec3& ground);
    /// Puts it there, but at the right distance from what it then sees in the middle. Returns the place taken.
    glm::vec3 SetCameraPosition(const glm::vec3& position);
    glm::vec3 GetCorrectedCameraPosition(const glm::vec3& position) const;

    // Limits

    /// Nothing is shown that lies to the left of the lower one or below it, to the right of the upper one or above it.
    engine::Ref<engine::SceneObject> lowerBound, upperBound;
    /// The sides that reach past them now.
    virtual eSide RefreshBounds() const;
    bool IsValidPosition(bool testX, bool testY) const;
    /// Whether the camera can be moved so that this place on the ground is seen, in a window of this shape.
    bool CanShow(const glm::vec3& ground) const;
    /// Moves the camera back between the limits.
    void RepositionCamera();
    /// From `optimum` on in this direction, to the nearest place where the tested sides keep their limits. The camera
    /// stays if there is none.
    void IteratePosition(glm::vec3 optimum, const glm::vec3& direction, bool testX, bool testY);

    glm::vec3 GetProjectedViewportPoint(const glm::vec2& viewportPoint) const;
    glm::vec3 GroundUnder(const glm::vec2& screenPoint) const;

private:
    void Listen();
    void ListenHere() const;
    void HandleOn_SwipeStart(const engine::Gesture& gesture);
    void HandleOn_Swipe(const engine::Gesture& gesture);
    void HandleOn_SwipeEnd(const engine::Gesture& gesture);
    void StartSwipe(const glm::vec2& from);
    void Follow(float deltaTime);
    glm::vec3 Position() const { return Host().WorldPosition(); }

    bool _checkTarvoUIItself = false; // a swipe that begins over the interface is none of ours
    engine::Ref<engine::SceneObject> _remoteAudioListener;

    bool _isInitialized = false;
    engine::Ref<engine::Camera> _currentCamera;
    MathExtra::Plane plane;
    glm::vec3 horizontalAxis{1, 0, 0}, verticalAxis{0, 0, 1};

    enumStatus _status = enumStatus::NONE;
    glm::vec3 _targetPosition{0};
    glm::vec3 _lastMove{0}; // how fast it was in the last tick, in units a second
    bool _hasMoved = false; // the finger, since the last tick

    bool _wantsSwipes = false;
    int _suspensions = 0;
    bool _listening = false;
    bool _mayHaveMissedStart = false; // then a swipe goes on from where the finger is
    glm::vec2 _touch2D{0};            // where the finger was
    glm::vec2 _screen{0};             // for which the limits were last kept

    engine::Tween _move;
    std::function<void()> _onFinishMovement;
};

/// Zooms by two fingers: it changes the camera's distance from the ground, or how much an orthographic one sees. What
/// lies between the fingers stays there.
class CameraBounds3dZoom final : public engine::Component {
public:
    /// How far two fingers move for a zoom of 1, on a screen 720 wide.
    float ReducePinchFactor = 7500;
    float minimumZoom = 0.8f, maximumZoom = 1.2f;

    void List(engine::Fields& f) override;
    void OnEnable() override;
    void OnDisable() override { DisableZoom(); }

    void EnableZoom();
    void DisableZoom();

    /// From 0, the nearest, to 1, the farthest.
    float ZoomFactor() const { return CanZoom() ? (_currentZoom - minimumZoom) / (maximumZoom - minimumZoom) : 0; }
    void ApplyZoom(float zoom) { ApplyZoomFactor(ZoomAt(zoom)); }
    void ApplyZoomTween(float zoom, float duration);
    /// The same as multiples of the first distance.
    float CurrentZoom() const { return _currentZoom; }
    float ZoomAt(float zoom) const;
    void ApplyZoomFactor(float zoomFactor);
    void ApplyNewZoomFactor(float factorDelta);

private:
    void HandleOn_PinchIn(const engine::Gesture& gesture);
    void HandleOn_PinchOut(const engine::Gesture& gesture);
    void HandleOn_PinchEnd(const engine::Gesture& gesture);
    bool CanZoom() const { return maximumZoom != minimumZoom; }
    void Pinch(const engine::Gesture& gesture, float pixels);
    void EndPinch();

    engine::Ref<engine::Camera> _currentCamera;
    engine::Ref<CameraBounds3d> _cameraBounds3d;
    float _originalDistance = 0, _originalOrthoSize = 0;
    float _currentZoom = 1;
    bool _initialized = false;
    bool _listeningEvents = false;
    bool _isPinching = false;
};

/// Keeps the camera itself between four walls, which a scene may name: `CameraInsideVolume3d walls Left Right Down Up`.
class CameraInsideVolume3d final : public CameraBounds3d {
public:
    void List(engine::Fields& f) override;
    void OnAwake() override;

    /// Left, right, down, up; their fronts look outwards.
    using Walls = std::array<glm::vec4, 4>;
    void SetVolumePlanes(const Walls& planes) { _volumePlanes = planes; }
    /// The first two stand across their x, the others across their z. Turn each wall about y as the camera is turned.
    void SetVolumePlanesFromTransforms(const std::array<engine::SceneObject*, 4>& transforms);

    eSide RefreshBounds() const override;

private:
    std::vector<engine::Ref<engine::SceneObject>> _walls;
    Walls _volumePlanes{};
};

} // namespace game
