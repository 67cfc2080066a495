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
constexpr float slideTime = 0.35f;

const glm::vec3 up(0, 1, 0);

glm::quat Facing(const glm::vec3& direction) {
    return glm::angleAxis(std::atan2(direction.x, direction.z), up);
}

} // namespace

void Resident::Live(Town& town, Folk& kind) {
    _town = town;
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
    kind.last = kind.last % kind.looks + 1;
    _view->Show(fmt::format("people/{}_{:02}", kind.look, kind.last));
    if (const Spot* home = town.FindFree("Home")) _place = home->position;
    Host().SetPosition(_place);
    _machine = Host().Add<engine::Machine>(engine::MachineFile::Get(kind.machine));
}

bool Resident::Choose(std::string_view name) {
    Spot* next = _town->FindFree(name);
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

} // namespace game
