#include "game/people/people_view.h"

#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/smoothing.h"
#include "engine/scene/collider.h"
#include "game/people/people_looks.h"

namespace game {
namespace {

constexpr float lookAhead = 0.35f; // units that people look ahead, and so round off corners
constexpr float turnHaste = 8;     // degrees a second, for each that is left to turn
constexpr float fastestTurn = 500; // degrees a second
constexpr float turnSwing = 0.04f; // seconds: nobody begins, ends or changes a turn at once
constexpr float turnSteps = 0.7f;  // units a second, as which steps on the spot are played
constexpr float running = 3.3f;    // units a second, from which on it runs
constexpr float straight = 0.8f;   // units from either end of a way: the nearer to it, the less people step aside
constexpr float beside = 0.6f;     // units from somebody who stands at the end of its way
constexpr float inCrowd = 1.6f;    // the same, while others are in between
constexpr float inFile = 0.5f;     // units from one to the next
constexpr float elbow = 0.1f;      // units that stay free between them
constexpr float settling = 0.4f;   // the share of its speed with which it steps onto its place
constexpr float moment = 0.25f;    // seconds to sit down, or to get into a vehicle
const glm::vec3 front(0, 0, 1);

const auto peopleView = engine::ComponentType::Of<PeopleView>("PeopleView");
const auto peopleViewsPoolService = engine::ComponentType::Of<PeopleViewsPoolService>("PeopleViewsPoolService");

/// Degrees to turn towards a point that lies so far aside and so far ahead.
float AngleTo(float aside, float ahead) {
    const float slope = aside / ahead, square = slope * slope;
    // Nearly all look nearly where they go: the first terms of the series are exact there, and take a tenth.
    const bool isNear = ahead > 0 && square < 0.04f;
    return glm::degrees(isNear ? slope * (1 - square * (1 / 3.0f - square / 5)) : std::atan2(aside, ahead));
}

} // namespace

PeopleView::PeopleView() : Walk(*this, *this, UnitWalkController::Corners::Sharp) {}

void PeopleView::OnAwake() {
    _fsm = &Host().Need<engine::Machine>();
    _animator = &Host().Need<engine::Animator>();
    _look = &Host().Need<engine::ModelView>();
    _body = &Host().Need<engine::Collider>();
    _interior = &Host().Need<InteriorMaterialChanger>();
    _fsm->Disable();
}

void PeopleView::Initialize(const std::string& name) {
    Host().SetName(name);
    _fsm->ResetVariables();
    _animator->Rebind();
    _isMoving = false;
    _shownSpeed = 0;
    ShowRandomVisual();
    _interior->Initialize(); // it is still to be placed
}

// How it looks

void PeopleView::ShowRandomVisual() {
    ShowModel(_visualSettings->SelectRandomPrefab(type->name));
}

void PeopleView::ShowPrefab(std::string_view suffix) {
    ShowModel(_visualSettings->FindPrefab(type->name, suffix));
}

void PeopleView::ShowModel(const std::string& model) {
    _interior->Dispose();
    _look->Show(model);
    Show();
    _interior->Initialize();
    _interior->ForceOverlap();
}

void PeopleView::SetVisible(bool isVisible) {
    _slide.Kill();
    Host().SetScale(glm::vec3(1));
    _look->SetEnabled(isVisible);
    _body->SetEnabled(isVisible);
}

void PeopleView::GetInto(const glm::vec3& vehicle) {
    Hop(vehicle, 0, 1);
    _slide.OnComplete([this] { Hide(); });
}

void PeopleView::GetOutOf(const glm::vec3& vehicle) {
    Show();
    Hop(vehicle, 1, 0);
}

/// From 0, beside the vehicle, to 1, inside; there nobody is seen any more.
void PeopleView::Hop(const glm::vec3& vehicle, float from, float to) {
    constexpr float height = 0.35f; // units
    const auto show = [this, vehicle, beside = Position()](float inside) {
        const glm::vec3 up(0, height * 4 * inside * (1 - inside), 0);
        Host().SetPosition(glm::mix(beside, vehicle, inside) + up);
        Host().SetScale(glm::vec3(1 - inside));
    };
    show(from);
    _slide = engine::Animate(*this, [from] { return from; }, show, to, moment);
    _slide.SetEase(engine::Ease::Linear);
}

// How it moves

void PeopleView::Place(const glm::vec3& position, const glm::quat& rotation) {
    _slide.Kill();
    Host().SetPosition(position);
    Host().SetRotation(rotation);
}

void PeopleView::SlideTo(const glm::vec3& position, const glm::quat& rotation) {
    const auto show = [this, position, rotation, from = Position(), facing = Rotation()](float share) {
        Host().SetPosition(glm::mix(from, position, share));
        Host().SetRotation(glm::slerp(facing, rotation, share));
    };
    _slide = engine::Animate(*this, [] { return 0.0f; }, show, 1.0f, moment);
    _slide.SetEase(engine::Ease::InOutSine);
}

void PeopleView::Turn(const glm::quat& rotation) {
    const float left = 1 - std::abs(glm::dot(Rotation(), rotation));
    Host().SetRotation(rotation);
    ShowSteps(left > 1e-6f ? turnSteps : 0);
}

void PeopleView::SetMoving(bool isMoving) {
    _isMoving = isMoving;
    _lookAtEnd.reset();
    if (isMoving) {
        _slide.Kill();
        Host().SetScale(glm::vec3(1)); // in a slow frame it sets out while it still gets out of a vehicle
        _others.Forget();
        _turning = 0;
    } else {
        ShowSteps(0);
    }
}

void PeopleView::ShowSteps(float speed) {
    if (speed > 0 ? std::abs(speed - _shownSpeed) < speed * 0.1f : _shownSpeed == 0) return;
    if ((speed > 0) != (_shownSpeed > 0)) _animator->SetBool("isMoving", speed > 0);
    _animator->SetBool("isRunning", speed > running);
    _animator->SetFloat("walk_speed", speed);
    _shownSpeed = speed;
}

void PeopleView::OnWalk(float deltaTime) {
    const bool isSettling = _lookAtEnd && Walk.IsOnLastStep();
    const glm::vec3 ahead = isSettling ? *_lookAtEnd * front : Walk.PointAhead(lookAhead) - Walk.Place();
    const float length = glm::length(ahead);
    const float pace = length > 0.01f ? ChoosePace(ahead / length, isSettling) : 1;
    Walk.Hold((1 - pace) * deltaTime);
    if (IsNearEnough(pace)) return Walk.EndHere();

    const glm::vec3 place = Walk.Place();
    const float fromEnds = std::min(glm::distance(place, Walk.FirstPoint()), glm::distance(place, Walk.LastPoint()));
    const glm::vec3 shown = place + _others.Aside() * std::min(1.0f, fromEnds / straight);
    const glm::vec3 velocity = (shown - Position()) / std::max(deltaTime, 1e-3f);
    Host().SetPosition(shown);
    TurnTo(pace > 0.5f && !isSettling ? velocity : ahead, deltaTime);
    const float speed = std::max(glm::length(velocity), std::abs(_turning) > 60 ? turnSteps : 0);
    ShowSteps(speed > 0.2f ? speed : 0);
}

/// The share of its speed with which it can go that way now: nobody walks backwards, sideways or into others.
float PeopleView::ChoosePace(const glm::vec3& direction, bool isSettling) {
    if (!isSettling) _others.Step(*_body, Walk.Place(), direction, movementSpeed);
    const float facing = std::clamp((glm::dot(Rotation() * front, direction) + 0.2f) / 0.5f, 0.0f, 1.0f);
    return facing * (isSettling ? settling : _others.Pace());
}

/// Somebody stands where it wants to go, as before a cabinet that both use, or gets there first. Then beside them is
/// near enough, or farther off if it is stuck.
bool PeopleView::IsNearEnough(float pace) const {
    if (!Walk.listener) return false;
    if (const float own = Walk.listener->StopsBefore(); own > 0 && Walk.Left() < own + LineAhead())
        return !IsTaken(Position(), elbow);
    if (!Walk.listener->MayStopBeside()) return false;
    const float left = glm::distance(Walk.Place(), Walk.LastPoint());
    if (left > (pace < 0.1f ? inCrowd : beside)) return false;
    return IsTaken(Walk.LastPoint(), 0, left < beside ? left : 0);
}

/// Length in units of the line of people on the rest of its way; 0 while it still has far to go.
float PeopleView::LineAhead() const {
    constexpr float longest = 5;
    const float left = Walk.Left();
    float length = 0;
    for (float way = 0; way <= left && left < longest; way += inFile)
        if (IsTaken(Walk.PointAhead(way), 0)) length += inFile;
    return length;
}

/// Somebody else stands so near to that place, or walks there and has less far to go.
bool PeopleView::IsTaken(const glm::vec3& place, float radius, float left) const {
    bool isTaken = false;
    const glm::vec3 middle = place + _body->middle;
    engine::Collider::Near(middle, radius, [&](const engine::Collider& other) {
        const auto* person = other.Host().Get<PeopleView>();
        const bool stands = glm::length(other.Velocity()) < 0.1f || (person && !person->IsMoving()); // since this frame
        const bool isThere = stands || glm::distance(other.Place(), middle) < left;
        isTaken |= other.isSolid && &other != _body && isThere;
    });
    return isTaken;
}

void PeopleView::TurnTo(const glm::vec3& direction, float deltaTime) {
    const glm::vec3 facing = Rotation() * front;
    const bool isSomewhere = glm::dot(direction, direction) >= 1e-4f;
    const float left =
        isSomewhere ? AngleTo(facing.z * direction.x - facing.x * direction.z, glm::dot(facing, direction)) : 0;
    const float wanted = std::clamp(left * turnHaste, -fastestTurn, fastestTurn);
    static engine::Smoothing smoothing(turnSwing);
    _turning += (wanted - _turning) * smoothing.Share(deltaTime);
    if (std::abs(_turning) < 0.01f) return;
    Host().SetRotation(glm::angleAxis(glm::radians(_turning * deltaTime), glm::vec3(0, 1, 0)) * Rotation());
}

// All of them

PeopleView* PeopleViewsPoolService::Spawn(const PeopleType& type) {
    if (!type.machine) {
        engine::log::Error("No setup provided for pool of people type {}", type.name);
        return nullptr;
    }
    auto& views = pools[&type];
    if (!views) views = engine::MakeOwned<InternalPool<PeopleView>>(prefab, Host().AddChild(type.name + "_Pool"), 0);
    PeopleView& view = views->Spawn();
    view.type = &type;
    if (view.Fsm().File() != type.machine) view.Fsm().SetFile(type.machine);
    return &view;
}

void PeopleViewsPoolService::Despawn(PeopleView& view) {
    pools.at(view.type)->Despawn(view);
}

} // namespace game
