#pragma once

#include <glm/vec3.hpp>
#include <string_view>
#include <vector>

namespace engine {
class ModelView;
}

namespace game {

/// A way for vehicles: a line through points of a model that have one name.
class RoadView {
public:
    RoadView() = default;
    explicit RoadView(std::vector<glm::vec3> nodes) : nodes(std::move(nodes)) {}
    /// In the order of the model's file; empty if it has no such points.
    RoadView(const engine::ModelView& model, std::string_view name);

    int StartNodeIndex() const { return 0; }
    int EndNodeIndex() const { return static_cast<int>(nodes.size()) - 1; }
    /// The origin for an index that it doesn't have.
    glm::vec3 GetPosition(int nodeIndex) const;
    /// From node to node, both ends included; empty if the start comes after the end.
    std::vector<glm::vec3> CalculatePath(int startIndex, int endIndex) const;
    int FindClosestNode(const glm::vec3& worldPoint) const;

private:
    std::vector<glm::vec3> nodes;
};

/// A line whose corners are driven as curves. Its places are given in units from its beginning.
class Way {
public:
    /// It needs two nodes.
    explicit Way(const std::vector<glm::vec3>& nodes);

    float Length() const { return nodes.back().way; }
    /// Before its beginning it goes on straight; beyond its end this gives the end itself.
    glm::vec3 PlaceAt(float way) const;

private:
    struct Node {
        glm::vec3 place;
        float way;
    };
    std::vector<Node> nodes;
};

} // namespace game
