#pragma once

#include "engine/inject/container.h"
#include "kit/warehouses/data_warehouse.h"

namespace game::kit {

/// How a feature's warehouse is filled with what the login brought, whenever the kit's scene is entered. Bound beside
/// the warehouse, in the feature's installer:
///
///     container.Bind<IWarehouse<Item>>().To<ItemWarehouse>();
///     container.Bind<Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Items, &FillItems);
class WarehouseFiller final : public engine::Object {
public:
    /// Who comes after whom, since models look for others when they are made.
    enum Turn {
        Progress,
        Buildings,
        Items,
        Inventories,
        Characters,
        Players,
        Arenas,
        IncrementalSales,
        Chests,
        Sales,
        Seasons,
        Quests,
        Clans
    };
    using Fill = void (*)(engine::Container&);

    WarehouseFiller(Turn theTurn, Fill theFill) : turn(theTurn), fill(theFill) {}

    const Turn turn;
    const Fill fill;
};

/// Fills them all. Also for whoever has brought the player something new, as that has no model yet.
void FillWarehouses(engine::Container& scene);

/// Registers what `make(record)` makes of each record of a table, by its id there. A record that gives nothing is left
/// out, and so is one that fails, with a line in the log: a new player's are still empty. Models that are there stay,
/// as open menus show them; where models copy their records, the caller has to empty the warehouse first.
template <class T, class Record, class Make>
void FillFrom(engine::OrderedMap<std::string, Record>& table, DataWarehouse<T>& warehouse, Make&& make) {
    for (auto& [id, record] : table)
        engine::Guarded(id, [&] {
            if (warehouse.Find(id)) return;
            if (engine::Owned<T> model = make(record)) warehouse.Register(id, std::move(model));
        });
    warehouse.ResolveAllReferences();
}

} // namespace game::kit
