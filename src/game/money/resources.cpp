#include "game/money/resources.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "game/hud/quillan_main_menu.h"
#include "game/station/zones_system.h"

namespace game {

const engine::Installer installer("ResourcesModuleInstaller", [](engine::Container& container) {
    container.Bind<EnergyService>().To<EnergyService>();
    container.Bind<TechService>().To<TechService>();
});

EnergyService::EnergyService()
    : ResourceService({&ZoneQuillanModel::GetEnergyGenerated, &ZoneQuillanModel::GetEnergyConsumed,
                       &QuillanMainMenu::ShowEnergy}) {}

TechService::TechService()
    : ResourceService(
          {&ZoneQuillanModel::GetTechGenerated, &ZoneQuillanModel::GetTechConsumed, &QuillanMainMenu::ShowTech}) {}

void ResourceService::RefreshData() {
    _used = _capacity = 0;
    for (const auto& [id, zone] : _zonesSystem->All()) {
        if (!zone->IsBuilt()) continue;
        const ZoneQuillanModel& model = zone->model;
        _used += (model.*_kind.consumed)(model.level);
        _capacity += (model.*_kind.generated)(model.level);
    }
    _used = std::clamp(_used, 0, std::max(_capacity, 0));
    if (_mainMenu) ((*_mainMenu.Get()).*_kind.show)(_used, _capacity);
}

} // namespace game
