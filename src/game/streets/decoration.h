#pragma once

#include "game/city/city_events.h"

namespace game {

class Crossroads;
class GameVisualSettings;
class PeopleQuillanController;
class PeopleSystem;
class VehiclesSystem;

/// The traffic and the passers-by of a city. They are ordinary vehicles and people who take no part in the game; their
/// machines put them on their ways.
class DecorationService final : public engine::Object, public CityPart<DecorationService> {
public:
    /// As many as the city's visual settings say.
    void OnCityReady(CityController& city, const CitySaveModel* saved) override;
    /// The vehicles go with all others of the city.
    void OnCityLeft() override;

private:
    std::vector<engine::Ref<PeopleQuillanController>> peopleInScene;
    engine::Injected<GameVisualSettings> _visualSettings;
    engine::Injected<Crossroads> _crossroads;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
    engine::Injected<PeopleSystem> _peopleSystem;
};

} // namespace game
