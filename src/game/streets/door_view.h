#pragma once

#include "engine/scene/collider.h"

namespace game {

/// A door of a city's model. It opens by itself for whoever goes through, not for those who pass by.
class DoorView final : public engine::Component {
public:
    bool isAutomatic = true;

    /// Where it is passed, in the object's own coordinates, if that isn't the middle of its model.
    void SetDoorway(const glm::vec3& middle, float width);

    void List(engine::Fields& f) override { f("isAutomatic", isAutomatic); }
    /// Only for a door that isn't automatic.
    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }

private:
    void OnAwake() override;
    void OnUpdate() override;
    void SetOpen(bool isOpen);
    void OnEntered(engine::Collider& body) { entitiesInside.emplace_back(body); }
    void OnLeft(engine::Collider& body) { std::erase(entitiesInside, &body); }
    bool IsPassing(const engine::Collider& body) const;
    /// How far before or behind it.
    float SideOf(const glm::vec3& place) const {
        return (glm::inverse(Host().World()) * glm::vec4(place, 1)).z - _region->middle.z;
    }

    engine::Ref<engine::Collider> _region;
    std::vector<engine::Ref<engine::Collider>> entitiesInside;
};

} // namespace game
