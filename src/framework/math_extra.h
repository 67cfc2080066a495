#pragma once

#include <array>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <span>
#include <vector>

#include "engine/base/date.h"
#include "engine/scene/collider.h"

namespace engine {
class Camera;
}

/// Geometry and small numeric functions. Angles are in degrees.
namespace game::MathExtra {

struct Plane {
    glm::vec3 normal{0, 1, 0};
    float distance = 0;
};

/// Where a ray meets the height of a level plane. A level ray gives its start.
glm::vec3 GetPointInPlane(const engine::Ray& ray, const Plane& plane);
/// What a camera sees of such a plane at a point of the screen.
glm::vec3 GetPointInPlane(const engine::Camera& camera, const glm::vec2& point, const Plane& plane);

/// The angle between the main camera's right and a direction; negative for one that leads down.
float Angle2D(const glm::vec3& direction);
float Angle2D(const glm::vec3& from, const glm::vec3& to);

/// Where to put a point for another camera, at depth 0, so that both cameras show it at the same place of the screen.
glm::vec3 CameraPos2Camera(const engine::Camera& cameraFrom, const glm::vec3& pos, const engine::Camera& cameraTo);

/// The way from start to end as time goes from 0 to 1, in an arc that is highest in the middle: by the whole height, or
/// by a quarter of it.
glm::vec3 Parabola(const glm::vec3& start, const glm::vec3& end, float height, float time);
glm::vec3 SemiParabola(const glm::vec3& start, const glm::vec3& end, float height, float time);
/// The angle in degrees at which to launch something to hit the end; 0, with a line in the log, if it's out of reach.
/// Gravity is negative, so the angle is, too, and an end above the start counts as one below it.
float BallisticPath(const glm::vec3& start, const glm::vec3& end, float speed);

/// From 0 to 1.
float GetTimeLeftPercentage(engine::DateTime start, engine::DateTime end, engine::DateTime current);
float GetTimeLapsedPercentage(engine::DateTime start, engine::DateTime end, engine::DateTime current);

/// The point of the segment AB that is closest to another point.
glm::vec3 PuntoCercanoEnLinea(const glm::vec3& a, const glm::vec3& b, const glm::vec3& point);

/// What stands lower is drawn later.
int getSortingOrder(float positionY);
int getSortingOrderBase(const glm::vec3& position, float heightSprite);

/// The new angle, turned by a whole circle if that brings it closer to the present one.
float AnguloMasCercano(float actual, float nuevo);

/// The points that the local player wins or loses against that opponent; together always 20.
std::array<int, 2> EloCalculator(int localPlayerElo, int opponentElo);

/// The middle of a polygon's area; (0, 0) if it has none.
glm::vec2 GetCentroid(std::span<const glm::vec2> poly);
bool PolyContainsPoint(std::span<const glm::vec2> polyPoints, const glm::vec2& point);
/// False, and a point of zeros, for lines that are parallel or pass each other. Give directions a length of about 1:
/// short ones count as parallel.
bool LineToLineIntersection(const glm::vec3& pointA, const glm::vec3& directionA, const glm::vec3& pointB,
                            const glm::vec3& directionB, glm::vec3& intersectionPoint);

/// All integers from start to end, the middle first, then alternately below and above it.
std::vector<int> NumbersFromCenterToEdge(int start, int end);

} // namespace game::MathExtra
