#pragma once

namespace game {

class ZoneQuillanController;
struct PeopleQuillanStaticModel;

/// How fast work goes in this zone, and how fast somebody walks who has a place there, a desk or a locker; null: none.
/// Upgrades of the zone and of what else stands in its department make both faster.
namespace WorkerSpeed {

/// A factor.
float CalculateProcessSpeedFactor(const ZoneQuillanController* zone);
/// Units a second, between the record's speeds.
float CalculateMovementSpeed(const PeopleQuillanStaticModel& worker, const ZoneQuillanController* zone);

} // namespace WorkerSpeed
} // namespace game
