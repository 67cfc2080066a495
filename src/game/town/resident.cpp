#include "game/town/resident.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/random.h"
#include "engine/scene/collider.h"

namespace game {

using engine::Clock;
using engine::Random;

namespace {

constexpr float turnSpeed = 9;     // shares of the remaining turn a second, once it is in full swing
constexpr float turnSwing = 0.15f; // seconds until it nearly is
constexpr float lookAhead = 0.35f; // units: who walks looks there, and so takes corners round
constexpr float closest = 0.8f;    // a prisoner makes room when who leads him comes back
constexpr float slideTime = 0.35f;
constexpr float behind = 0.7f; // between a prisoner and who leads him

const glm::vec3 up(0, 1, 0);

glm::quat Facing(const glm::vec3& direction) {
    return glm::angleAxis(std::atan2(direction.x, direction.z), up);
}

} // namespace

void Resident::Live(Town& town, Folk& kind) {
    _town = town;
    _kind = &kind;
    _speed = Random::The().Float(1.6f, 2.3f);
    _finder.answered.Add(engine::On<&Resident::SetOut>(*this));

    _body = Host().Add<engine::Collider>();
    _body->shape = engine::Collider::Shape::Ball;
    _body->middle = {0, 0.6f, 0};
    _body->size = glm::vec3(0.7f);
    _body->isSolid = true;
    Host().layer = "Gameplay";

    _animator = Host().Add<engine::Animator>(); // also for a look that can't be read
    _view = Host().Add<engine::ModelView>();
    Enter();
    _machine = Host().Add<engine::Machine>(engine::MachineFile::Get(kind.machine));
}

void Resident::Enter() {
    Rise();
    if (_spot) std::exchange(_spot, nullptr)->holder = nullptr;
    if (_kind->looks > 0) _kind->last = _kind->last % _kind->looks + 1;
    _view->Show("people/" + (_kind->looks > 0 ? fmt::format("{}_{:02}", _kind->look, _kind->last) : _kind->look));
    if (const Spot* home = _town->FindFree("street/Home")) _place = home->position;
    Host().SetPosition(_place);
}

bool Resident::Take(Spot* next) {
    if (!next) return false;
    Rise();
    if (_spot) _spot->holder = nullptr;
    _spot = next;
    _spot->holder = *this;
    return true;
}

void Resident::Rise() {
    _slide.Kill();
    if (!std::exchange(_isSettled, false)) return;
    if (!_spot->clip.empty()) _animator->SetBool(_spot->clip, false);
}

void Resident::Walk() {
    _way.clear();
    if (_spot) _finder.Ask(Host().Position(), _spot->position);
}

void Resident::SetOut(const engine::Route& route) {
    if (!route.isFound) return;
    _way = route.points;
    _way.insert(_way.begin(), Host().Position()); // from the chair to the floor
    _next = 1;
    _place = _way.front();
    _others.Forget();
    _turning = 0;
    _animator->SetBool("isMoving", true);
}

void Resident::OnUpdate() {
    const float seconds = Clock::The().Delta();
    if (_leader) return KeepUp(seconds);
    if (!IsWalking()) return;
    const glm::vec3 ahead = PointAhead(lookAhead) - _place;
    if (const float length = glm::length(ahead); length > 0.01f) _others.Step(*_body, _place, ahead / length, _speed);
    const float speed = _speed * _others.Pace();
    _animator->SetBool("isMoving", speed > 0.2f);
    _animator->SetFloat("walk_speed", speed);
    Step(speed * seconds);
    const glm::vec3 step = _place + _others.Aside() - Host().Position();
    Host().SetPosition(Host().Position() + step);
    TurnTo(speed > 0.2f ? step / std::max(seconds, 1e-3f) : ahead, seconds);
    if (_next < _way.size()) return;
    _way.clear();
    _animator->SetBool("isMoving", false);
    _machine->SendEvent("NAVIGATION_COMPLETED");
}

void Resident::TurnTo(const glm::vec3& ahead, float seconds) {
    if (glm::length(ahead) < 0.01f) return;
    _turning += (turnSpeed - _turning) * (1 - std::exp(-seconds / turnSwing));
    const float share = 1 - std::exp(-_turning * seconds);
    Host().SetRotation(glm::slerp(Host().Rotation(), Facing(ahead), share));
}

void Resident::Follow(engine::SceneObject& leader) {
    _leader = leader;
    _speed = 2.5f; // nobody is left behind
    Host().SetPosition(leader.Position() - leader.Rotation() * glm::vec3(0, 0, behind));
    _animator->SetBool("wives", true);
}

void Resident::KeepUp(float seconds) {
    const glm::vec3 ahead = _leader->Position() - Host().Position();
    const float left = glm::length(ahead) - behind;
    const bool isInWay = glm::length(ahead) < closest && glm::dot(ahead, _leader->Rotation() * glm::vec3(0, 0, 1)) < 0;
    _animator->SetBool("isMoving", left > 0.02f || isInWay);
    if (isInWay) StepAside(seconds);
    if (left <= 0 || seconds <= 0) return;
    const float step = std::min(left, _speed * seconds);
    _animator->SetFloat("walk_speed", step / seconds);
    _place = Host().Position() + ahead * (step / glm::length(ahead));
    Host().SetPosition(_place);
    TurnTo(ahead, seconds);
}

/// The leader has turned round and comes back.
void Resident::StepAside(float seconds) {
    constexpr float speed = 1.8f;
    const glm::vec3 right = _leader->Rotation() * glm::vec3(-1, 0, 0);
    const bool isRight = glm::dot(Host().Position() - _leader->Position(), right) >= 0;
    _animator->SetFloat("walk_speed", speed);
    Host().SetPosition(Host().Position() + right * ((isRight ? speed : -speed) * seconds));
}

void Resident::Step(float length) {
    while (_next < _way.size()) {
        const glm::vec3 leg = _way[_next] - _place;
        const float left = glm::length(leg);
        if (left > length) {
            _place += leg * (length / left);
            return;
        }
        _place = _way[_next++];
        length -= left;
    }
}

glm::vec3 Resident::PointAhead(float distance) const {
    glm::vec3 from = _place;
    for (size_t i = _next; i < _way.size(); ++i) {
        const float left = glm::distance(from, _way[i]);
        if (left > distance) return glm::mix(from, _way[i], distance / left);
        distance -= left;
        from = _way[i];
    }
    return from;
}

void Resident::Settle() {
    if (!_spot) return;
    _way.clear();
    _animator->SetBool("isMoving", false);
    const glm::vec3 from = Host().Position();
    const glm::quat turn = Host().Rotation();
    const Spot& spot = *_spot;
    const auto slide = [this, from, turn, &spot](float share) {
        Host().SetPosition(glm::mix(from, spot.position, share));
        Host().SetRotation(glm::slerp(turn, spot.rotation, share));
    };
    // Somebody who found no way in time is simply there.
    const bool isNear = glm::distance(from, spot.position) < 1.5f;
    _slide = engine::Animate(
        *this, [] { return 0.0f; }, slide, 1.0f, isNear ? slideTime : 0);
    _isSettled = true;
    _place = spot.position;
    if (!spot.clip.empty()) _animator->SetBool(spot.clip, true);
}

void Resident::Show(const std::string& parameter, bool on) {
    if (!_spot || !_spot->thing) return;
    auto* thing = _spot->thing->Get<engine::Animator>();
    if (thing) thing->SetBool(parameter.ends_with('_') ? parameter + std::to_string(_spot->number) : parameter, on);
}

void Resident::Carry(bool on) {
    if (std::exchange(_isCarrying, on) == on) return;
    if (_spot && _spot->thing) _town->MoveFile(*_spot->thing, !on);
    _animator->SetBool("hasCrimeCase", on);
    engine::SceneObject* hands = _view->At("Carry_1");
    if (!hands) return;
    auto* file = hands->Get<engine::ModelView>();
    if (!file) file = &hands->Add<engine::ModelView>();
    file->Show(on ? "props/file_flat" : "");
    hands->SetActive(on);
}

} // namespace game
