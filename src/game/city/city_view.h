#pragma once

#include <optional>

#include "framework/random_numbers_box.h"
#include "game/station/zone_view.h"
#include "game/streets/road_view.h"

namespace game {

class TimeScheduled;

/// A piece of the town that shows how far the city has got.
struct ExteriorElement {
    struct SetupEntry {
        float min = 0; ///< it is shown above this progress, and the first one from the beginning
        std::string model;
        void List(engine::Fields& f) { f("min", min)("model", model); }
    };

    std::string name;               ///< in the city's model
    std::vector<SetupEntry> setups; ///< the smallest first
    void List(engine::Fields& f) { f("name", name)("setups", setups); }

    /// Null if there is none at all.
    const SetupEntry* FindSetupForProgress(float progress) const;
};

/// A place and how somebody there is turned.
struct ScenePoint {
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};
};

/// What a city's scene offers. It stands beside the city's model, and is mostly points of that model.
class CityView final : public engine::Component {
public:
    void List(engine::Fields& f) override;
    /// Finds all of it, and adds a view to each zone.
    void Initialize();

    /// Departments in the order of the model, each followed by its elements.
    const std::vector<ZoneView*>& Zones() const { return zones; }

    engine::SceneObject& CameraLowerLimit() const { return Point("Camera_min"); }
    engine::SceneObject& CameraUpperLimit() const { return Point("Camera_max"); }
    ZoneZoomPoint ZoomPoint() const { return {Point("Zoom").WorldPosition(), _zoom}; }

    const RoadView& ExitRoad() const { return exitRoad; }   ///< out of the map
    const RoadView& EnterRoad() const { return enterRoad; } ///< back to the parking
    const std::vector<RoadView>& DecorationRoads() const { return decorationRoads; }

    const std::vector<ScenePoint>& CitizensSpawnPoints() const { return citizensSpawnPoints; }
    /// Where officers leave the map.
    const std::vector<ScenePoint>& QuillanOutOfMapPoints() const { return quillanOutOfMapPoints; }
    /// Where a passer-by could go; none if the city has no such place.
    std::optional<ScenePoint> SelectRandomDecoPeoplePoint();

    /// What follows the time of day, apart from what belongs to a zone.
    std::vector<TimeScheduled*> TimeScheduledElements() const;
    void RefreshExterior(float progress);
    /// Finds the ways on foot, in some ten frames.
    void OpenGround() const;

private:
    engine::ModelView& City() const { return Host().Need<engine::ModelView>(); }
    engine::SceneObject& Point(std::string_view name) const;
    std::vector<ScenePoint> Points(std::string_view name) const;

    float _zoom = 1; // from how far it is seen at first: 1 is the farthest
    std::vector<ZoneSetup> _zoneSetups;
    std::vector<ExteriorElement> exteriorElements;
    glm::vec2 _groundFrom{0}, _groundTo{0}; // the corners of where people walk

    std::vector<ZoneView*> zones;
    RoadView exitRoad, enterRoad;
    std::vector<RoadView> decorationRoads;
    std::vector<ScenePoint> citizensSpawnPoints, quillanOutOfMapPoints, decoPeoplePoints;
    std::optional<RandomNumbersBox> decoPeopleRandomNumbers;
};

} // namespace game
