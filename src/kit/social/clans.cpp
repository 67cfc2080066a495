#include "kit/social/clans.h"

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

std::vector<const ClanMember*> Clan::Members() const {
    std::vector<const ClanMember*> members;
    for (const auto& [key, member] : Data->members) members.push_back(&member);
    return members;
}

const ClanMember* Clan::Leader() const {
    for (const ClanMember* member : Members())
        if (member->Id == Data->leaderId) return member;
    return nullptr;
}

namespace {

void FillClans(engine::Container& container) {
    auto& warehouse = container.Get<IWarehouse<IClan>>();
    warehouse.Clear();
    FillFrom(container.Get<GameDynamicModel>().clans, warehouse,
             [](ClanDynamicModel& record) { return engine::MakeOwned<Clan>(&record); });
}

} // namespace

const engine::Installer clanSystem("DiClanSystemInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<IClan>>().To<ClanWarehouse>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Clans, &FillClans);
});

} // namespace game::kit
