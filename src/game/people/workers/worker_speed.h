#pragma once

namespace game {

class ZoneQuillanController;
struct PeopleQuillanStaticModel;

/// How fast somebody works and walks who has a place in this zone, a desk or a locker; null: none. Upgrades of the zone
/// and of what else stands in its department make them faster.
namespace WorkerSpeed {

/// A factor.
float CalculateProcessSpeedFactor(const ZoneQuillanController* zone);
/// Units a second, between the record's speeds.
float CalculateMovementSpeed(const PeopleQuillanStaticModel& worker, const ZoneQuillanController* zone);

} // namespace WorkerSpeed
} // namespace game
