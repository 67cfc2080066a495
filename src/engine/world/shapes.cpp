#include "engine/world/shapes.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <span>

namespace engine {
namespace {

using glm::vec2;
using glm::vec3;

constexpr vec3 up(0, 1, 0);

/// Adds faces in the coordinates of one shape.
class Faces {
public:
    Faces(const glm::mat4& place, uint8_t colour, uint8_t part, Mesh& mesh)
        : _place(place),
          _normals(glm::transpose(glm::inverse(glm::mat3(place)))),
          _colour(colour),
          _part(part),
          _mesh(mesh) {}

    struct Corner {
        vec3 place, normal;
    };
    /// A convex face with a normal for each corner. Corners may fall together.
    void Smooth(std::span<const Corner> corners) {
        const auto first = static_cast<uint32_t>(_mesh.vertices.size());
        for (const Corner& corner : corners) Add(corner);
        for (uint32_t i = 2; i < corners.size(); ++i) {
            const Corner &a = corners[0], &b = corners[i - 1], &c = corners[i];
            const vec3 across = glm::cross(b.place - a.place, c.place - a.place);
            if (glm::length(across) < 1e-9f) continue;
            const bool seenFromOutside = glm::dot(across, a.normal + b.normal + c.normal) >= 0;
            for (const uint32_t corner : {0u, seenFromOutside ? i - 1 : i, seenFromOutside ? i : i - 1})
                _mesh.indices.push_back(first + corner);
        }
    }
    void Smooth(std::initializer_list<Corner> corners) { Smooth(std::span(corners.begin(), corners.size())); }

    /// A plane convex face that looks about this way.
    void Flat(std::span<const vec3> corners, const vec3& outside) {
        vec3 normal(0);
        for (size_t i = 2; i < corners.size(); ++i)
            normal += glm::cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
        if (glm::length(normal) < 1e-9f) return;
        normal = glm::normalize(glm::dot(normal, outside) < 0 ? -normal : normal);
        _corners.clear();
        for (const vec3& corner : corners) _corners.push_back({corner, normal});
        Smooth(_corners);
    }
    void Flat(std::initializer_list<vec3> corners, const vec3& outside) {
        Flat(std::span(corners.begin(), corners.size()), outside);
    }

    float shade = 1;

private:
    void Add(const Corner& corner) {
        Vertex vertex{vec3(_place * glm::vec4(corner.place, 1)), {}, 0, _colour, _part};
        SetNormal(vertex, _normals * corner.normal);
        vertex.shade = static_cast<int8_t>(std::lround(127 * shade));
        _mesh.vertices.push_back(vertex);
    }

    glm::mat4 _place;
    glm::mat3 _normals;
    uint8_t _colour, _part;
    Mesh& _mesh;
    std::vector<Corner> _corners;
};

/// A point of a shape whose upper face is scaled and shifted.
vec3 Bent(const Shape& shape, float height, float x, float y, float z) {
    const float share = height > 0 ? y / height : 0;
    return {x * glm::mix(1.0f, shape.top.x, share) + shape.lean.x * share, y,
            z * glm::mix(1.0f, shape.top.y, share) + shape.lean.y * share};
}

void AddPlainBox(const Shape& shape, Faces& faces) {
    const vec3 half = shape.size * 0.5f;
    vec3 corner[2][2][2]; // x, y, z
    for (int x = 0; x < 2; ++x)
        for (int y = 0; y < 2; ++y)
            for (int z = 0; z < 2; ++z)
                corner[x][y][z] =
                    Bent(shape, shape.size.y, x ? half.x : -half.x, y ? shape.size.y : 0, z ? half.z : -half.z);
    for (int side = 0; side < 2; ++side) {
        const float out = side ? 1 : -1;
        const auto& x = corner[side];
        faces.Flat({x[0][0], x[1][0], x[1][1], x[0][1]}, {out, 0, 0});
        faces.Flat({corner[0][0][side], corner[1][0][side], corner[1][1][side], corner[0][1][side]}, {0, 0, out});
    }
    faces.Flat({corner[0][1][0], corner[1][1][0], corner[1][1][1], corner[0][1][1]}, up);
    if (!shape.open) faces.Flat({corner[0][0][0], corner[1][0][0], corner[1][0][1], corner[0][0][1]}, -up);
}

/// The edges between the sides and the top are cut off; smooth normals make them look round.
void AddRoundBox(const Shape& shape, float edge, Faces& faces) {
    const vec3 size = shape.size, half = size * 0.5f;
    vec3 outX[2], outZ[2]; // the normals of the sides
    for (int i = 0; i < 2; ++i) {
        const float out = i ? 1 : -1;
        outX[i] = glm::normalize(vec3(out, -(half.x * (shape.top.x - 1) + out * shape.lean.x) / size.y, 0));
        outZ[i] = glm::normalize(vec3(0, -(half.z * (shape.top.y - 1) + out * shape.lean.y) / size.y, out));
    }
    // At each upright edge: a pair of points on the x side, one on the z side, and one on the top.
    vec3 onX[2][2][2], onZ[2][2][2], onTop[2][2];
    for (int x = 0; x < 2; ++x) {
        for (int z = 0; z < 2; ++z) {
            const float sx = x ? 1 : -1, sz = z ? 1 : -1;
            for (int high = 0; high < 2; ++high) {
                const float y = high ? size.y - edge : 0;
                onX[x][z][high] = Bent(shape, size.y, sx * half.x, y, sz * (half.z - edge));
                onZ[x][z][high] = Bent(shape, size.y, sx * (half.x - edge), y, sz * half.z);
            }
            onTop[x][z] = Bent(shape, size.y, sx * (half.x - edge), size.y, sz * (half.z - edge));
        }
    }
    for (int i = 0; i < 2; ++i) {
        const vec3 &nx = outX[i], &nz = outZ[i];
        faces.Smooth({{onX[i][0][0], nx}, {onX[i][1][0], nx}, {onX[i][1][1], nx}, {onX[i][0][1], nx}});
        faces.Smooth({{onZ[0][i][0], nz}, {onZ[1][i][0], nz}, {onZ[1][i][1], nz}, {onZ[0][i][1], nz}});
        faces.Smooth({{onX[i][0][1], nx}, {onX[i][1][1], nx}, {onTop[i][1], up}, {onTop[i][0], up}});
        faces.Smooth({{onZ[0][i][1], nz}, {onZ[1][i][1], nz}, {onTop[1][i], up}, {onTop[0][i], up}});
        for (int z = 0; z < 2; ++z) {
            const vec3& side = outZ[z];
            faces.Smooth({{onX[i][z][0], nx}, {onZ[i][z][0], side}, {onZ[i][z][1], side}, {onX[i][z][1], nx}});
            faces.Smooth({{onX[i][z][1], nx}, {onZ[i][z][1], side}, {onTop[i][z], up}});
        }
    }
    faces.Flat({onTop[0][0], onTop[1][0], onTop[1][1], onTop[0][1]}, up);
    if (!shape.open)
        faces.Flat({onX[0][0][0], onZ[0][0][0], onZ[1][0][0], onX[1][0][0], onX[1][1][0], onZ[1][1][0], onZ[0][1][0],
                    onX[0][1][0]},
                   -up);
}

void AddBox(const Shape& shape, Faces& faces) {
    const float room = std::min({shape.size.x / 2, shape.size.z / 2, shape.size.y}) * 0.95f;
    const float edge = std::min(shape.edge, room);
    if (edge > 0)
        AddRoundBox(shape, edge, faces);
    else
        AddPlainBox(shape, faces);
}

/// Turns a shape that is built upright so that it lies along an axis, in the same room.
glm::mat4 Lying(const Shape& shape, vec3& size) {
    const glm::mat4 one(1);
    if (shape.lies == 'z') {
        size = {shape.size.x, shape.size.z, shape.size.y};
        return glm::rotate(glm::translate(one, {0, shape.size.y / 2, -shape.size.z / 2}), glm::half_pi<float>(),
                           {1, 0, 0});
    }
    if (shape.lies == 'x') {
        size = {shape.size.y, shape.size.x, shape.size.z};
        return glm::rotate(glm::translate(one, {shape.size.x / 2, shape.size.y / 2, 0}), glm::half_pi<float>(),
                           {0, 0, 1});
    }
    size = shape.size;
    return one;
}

void AddCylinder(const Shape& shape, const vec3& size, Faces& faces) {
    const vec2 radius(size.x / 2, size.z / 2);
    const auto angle = [&shape](int i) {
        return (static_cast<float>(i) + 0.5f) * glm::two_pi<float>() / static_cast<float>(shape.sides);
    };
    const auto point = [&](int i, float y) {
        return Bent(shape, size.y, std::cos(angle(i)) * radius.x, y, std::sin(angle(i)) * radius.y);
    };
    const auto normal = [&](int i) {
        const float slope = size.y > 0 ? (radius.x + radius.y) * 0.5f * (1 - shape.top.x) / size.y : 0;
        return glm::normalize(vec3(std::cos(angle(i)), slope, std::sin(angle(i))));
    };
    std::vector<vec3> lower, upper;
    for (int i = 0; i < shape.sides; ++i) {
        lower.push_back(point(i, 0));
        upper.push_back(point(i, size.y));
        if (shape.kind == Shape::Kind::Disc) continue;
        const vec3 here = normal(i), next = normal(i + 1);
        faces.Smooth(
            {{point(i, 0), here}, {point(i + 1, 0), next}, {point(i + 1, size.y), next}, {point(i, size.y), here}});
    }
    if (shape.top.x > 0.01f) faces.Flat(upper, up);
    if (shape.kind != Shape::Kind::Disc && !shape.open) faces.Flat(lower, -up);
}

void AddBall(const Shape& shape, Faces& faces) {
    const int rings = std::max(3, shape.sides / 2);
    const float lowest = std::asin(std::clamp(shape.cut * 2 - 1, -1.0f, 1.0f));
    const auto corner = [&](int i, int ring) -> Faces::Corner {
        const float around = (static_cast<float>(i) + 0.5f) * glm::two_pi<float>() / static_cast<float>(shape.sides);
        const float height =
            glm::mix(lowest, glm::half_pi<float>(), static_cast<float>(ring) / static_cast<float>(rings));
        const vec3 out(std::cos(around) * std::cos(height), std::sin(height), std::sin(around) * std::cos(height));
        return {(out + up) * shape.size * 0.5f, out / shape.size};
    };
    for (int i = 0; i < shape.sides; ++i) {
        for (int ring = 0; ring < rings; ++ring) {
            const Faces::Corner a = corner(i, ring), b = corner(i + 1, ring), c = corner(i + 1, ring + 1),
                                d = corner(i, ring + 1);
            if (ring == rings - 1)
                faces.Smooth({a, b, c});
            else if (ring == 0 && shape.cut <= 0)
                faces.Smooth({a, c, d});
            else
                faces.Smooth({a, b, c, d});
        }
    }
}

/// A floor: every second square is a little darker.
void AddTiles(const Shape& shape, Faces& faces) {
    const auto count = [&shape](float length) {
        return static_cast<int>(std::clamp(length / shape.step + 0.5f, 1.0f, 300.0f));
    };
    const int columns = count(shape.size.x), rows = count(shape.size.z);
    const vec3 tile(shape.size.x / static_cast<float>(columns), 0, shape.size.z / static_cast<float>(rows));
    for (int x = 0; x < columns; ++x) {
        for (int z = 0; z < rows; ++z) {
            faces.shade = (x + z) % 2 ? 0.955f : 1;
            const vec3 corner = vec3(-shape.size.x / 2, shape.size.y, -shape.size.z / 2) + tile * vec3(x, 0, z);
            faces.Flat({corner, corner + vec3(tile.x, 0, 0), corner + tile, corner + vec3(0, 0, tile.z)}, up);
        }
    }
}

void AddOutline(const Shape& shape, Faces& faces) {
    const float half = shape.size.z / 2;
    const size_t count = shape.outline.size();
    const auto point = [&](size_t i, float z) { return vec3(shape.outline[i % count], z); };
    vec2 middle(0);
    float area = 0;
    for (size_t i = 0; i < count; ++i) {
        const vec2 here = shape.outline[i], next = shape.outline[(i + 1) % count];
        middle += here / static_cast<float>(count);
        area += here.x * next.y - next.x * here.y;
    }
    for (size_t i = 0; i < count; ++i) {
        faces.Flat({vec3(middle, half), point(i, half), point(i + 1, half)}, {0, 0, 1});
        if (!shape.open) faces.Flat({vec3(middle, -half), point(i, -half), point(i + 1, -half)}, {0, 0, -1});
        const vec3 along = point(i + 1, 0) - point(i, 0);
        if (half > 0.0001f)
            faces.Flat({point(i, -half), point(i + 1, -half), point(i + 1, half), point(i, half)},
                       vec3(along.y, -along.x, 0) * (area > 0 ? 1.0f : -1.0f));
    }
}

} // namespace

void SetNormal(Vertex& vertex, const vec3& normal) {
    const float length = glm::length(normal);
    const bool isSeen = length > 0 && std::isfinite(length); // a thing may have no size
    const vec3 scaled = isSeen ? normal * (127 / length) : vec3(0);
    for (int i = 0; i < 3; ++i) vertex.normal[i] = static_cast<int8_t>(std::nearbyint(scaled[i]));
}

void AddShape(const Shape& shape, const glm::mat4& place, uint8_t colour, uint8_t part, Mesh& mesh) {
    vec3 size(0);
    Faces faces(
        shape.kind == Shape::Kind::Cylinder || shape.kind == Shape::Kind::Disc ? place * Lying(shape, size) : place,
        colour, part, mesh);
    switch (shape.kind) {
        case Shape::Kind::Box:
        case Shape::Kind::Wedge:
            return AddBox(shape, faces);
        case Shape::Kind::Cylinder:
        case Shape::Kind::Disc:
            return AddCylinder(shape, size, faces);
        case Shape::Kind::Ball:
            return AddBall(shape, faces);
        case Shape::Kind::Tiles:
            return AddTiles(shape, faces);
        case Shape::Kind::Outline:
            return AddOutline(shape, faces);
    }
}

} // namespace engine
