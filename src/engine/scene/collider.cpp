#include "engine/scene/collider.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<Collider>("Collider");

bool IsOn(const Collider& collider, std::string_view layer) {
    return layer.empty() || collider.Host().layer == layer;
}

} // namespace

Collider::Everybody& Collider::Active() {
    static Everybody& active = *new Everybody;
    return active;
}

void Collider::OnEnable() {
    _index = Active().all.size();
    Active().all.push_back(Stand());
}

void Collider::OnDisable() {
    Active().all[_index].collider = nullptr;
    const auto others = std::exchange(_inside, {}), watchers = std::exchange(_watchers, {});
    for (Collider* other : others) std::erase(other->_watchers, this);
    for (Collider* watcher : watchers) std::erase(watcher->_inside, this);
    for (Collider* other : others)
        if (other->IsActive()) left.Raise(*other);
    for (Collider* watcher : watchers)
        if (watcher->IsActive()) watcher->left.Raise(*this);
}

Collider::Body Collider::Placed() const {
    const glm::mat4& world = Host().World();
    Body body{glm::vec3(world * glm::vec4(middle, 1)), 0, size * 0.5f, {}};
    if (shape == Shape::Ball) {
        float square = 0; // of the greatest scale
        for (int i = 0; i < 3; ++i) square = std::max(square, glm::dot(glm::vec3(world[i]), glm::vec3(world[i])));
        body.radius = size.x * 0.5f * std::sqrt(square);
        if (body.radius > 0) return body;
    }
    for (int i = 0; i < 3; ++i) {
        const glm::vec3 axis(world[i]);
        const float length = glm::length(axis);
        body.axes[i] = length > 0 ? axis / length : Host().WorldRotation() * glm::mat3(1)[i];
        body.half[i] *= length;
    }
    return body;
}

Grid::Area Collider::AreaOf(const Body& body) {
    glm::vec3 reach(body.radius);
    if (body.radius <= 0)
        for (int i = 0; i < 3; ++i) reach += glm::abs(body.axes[i]) * body.half[i];
    const glm::vec2 middle(body.middle.x, body.middle.z), half(reach.x, reach.z);
    return {middle - half, middle + half};
}

float Collider::DistanceTo(const Body& box, const glm::vec3& point) {
    if (box.radius > 0) return std::max(0.0f, glm::distance(box.middle, point) - box.radius);
    glm::vec3 outside(0);
    for (int i = 0; i < 3; ++i)
        outside[i] = std::max(0.0f, std::abs(glm::dot(point - box.middle, box.axes[i])) - box.half[i]);
    return glm::length(outside);
}

bool Collider::Meet(const Body& a, const Body& b) {
    if (a.radius > 0) return DistanceTo(b, a.middle) <= a.radius;
    if (b.radius > 0) return DistanceTo(a, b.middle) <= b.radius;
    // Two boxes are apart if some axis tells them apart: one of theirs, or one across two of theirs.
    const glm::vec3 between = b.middle - a.middle;
    const auto apart = [&](const glm::vec3& axis) {
        float reach = 0;
        for (int i = 0; i < 3; ++i)
            reach += a.half[i] * std::abs(glm::dot(a.axes[i], axis)) + b.half[i] * std::abs(glm::dot(b.axes[i], axis));
        return std::abs(glm::dot(between, axis)) > reach + 1e-6f;
    };
    for (int i = 0; i < 3; ++i) {
        if (apart(a.axes[i]) || apart(b.axes[i])) return false;
        for (int j = 0; j < 3; ++j)
            if (apart(glm::cross(a.axes[i], b.axes[j]))) return false;
    }
    return true;
}

bool Collider::Touches(const Collider& other) const {
    return Meet(Placed(), other.Placed());
}

std::optional<Collider::Hit> Collider::Cast(const Ray& ray, std::string_view layer, float length) {
    std::optional<Hit> nearest;
    for (const Standing& one : Active().all) {
        Collider* collider = one.collider;
        if (!collider || !IsOn(*collider, layer)) continue;
        const Body body = collider->Placed();
        const glm::vec3 toMiddle = body.middle - ray.from;
        float enter = 0, leave = nearest ? nearest->distance : length;
        if (body.radius > 0) {
            const float along = glm::dot(toMiddle, ray.direction);
            const float square = body.radius * body.radius - glm::dot(toMiddle, toMiddle) + along * along;
            if (square < 0) continue;
            enter = std::max(enter, along - std::sqrt(square));
            leave = std::min(leave, along + std::sqrt(square));
        } else {
            for (int i = 0; i < 3; ++i) {
                const float at = glm::dot(toMiddle, body.axes[i]), speed = glm::dot(ray.direction, body.axes[i]);
                if (std::abs(speed) < 1e-9f) {
                    if (std::abs(at) > body.half[i]) leave = -1;
                    continue;
                }
                const float one = (at - body.half[i]) / speed, other = (at + body.half[i]) / speed;
                enter = std::max(enter, std::min(one, other));
                leave = std::min(leave, std::max(one, other));
            }
        }
        if (enter <= leave) nearest = Hit{collider, enter, ray.from + ray.direction * enter};
    }
    return nearest;
}

std::vector<Collider*> Collider::Touching(const glm::vec3& middle, float radius, std::string_view layer) {
    std::vector<Collider*> found;
    Near(middle, radius, [&](Collider& collider) {
        if (IsOn(collider, layer)) found.push_back(&collider);
    });
    return found;
}

void Collider::Sort() {
    constexpr float fastest = 50;         // units a second; who is faster was put elsewhere
    static std::vector<Grid::Area> areas; // only ever grows
    Everybody& active = Active();
    const float seconds = Clock::The().Delta();
    areas.clear();
    size_t count = 0;
    for (size_t i = 0; i < active.all.size(); ++i) {
        Collider* collider = active.all[i].collider;
        if (!collider) continue;
        const Body before = std::exchange(collider->_body, collider->Placed());
        const glm::vec3 step = collider->_body.middle - before.middle;
        const bool isKnown = i < active.sorted;
        const bool hasMoved = isKnown && seconds > 0 && glm::length(step) < fastest * seconds;
        collider->_isStill = isKnown && collider->_body == before;
        collider->_velocity = hasMoved ? step / seconds : glm::vec3(0);
        collider->_index = count;
        active.all[count++] = collider->Stand();
        areas.push_back(AreaOf(collider->_body));
    }
    active.all.resize(count);
    active.sorted = count;
    active.grid.Fill(areas);
    ++active.frame;
}

void Collider::MeetAll() {
    Sort();
    const Everybody& active = Active();
    for (size_t i = 0; i < active.sorted; ++i) {
        Collider* watcher = active.all[i].collider;
        if (!watcher || (watcher->entered.IsEmpty() && watcher->left.IsEmpty())) continue;
        if ((active.frame + i) % std::max<size_t>(watcher->pause, 1) != 0) continue;
        watcher->MeetOthers();
    }
}

void Collider::MeetOthers() {
    static std::vector<Collider*> touched, before; // only ever grow
    // A region round a station holds hundreds of things that never move.
    const size_t frame = Active().frame;
    const bool isSame = _isStill && _met + 1 == frame;
    const auto isAsBefore = [isSame](const Collider& other) { return isSame && other._isStill; };
    touched.clear();
    Active().grid.Find(AreaOf(_body), [&](size_t i) {
        Collider* other = Active().all[i].collider;
        if (other && other != this && !isAsBefore(*other) && Meet(_body, other->_body)) touched.push_back(other);
    });
    // Whoever hears of it may switch anybody off, this one too.
    before = _inside;
    for (Collider* other : before) {
        if (isAsBefore(*other) || Meet(_body, other->_body) || std::erase(_inside, other) == 0) continue;
        std::erase(other->_watchers, this);
        left.Raise(*other);
    }
    for (Collider* other : touched) {
        if (!IsActive() || !other->IsActive() || std::ranges::find(other->_watchers, this) != other->_watchers.end())
            continue;
        _inside.push_back(other);
        other->_watchers.push_back(this);
        entered.Raise(*other);
    }
    _met = frame;
}

} // namespace engine
