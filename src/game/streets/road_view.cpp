#include "game/streets/road_view.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <stdexcept>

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

Way::Way(const std::vector<glm::vec3>& corners) {
    constexpr float reach = 2.5f; // units before and after a corner in which it is turned
    if (corners.size() < 2) throw std::runtime_error("a road needs two points");
    const auto add = [this](const glm::vec3& place) {
        nodes.push_back({place, nodes.empty() ? 0 : Length() + glm::distance(nodes.back().place, place)});
    };
    add(corners.front());
    for (size_t i = 1; i + 1 < corners.size(); ++i) {
        const glm::vec3 in = corners[i] - corners[i - 1], out = corners[i + 1] - corners[i];
        const float turn = std::min({reach, glm::length(in) * 0.5f, glm::length(out) * 0.5f});
        const glm::vec3 from = corners[i] - glm::normalize(in) * turn, to = corners[i] + glm::normalize(out) * turn;
        for (int step = 0; step <= 8; ++step) {
            const float t = static_cast<float>(step) / 8;
            add(glm::mix(glm::mix(from, corners[i], t), glm::mix(corners[i], to, t), t));
        }
    }
    add(corners.back());
}

glm::vec3 Way::PlaceAt(float way) const {
    for (size_t i = 1; i < nodes.size(); ++i) {
        if (nodes[i].way < way) continue;
        const float length = std::max(1e-3f, nodes[i].way - nodes[i - 1].way);
        return glm::mix(nodes[i - 1].place, nodes[i].place, (way - nodes[i - 1].way) / length);
    }
    return nodes.back().place;
}

} // namespace game
