#include "engine/scene/collider.h"

#include <algorithm>
#include <glm/geometric.hpp>

namespace engine {
namespace {

const auto type = ComponentType::Of<Collider>("Collider");

std::vector<Collider*>& Active() {
    static std::vector<Collider*> active;
    return active;
}

bool IsOn(const Collider& collider, std::string_view layer) {
    return layer.empty() || collider.Host().layer == layer;
}

} // namespace

void Collider::OnEnable() {
    Active().push_back(this);
}

void Collider::OnDisable() {
    std::erase(Active(), this);
    const auto others = std::exchange(_inside, {});
    for (Collider* other : others)
        if (other->IsActive()) left.Raise(*other);
    std::vector<Collider*> watchers;
    for (Collider* other : Active())
        if (std::erase(other->_inside, this) > 0) watchers.push_back(other);
    for (Collider* watcher : watchers)
        if (watcher->IsActive()) watcher->left.Raise(*this);
}

Collider::Body Collider::Placed() const {
    const glm::mat4& world = Host().World();
    Body body{glm::vec3(world * glm::vec4(middle, 1)), {}, size * 0.5f, 0};
    float scale = 0;
    for (int i = 0; i < 3; ++i) {
        const glm::vec3 axis(world[i]);
        const float length = glm::length(axis);
        body.axes[i] = length > 0 ? axis / length : axis;
        body.half[i] *= length;
        scale = std::max(scale, length);
    }
    if (shape == Shape::Ball) body.radius = size.x * 0.5f * scale;
    return body;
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
    for (Collider* collider : Active()) {
        if (!IsOn(*collider, layer)) continue;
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
    for (Collider* collider : Active())
        if (IsOn(*collider, layer) && DistanceTo(collider->Placed(), middle) <= radius) found.push_back(collider);
    return found;
}

void Collider::MeetAll() {
    for (size_t i = 0; i < Active().size(); ++i) {
        Collider& watcher = *Active()[i];
        if (watcher.entered.IsEmpty() && watcher.left.IsEmpty()) continue;
        const Body body = watcher.Placed();
        for (size_t j = 0; j < Active().size() && watcher.IsActive(); ++j) {
            Collider& other = *Active()[j];
            if (&other == &watcher) continue;
            const auto known = std::find(watcher._inside.begin(), watcher._inside.end(), &other);
            const bool touches = Meet(body, other.Placed());
            if (touches == (known != watcher._inside.end())) continue;
            if (touches) {
                watcher._inside.push_back(&other);
                watcher.entered.Raise(other);
            } else {
                watcher._inside.erase(known);
                watcher.left.Raise(other);
            }
        }
    }
}

} // namespace engine
