#pragma once

#include <optional>

#include "engine/world/model_view.h"
#include "game/city/road_view.h"
#include "ui/display/random_numbers_box.h"

namespace game {

class ExteriorElement;
class TimeScheduled;
class ZoneView;
class ZoneZoomPoint;

/// What the scene says of a zone beyond its model.
struct ZoneSetup {
    std::string name;   ///< the zone's id
    glm::vec2 size{0};  ///< where it can be tapped; 0: nowhere
    float zoom = 0.25f; ///< from where it is looked at
    int level = 0;      ///< with which a new city begins
    void List(engine::Fields& f) { f("name", name)("size", size)("zoom", zoom)("level", level); }
};

/// Stands on the root of a city's scene, beside the city's model, whose parts and points it reads.
class CityView final : public engine::Component {
public:
    void List(engine::Fields& f) override;

    /// Departments, each followed by its elements, as they stand in the model.
    const std::vector<engine::Ref<ZoneView>>& Zones() const { return zones; }
    engine::SceneObject& CameraLowerLimit() const;
    engine::SceneObject& CameraUpperLimit() const;
    ZoneZoomPoint& ZoomPoint() const;
    const RoadView& ExitRoad() const { return exitRoad; }   ///< out of the map
    const RoadView& EnterRoad() const { return enterRoad; } ///< back to the parking
    const std::vector<RoadView>& DecorationRoads() const { return decorationRoads; }
    /// Where people come from, and where officers leave the map.
    const std::vector<glm::mat4>& CitizensSpawnPoints() const { return citizensSpawnPoints; }
    const std::vector<glm::mat4>& QuillanOutOfMapPoints() const { return quillanOutOfMapPoints; }
    /// Where a passer-by could go; none if the city has no such place.
    std::optional<glm::mat4> SelectRandomDecoPeoplePoint();
    std::vector<TimeScheduled*> TimeScheduledElements() const;
    std::vector<ExteriorElement*> ExteriorElements() const;

    /// Makes the views of the zones, finds the roads, and opens the ground to people.
    void Initialize();

private:
    engine::ModelView& City() const { return Host().Need<engine::ModelView>(); }

    std::vector<ZoneSetup> _setups;
    glm::vec2 from{0}, to{0}; // the corners of the ground on which people walk
    std::vector<engine::Ref<ZoneView>> zones;
    RoadView exitRoad, enterRoad;
    std::vector<RoadView> decorationRoads;
    std::vector<glm::mat4> citizensSpawnPoints, quillanOutOfMapPoints, decoPeoplePoints;
    std::optional<RandomNumbersBox> decoPeopleRandomNumbers;
};

} // namespace game
