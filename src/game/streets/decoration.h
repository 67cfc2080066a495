#pragma once

#include "engine/inject/container.h"

namespace game {

class CityController;
class Crossroads;
class GameVisualSettings;
class PeopleQuillanController;
class PeopleSystem;
class VehiclesSystem;

/// The traffic and the passers-by of a city. They are ordinary vehicles and people who take no part in the game; their
/// machines put them on their ways.
class DecorationService final : public engine::Object {
public:
    /// As many as the city's visual settings say.
    void AddDecoration(const CityController& city);
    /// The vehicles go with all others of the city.
    void RemovePedestrians();

private:
    std::vector<engine::Ref<PeopleQuillanController>> peopleInScene;
    engine::Injected<GameVisualSettings> visualSettings;
    engine::Injected<Crossroads> crossroads;
    engine::Injected<VehiclesSystem> vehiclesSystem;
    engine::Injected<PeopleSystem> peopleSystem;
};

} // namespace game
