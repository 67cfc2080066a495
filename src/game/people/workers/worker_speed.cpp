#include "game/people/workers/worker_speed.h"

#include <algorithm>
#include <cmath>

#include "game/station/zone_controller.h"

namespace game::WorkerSpeed {
namespace {

/// What the zone, and what else is built around it, add at their present or their highest levels.
float CalculateFactor(const ZoneQuillanController* zone, bool isAtBest) {
    if (!zone) return 1;
    const auto bonus = [isAtBest](const ZoneQuillanController& of) {
        return of.model.GetWorkerSpeedBonus(isAtBest ? of.MaxLevel() : of.model.level) / 100;
    };
    float factor = 1 + bonus(*zone);
    if (const ZoneQuillanController* department = zone->hierarchy.ParentZone())
        for (const ZoneQuillanController* other : department->hierarchy.Children())
            if (other != zone && other->IsBuilt() && other->ZoneType() != zone->ZoneType()) factor += bonus(*other);
    return factor;
}

} // namespace

float CalculateProcessSpeedFactor(const ZoneQuillanController* zone) {
    return CalculateFactor(zone, false);
}

float CalculateMovementSpeed(const PeopleQuillanStaticModel& worker, const ZoneQuillanController* zone) {
    const float reached = std::clamp(CalculateFactor(zone, false) / CalculateFactor(zone, true), 0.0f, 1.0f);
    return std::lerp(worker.minSpeed, worker.maxSpeed, reached);
}

} // namespace game::WorkerSpeed
