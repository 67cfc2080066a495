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
    /// Told after the frame's movement. Left is also told when the other one is switched off or destroyed.
    Event<Collider&> entered, left;

    Shape shape = Shape::Box;
    glm::vec3 middle{0};
    glm::vec3 size{1};    ///< a ball's diameter is its x
    bool isSolid = false; ///< a body that others keep clear of; all else is only a region
    size_t pause = 1;     ///< it looks who went in and out every so many frames: more for one that holds hundreds

    void List(Fields& f) override {
        f("shape", shape)("middle", middle)("size", size)("isSolid", isSolid)("pause", pause);
    }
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
    /// What thousands read of each other. It lies together, as looking for each of them in memory takes longest.
    struct Standing {
        glm::vec3 place;
        float radius; ///< of a ball; 0 for a box
        glm::vec3 velocity;
        float length; ///< its size from back to front
        bool isSolid;
        Collider* collider; ///< null: switched off since all had moved
    };
    /// Calls the visitor for each active one that a ball touches, as it stood when all had moved last. One that is
    /// newer counts as it stands now. Visitors take a Collider, or a Standing where every microsecond counts.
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
    /// A box with its axes in the world, or a ball, of which only middle and radius count.
    struct Body {
        glm::vec3 middle;
        float radius; // of a ball; 0 for a box
        glm::vec3 half;
        glm::vec3 axes[3]; // of length 1
        bool operator==(const Body&) const = default;
    };
    /// All active ones, in the order in which they became active.
    struct Everybody {
        std::vector<Standing> all;
        size_t sorted = 0; // the first ones, which stand in the grid
        size_t frame = 0;
        Grid grid;
    };
    static Everybody& Active();
    static void Sort();
    static bool IsWithin(const Standing& one, const glm::vec3& point, float distance) {
        if (one.radius <= 0) return one.collider->DistanceTo(point) <= distance;
        const glm::vec3 between = one.place - point;
        return glm::dot(between, between) <= (distance + one.radius) * (distance + one.radius);
    }
    Body Placed() const;
    Standing Stand() { return {_body.middle, _body.radius, _velocity, size.z, isSolid, this}; }
    void MeetOthers();
    static Grid::Area AreaOf(const Body& body);
    static bool Meet(const Body& a, const Body& b);
    static float DistanceTo(const Body& box, const glm::vec3& point);

    glm::vec3 _velocity{0};
    Body _body{};
    size_t _index = 0;                // among the active ones
    size_t _met = 0;                  // the frame in which it last looked who is inside
    bool _isStill = false;            // since the last frame
    std::vector<Collider*> _inside;   // active ones only
    std::vector<Collider*> _watchers; // those inside of which it is
};

template <class Visitor>
void Collider::Near(const glm::vec3& middle, float radius, Visitor&& visit) {
    Everybody& active = Active();
    const auto ask = [&](size_t i) {
        const Standing& one = active.all[i];
        if (!one.collider || !IsWithin(one, middle, radius)) return;
        if constexpr (std::is_invocable_v<Visitor, const Standing&>)
            visit(one);
        else
            visit(*one.collider);
    };
    const glm::vec2 place(middle.x, middle.z);
    const size_t count = active.all.size(); // without those that the visitor adds
    active.grid.Find({place - radius, place + radius}, ask);
    for (size_t i = active.sorted; i < count; ++i) {
        if (Collider* newer = active.all[i].collider) {
            newer->_body = newer->Placed();
            active.all[i] = newer->Stand();
        }
        ask(i);
    }
}

} // namespace engine
