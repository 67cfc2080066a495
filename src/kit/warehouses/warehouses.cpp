#include <algorithm>

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/start/tasks.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {
namespace {

using engine::Container;

using ProgressWarehouse = DataWarehouse<Progress>;

void FillProgress(Container& container) {
    FillFrom(container.Get<GameDynamicModel>().progress, container.Get<IWarehouse<Progress>>(),
             [](ProgressDynamicModel& record) { return engine::MakeOwned<Progress>(record); });
}

/// Once the login has brought the player's records.
class TaskInitWarehouses final : public Task {
    void DoStart() override {
        FillWarehouses(*_container);
        Complete();
    }
    engine::Injected<Container> _container;
};
const auto& initWarehouses = engine::ComponentType::Of<TaskInitWarehouses>("TaskInitWarehouses");
const auto& initRegionChat = engine::ComponentType::Of<Task>("TaskInitRegionChat"); // there is no chat to begin yet

} // namespace

void FillWarehouses(Container& scene) {
    std::vector<WarehouseFiller*> fillers = scene.All<WarehouseFiller>();
    std::ranges::sort(fillers, {}, &WarehouseFiller::turn);
    for (const WarehouseFiller* filler : fillers) engine::Guarded("a warehouse", [&] { filler->fill(scene); });
}

const engine::Installer warehouses("DIWarehousesInstaller", [](Container& container) {
    container.Bind<IWarehouse<Progress>>().To<ProgressWarehouse>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Progress, &FillProgress);
});

} // namespace game::kit
