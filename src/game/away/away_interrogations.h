#pragma once

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"

namespace game {

class CitySystem;
class ConfessionService;
class GameplayStatisticsService;
class PeopleGroupsSystem;
class ZoneInterrogationRoomController;
class ZonesSystem;

/// What the interrogators did while the player was away.
class AwayInterrogations final : public engine::Object {
public:
    /// Criminals who are due to confess wait for the player, as many as there are rooms, officers and time for.
    void SeatConfessions(float seconds) const;
    /// So many prisoners were questioned. Half of what that brought lies in the rooms, more of it in better ones.
    void Earn(float interrogations) const;

private:
    /// Somebody for that crime, who is about to confess; false if none is due, or nobody could hear them.
    bool Seat(CriminalCaseType type, ZoneInterrogationRoomController& room) const;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<PeopleGroupsSystem> _groupsSystem;
    engine::Injected<ConfessionService> _confessionService;
    engine::Injected<GameplayStatisticsService> _statisticsService;
};

} // namespace game
