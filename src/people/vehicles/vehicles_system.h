#pragma once

#include "engine/world/model_view.h"
#include "game/root/game_system.h"

namespace game {

class PeopleGroupController;

enum class VehicleType { Unknown, Car, Van, Helicopter, DecoCar, Boat };

/// A car, van, helicopter or boat of the station, for one squad at a time.
class VehicleController final : public engine::Object {
public:
    VehicleController(int id, VehicleType type) : id(id), type(type) {}

    const int id; ///< from 0 on, in this run of the game only
    const VehicleType type;
    engine::Ref<engine::ModelView> Look; ///< its points "Use" are the seats; none while it isn't in the world

    /// The squad that has it; 0: none. It keeps it until somebody frees it.
    int GroupId() const { return _groupId; }
    bool IsFree() const { return _groupId == 0; }
    void Assign(const PeopleGroupController& group);
    void Free() { _groupId = 0; }

private:
    int _groupId = 0;
};

/// All vehicles of the city that is played. Nobody makes any yet, so squads go on foot.
class VehiclesSystem final : public engine::Object {
public:
    VehicleController& Create(VehicleType type);
    void Remove(int id) { vehiclesInScene.Remove(id); }
    /// Null if there is none.
    VehicleController* Find(int id) const;
    /// Any one that no squad has; null if there is none.
    VehicleController* FindFree(VehicleType type, bool isRandom) const;
    /// The squad is no more.
    void FreeFrom(const PeopleGroupController& group);

private:
    engine::OrderedMap<int, engine::Owned<VehicleController>> vehiclesInScene;
    int _nextId = 0;
};

} // namespace game
