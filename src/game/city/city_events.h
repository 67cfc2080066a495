#pragma once

#include "engine/flow/flow.h"
#include "game/save/city_records.h"

namespace game {

class CityController;

/// What the rest of the game does when a city comes or goes.
class CityEventsListener final : public engine::Object {
public:
    void OnCitySceneLoaded(CityController& city);
    void OnCitySceneUnloaded(CityController& city);
    void OnCityProgressChanged(CityController& city, float progress);
    void OnNewCityPrepared(CityController& city);
    void OnOldCityPrepared(CityController& city, const CitySaveModel& saveModel);
    void OnCityReadyToUnload(CityController& city);
    void OnCityCompleted(CityController& city);
};

} // namespace game
