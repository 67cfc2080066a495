#include "engine/world/camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/window.h"
#include "engine/scene/placement.h"
#include "engine/world/painter.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<Camera>("Camera");

/// Width to height. A narrower window sees no less of the world from side to side, but more of it upwards. Beyond the
/// second it sees less at its sides: the cities have no room for a higher view.
constexpr float narrowest = 9.0f / 16, tallest = 9.0f / 21;

} // namespace

Camera* Camera::Main() {
    const auto& cameras = WorldPainter::The().Cameras();
    for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera)
        if ((*camera)->pictureSize == glm::ivec2(0)) return *camera;
    return nullptr;
}

void Camera::OnEnable() {
    WorldPainter::The().Add(*this);
}
void Camera::OnDisable() {
    WorldPainter::The().Remove(*this);
}

void Camera::LookAt(const glm::vec3& point, float distance, float turn, float down) {
    const glm::mat4 away = Turned({-down, turn, 0}); // its front points from the target to the camera
    Host().SetWorldRotation(glm::quat_cast(glm::mat3(Turned({down, turn + 180, 0}))));
    Host().SetWorldPosition(point + glm::vec3(away[2]) * distance);
}

glm::vec3 Camera::Forward() const {
    return glm::normalize(glm::vec3(Host().World()[2]));
}
glm::vec3 Camera::Right() const {
    return -glm::normalize(glm::vec3(Host().World()[0]));
}

glm::vec2 Camera::SizeInPixels() const {
    return pictureSize == glm::ivec2(0) ? Window::The().Size() : pictureSize;
}

glm::mat4 Camera::ToScreen() const {
    const glm::vec3 from = Host().WorldPosition();
    const glm::mat4 seen = glm::lookAt(from, from + Forward(), glm::vec3(Host().World()[1]));
    const glm::vec2 size = SizeInPixels();
    const float aspect = size.x / size.y;
    const float more = pictureSize == glm::ivec2(0) ? std::clamp(narrowest / aspect, 1.0f, narrowest / tallest) : 1;
    if (!isOrthographic) {
        const float angle = 2 * std::atan(std::tan(glm::radians(fieldOfView) / 2) * more);
        return glm::perspective(angle, aspect, nearest, farthest) * seen;
    }
    const float half = orthographicSize * more;
    return glm::ortho(-half * aspect, half * aspect, -half, half, nearest, farthest) * seen;
}

std::optional<glm::vec2> Camera::ScreenPoint(const glm::vec3& point) const {
    const glm::vec4 seen = ToScreen() * glm::vec4(point, 1);
    if (seen.w <= 0) return std::nullopt;
    return (glm::vec2(seen) / seen.w * 0.5f + 0.5f) * SizeInPixels();
}

Ray Camera::RayThrough(const glm::vec2& screenPoint) const {
    const glm::vec2 share = screenPoint / SizeInPixels() * 2.0f - 1.0f;
    const glm::mat4 toWorld = glm::inverse(ToScreen());
    const auto unproject = [&](float depth) {
        const glm::vec4 point = toWorld * glm::vec4(share, depth, 1);
        return glm::vec3(point) / point.w;
    };
    const glm::vec3 from = unproject(-1);
    return {from, glm::normalize(unproject(1) - from)};
}

std::array<glm::vec3, 8> Camera::Corners() const {
    std::array<glm::vec3, 8> corners;
    auto* corner = corners.data();
    for (const glm::vec2 share : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(0, 1), glm::vec2(1, 1)}) {
        const Ray ray = RayThrough(share * SizeInPixels());
        for (const float height : {-0.5f, 4.5f}) { // higher things stand far away
            const float hit = ray.direction.y < -0.001f ? (height - ray.from.y) / ray.direction.y : 1e9f;
            *corner++ = ray.from + ray.direction * std::clamp(hit, 0.0f, std::min(farthest, 150.0f));
        }
    }
    return corners;
}

Frustum Camera::Planes() const {
    const glm::mat4 rows = glm::transpose(ToScreen());
    Frustum planes{rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1],
                   rows[3] - rows[1], rows[3] + rows[2], rows[3] - rows[2]};
    for (glm::vec4& plane : planes) plane /= glm::length(glm::vec3(plane));
    return planes;
}

} // namespace engine
