#include "game/money/resources.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "game/station/zones_system.h"

namespace game {

const engine::Installer installer("ResourcesModuleInstaller", [](engine::Container& container) {
    container.Bind<EnergyService, CityPart<EnergyService>>().To<EnergyService>();
    container.Bind<TechService, CityPart<TechService>>().To<TechService>();
});

template <class Event>
void Tell(IMessageBus& bus, int used, int capacity) {
    bus.Notify(Event{.used = used, .capacity = capacity});
}

EnergyService::EnergyService()
    : ResourceService(
          {&ZoneQuillanModel::GetEnergyGenerated, &ZoneQuillanModel::GetEnergyConsumed, &Tell<EnergyBusEvent>}) {}

TechService::TechService()
    : ResourceService({&ZoneQuillanModel::GetTechGenerated, &ZoneQuillanModel::GetTechConsumed, &Tell<TechBusEvent>}) {}

void ResourceService::RefreshData() {
    _used = _capacity = 0;
    for (const auto& [id, zone] : _zonesSystem->All()) {
        if (!zone->IsBuilt()) continue;
        const ZoneQuillanModel& model = zone->model;
        _used += (model.*_kind.consumed)(model.level);
        _capacity += (model.*_kind.generated)(model.level);
    }
    _used = std::clamp(_used, 0, std::max(_capacity, 0));
    _kind.tell(*_messageBus, _used, _capacity);
}

} // namespace game
