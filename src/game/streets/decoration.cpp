#include "game/streets/decoration.h"

#include "engine/inject/installer.h"
#include "game/city/city_controller.h"
#include "game/people/people_looks.h"
#include "game/people/people_system.h"
#include "game/vehicles/vehicles_system.h"

namespace game {

const engine::Installer installer("DecorationModuleInstaller", [](engine::Container& container) {
    container.Bind<DecorationService, CityPart<DecorationService>>().To<DecorationService>();
    container.Bind<Crossroads>().To<Crossroads>();
});

/// Where people are until their machines begin, in the first frame that is played.
constexpr glm::vec3 outOfSight(1000);

void DecorationService::OnCityReady(CityController& city, const CitySaveModel*) {
    _crossroads->Find(city.View()->DecorationRoads());
    const DecorationSettings& settings = _visualSettings->FindDecoration(city.model.staticModel.id);
    for (int i = 0; i < settings.vehiclesCount; ++i) _vehiclesSystem->Create(settings.vehicleType).SpawnInWorld();
    for (int i = 0; i < settings.peopleCount; ++i) {
        PeopleQuillanController* person = _peopleSystem->Create("DECOCITIZEN");
        if (!person) continue;
        person->SpawnInWorld();
        person->Navigation.Teleport(outOfSight, {1, 0, 0, 0});
        peopleInScene.emplace_back(*person);
    }
}

void DecorationService::OnCityLeft() {
    for (const auto& person : std::exchange(peopleInScene, {}))
        if (person) _peopleSystem->Remove(person->model.id);
}

} // namespace game
