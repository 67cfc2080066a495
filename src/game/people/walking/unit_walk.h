#pragma once

#include "engine/base/ordered_map.h"
#include "engine/navigation/navigation.h"
#include "game/game_system.h"

/// Moves everybody and everything that goes along a way. Where they are follows from the time that has been played, so
/// they stand still while the game does, and a slow frame loses nobody.
namespace game {

/// What walks or drives. Places are in the world.
struct INavigationUnit {
    virtual ~INavigationUnit() = default;
    virtual glm::vec3 Position() const = 0;
    virtual float Speed() const = 0; ///< units a second, above 0
    /// Once a frame while it is on its way: it goes to where that leads by now.
    virtual void OnWalk(float deltaTime) = 0;
};

/// Whoever has sent a unit on its way.
struct INavigationEventsListener {
    virtual ~INavigationEventsListener() = default;
    virtual void OnNavigationCompleted() = 0;
    /// A new leg begins, the first one included. The direction is of length 1, or 0 for a way that leads nowhere.
    virtual void OnNavigationSegmentCompleted(const glm::vec3& /*directionNextPoint*/) {}
    virtual void OnNavigationError(const std::string& errorMessage) = 0;
    /// Whether it counts as arrived beside somebody who stands at its goal.
    virtual bool MayStopBeside() const { return false; }
    /// How many units before the end of its way it counts as arrived.
    virtual float StopsBefore() const { return 0; }
};

/// A leg of a way. Times are seconds played.
struct UnitWalkSegment {
    glm::vec3 Start{0}, End{0};
    glm::vec3 curvePivotPoint{0}; ///< the corner that a curve goes round
    bool isCurve = false;
    double StartTime = 0, EndTime = 0;

    glm::vec3 Direction() const; ///< of length 1; 0 if it leads nowhere
    glm::vec3 GetPositionAt(double time) const;
};

/// Ways that are found once, by the names of both ends. They lead through whatever is built on them later.
class UnitWalkCache {
public:
    using Way = std::vector<glm::vec3>;
    /// Null if there is none.
    const Way* GetFromCache(std::string_view from, std::string_view to) const {
        return _cache.Find(BuildName(from, to));
    }
    /// The first one of these names stays.
    void AddToCache(std::string_view from, std::string_view to, const Way& way);

    // On this device, for whoever wants them again in the next run

    void Save() const;
    void Load();

private:
    static std::string BuildName(std::string_view from, std::string_view to);
    engine::OrderedMap<std::string, Way> _cache;
};

class UnitWalkSystem;

/// Finds a unit's way and keeps its timetable.
class UnitWalkController final : public engine::Object {
public:
    static constexpr float MIN_ANGLE_FOR_CURVE = 5; ///< degrees
    static constexpr float CURVE_DISTANCE = 2.5f;   ///< from the corner, where the legs are long enough
    static constexpr size_t MAX_SEGMENTS = 2500;
    enum class Corners { Sharp, Round };

    /// It is a part of the unit's view.
    UnitWalkController(engine::Object& view, INavigationUnit& unit, Corners corners);
    ~UnitWalkController() override;

    engine::Ref<INavigationEventsListener> listener; ///< at most one

    /// The way is found in a later frame. Each new one ends the one before. One with names at both ends is found once,
    /// for everybody.
    void MoveWithPathfinding(const glm::vec3& fromPoint, const glm::vec3& targetPoint, std::string_view from = {},
                             std::string_view to = {});
    /// It begins at the first point, wherever the unit is.
    void MoveWithPath(std::span<const glm::vec3> pathPoints);
    /// Also a way that is still being looked for. Nobody is told.
    void ForceStopWalk();
    /// It is at the end of its way. Whoever sent it hears of the last leg, and may hear that it has arrived.
    void FinishInstantly(bool fireEvents);

    // On the way

    bool IsWalking() const { return _current < _segments.size(); }
    /// The leg by now.
    const UnitWalkSegment& GetCurrentSegment() const { return _segments[_current]; }
    glm::vec3 Place() const { return PointAhead(0); }
    glm::vec3 FirstPoint() const { return _segments.front().Start; }
    glm::vec3 LastPoint() const { return _segments.back().End; }
    /// Units to the end of its way.
    float Left() const { return static_cast<float>(std::max(0.0, _segments.back().EndTime - Time())) * _speed; }
    /// On the step from where anybody can stand onto a place of its own, such as a chair.
    bool IsOnLastStep() const { return _hasLastStep && _current + 1 == _segments.size(); }
    /// The place so many units further on, or back if below 0, but never beyond the ends of the way.
    glm::vec3 PointAhead(float distance) const;
    /// Units a second, as its timetable has it.
    float Speed() const { return _speed; }
    /// It has to wait: its timetable moves on by so much.
    void Hold(float seconds) { _held += seconds; }
    /// It has come near enough: the way ends where it is, in this frame.
    void EndHere();

private:
    friend class UnitWalkSystem;

    double Time() const;
    void OnPathCalculationCompleted(const engine::Route& route);
    void SetOut(std::span<const glm::vec3> pathPoints, bool hasLastStep);
    void ResolvePath(std::span<const glm::vec3> points);
    void AddNewSegment(UnitWalkSegment leg);
    void OnSegmentCompleted();

    INavigationUnit& _unit;
    const Corners _corners;
    engine::Wayfinder _pathfinder;
    glm::vec3 _lastFromPoint{0}, _lastTargetPoint{0}; // between which it looks for a way
    std::string _pointFromName, _pointToName;         // empty: nobody else wants that way

    std::vector<UnitWalkSegment> _segments;
    size_t _current = 0;
    bool _hasLastStep = false;
    float _speed = 1; // units a second, as long as it needn't wait
    double _held = 0; // seconds for which it had to wait since it set out

    engine::Injected<UnitWalkSystem> _system;
    engine::Ref<UnitWalkSystem> _countedBy;
    bool _isListed = false; // among those that walk, or did so in the last frame
};

/// Lets all units go on, last in a frame of the game.
class UnitWalkSystem final : public engine::Object, public GamePart<UnitWalkSystem> {
public:
    static constexpr size_t MAX_SIMULATENOUS_PEOPLE = 2500;

    UnitWalkCache cache;

    bool CanCreateMoreUnits() const { return _units < MAX_SIMULATENOUS_PEOPLE; }
    void Tick(float deltaTime) override;
    /// Everybody stops.
    void Dispose() override;

private:
    friend class UnitWalkController;
    /// False if there are too many.
    bool Add(UnitWalkController& unit);
    void Remove(UnitWalkController& unit);

    std::vector<UnitWalkController*> _activeUnits; // null: it is gone since the last frame
    size_t _units = 0;                             // that have walked, and still exist
};

} // namespace game
