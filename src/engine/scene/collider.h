#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/scene/scene_object.h"

namespace engine {

struct Ray {
    glm::vec3 from;
    glm::vec3 direction; ///< of length 1
};

/// A box or a ball that belongs to its object: it can be hit by a ray, found in a region, entered and left.
class Collider final : public Component {
public:
    enum class Shape { Box, Ball };
    Shape shape = Shape::Box;
    glm::vec3 middle{0};
    glm::vec3 size{1}; ///< a ball's diameter is its x

    /// Told after the frame's movement. Left is also told when the other one is switched off or destroyed.
    Event<Collider&> entered, left;

    void List(Fields& f) override { f("shape", shape)("middle", middle)("size", size); }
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
    /// All active ones that a ball touches.
    static std::vector<Collider*> Touching(const glm::vec3& middle, float radius, std::string_view layer = {});
    bool Touches(const Collider& other) const;

    /// Finds out who entered and left whom. The frame loop calls it.
    static void MeetAll();

private:
    /// A box with its axes in the world; a ball is one whose rounding is all there is.
    struct Body {
        glm::vec3 middle;
        glm::vec3 axes[3]; // of length 1
        glm::vec3 half;
        float radius; // of a ball; 0 for a box
    };
    Body Placed() const;
    static bool Meet(const Body& a, const Body& b);
    static float DistanceTo(const Body& box, const glm::vec3& point);

    std::vector<Collider*> _inside; // active ones only
};

} // namespace engine
