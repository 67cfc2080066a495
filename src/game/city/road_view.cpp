#include "game/city/road_view.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/world/model_view.h"

namespace game {

RoadView::RoadView(const engine::ModelView& model, std::string_view name) {
    for (const auto& point : model.Shape().points)
        if (point.name == name) nodes.emplace_back(model.PointWorld(point)[3]);
}

glm::vec3 RoadView::GetPosition(int nodeIndex) const {
    return nodeIndex < 0 || nodeIndex > EndNodeIndex() ? glm::vec3(0) : nodes[static_cast<size_t>(nodeIndex)];
}

std::vector<glm::vec3> RoadView::CalculatePath(int startIndex, int endIndex) const {
    std::vector<glm::vec3> path;
    for (int i = startIndex; i <= endIndex; ++i) path.push_back(GetPosition(i));
    return path;
}

int RoadView::FindClosestNode(const glm::vec3& worldPoint) const {
    const auto distance = [&worldPoint](const glm::vec3& node) { return glm::distance(node, worldPoint); };
    const auto closest = std::ranges::min_element(nodes, {}, distance);
    return closest == nodes.end() ? 0 : static_cast<int>(closest - nodes.begin());
}

} // namespace game
