#include "engine/navigation/navigation.h"

#include <DetourCommon.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <DetourNavMeshQuery.h>
#include <Recast.h>

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/world/model_view.h"
#include "engine/world/palette.h"

namespace engine {
namespace {

// Lengths in units. A body is a little slimmer than it looks, so that it fits between chairs.
constexpr float tileSize = 20, cell = tileSize / 300, cellHeight = 0.05f;
constexpr float bodyRadius = 0.2f, bodyHeight = 0.9f, step = 0.15f;
constexpr float reach = 1.2f; // how far beside the ground a question may point
constexpr size_t answersAFrame = 16;

/// Where two surfaces touch, the higher number counts: a crossing lies on a road, a pavement beside it.
enum Area : uint8_t { Nowhere = 0, Grass = 50, Road = 55, Paved = RC_WALKABLE_AREA };

Area AreaOf(uint8_t colour) {
    static const struct {
        const char* name;
        Area area;
    } kinds[] = {{"grass", Grass}, {"grass_dark", Grass}, {"road", Road}, {"water", Nowhere}};
    for (const auto& kind : kinds)
        if (Palette::The().Find(kind.name) == colour) return kind.area;
    return Paved;
}

dtQueryFilter WalkingFilter() {
    dtQueryFilter filter;
    filter.setAreaCost(Grass, 2);
    filter.setAreaCost(Road, 3);
    return filter;
}

/// People walk through doors, which open for them: models of their own, or a part of a cell.
bool IsDoor(std::string_view model) {
    return model.starts_with("building/door");
}
bool IsDoorOf(const Model& model, uint8_t part) {
    return model.parts[part].name == "door";
}

rcConfig TileConfig() {
    rcConfig config{};
    config.cs = cell;
    config.ch = cellHeight;
    config.walkableSlopeAngle = 45;
    config.walkableHeight = static_cast<int>(std::ceil(bodyHeight / cellHeight));
    config.walkableClimb = static_cast<int>(step / cellHeight);
    config.walkableRadius = static_cast<int>(std::ceil(bodyRadius / cell));
    config.maxEdgeLen = 0;
    config.maxSimplificationError = 1.1f;
    config.minRegionArea = 25;
    config.mergeRegionArea = 400;
    config.maxVertsPerPoly = DT_VERTS_PER_POLYGON;
    config.tileSize = static_cast<int>(std::lround(tileSize / cell));
    config.borderSize = config.walkableRadius + 3;
    config.width = config.height = config.tileSize + config.borderSize * 2;
    return config;
}

template <class T>
using Freed = std::unique_ptr<T, void (*)(T*)>;

} // namespace

Navigation& Navigation::The() {
    static Navigation& navigation = *new Navigation;
    return navigation;
}

Navigation::Navigation() : _mesh(nullptr, dtFreeNavMesh), _query(nullptr, dtFreeNavMeshQuery) {
    FrameLoop::The().Add(Phase::Answers, On<&Navigation::Step>(*this));
}
Navigation::~Navigation() = default;

void Navigation::SetGround(const SceneObject& ground, glm::vec2 from, glm::vec2 to) {
    _ground = const_cast<SceneObject*>(&ground);
    _from = from;
    _to = to;
    const glm::ivec2 tiles = glm::ivec2(glm::ceil((to - from) / tileSize));
    dtNavMeshParams params{};
    params.orig[0] = from.x;
    params.orig[2] = from.y;
    params.tileWidth = params.tileHeight = tileSize;
    params.maxTiles = tiles.x * tiles.y;
    params.maxPolys = 1 << 14;
    _mesh.reset(dtAllocNavMesh());
    _query.reset(dtAllocNavMeshQuery());
    if (dtStatusFailed(_mesh->init(&params))) throw std::runtime_error("no memory for the ground");
    // Twice as many nodes as a city has polygons: running out of them looks like an unreachable place.
    _query->init(_mesh.get(), 16384);
    _changed.clear();
    Rescan();
}

void Navigation::Refresh(glm::vec2 from, glm::vec2 to) {
    const glm::ivec2 tiles = glm::ivec2(glm::ceil((_to - _from) / tileSize));
    const glm::ivec2 first = glm::max(glm::ivec2(0), glm::ivec2(glm::floor((from - bodyRadius - _from) / tileSize)));
    const glm::ivec2 last = glm::min(tiles - 1, glm::ivec2(glm::floor((to + bodyRadius - _from) / tileSize - 1e-4f)));
    for (int y = first.y; y <= last.y; ++y)
        for (int x = first.x; x <= last.x; ++x)
            if (std::ranges::find(_changed, glm::ivec2(x, y)) == _changed.end()) _changed.emplace_back(x, y);
    _triangles.clear();
}

void Navigation::BuildNow() {
    while (!_changed.empty()) {
        if (_triangles.empty()) Collect();
        const glm::ivec2 tile = _changed.back();
        _changed.pop_back();
        BuildTile(tile);
    }
    _triangles = {};
}

void Navigation::Step() {
    if (!_changed.empty() && _ground) {
        if (_triangles.empty()) Collect();
        const glm::ivec2 tile = _changed.back();
        _changed.pop_back();
        BuildTile(tile);
        if (_changed.empty()) _triangles = {};
    }
    if (!IsReady()) return;
    size_t answered = 0;
    for (; answered < _asking.size() && answered < answersAFrame; ++answered) {
        const Ref<Wayfinder> asking = _asking[answered];
        if (!asking || !asking->_isAsking) continue;
        asking->_isAsking = false;
        const Route route = Find(asking->_start, asking->_target);
        Guarded("an answered way", [&] { asking->answered.Raise(route); });
    }
    _asking.erase(_asking.begin(), _asking.begin() + static_cast<std::ptrdiff_t>(answered));
}

/// All triangles that a body could stand on or bump into.
void Navigation::Collect() {
    _triangles.clear();
    if (!_ground) return;
    for (const ModelView* view : _ground->AllBelow<ModelView>()) {
        if (IsDoor(view->ModelName())) continue;
        const Model& model = view->Shape();
        const Mesh& mesh = model.Triangles();
        std::vector<glm::vec3> places;
        places.reserve(mesh.vertices.size());
        for (const Vertex& vertex : mesh.vertices) {
            glm::vec3 place = vertex.place;
            if (view->length != 1) Lengthen(place, view->length);
            places.emplace_back(view->Host().World() * model.parts[vertex.part].still * glm::vec4(place, 1));
        }
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            const uint32_t* corner = &mesh.indices[i];
            if (IsDoorOf(model, mesh.vertices[corner[0]].part)) continue;
            const Triangle triangle{{places[corner[0]], places[corner[1]], places[corner[2]]},
                                    AreaOf(mesh.vertices[corner[0]].colour)};
            const auto& [a, b, c] = triangle.corners;
            if (std::min({a.y, b.y, c.y}) < bodyHeight + step) _triangles.push_back(triangle);
        }
    }
}

void Navigation::BuildTile(glm::ivec2 tile) {
    _mesh->removeTile(_mesh->getTileRefAt(tile.x, tile.y, 0), nullptr, nullptr);

    rcContext context(false);
    rcConfig config = TileConfig();
    const glm::vec2 corner = _from + glm::vec2(tile) * tileSize;
    const float border = static_cast<float>(config.borderSize) * cell;
    const float low[3] = {corner.x - border, -1, corner.y - border};
    const float high[3] = {corner.x + tileSize + border, bodyHeight * 2, corner.y + tileSize + border};
    rcVcopy(config.bmin, low);
    rcVcopy(config.bmax, high);

    const Freed<rcHeightfield> solid(rcAllocHeightfield(), rcFreeHeightField);
    rcCreateHeightfield(&context, *solid, config.width, config.height, low, high, cell, cellHeight);
    const float upright = std::cos(glm::radians(config.walkableSlopeAngle));
    for (const Triangle& triangle : _triangles) {
        const auto& [a, b, c] = triangle.corners;
        if (std::max({a.x, b.x, c.x}) < low[0] || std::min({a.x, b.x, c.x}) > high[0]) continue;
        if (std::max({a.z, b.z, c.z}) < low[2] || std::min({a.z, b.z, c.z}) > high[2]) continue;
        const glm::vec3 normal = glm::cross(b - a, c - a);
        const bool isFloor = normal.y > upright * glm::length(normal);
        rcRasterizeTriangle(&context, &a.x, &b.x, &c.x, isFloor ? triangle.area : uint8_t{Nowhere}, *solid,
                            config.walkableClimb);
    }
    rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *solid);
    rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *solid);

    const Freed<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *solid, *open);
    rcErodeWalkableArea(&context, config.walkableRadius, *open);
    rcBuildDistanceField(&context, *open);
    rcBuildRegions(&context, *open, config.borderSize, config.minRegionArea, config.mergeRegionArea);

    const Freed<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
    rcBuildContours(&context, *open, config.maxSimplificationError, config.maxEdgeLen, *outlines);
    const Freed<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
    rcBuildPolyMesh(&context, *outlines, config.maxVertsPerPoly, *polygons);
    if (polygons->npolys == 0) return;
    std::fill_n(polygons->flags, polygons->npolys, uint16_t{1});

    dtNavMeshCreateParams params{};
    params.verts = polygons->verts;
    params.vertCount = polygons->nverts;
    params.polys = polygons->polys;
    params.polyAreas = polygons->areas;
    params.polyFlags = polygons->flags;
    params.polyCount = polygons->npolys;
    params.nvp = polygons->nvp;
    params.walkableHeight = bodyHeight;
    params.walkableRadius = bodyRadius;
    params.walkableClimb = step;
    params.tileX = tile.x;
    params.tileY = tile.y;
    rcVcopy(params.bmin, polygons->bmin);
    rcVcopy(params.bmax, polygons->bmax);
    params.cs = cell;
    params.ch = cellHeight;
    params.buildBvTree = true;
    unsigned char* data = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&params, &data, &size)) return;
    if (dtStatusFailed(_mesh->addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr))) dtFree(data);
}

Route Navigation::Find(const glm::vec3& from, const glm::vec3& to) const {
    if (!_query) return {false, {}, "there is no ground"};
    static const dtQueryFilter filter = WalkingFilter();
    const float around[3] = {reach, 1, reach};
    dtPolyRef first = 0, last = 0;
    glm::vec3 start, end;
    _query->findNearestPoly(&from.x, around, &filter, &first, &start.x);
    _query->findNearestPoly(&to.x, around, &filter, &last, &end.x);
    if (!first || !last) return {false, {}, first ? "nobody can stand there" : "nobody can walk from here"};

    dtPolyRef passed[512];
    int count = 0;
    const dtStatus status = _query->findPath(first, last, &start.x, &end.x, &filter, passed, &count, 512);
    if (dtStatusFailed(status) || dtStatusDetail(status, DT_PARTIAL_RESULT)) return {false, {}, "no way leads there"};

    glm::vec3 points[256];
    int corners = 0;
    _query->findStraightPath(&start.x, &end.x, passed, count, &points[0].x, nullptr, nullptr, &corners, 256);
    Route route{true, {points, points + corners}, {}};
    for (glm::vec3& point : route.points) point.y = 0; // the mesh floats a little above the ground
    return route;
}

void Wayfinder::Ask(const glm::vec3& from, const glm::vec3& to) {
    _start = from;
    _target = to;
    if (std::exchange(_isAsking, true)) return; // the new question takes the old one's turn
    Navigation::The()._asking.emplace_back(this);
}

} // namespace engine
