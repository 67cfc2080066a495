#pragma once

#include <array>
#include <optional>

#include "engine/draw/gl.h"
#include "engine/scene/collider.h"

namespace engine {

/// Six planes round what a camera sees; their normals look inwards.
using Frustum = std::array<glm::vec4, 6>;

/// Looks along its object's front. The one that was switched on last draws into the window; one with a picture of its
/// own draws into that instead.
class Camera final : public Component {
public:
    /// The one for the window; null if there is none.
    static Camera* Main();

    float fieldOfView = 24; ///< degrees, from the upper to the lower edge
    bool isOrthographic = false;
    float orthographicSize = 5; ///< half the height that it then sees
    float nearest = 1, farthest = 400;
    /// Draws into a picture of this size, by daylight and without a background: portraits for the interface.
    glm::ivec2 pictureSize{0};

    void List(Fields& f) override {
        f("fieldOfView", fieldOfView)("isOrthographic", isOrthographic)("orthographicSize", orthographicSize)(
            "nearest", nearest)("farthest", farthest)("pictureSize", pictureSize);
    }

    /// Stands so that this point is in the middle, so far away, turned to the right and looking down by these degrees.
    void LookAt(const glm::vec3& point, float distance, float turn = 15, float down = 50);
    glm::vec3 Forward() const;
    /// To the right edge of the screen.
    glm::vec3 Right() const;

    /// From the world to -1 to 1 on the screen, y upwards.
    glm::mat4 ToScreen() const;
    /// A point of the world in pixels from the lower left, as input has it; none for what is behind the camera, unless
    /// that is orthographic.
    std::optional<glm::vec2> ScreenPoint(const glm::vec3& point) const;
    /// Through such a point.
    Ray RayThrough(const glm::vec2& screenPoint) const;
    /// From where the camera is now.
    Frustum Planes() const;
    /// Of all that it sees from the ground to the roofs.
    std::array<glm::vec3, 8> Corners() const;

    /// What it drew into its own picture; null before the first time.
    const Texture* Picture() const { return _picture ? &_picture->Colour() : nullptr; }

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class WorldPainter;

    glm::vec2 SizeInPixels() const;

    std::unique_ptr<Target> _picture;
};

} // namespace engine
