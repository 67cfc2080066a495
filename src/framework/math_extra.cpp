#include "framework/math_extra.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "engine/base/log.h"
#include "engine/world/camera.h"

namespace game::MathExtra {
namespace {

constexpr float gravity = -9.81f;

float Part(engine::TimeSpan part, engine::TimeSpan whole) {
    return std::clamp(static_cast<float>(static_cast<double>(part.count()) / static_cast<double>(whole.count())), 0.f,
                      1.f);
}

} // namespace

glm::vec3 GetPointInPlane(const engine::Ray& ray, const Plane& plane) {
    if (ray.direction.y == 0) return ray.from;
    const float height = plane.normal.y * plane.distance;
    return ray.from - ray.direction / ray.direction.y * (ray.from.y - height);
}

glm::vec3 GetPointInPlane(const engine::Camera& camera, const glm::vec2& point, const Plane& plane) {
    return GetPointInPlane(camera.RayThrough(point), plane);
}

float Angle2D(const glm::vec3& direction) {
    if (direction == glm::vec3(0)) return 0;
    const engine::Camera* camera = engine::Camera::Main();
    const glm::vec3 right = camera ? camera->Right() : glm::vec3(1, 0, 0);
    const float cosine = glm::dot(glm::normalize(direction), right);
    const float angle = glm::degrees(std::acos(std::clamp(cosine, -1.f, 1.f)));
    return direction.y < 0 ? -angle : angle;
}

float Angle2D(const glm::vec3& from, const glm::vec3& to) {
    return Angle2D(to - from);
}

glm::vec3 CameraPos2Camera(const engine::Camera& cameraFrom, const glm::vec3& pos, const engine::Camera& cameraTo) {
    const engine::Ray ray = cameraTo.RayThrough(cameraFrom.ScreenPoint(pos).value_or(glm::vec2(0)));
    // A ray begins where the camera begins to see.
    return ray.from - ray.direction * (cameraTo.nearest / glm::dot(ray.direction, cameraTo.Forward()));
}

glm::vec3 Parabola(const glm::vec3& start, const glm::vec3& end, float height, float time) {
    return SemiParabola(start, end, 4 * height, time);
}

glm::vec3 SemiParabola(const glm::vec3& start, const glm::vec3& end, float height, float time) {
    glm::vec3 point = start + (end - start) * time;
    point.y += height * time - height * time * time;
    return point;
}

float BallisticPath(const glm::vec3& start, const glm::vec3& end, float speed) {
    const float x = glm::length(glm::vec2(end.x - start.x, end.z - start.z));
    const float squared = speed * speed;
    const float root = squared * squared - gravity * (2 * (end.y - start.y) * squared + gravity * x * x);
    if (root < 0) {
        engine::log::Info("No Solution");
        return 0;
    }
    return glm::degrees(std::atan((squared + std::sqrt(root)) / (x * gravity)));
}

float GetTimeLeftPercentage(engine::DateTime start, engine::DateTime end, engine::DateTime current) {
    return start == end ? 0 : Part(end - current, end - start);
}

float GetTimeLapsedPercentage(engine::DateTime start, engine::DateTime end, engine::DateTime current) {
    return start == end ? 1 : Part(current - start, end - start);
}

glm::vec3 PuntoCercanoEnLinea(const glm::vec3& a, const glm::vec3& b, const glm::vec3& point) {
    const float length = glm::distance(a, b);
    if (length == 0) return a;
    const glm::vec3 direction = (b - a) / length;
    return a + direction * std::clamp(glm::dot(direction, point - a), 0.f, length);
}

int getSortingOrder(float positionY) {
    return 10000 - static_cast<int>(positionY * 100);
}

int getSortingOrderBase(const glm::vec3& position, float heightSprite) {
    return getSortingOrder(position.y - heightSprite);
}

float AnguloMasCercano(float actual, float nuevo) {
    const float distance = std::abs(nuevo - actual);
    if (std::abs(nuevo - 360 - actual) < distance) return nuevo - 360;
    if (std::abs(nuevo + 360 - actual) < distance) return nuevo + 360;
    return nuevo;
}

std::array<int, 2> EloCalculator(int localPlayerElo, int opponentElo) {
    const float expected = 1 / (std::pow(10.f, static_cast<float>(opponentElo - localPlayerElo) / 400) + 1);
    int win = static_cast<int>(std::floor((1 - expected) * 20));
    int loss = static_cast<int>(std::floor(expected * 20));
    if (win + loss < 20) ++(opponentElo >= localPlayerElo ? loss : win);
    return {win, loss};
}

glm::vec2 GetCentroid(std::span<const glm::vec2> poly) {
    float sum = 0;
    glm::vec2 middle(0);
    for (size_t i = 0; i < poly.size(); ++i) {
        const glm::vec2 a = poly[i];
        const glm::vec2 b = poly[i > 0 ? i - 1 : poly.size() - 1];
        const float cross = a.x * b.y - b.x * a.y;
        sum += cross;
        middle += (a + b) * cross;
    }
    return std::abs(sum) < 1e-7f ? glm::vec2(0) : middle / (3 * sum);
}

bool PolyContainsPoint(std::span<const glm::vec2> polyPoints, const glm::vec2& point) {
    bool inside = false;
    for (size_t i = 0; i < polyPoints.size(); ++i) {
        const glm::vec2 a = polyPoints[i];
        const glm::vec2 b = polyPoints[i > 0 ? i - 1 : polyPoints.size() - 1];
        if ((a.y <= point.y) == (b.y <= point.y)) continue;
        if (point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

bool LineToLineIntersection(const glm::vec3& pointA, const glm::vec3& directionA, const glm::vec3& pointB,
                            const glm::vec3& directionB, glm::vec3& intersectionPoint) {
    const glm::vec3 between = pointB - pointA;
    const glm::vec3 normal = glm::cross(directionA, directionB);
    const float squared = glm::dot(normal, normal);
    intersectionPoint = glm::vec3(0);
    if (std::abs(glm::dot(between, normal)) >= 0.0001f || squared <= 0.0001f) return false;
    intersectionPoint = pointA + directionA * (glm::dot(glm::cross(between, directionB), normal) / squared);
    return true;
}

std::vector<int> NumbersFromCenterToEdge(int start, int end) {
    std::vector<int> numbers;
    const int middle = (start + end) / 2;
    if (start <= end) numbers.push_back(middle);
    for (int distance = 1; middle - distance >= start || middle + distance <= end; ++distance) {
        if (middle - distance >= start) numbers.push_back(middle - distance);
        if (middle + distance <= end) numbers.push_back(middle + distance);
    }
    return numbers;
}

} // namespace game::MathExtra
