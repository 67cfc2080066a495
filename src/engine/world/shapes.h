#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <vector>

namespace engine {

struct Vertex {
    glm::vec3 place; ///< within its part
    int8_t normal[3];
    int8_t shade; ///< 127: the colour as it is
    uint8_t colour;
    uint8_t part;
};

void SetNormal(Vertex& vertex, const glm::vec3& normal);

/// Triangles, counter-clockwise from outside.
struct Mesh {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    size_t Triangles() const { return indices.size() / 3; }
};

/// A shape of a model file. Its place is the middle of its underside.
struct Shape {
    enum class Kind { Box, Wedge, Cylinder, Ball, Disc, Tiles, Outline };
    Kind kind = Kind::Box;
    glm::vec3 size{1};
    glm::vec2 top{1};  ///< how large the upper face is against the lower one
    glm::vec2 lean{0}; ///< how far it is shifted
    float edge = 0;    ///< how much the top and upright edges are rounded
    float cut = 0;     ///< the share of a ball that is cut off below
    float step = 1;    ///< about the size of a tile
    int sides = 10;
    char lies = 0;     ///< 'x' or 'z': a cylinder that lies along this axis
    bool open = false; ///< without its underside
    /// The corners of an Outline, in x and y from its place.
    std::vector<glm::vec2> outline;
};

/// Adds a shape to a mesh.
void AddShape(const Shape& shape, const glm::mat4& place, uint8_t colour, uint8_t part, Mesh& mesh);

} // namespace engine
