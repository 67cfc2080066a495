#include "game/people/walking/unit_walk.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/record/fields.h"

namespace game {

using glm::vec3;

const engine::Installer installer("WalkingModuleInstaller", [](engine::Container& container) {
    container.Bind<UnitWalkSystem, GamePart<UnitWalkSystem>>().To<UnitWalkSystem>();
});

// A leg

namespace {

constexpr const char* preference = "cache"; // for ways with names

vec3 Normalised(const vec3& way) {
    const float length = glm::length(way);
    return length > 1e-6f ? way / length : vec3(0);
}

} // namespace

vec3 UnitWalkSegment::Direction() const {
    return Normalised(End - Start);
}

vec3 UnitWalkSegment::GetPositionAt(double time) const {
    const double duration = EndTime - StartTime;
    const float t = duration > 0 ? static_cast<float>(std::clamp((time - StartTime) / duration, 0.0, 1.0)) : 0.0f;
    const float left = 1 - t;
    return isCurve ? left * left * Start + 2 * t * left * curvePivotPoint + t * t * End : Start + (End - Start) * t;
}

// Ways with names

std::string UnitWalkCache::BuildName(std::string_view from, std::string_view to) {
    return fmt::format("{}-{}", from, to);
}

void UnitWalkCache::AddToCache(std::string_view from, std::string_view to, const Way& way) {
    const std::string name = BuildName(from, to);
    if (!_cache.Has(name)) _cache.Set(name, way);
}

void UnitWalkCache::Save() const {
    engine::Preferences::The().SetString(preference, engine::Write(_cache).Write());
}

void UnitWalkCache::Load() {
    _cache.Clear();
    const std::string saved = engine::Preferences::The().GetString(preference);
    if (!saved.empty())
        engine::Guarded("saved ways",
                        [&] { engine::Codec<decltype(_cache)>::Read(engine::Json::Parse(saved), _cache); });
}

// A unit

UnitWalkController::UnitWalkController(engine::Object& view, INavigationUnit& unit, Corners corners)
    : Object(view), _unit(unit), _corners(corners) {
    _pathfinder.answered.Add(engine::On<&UnitWalkController::OnPathCalculationCompleted>(*this));
}

UnitWalkController::~UnitWalkController() {
    if (_countedBy) _countedBy->Remove(*this);
}

void UnitWalkController::MoveWithPathfinding(const vec3& fromPoint, const vec3& targetPoint, std::string_view from,
                                             std::string_view to) {
    ForceStopWalk();
    _lastFromPoint = fromPoint;
    _lastTargetPoint = targetPoint;
    _pointFromName = to.empty() ? "" : from;
    _pointToName = to;
    if (!_pointFromName.empty())
        if (const UnitWalkCache::Way* known = _system->cache.GetFromCache(from, to)) return SetOut(*known, false);
    _pathfinder.Ask(fromPoint, targetPoint);
}

/// A found way begins and ends where somebody can stand. The steps from and to the exact places are added.
void UnitWalkController::OnPathCalculationCompleted(const engine::Route& route) {
    if (!route.isFound) {
        engine::log::Error("Failed to calculate pathfinding. \n Error: {}", route.error);
        if (listener) listener->OnNavigationError(route.error);
        return;
    }
    constexpr float exact = 0.1f;
    std::vector<vec3> points = route.points;
    if (points.empty()) points = {_lastFromPoint};
    _lastTargetPoint.y = points.back().y;
    const bool hasLastStep = glm::distance(points.back(), _lastTargetPoint) > exact;
    if (hasLastStep) points.push_back(_lastTargetPoint);
    if (glm::distance(points.front(), _lastFromPoint) > exact) points.insert(points.begin(), _lastFromPoint);
    if (!_pointFromName.empty()) _system->cache.AddToCache(_pointFromName, _pointToName, points);
    SetOut(points, hasLastStep);
}

void UnitWalkController::MoveWithPath(std::span<const vec3> pathPoints) {
    ForceStopWalk();
    SetOut(pathPoints, false);
}

void UnitWalkController::SetOut(std::span<const vec3> pathPoints, bool hasLastStep) {
    _segments.clear();
    _current = 0;
    _held = 0;
    _hasLastStep = hasLastStep;
    _speed = _unit.Speed();
    if (!_system->Add(*this)) {
        if (listener) listener->OnNavigationError("There are too many on their way.");
        return;
    }
    ResolvePath(pathPoints);
    if (listener) listener->OnNavigationSegmentCompleted(_segments.front().Direction());
}

void UnitWalkController::ResolvePath(std::span<const vec3> points) {
    if (points.size() < 2) { // there already: that is told in the next frame
        AddNewSegment({_unit.Position(), _unit.Position()});
        return;
    }
    vec3 from = points.front();
    for (size_t i = 1; i < points.size(); ++i) {
        const vec3& corner = points[i];
        if (_corners == Corners::Sharp || i + 1 == points.size()) {
            AddNewSegment({from, corner});
            from = corner;
            continue;
        }
        const vec3 in = corner - points[i - 1], out = points[i + 1] - corner;
        const float turn = std::acos(std::clamp(glm::dot(Normalised(in), Normalised(out)), -1.0f, 1.0f));
        const bool isCurve = glm::degrees(turn) > MIN_ANGLE_FOR_CURVE;
        const float before = isCurve ? std::min(CURVE_DISTANCE, glm::length(in) / 2) : 0;
        const float after = isCurve ? std::min(CURVE_DISTANCE, glm::length(out) / 2) : 0;
        const vec3 begin = corner - Normalised(in) * before, end = corner + Normalised(out) * after;
        if (glm::distance(from, begin) > 0.001f) AddNewSegment({from, begin}); // two curves may meet
        if (isCurve) AddNewSegment({begin, end, corner, true});
        from = end;
    }
}

void UnitWalkController::AddNewSegment(UnitWalkSegment leg) {
    if (_segments.size() == MAX_SEGMENTS) {
        engine::log::Error("CharacterGameplayModel: Overwriting segments");
        _segments.erase(_segments.begin());
    }
    leg.StartTime = _segments.empty() ? Time() : _segments.back().EndTime;
    float length = glm::distance(leg.Start, leg.End);
    if (leg.isCurve) // nearly: between its chord and the way over its corner
        length =
            (length + glm::distance(leg.Start, leg.curvePivotPoint) + glm::distance(leg.curvePivotPoint, leg.End)) / 2;
    leg.EndTime = leg.StartTime + double{length / _speed};
    _segments.push_back(leg);
}

void UnitWalkController::ForceStopWalk() {
    _pathfinder.Cancel();
    _segments.clear();
    _current = 0;
}

void UnitWalkController::FinishInstantly(bool fireEvents) {
    if (!IsWalking()) return;
    const vec3 end = LastPoint(), direction = _segments.back().Direction();
    _segments = {{end, end}};
    _current = 0;
    _unit.OnWalk(0);
    ForceStopWalk();
    if (listener) listener->OnNavigationSegmentCompleted(direction);
    if (fireEvents && listener) listener->OnNavigationCompleted();
}

void UnitWalkController::EndHere() {
    const vec3 here = Place();
    _segments.resize(_current);
    _segments.push_back({here, here}); // its time is long over
}

void UnitWalkController::OnSegmentCompleted() {
    if (++_current < _segments.size()) {
        if (listener) listener->OnNavigationSegmentCompleted(GetCurrentSegment().Direction());
        return;
    }
    ForceStopWalk();
    if (listener) listener->OnNavigationCompleted();
}

double UnitWalkController::Time() const {
    return engine::Clock::The().Played() - _held;
}

vec3 UnitWalkController::PointAhead(float distance) const {
    const double time = Time() + double{distance / _speed};
    size_t leg = _current;
    while (leg + 1 < _segments.size() && time > _segments[leg].EndTime) ++leg;
    while (leg > 0 && time < _segments[leg].StartTime) --leg;
    return _segments[leg].GetPositionAt(time);
}

// All of them

bool UnitWalkSystem::Add(UnitWalkController& unit) {
    if (!unit._countedBy) {
        if (!CanCreateMoreUnits()) {
            engine::log::Error("MAX SIMULTANEOUS PEOPLE achieved. It's impossible to create more");
            return false;
        }
        ++_units;
        unit._countedBy = this;
    }
    if (!std::exchange(unit._isListed, true)) _activeUnits.push_back(&unit);
    return true;
}

void UnitWalkSystem::Remove(UnitWalkController& unit) {
    --_units;
    std::ranges::replace(_activeUnits, &unit, nullptr);
}

void UnitWalkSystem::Tick(float deltaTime) {
    const size_t count = _activeUnits.size(); // units that this loop adds move from the next frame on
    for (size_t i = 0; i < count; ++i) {
        UnitWalkController* unit = _activeUnits[i];
        if (!unit || !unit->IsWalking()) continue;
        unit->_unit.OnWalk(deltaTime);
        if (unit->IsWalking() && unit->GetCurrentSegment().EndTime < unit->Time()) unit->OnSegmentCompleted();
    }
    std::erase_if(_activeUnits, [](UnitWalkController* unit) {
        if (unit && unit->IsWalking()) return false;
        if (unit) unit->_isListed = false;
        return true;
    });
}

void UnitWalkSystem::Dispose() {
    for (UnitWalkController* unit : _activeUnits)
        if (unit) unit->ForceStopWalk();
}

} // namespace game
