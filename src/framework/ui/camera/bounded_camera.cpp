#include "framework/ui/camera/bounded_camera.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "engine/canvas/canvas.h"
#include "engine/input/input.h"
#include "engine/sound/sound.h"

namespace game {
namespace {

using engine::On;

const auto cameraBounds = engine::ComponentType::Of<CameraBounds3d>("CameraBounds3d");
const auto cameraZoom = engine::ComponentType::Of<CameraBounds3dZoom>("CameraBounds3dZoom");
const auto cameraInsideVolume = engine::ComponentType::Of<CameraInsideVolume3d>("CameraInsideVolume3d");

/// Width to height. Of a wider view only the middle keeps the limits: they leave no room for more.
constexpr float widestView = 0.75f;

constexpr float catching = 15;    // how fast the ground comes after the finger, as a share of the way a second
constexpr float standing = 0.06f; // units a second
constexpr float slow = 0.05f;     // seconds: a longer frame may hold a whole swipe

glm::vec3 Flat(const glm::vec3& direction) {
    return glm::normalize(glm::vec3(direction.x, 0, direction.z));
}

eSide operator|(eSide a, eSide b) {
    return static_cast<eSide>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}

/// The share of the view's width that keeps the limits.
float LimitedWidth() {
    const glm::vec2 screen = engine::Screen::The().Size();
    return std::min(1.0f, widestView * screen.y / screen.x);
}

/// Left, right, down, up.
using Planes = CameraInsideVolume3d::Walls;

/// The sides of that part of the view. Their fronts look inwards.
Planes SidesOf(const engine::Camera& camera) {
    const glm::mat4 rows = glm::transpose(camera.ToScreen());
    const glm::vec4 width = rows[3] * LimitedWidth();
    return {width + rows[0], width - rows[0], rows[3] + rows[1], rows[3] - rows[1]};
}

/// The sides that have their point in front of them: left and down the lower one, right and up the upper one.
eSide SidesFacing(const Planes& planes, const glm::vec4& lower, const glm::vec4& upper) {
    const auto& [left, right, down, up] = planes;
    const auto ifFacing = [](const glm::vec4& plane, const glm::vec4& point, eSide side) {
        return glm::dot(plane, point) > 0 ? side : None;
    };
    return ifFacing(left, lower, Left) | ifFacing(right, upper, Right) | ifFacing(down, lower, Down) |
           ifFacing(up, upper, Up);
}

} // namespace

void CameraBounds3d::List(engine::Fields& f) {
    f("Axis", Axis)("Distance", Distance)("InertiaReductionForce", InertiaReductionForce);
    f("_checkTarvoUIItself", _checkTarvoUIItself)("_remoteAudioListener", _remoteAudioListener);
}

void CameraBounds3d::Initialize() {
    if (std::exchange(_isInitialized, true)) return;
    _currentCamera = Host().Get<engine::Camera>();
    _targetPosition = Position();
    RefreshCameraAxis();
    SubscribeToEvents();
}

void CameraBounds3d::Dispose() {
    _isInitialized = false;
    EndMove();
    StopInertia();
    UnsubscribeToEvents();
}

void CameraBounds3d::RefreshCameraAxis() {
    horizontalAxis = Flat(_currentCamera->Right());
    verticalAxis = glm::cross(glm::vec3(0, 1, 0), horizontalAxis); // also where it looks straight down
}

void CameraBounds3d::Tick(float deltaTime) {
    if (!_isInitialized) return; // the game is still being loaded
    switch (_status) {
        case enumStatus::NONE:
            break;
        case enumStatus::SWIPE:
            Follow(deltaTime);
            break;
        case enumStatus::AUTOMOVE:
            Follow(deltaTime);
            if (glm::distance(_targetPosition, Position()) < 0.1f) _status = enumStatus::INTERTIA;
            break;
        case enumStatus::INTERTIA:
            if (std::exchange(_hasMoved, false) && deltaTime > slow) { // the frame may hold the whole swipe
                Follow(deltaTime);
                break;
            }
            SetCameraPosition(Position() + _lastMove * deltaTime);
            _lastMove *= std::exp(-InertiaReductionForce * deltaTime);
            if (glm::length(_lastMove) < standing) _status = enumStatus::NONE;
            RepositionCamera();
    }
    const glm::vec2 screen = engine::Screen::The().Size();
    if (std::exchange(_screen, screen) != screen) RepositionCamera(); // the window may be given another shape
    if (_remoteAudioListener) ListenHere();
}

/// What is seen near by is heard alone; from afar a part of the city mingles.
void CameraBounds3d::ListenHere() const {
    constexpr float farthest = 24; // units
    _remoteAudioListener->SetWorldPosition(GetProjectedViewportPoint({0.5f, 0.5f}));
    if (auto* listener = _remoteAudioListener->Get<engine::AudioListener>())
        listener->reach = std::min(farthest, Distance / 2);
}

void CameraBounds3d::Follow(float deltaTime) {
    if (deltaTime <= 0) return;
    _hasMoved = false;
    const glm::vec3 next = glm::mix(Position(), _targetPosition, 1 - std::exp(-catching * deltaTime));
    _lastMove = (next - Position()) / deltaTime;
    const glm::vec3 wanted = SetCameraPosition(next);
    RepositionCamera();
    // What the limits held back is given up: else the finger would have to come back all that way before the ground
    // follows it again.
    const glm::vec3 heldBack = Position() - wanted;
    for (const glm::vec3& axis : {horizontalAxis, verticalAxis}) {
        const float beyond = glm::dot(_targetPosition - Position(), axis);
        if (beyond * glm::dot(heldBack, axis) < -1e-6f) _targetPosition -= axis * beyond;
    }
}

// Swipes

void CameraBounds3d::SubscribeToEvents() {
    _wantsSwipes = true;
    Listen();
}

void CameraBounds3d::UnsubscribeToEvents() {
    _wantsSwipes = false;
    _mayHaveMissedStart = true;
    Listen();
}

void CameraBounds3d::Suspend() {
    ++_suspensions;
    Listen();
}

void CameraBounds3d::Resume() {
    --_suspensions;
    Listen();
}

void CameraBounds3d::Listen() {
    const bool listens = _wantsSwipes && _suspensions == 0;
    if (std::exchange(_listening, listens) == listens) return;
    auto& gestures = engine::Gestures::The();
    if (listens) {
        gestures.swipeStart.Add(On<&CameraBounds3d::HandleOn_SwipeStart>(*this));
        gestures.swipe.Add(On<&CameraBounds3d::HandleOn_Swipe>(*this));
        gestures.swipeEnd.Add(On<&CameraBounds3d::HandleOn_SwipeEnd>(*this));
    } else {
        gestures.swipeStart.Remove(On<&CameraBounds3d::HandleOn_SwipeStart>(*this));
        gestures.swipe.Remove(On<&CameraBounds3d::HandleOn_Swipe>(*this));
        gestures.swipeEnd.Remove(On<&CameraBounds3d::HandleOn_SwipeEnd>(*this));
    }
}

void CameraBounds3d::HandleOn_SwipeStart(const engine::Gesture& gesture) {
    if (!IsForCamera(gesture)) return;
    StartSwipe(gesture.startPosition);
    HandleOn_Swipe(gesture);
}

void CameraBounds3d::StartSwipe(const glm::vec2& from) {
    _mayHaveMissedStart = false;
    _targetPosition = Position();
    _status = enumStatus::SWIPE;
    _touch2D = from;
}

void CameraBounds3d::HandleOn_Swipe(const engine::Gesture& gesture) {
    if (!IsForCamera(gesture)) return;
    if (_mayHaveMissedStart) StartSwipe(gesture.position);
    if (gesture.touchCount > 1) return;
    glm::vec3 delta = GroundUnder(gesture.position) - GroundUnder(_touch2D);
    if (Axis == enumAxis::VERTICAL) delta.x = 0;
    _touch2D = gesture.position;
    _targetPosition -= delta;
    _hasMoved = true;
}

void CameraBounds3d::HandleOn_SwipeEnd(const engine::Gesture& gesture) {
    if (IsForCamera(gesture)) _status = enumStatus::INTERTIA;
}

// Moving

void CameraBounds3d::MoveCamera(const glm::vec3& target, float timeTransition, std::function<void()> onFinishMovement) {
    StopInertia();
    Suspend();
    _mayHaveMissedStart = true;
    MoveTween(target, timeTransition, true, [this, onFinishMovement = std::move(onFinishMovement)] {
        Resume();
        if (onFinishMovement) onFinishMovement();
    });
}

void CameraBounds3d::MoveTween(const glm::vec3& target, float timeTransition, bool applyAxisLimitation,
                               std::function<void()> onFinishMovement) {
    const glm::vec2 middle = engine::Screen::The().Size() / 2.0f;
    glm::vec3 goal = target;
    if (applyAxisLimitation && Axis != enumAxis::BOTH) {
        glm::vec2 seen = _currentCamera->ScreenPoint(target).value_or(middle);
        (Axis == enumAxis::VERTICAL ? seen.x : seen.y) = Axis == enumAxis::VERTICAL ? middle.x : middle.y;
        goal = GroundUnder(seen);
    }
    _targetPosition = GetCorrectedCameraPosition(Position() + goal - GroundUnder(middle));
    _move.Kill();
    // Only told at the end: it may begin the next move.
    const auto replaced = std::exchange(_onFinishMovement, std::move(onFinishMovement));
    // What is left of the way shrinks as the player sees it, also while the camera comes nearer.
    const auto place = [this, goal, way = GroundUnder(middle) - goal, distance = Distance](float left) {
        const glm::vec3 ground = goal + way * left * std::min(1.0f, Distance / distance);
        SetCameraPosition(Position() + ground - GetProjectedViewportPoint({0.5f, 0.5f}));
        RepositionCamera();
    };
    if (timeTransition > 0) {
        _move = engine::Animate(*this, [] { return 1.0f; }, place, 0.0f, timeTransition);
        _move.OnComplete([this] { EndMove(); });
    } else {
        place(0);
        EndMove();
    }
    if (replaced) replaced();
}

void CameraBounds3d::EndMove() {
    _move.Kill();
    if (const auto finished = std::exchange(_onFinishMovement, nullptr)) finished();
}

void CameraBounds3d::StopInertia() {
    _status = enumStatus::NONE;
    _lastMove = {};
    _hasMoved = false;
}

void CameraBounds3d::ApplyMovement(const glm::vec3& delta) {
    _targetPosition = GetCorrectedCameraPosition(Position() - horizontalAxis * delta.x - verticalAxis * delta.y);
    _status = enumStatus::AUTOMOVE;
}

void CameraBounds3d::SetNewDistance(float distance) {
    Distance = distance;
    SetCameraPosition(Position());
    RepositionCamera();
}

void CameraBounds3d::BringUnder(const glm::vec2& screenPoint, const glm::vec3& ground) {
    if (!_wantsSwipes || Axis != enumAxis::BOTH) return;
    const glm::vec3 start = Position();
    SetCameraPosition(start + ground - GroundUnder(screenPoint));
    RepositionCamera();
    _targetPosition += Position() - start;
}

glm::vec3 CameraBounds3d::SetCameraPosition(const glm::vec3& position) {
    const glm::vec3 corrected = GetCorrectedCameraPosition(position);
    Host().SetWorldPosition(corrected);
    return corrected;
}

glm::vec3 CameraBounds3d::GetCorrectedCameraPosition(const glm::vec3& position) const {
    const glm::vec3 forward = _currentCamera->Forward();
    return MathExtra::GetPointInPlane({position, forward}, plane) - forward * Distance;
}

glm::vec3 CameraBounds3d::GetProjectedViewportPoint(const glm::vec2& viewportPoint) const {
    return GroundUnder(viewportPoint * engine::Screen::The().Size());
}

glm::vec3 CameraBounds3d::GroundUnder(const glm::vec2& screenPoint) const {
    return MathExtra::GetPointInPlane(_currentCamera->RayThrough(screenPoint), plane);
}

// Limits

eSide CameraBounds3d::RefreshBounds() const {
    if (!lowerBound || !upperBound) return None;
    const glm::vec4 lower(lowerBound->WorldPosition(), 1), upper(upperBound->WorldPosition(), 1);
    return SidesFacing(SidesOf(*_currentCamera), lower, upper);
}

bool CameraBounds3d::IsValidPosition(bool testX, bool testY) const {
    const unsigned tested = (testX ? Left | Right : None) | (testY ? Up | Down : None);
    return (RefreshBounds() & tested) == 0;
}

/// The sides of the view keep their directions while it moves, so the farthest ones lead through the limits.
bool CameraBounds3d::CanShow(const glm::vec3& ground) const {
    if (!lowerBound || !upperBound) return true;
    const glm::vec3 lower = lowerBound->WorldPosition(), upper = upperBound->WorldPosition();
    const float width = std::abs(glm::dot(upper - lower, horizontalAxis));
    const glm::vec3 beyond = horizontalAxis * width * 0.5f * (1 / LimitedWidth() - 1); // the limits, in a wide view
    const auto [left, right, down, up] = SidesOf(*_currentCamera);
    const auto isWithin = [&ground](const glm::vec3& inwards, const glm::vec3& limit) {
        return glm::dot(inwards, ground - limit) > 0;
    };
    return isWithin(left, lower - beyond) && isWithin(right, upper + beyond) && isWithin(down, lower) &&
           isWithin(up, upper);
}

void CameraBounds3d::RepositionCamera() {
    const eSide beyond = RefreshBounds();
    if (beyond == None) return;
    if (Axis != enumAxis::VERTICAL) {
        if (beyond & Left) IteratePosition(Position(), horizontalAxis, true, false);
        if (beyond & Right) IteratePosition(Position(), -horizontalAxis, true, false);
    }
    if (Axis != enumAxis::HORIZONTAL) {
        if (beyond & Down) IteratePosition(Position(), verticalAxis, false, true);
        if (beyond & Up) IteratePosition(Position(), -verticalAxis, false, true);
    }
}

void CameraBounds3d::IteratePosition(glm::vec3 optimum, const glm::vec3& direction, bool testX, bool testY) {
    const glm::vec3 start = Position();
    glm::vec3 valid = start;
    bool isClear = false;
    for (int i = 0; i < 150 && !isClear; ++i) {
        valid = SetCameraPosition(optimum + direction * static_cast<float>(i));
        isClear = IsValidPosition(testX, testY);
    }
    if (!isClear) {
        SetCameraPosition(start);
        return;
    }
    for (int i = 0; i < 20; ++i) {
        const glm::vec3 middle = SetCameraPosition((optimum + valid) / 2.0f);
        (IsValidPosition(testX, testY) ? valid : optimum) = middle;
    }
    SetCameraPosition(valid);
}

// Zoom

void CameraBounds3dZoom::List(engine::Fields& f) {
    f("minimumZoom", minimumZoom)("maximumZoom", maximumZoom)("ReducePinchFactor", ReducePinchFactor);
}

void CameraBounds3dZoom::OnEnable() {
    if (!std::exchange(_initialized, true)) {
        _currentCamera = Host().Get<engine::Camera>();
        _cameraBounds3d = Host().Get<CameraBounds3d>();
        _originalDistance = _cameraBounds3d->Distance;
        _originalOrthoSize = _currentCamera->orthographicSize;
    }
    EnableZoom();
}

void CameraBounds3dZoom::EnableZoom() {
    if (std::exchange(_listeningEvents, true)) return;
    auto& gestures = engine::Gestures::The();
    gestures.pinchIn.Add(On<&CameraBounds3dZoom::HandleOn_PinchIn>(*this));
    gestures.pinchOut.Add(On<&CameraBounds3dZoom::HandleOn_PinchOut>(*this));
    gestures.pinchEnd.Add(On<&CameraBounds3dZoom::HandleOn_PinchEnd>(*this));
}

void CameraBounds3dZoom::DisableZoom() {
    if (!std::exchange(_listeningEvents, false)) return;
    auto& gestures = engine::Gestures::The();
    gestures.pinchIn.Remove(On<&CameraBounds3dZoom::HandleOn_PinchIn>(*this));
    gestures.pinchOut.Remove(On<&CameraBounds3dZoom::HandleOn_PinchOut>(*this));
    gestures.pinchEnd.Remove(On<&CameraBounds3dZoom::HandleOn_PinchEnd>(*this));
    EndPinch();
}

void CameraBounds3dZoom::HandleOn_PinchIn(const engine::Gesture& gesture) {
    Pinch(gesture, gesture.deltaPinch);
}
void CameraBounds3dZoom::HandleOn_PinchOut(const engine::Gesture& gesture) {
    Pinch(gesture, -gesture.deltaPinch);
}
void CameraBounds3dZoom::HandleOn_PinchEnd(const engine::Gesture&) {
    EndPinch();
}

void CameraBounds3dZoom::Pinch(const engine::Gesture& gesture, float pixels) {
    if (!CanZoom() || !_cameraBounds3d->IsForCamera(gesture)) return;
    if (!std::exchange(_isPinching, true)) _cameraBounds3d->Suspend();
    const float units = pixels * engine::Canvas::reference.x / engine::Screen::The().Size().x;
    const glm::vec3 ground = _cameraBounds3d->GroundUnder(gesture.position);
    ApplyNewZoomFactor(units / ReducePinchFactor);
    _cameraBounds3d->BringUnder(gesture.position, ground);
}

void CameraBounds3dZoom::EndPinch() {
    if (std::exchange(_isPinching, false)) _cameraBounds3d->Resume();
}

float CameraBounds3dZoom::ZoomAt(float zoom) const {
    return glm::mix(minimumZoom, maximumZoom, std::clamp(zoom, 0.0f, 1.0f));
}

void CameraBounds3dZoom::ApplyZoomTween(float zoom, float duration) {
    engine::Animate(*this, &CameraBounds3dZoom::ZoomFactor, &CameraBounds3dZoom::ApplyZoom, zoom, duration);
}

void CameraBounds3dZoom::ApplyNewZoomFactor(float factorDelta) {
    ApplyZoomFactor(std::clamp(_currentZoom + factorDelta, minimumZoom, maximumZoom));
}

void CameraBounds3dZoom::ApplyZoomFactor(float zoomFactor) {
    _currentZoom = zoomFactor;
    if (_currentCamera->isOrthographic)
        _currentCamera->orthographicSize = _originalOrthoSize * zoomFactor;
    else
        _cameraBounds3d->SetNewDistance(_originalDistance * zoomFactor);
}

// Between walls

void CameraInsideVolume3d::List(engine::Fields& f) {
    CameraBounds3d::List(f);
    f("walls", _walls);
}

void CameraInsideVolume3d::OnAwake() {
    if (_walls.empty()) return;
    if (_walls.size() != 4) throw std::invalid_argument("a volume has four walls: left, right, down and up");
    SetVolumePlanesFromTransforms({_walls[0].Get(), _walls[1].Get(), _walls[2].Get(), _walls[3].Get()});
}

void CameraInsideVolume3d::SetVolumePlanesFromTransforms(const std::array<engine::SceneObject*, 4>& transforms) {
    for (size_t i = 0; i < 4; ++i) {
        const glm::mat4& wall = transforms[i]->World();
        const glm::vec3 axis = glm::normalize(i < 2 ? -glm::vec3(wall[0]) : glm::vec3(wall[2])); // +x is to the left
        const glm::vec3 outwards = i % 2 ? axis : -axis;
        _volumePlanes[i] = glm::vec4(outwards, -glm::dot(outwards, glm::vec3(wall[3])));
    }
}

eSide CameraInsideVolume3d::RefreshBounds() const {
    const glm::vec4 position(Host().WorldPosition(), 1);
    return SidesFacing(_volumePlanes, position, position);
}

} // namespace game
