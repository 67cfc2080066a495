#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/handler.h"
#include "engine/flow/flow.h"
#include "engine/scene/scene_object.h"

class dtNavMesh;
class dtNavMeshQuery;
class dtQueryFilter;
struct rcHeightfield;

namespace engine {

/// A way on foot: straight from point to point.
struct Route {
    /// It ends at the target, or at the nearest spot where somebody can stand if that lies inside a thing.
    bool isFound = false;
    std::vector<glm::vec3> points;
    std::string error; ///< why there is none
};

/// Where people can walk: over everything that the models below one object leave free. Doors are always open ways, but
/// who goes from street to street stays outside. The ground is level, at height 0.
class Navigation final : public Object {
public:
    static Navigation& The();

    /// Walks go over these models from now on, within a rectangle of the ground (x and z), whose sides are rounded up
    /// to tens. The ground is found tile by tile, in some ten frames for a city; so wait for it under a cover.
    void SetGround(const SceneObject& ground, glm::vec2 from, glm::vec2 to);
    /// Something was built or removed there: its tiles are found anew, in small steps. Questions wait for them.
    void Refresh(glm::vec2 from, glm::vec2 to);
    /// All of it; the ground's own model may have changed, too.
    void Rescan();
    /// There is ground, and nothing on it waits to be found anew.
    bool IsReady() const { return _ground && _changed.empty(); }
    /// Tiles wait to be found: of a city that begins, or where something was built.
    bool IsBuilding() const { return _ground && !_changed.empty(); }
    /// Finds anew at once whatever changed.
    void BuildNow();

    /// The answer at once. Only what was built by now counts.
    Route Find(const glm::vec3& from, const glm::vec3& to) const;
    /// Somebody whose way passes near may step aside to there: the ground is free and no road.
    bool IsFree(const glm::vec3& place) const;

private:
    friend class Wayfinder;
    Navigation();
    ~Navigation() override;
    void Step();
    void Answer(size_t maxAnswers);
    Flow<> Build();
    Flow<> BuildTile(glm::ivec2 tile, const struct Surfaces& things);
    glm::vec2 CornerOf(glm::ivec2 tile) const;
    size_t CellOf(glm::ivec2 cell) const;
    void FindTown();
    /// It belongs to a house.
    bool IsFloor(uint32_t polygon) const;
    size_t Shorten(std::span<glm::vec3> way, const dtQueryFilter& filter) const;
    float CostOf(const glm::vec3& from, const glm::vec3& to, const dtQueryFilter& filter) const;
    void GiveRoom(std::span<glm::vec3> way) const;
    float FreeShare(const glm::vec3& from, const glm::vec3& to) const;

    Ref<SceneObject> _ground;
    glm::vec2 _from{0}, _to{0};
    glm::ivec2 _tiles{0};
    std::vector<glm::ivec2> _changed;
    Flow<> _building;
    int _stepsLeft = 0, _haste = 0;                    // of building: in this frame; how many times the usual number
    std::vector<std::shared_ptr<rcHeightfield>> _town; // what the ground's own model fills of each tile
    std::vector<uint8_t> _areas;                       // of each cell of the ground
    std::unique_ptr<dtNavMesh, void (*)(dtNavMesh*)> _mesh;
    std::unique_ptr<dtNavMeshQuery, void (*)(dtNavMeshQuery*)> _query;
    std::vector<Ref<class Wayfinder>> _asking; // in the order of asking
};

/// Asks for ways on behalf of one walker, one at a time. The answer comes in an answers step, never within Ask; a
/// question from before the ground was built waits for it.
class Wayfinder final : public Object {
public:
    void Ask(const glm::vec3& from, const glm::vec3& to);
    void Cancel() { _isAsking = false; }

    Event<const Route&> answered;

private:
    friend class Navigation;
    glm::vec3 _start{0}, _target{0};
    bool _isAsking = false;
    bool _isInTurn = false; // also when it has cancelled: the next question takes that turn
};

} // namespace engine
