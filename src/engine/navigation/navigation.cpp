#include "engine/navigation/navigation.h"

#include <DetourCommon.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <DetourNavMeshQuery.h>
#include <Recast.h>

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <limits>
#include <span>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/scene/grid.h"
#include "engine/world/model_view.h"
#include "engine/world/palette.h"

namespace engine {
namespace {

// Lengths in units. A body is a little slimmer than it looks, so that it fits between chairs.
constexpr float cell = 0.1f, cellHeight = 0.05f;
constexpr int cellsATile = 100;
constexpr float tileSize = cell * cellsATile;
constexpr float bodyRadius = 0.2f, bodyHeight = 0.9f, step = 0.15f;
constexpr float elbowRoom = 0.25f; // kept beside the body at corners, if there is so much
constexpr float reach = 1.5f;      // how far beside the ground a question may point: into a boat, onto a bed
constexpr float stepsASecond = 60; // of finding the ground anew: each takes a few tenths of a millisecond
constexpr size_t fewTiles = 6;     // wait when something was built; more of them are found in haste, under a cover
constexpr int maxHaste = 20;
constexpr size_t trianglesAStep = 1000;
constexpr float answersASecond = 1000;

constexpr int InCells(float length, float size = cell) {
    return static_cast<int>(length / size + 0.5f);
}

/// What people walk on. Where two surfaces touch, the higher number counts: a pavement lies beside a road.
enum Area : uint8_t {
    Nowhere = 0,
    Grass = 50,
    Road = 55,
    Floor = 60,
    Paved = RC_WALKABLE_AREA - 1,
    Bay = RC_WALKABLE_AREA
};

/// Whether a polygon of the ground hangs together with the others, and whether a vehicle may stand there.
enum Belongs : uint16_t { Unknown = 0, ToAnIsland = 1, ToTheTown = 2, ToABay = 4 };

dtQueryFilter WalkingWith(float costOfFloors) {
    dtQueryFilter filter;
    filter.setIncludeFlags(ToTheTown);
    filter.setAreaCost(Grass, 2);
    filter.setAreaCost(Road, 20); // there are crossings
    filter.setAreaCost(Bay, 100); // a vehicle may stand there
    filter.setAreaCost(Floor, costOfFloors);
    return filter;
}
const dtQueryFilter& Walking() {
    static const dtQueryFilter walking = WalkingWith(1);
    return walking;
}
/// As if vehicles stood in all bays.
const dtQueryFilter& BesideVehicles() {
    static const dtQueryFilter besideVehicles = [] {
        dtQueryFilter filter = WalkingWith(1);
        filter.setExcludeFlags(ToABay);
        return filter;
    }();
    return besideVehicles;
}
/// For those who have no business in a house.
const dtQueryFilter& PassingBy() {
    static const dtQueryFilter passingBy = WalkingWith(10);
    return passingBy;
}

std::array<Area, 256> AreasOfColours() {
    std::array<Area, 256> areas;
    areas.fill(Paved);
    const Palette& palette = Palette::The();
    for (const uint8_t floor : palette.FindAll("floor_")) areas[floor] = Floor;
    areas[palette.Find("bare")] = Floor; // nothing is built there yet
    areas[palette.Find("grass")] = areas[palette.Find("grass_dark")] = Grass;
    areas[palette.Find("road")] = areas[palette.Find("parking")] = Road;
    areas[palette.Find("bay")] = Bay;
    areas[palette.Find("water")] = Nowhere;
    return areas;
}

/// In cells of the tile.
glm::ivec2 MiddleOf(const rcPolyMesh& mesh, int polygon) {
    const uint16_t* corners = mesh.polys + polygon * mesh.nvp * 2;
    glm::ivec2 sum(0);
    int count = 0;
    for (; count < mesh.nvp && corners[count] != RC_MESH_NULL_IDX; ++count)
        sum += glm::ivec2(mesh.verts[corners[count] * 3], mesh.verts[corners[count] * 3 + 2]);
    return glm::min(sum / count, cellsATile - 1);
}

/// For each part, whether it is a door: whatever the layer `door` of a model moves. Doors open for people.
std::vector<bool> DoorsOf(const Model& model) {
    std::vector<bool> doors(model.parts.size());
    for (const Model::Layer& layer : model.layers)
        if (layer.name == "door")
            for (const Model::State& state : layer.states)
                for (const Model::Move& move : state.moves) doors[static_cast<size_t>(move.part)] = true;
    return doors;
}

/// The corners of a model in the world.
std::span<const glm::vec3> PlacesOf(const ModelView& view, const Mesh& mesh) {
    static std::vector<glm::vec3> places; // only ever grows
    std::vector<glm::mat4> parts;
    for (const Model::Part& part : view.Shape().parts) parts.push_back(view.Host().World() * part.still);
    places.clear();
    for (const Vertex& vertex : mesh.vertices) {
        glm::vec3 place = vertex.place;
        if (view.length != 1) Lengthen(place, view.length);
        places.emplace_back(parts[vertex.part] * glm::vec4(place, 1));
    }
    return places;
}

template <class T>
using Freed = std::unique_ptr<T, void (*)(T*)>;

// What fills the space over a piece of ground stands in columns, one for each cell. Things just outside count, too:
// nobody may come too close to them.
constexpr int border = InCells(bodyRadius) + 3, tileWidth = cellsATile + border * 2;
constexpr int headroom = InCells(bodyHeight, cellHeight), climb = InCells(step, cellHeight);

std::shared_ptr<rcHeightfield> EmptyColumns(glm::vec2 tile) {
    const glm::vec2 corner = tile - cell * border;
    const glm::vec3 low(corner.x, -1, corner.y), high = low + glm::vec3(tileWidth * cell, 3, tileWidth * cell);
    std::shared_ptr<rcHeightfield> columns(rcAllocHeightfield(), rcFreeHeightField);
    rcContext context(false);
    rcCreateHeightfield(&context, *columns, tileWidth, tileWidth, &low.x, &high.x, cell, cellHeight);
    return columns;
}

void Copy(const rcHeightfield& from, rcHeightfield& to) {
    rcContext context(false);
    for (int y = 0; y < tileWidth; ++y)
        for (int x = 0; x < tileWidth; ++x)
            for (const rcSpan* span = from.spans[y * tileWidth + x]; span; span = span->next)
                rcAddSpan(&context, to, x, y, static_cast<uint16_t>(span->smin), static_cast<uint16_t>(span->smax),
                          static_cast<uint8_t>(span->area), climb);
}

/// Until there is time for another step.
class Breath final : public Wait {
public:
    explicit Breath(int& stepsLeft) : Wait(When::Now), _stepsLeft(stepsLeft) {}

private:
    bool IsOver() override { return _stepsLeft > 0 && _stepsLeft-- > 0; }
    int& _stepsLeft;
};

void AddTile(dtNavMesh& mesh, glm::ivec2 tile, const rcPolyMesh& polygons) {
    dtNavMeshCreateParams params{};
    params.verts = polygons.verts;
    params.vertCount = polygons.nverts;
    params.polys = polygons.polys;
    params.polyAreas = polygons.areas;
    params.polyFlags = polygons.flags;
    params.polyCount = polygons.npolys;
    params.nvp = polygons.nvp;
    params.walkableHeight = bodyHeight;
    params.walkableRadius = bodyRadius;
    params.walkableClimb = step;
    params.tileX = tile.x;
    params.tileY = tile.y;
    rcVcopy(params.bmin, polygons.bmin);
    rcVcopy(params.bmax, polygons.bmax);
    params.cs = cell;
    params.ch = cellHeight;
    params.buildBvTree = true;
    unsigned char* data = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&params, &data, &size)) return;
    if (dtStatusFailed(mesh.addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr))) dtFree(data);
}

} // namespace

/// All triangles of some models that a body could stand on or bump into, sorted by where they are.
struct Surfaces {
    struct Triangle {
        glm::vec3 a, b, c;
        Area area;
    };
    std::vector<Triangle> triangles;
    Grid grid;

    Surfaces(const std::vector<ModelView*>& views, const Grid::Area& wanted) {
        std::vector<Grid::Area> places;
        const std::array<Area, 256> areas = AreasOfColours();
        for (const ModelView* view : views) Add(*view, areas, wanted, places);
        grid.Fill(places);
    }

    std::vector<const Triangle*> Over(const rcHeightfield& columns) const {
        std::vector<const Triangle*> found;
        grid.Find({{columns.bmin[0], columns.bmin[2]}, {columns.bmax[0], columns.bmax[2]}},
                  [&](size_t i) { found.push_back(&triangles[i]); });
        return found;
    }

    static void Fill(rcHeightfield& columns, std::span<const Triangle* const> triangles) {
        rcContext context(false);
        for (const Triangle* each : triangles)
            rcRasterizeTriangle(&context, &each->a.x, &each->b.x, &each->c.x, each->area, columns, climb);
    }

    void Add(const ModelView& view, const std::array<Area, 256>& areas, const Grid::Area& wanted,
             std::vector<Grid::Area>& places) {
        const Mesh& mesh = view.Shape().Triangles();
        const std::span<const glm::vec3> corners = PlacesOf(view, mesh);
        const std::vector<bool> doors = DoorsOf(view.Shape());
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            const Vertex& vertex = mesh.vertices[mesh.indices[i]];
            const glm::vec3& a = corners[mesh.indices[i]];
            const glm::vec3& b = corners[mesh.indices[i + 1]];
            const glm::vec3& c = corners[mesh.indices[i + 2]];
            const glm::vec3 low = glm::min(glm::min(a, b), c), high = glm::max(glm::max(a, b), c);
            if (low.y > bodyHeight + step || doors[vertex.part]) continue;
            const Grid::Area place{{low.x, low.z}, {high.x, high.z}};
            if (!place.Touches(wanted)) continue;
            const glm::vec3 normal = glm::cross(b - a, c - a);
            const bool isFloor = high.y < step && normal.y > 0.7f * glm::length(normal);
            triangles.push_back({a, b, c, isFloor ? areas[vertex.colour] : Nowhere});
            places.push_back(place);
        }
    }
};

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
    _tiles = glm::ivec2(glm::ceil((to - from) / tileSize));
    dtNavMeshParams params{};
    params.orig[0] = from.x;
    params.orig[2] = from.y;
    params.tileWidth = params.tileHeight = tileSize;
    params.maxTiles = _tiles.x * _tiles.y;
    params.maxPolys = 1 << 12;
    _mesh.reset(dtAllocNavMesh());
    _query.reset(dtAllocNavMeshQuery());
    if (dtStatusFailed(_mesh->init(&params))) throw std::runtime_error("no memory for the ground");
    // Eight times as many nodes as a city has polygons: running out of them looks like an unreachable place.
    _query->init(_mesh.get(), 16384);
    _areas.assign(static_cast<size_t>(_tiles.x * _tiles.y) * cellsATile * cellsATile, Nowhere);
    _changed.clear();
    Rescan();
}

void Navigation::Rescan() {
    _town.clear();
    Refresh(_from, _to);
}

void Navigation::Refresh(glm::vec2 from, glm::vec2 to) {
    const glm::ivec2 first = glm::max(glm::ivec2(0), glm::ivec2(glm::floor((from - bodyRadius - _from) / tileSize)));
    const glm::ivec2 last = glm::min(_tiles - 1, glm::ivec2(glm::floor((to + bodyRadius - _from) / tileSize)));
    for (int y = first.y; y <= last.y; ++y)
        for (int x = first.x; x <= last.x; ++x)
            if (std::ranges::find(_changed, glm::ivec2(x, y)) == _changed.end()) _changed.emplace_back(x, y);
    _building.Stop();
}

void Navigation::BuildNow() {
    if (_changed.empty()) return;
    _building.Stop();
    _stepsLeft = std::numeric_limits<int>::max();
    _building = Build();
}

void Navigation::Step() {
    // People wait as long for a way on a slow machine as on a fast one.
    const float seconds = std::max(1 / 60.0f, Clock::The().Delta());
    if (!_changed.empty() && !_building.IsRunning()) {
        _stepsLeft = 0; // this frame shows what was built
        // Each purchase begins this anew: people shouldn't have to wait until a quick buyer stops.
        _haste = _changed.size() > fewTiles ? maxHaste : std::clamp(_haste * 2, 1, maxHaste);
        _building = Build();
    } else {
        _stepsLeft = _haste * std::max(1, static_cast<int>(seconds * stepsASecond));
    }
    if (!IsReady()) return;
    _haste = 0;
    Answer(static_cast<size_t>(seconds * answersASecond));
}

/// Finds anew whatever changed.
Flow<> Navigation::Build() {
    co_await Breath(_stepsLeft);
    if (!_ground) co_return _changed.clear();
    std::vector<ModelView*> views = _ground->AllBelow<ModelView>();
    ModelView* town = _ground->Get<ModelView>(); // by far the largest, and always the same
    std::erase(views, town);
    if (_town.empty()) {
        const Surfaces all(town ? std::vector{town} : std::vector<ModelView*>(),
                           {_from - 1.0f, _from + glm::vec2(_tiles) * tileSize + 1.0f});
        for (int i = 0; i < _tiles.x * _tiles.y; ++i) {
            const auto& columns = _town.emplace_back(EmptyColumns(CornerOf({i % _tiles.x, i / _tiles.x})));
            Surfaces::Fill(*columns, all.Over(*columns));
        }
    }
    glm::ivec2 first = _changed.front(), last = first;
    for (const glm::ivec2 tile : _changed) first = glm::min(first, tile), last = glm::max(last, tile);
    const Surfaces things(views, {CornerOf(first) - 1.0f, CornerOf(last + 1) + 1.0f});
    for (; !_changed.empty(); _changed.pop_back()) {
        co_await BuildTile(_changed.back(), things);
        if (_changed.size() > 1) continue;
        co_await Breath(_stepsLeft);
        FindTown();
    }
}

void Navigation::Answer(size_t maxAnswers) {
    size_t turns = 0;
    const size_t count = _asking.size(); // who hears an answer may ask again
    for (size_t answers = 0; turns < count && answers < maxAnswers; ++turns) {
        const Ref<Wayfinder> asking = _asking[turns];
        if (!asking) continue;
        asking->_isInTurn = false;
        if (!std::exchange(asking->_isAsking, false)) continue;
        ++answers;
        const Route route = Find(asking->_start, asking->_target);
        Guarded("an answered way", [&] { asking->answered.Raise(route); });
    }
    _asking.erase(_asking.begin(), _asking.begin() + static_cast<std::ptrdiff_t>(turns));
}

/// People walk on the old one until this one is complete.
Flow<> Navigation::BuildTile(glm::ivec2 tile, const Surfaces& things) {
    co_await Breath(_stepsLeft);
    const auto solid = EmptyColumns(CornerOf(tile));
    Copy(*_town[static_cast<size_t>(tile.y * _tiles.x + tile.x)], *solid);
    const auto triangles = things.Over(*solid);
    for (size_t i = 0; i < triangles.size(); i += trianglesAStep) {
        co_await Breath(_stepsLeft);
        Surfaces::Fill(*solid, std::span(triangles).subspan(i, std::min(trianglesAStep, triangles.size() - i)));
    }

    co_await Breath(_stepsLeft);
    rcContext context(false);
    rcFilterWalkableLowHeightSpans(&context, headroom, *solid);

    const Freed<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    rcBuildCompactHeightfield(&context, headroom, climb, *solid, *open);
    rcErodeWalkableArea(&context, InCells(bodyRadius), *open);
    co_await Breath(_stepsLeft);
    for (int y = 0; y < cellsATile; ++y)
        for (int x = 0; x < cellsATile; ++x) {
            const rcCompactCell& column = open->cells[(y + border) * tileWidth + x + border];
            _areas[CellOf(tile * cellsATile + glm::ivec2(x, y))] =
                column.count > 0 ? open->areas[column.index] : Nowhere;
        }
    std::replace(open->areas, open->areas + open->spanCount, uint8_t{Floor}, uint8_t{Paved}); // joined with carpets
    rcBuildRegionsMonotone(&context, *open, border, 12, 400);

    const Freed<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
    rcBuildContours(&context, *open, 1.1f, 0, *outlines);
    co_await Breath(_stepsLeft);
    const Freed<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
    rcBuildPolyMesh(&context, *outlines, DT_VERTS_PER_POLYGON, *polygons);
    co_await Breath(_stepsLeft);
    _mesh->removeTile(_mesh->getTileRefAt(tile.x, tile.y, 0), nullptr, nullptr);
    if (polygons->npolys == 0) co_return;
    std::fill_n(polygons->flags, polygons->npolys, uint16_t{Unknown});
    for (int i = 0; i < polygons->npolys; ++i)
        if (_areas[CellOf(tile * cellsATile + MiddleOf(*polygons, i))] == Floor) polygons->areas[i] = Floor;
    AddTile(*_mesh, tile, *polygons);
}

/// The town is where most of the ground hangs together. Who is sent into a house or behind a shelf stops before it.
void Navigation::FindTown() {
    const dtNavMesh& mesh = *_mesh;
    std::vector<dtPolyRef> all, town, island;
    for (int i = 0; i < mesh.getMaxTiles(); ++i) {
        const dtMeshTile* tile = mesh.getTile(i);
        for (int polygon = 0; tile->header && polygon < tile->header->polyCount; ++polygon)
            all.push_back(mesh.getPolyRefBase(tile) | static_cast<dtPolyRef>(polygon));
    }
    for (const dtPolyRef polygon : all) _mesh->setPolyFlags(polygon, Unknown);

    const auto add = [&](dtPolyRef polygon) {
        uint16_t belongs = Unknown;
        mesh.getPolyFlags(polygon, &belongs);
        if (belongs != Unknown) return;
        _mesh->setPolyFlags(polygon, ToAnIsland);
        island.push_back(polygon);
    };
    for (const dtPolyRef first : all) {
        island.clear();
        add(first);
        for (size_t i = 0; i < island.size(); ++i) {
            const dtMeshTile* tile = nullptr;
            const dtPoly* polygon = nullptr;
            mesh.getTileAndPolyByRefUnsafe(island[i], &tile, &polygon);
            for (unsigned link = polygon->firstLink; link != DT_NULL_LINK; link = tile->links[link].next)
                add(tile->links[link].ref);
        }
        if (island.size() > town.size()) town.swap(island);
    }
    for (const dtPolyRef polygon : town) {
        uint8_t area = Nowhere;
        mesh.getPolyArea(polygon, &area);
        _mesh->setPolyFlags(polygon, area == Bay ? ToTheTown | ToABay : ToTheTown);
    }
}

glm::vec2 Navigation::CornerOf(glm::ivec2 tile) const {
    return _from + glm::vec2(tile) * tileSize;
}

size_t Navigation::CellOf(glm::ivec2 cell) const {
    return static_cast<size_t>(cell.y * _tiles.x * cellsATile + cell.x);
}

bool Navigation::IsFree(const glm::vec3& place) const {
    const glm::vec2 cells = (glm::vec2(place.x, place.z) - _from) / cell;
    const glm::vec2 size(_tiles * cellsATile);
    if (!(cells.x >= 0 && cells.y >= 0 && cells.x < size.x && cells.y < size.y)) return false;
    const uint8_t area = _areas[CellOf(glm::ivec2(cells))];
    return area == Grass || area == Floor || area == Paved;
}

Route Navigation::Find(const glm::vec3& from, const glm::vec3& to) const {
    if (!_ground) return {false, {}, "there is no ground"};
    const float around[3] = {reach, 1, reach};
    dtPolyRef first = 0, last = 0;
    glm::vec3 start, end;
    _query->findNearestPoly(&from.x, around, &Walking(), &first, &start.x);
    _query->findNearestPoly(&to.x, around, &Walking(), &last, &end.x);
    if (!first || !last) return {false, {}, first ? "nobody can stand there" : "nobody can walk from here"};

    const dtQueryFilter& filter = IsFloor(first) || IsFloor(last) ? Walking() : PassingBy();
    dtPolyRef passed[512];
    int count = 0;
    const dtStatus status = _query->findPath(first, last, &start.x, &end.x, &filter, passed, &count, 512);
    if (dtStatusFailed(status) || dtStatusDetail(status, DT_PARTIAL_RESULT)) return {false, {}, "no way leads there"};

    glm::vec3 points[256];
    int corners = 0;
    _query->findStraightPath(&start.x, &end.x, passed, count, &points[0].x, nullptr, nullptr, &corners, 256);
    corners = static_cast<int>(Shorten({points, points + corners}, filter));
    GiveRoom({points, points + corners});
    Route route{true, {points, points + corners}, {}};
    for (glm::vec3& point : route.points) point.y = 0; // the mesh floats a little above the ground
    return route;
}

bool Navigation::IsFloor(uint32_t polygon) const {
    uint8_t area = Nowhere;
    _mesh->getPolyArea(polygon, &area);
    return area == Floor;
}

/// The search goes from polygon to polygon, so it may go round half a square. Leaves out points that a straight line
/// can skip, and tells how many remain.
size_t Navigation::Shorten(std::span<glm::vec3> way, const dtQueryFilter& filter) const {
    size_t kept = 0;
    for (size_t i = 0; i < way.size(); ++kept) {
        way[kept] = way[i];
        size_t next = i + 1;
        float length = 0;
        for (size_t later = i + 1; later < way.size(); ++later) {
            length += glm::distance(way[later - 1], way[later]);
            if (glm::distance(way[i], way[later]) < length * 0.95f && CostOf(way[i], way[later], filter) < length)
                next = later;
        }
        i = next;
    }
    return kept;
}

/// The cost of a straight line, as a length of pavement; infinite if something is in its way.
float Navigation::CostOf(const glm::vec3& from, const glm::vec3& to, const dtQueryFilter& filter) const {
    const float around[3] = {0.01f, 1, 0.01f};
    dtPolyRef first = 0;
    glm::vec3 start;
    _query->findNearestPoly(&from.x, around, &filter, &first, &start.x);
    dtRaycastHit hit{};
    if (!first || dtStatusFailed(_query->raycast(first, &start.x, &to.x, &filter, DT_RAYCAST_USE_COSTS, &hit)) ||
        hit.t < 1)
        return std::numeric_limits<float>::infinity();
    return hit.pathCost;
}

/// Takes corners with some room to what they go round, and narrow passages through their middle.
void Navigation::GiveRoom(std::span<glm::vec3> way) const {
    glm::vec3 before = way.front(); // the corner, where it was
    for (size_t i = 1; i + 1 < way.size(); ++i) {
        const glm::vec3 corner = way[i], next = way[i + 1];
        const glm::vec3 outwards = glm::normalize(corner - before) + glm::normalize(corner - next);
        before = corner;
        if (glm::length(outwards) < 0.01f) continue;
        const glm::vec3 room = glm::normalize(outwards) * elbowRoom;
        float share = 1;
        for (const glm::vec3& end : {corner, way[i - 1], next}) { // on both legs, too: there a vehicle may be near
            const float leg = std::max(glm::distance(corner, end), 0.01f);
            const glm::vec3 near = glm::mix(corner, end, std::min(1.0f, 0.5f / leg));
            share = std::min(share, FreeShare(near + room * 0.1f, near + room * 2.0f));
        }
        const glm::vec3 wider = corner + room * share;
        if (FreeShare(wider, way[i - 1]) > 0.99f && FreeShare(wider, next) > 0.99f) way[i] = wider;
    }
}

/// How much of a straight way is free, also of vehicles.
float Navigation::FreeShare(const glm::vec3& from, const glm::vec3& to) const {
    const float around[3] = {0.01f, 1, 0.01f};
    dtPolyRef first = 0;
    glm::vec3 start, wall;
    _query->findNearestPoly(&from.x, around, &BesideVehicles(), &first, &start.x);
    if (!first) return 0;
    float share = 0;
    int passed = 0;
    _query->raycast(first, &start.x, &to.x, &BesideVehicles(), &share, &wall.x, nullptr, &passed, 0);
    return std::min(share, 1.0f);
}

void Wayfinder::Ask(const glm::vec3& from, const glm::vec3& to) {
    _start = from;
    _target = to;
    _isAsking = true;
    if (std::exchange(_isInTurn, true)) return; // the new question takes the old one's turn
    Navigation::The()._asking.emplace_back(this);
}

} // namespace engine
