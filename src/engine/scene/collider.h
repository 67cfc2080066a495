#pragma once

#include <glm/geometric.hpp>
#include <limits>
#include <optional>
#include <vector>

#include "engine/scene/grid.h"
#include "engine/scene/scene_object.h"

namespace engine {

struct Ray {
    glm::vec3 from;
    glm::vec3 direction; ///< of length 1
};

/// A box or a ball that belongs to its object: it can be hit by a ray, found near a place, entered and left.
///
/// Near is the one way to ask who is near. It costs the same in a crowd of 25,000 as in one of 250: everybody is sorted
/// into a grid once a frame, when all have moved.
class Collider final : public Component {
public:
    enum class Shape { Box, Ball };
    Shape shape = Shape::Box;
    glm::vec3 middle{0};
    glm::vec3 size{1};    ///< a ball's diameter is its x
    bool isSolid = false; ///< a body that others keep clear of; all else is only a region

    /// Told after the frame's movement. Left is also told when the other one is switched off or destroyed.
    Event<Collider&> entered, left;

    void List(Fields& f) override { f("shape", shape)("middle", middle)("size", size)("isSolid", isSolid); }
    void OnEnable() override;
    void OnDisable() override;

    struct Hit {
        Collider* collider;
        float distance;
        glm::vec3 point;
    };
    /// The nearest active one on this layer; on any layer if it is empty.
    static std::optional<Hit> Cast(const Ray& ray, std::string_view layer = {},
                                   float length = std::numeric_limits<float>::infinity());
    /// Calls the visitor for each active one that a ball touches, as it stood when all had moved last. One that is
    /// newer counts as it stands now.
    template <class Visitor>
    static void Near(const glm::vec3& middle, float radius, Visitor&& visit);
    /// The same as a list; of one layer if it has a name.
    static std::vector<Collider*> Touching(const glm::vec3& middle, float radius, std::string_view layer = {});
    bool Touches(const Collider& other) const;

    // How it stood when all had moved last

    const glm::vec3& Place() const { return _body.middle; }
    /// Units a second.
    const glm::vec3& Velocity() const { return _velocity; }
    /// From its surface; 0 inside.
    float DistanceTo(const glm::vec3& point) const { return DistanceTo(_body, point); }

    /// Sorts all into the grid and finds out who entered and left whom. The frame loop calls it.
    static void MeetAll();

private:
    /// A box with its axes in the world; a ball is one whose rounding is all there is.
    struct Body {
        glm::vec3 middle;
        glm::vec3 axes[3]; // of length 1
        glm::vec3 half;
        float radius; // of a ball; 0 for a box
    };
    /// All active ones, in the order in which they became active.
    struct Everybody {
        std::vector<Collider*> all; // null: switched off since they were sorted
        size_t sorted = 0;          // the first ones, which stand in the grid
        Grid grid;
    };
    static Everybody& Active();
    static void Sort();
    Body Placed() const;
    void MeetOthers();
    bool IsWithin(const glm::vec3& point, float distance) const {
        if (_body.radius <= 0) return DistanceTo(point) <= distance;
        const glm::vec3 between = _body.middle - point; // most are balls, and asked by thousands
        return glm::dot(between, between) <= (distance + _body.radius) * (distance + _body.radius);
    }
    static Grid::Area AreaOf(const Body& body);
    static bool Meet(const Body& a, const Body& b);
    static float DistanceTo(const Body& box, const glm::vec3& point);

    size_t _index = 0; // among the active ones
    Body _body{};
    glm::vec3 _velocity{0};
    std::vector<Collider*> _inside;   // active ones only
    std::vector<Collider*> _watchers; // those inside of which it is
};

template <class Visitor>
void Collider::Near(const glm::vec3& middle, float radius, Visitor&& visit) {
    const Everybody& active = Active();
    const auto ask = [&](size_t i) {
        if (Collider* collider = active.all[i]; collider && collider->IsWithin(middle, radius)) visit(*collider);
    };
    const glm::vec2 place(middle.x, middle.z);
    active.grid.Find({place - radius, place + radius}, ask);
    for (size_t i = active.sorted; i < active.all.size(); ++i) {
        if (active.all[i]) active.all[i]->_body = active.all[i]->Placed();
        ask(i);
    }
}

} // namespace engine
